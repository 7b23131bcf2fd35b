import { afterAll, beforeAll, it } from 'vitest';
import { TestApplication, TestHome } from '../tests/support/application.ts';
import { startDesktop, type TestDesktop } from '../tests/support/desktop.ts';
import { TestService } from '../tests/support/service.ts';
import { median, report } from './support.ts';

let desktop: TestDesktop;
let home: TestHome;

beforeAll(async () => {
  desktop = await startDesktop();
  home = new TestHome();
});
afterAll(async () => {
  await desktop.close();
  home.remove();
});

it('ends a second start early', async () => {
  const service = await TestService.start(home);
  const times = { first: [] as number[], second: [] as number[] };
  for (let each = 0; each < 3; each++) {
    let begin = performance.now();
    const application = new TestApplication({ desktop, home, env: service.env });
    await application.waitForOutput('first main window shown');
    times.first.push(performance.now() - begin);
    begin = performance.now();
    await new TestApplication({ desktop, home, env: service.env }).ended();
    times.second.push(performance.now() - begin);
    await application.stop();
  }
  await service.stop();
  report({ name: 'a second start, against a first one', value: median(times.second) / median(times.first), unit: 'times', most: 0.5 });
});

/** Milliseconds from the wish to quit to the end of the launcher. */
async function timeToQuit(stopsService: boolean): Promise<number> {
  const service = await TestService.start(home);
  const application = new TestApplication({ desktop, home, env: service.env });
  await application.waitForOutput('main services ready');
  await application.waitForOutput('first main window shown');
  if (stopsService) await service.stop();
  const begin = performance.now();
  application.launcher.kill('SIGTERM');
  await application.ended();
  const time = performance.now() - begin;
  await service.stop();
  return time;
}

it('quits as fast without the local service as with it', async () => {
  const times = { running: [] as number[], stopped: [] as number[] };
  for (let each = 0; each < 5; each++) {
    times.running.push(await timeToQuit(false));
    times.stopped.push(await timeToQuit(true));
  }
  report({ name: 'quitting', value: median(times.running), unit: 'ms' });
  report({
    name: 'the same with the local service stopped',
    value: median(times.stopped) / median(times.running),
    unit: 'times',
    most: 1.2,
  });
});
