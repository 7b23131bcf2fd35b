import { readFileSync } from 'node:fs';
import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, beforeAll, it } from 'vitest';
import { storeSession } from '../tests/support/account.ts';
import { TestApplication, TestHome } from '../tests/support/application.ts';
import { startDesktop, type TestDesktop } from '../tests/support/desktop.ts';
import { listeningOverlay, startButton } from '../tests/support/listening-page.ts';
import { MAC, TestAgents } from '../tests/support/local-agent.ts';
import { TestService } from '../tests/support/service.ts';
import { prepareSound } from '../tests/support/sound.ts';
import { median, report } from './support.ts';

let desktop: TestDesktop;
let home: TestHome;
let service: TestService;
prepareSound();

beforeAll(async () => {
  desktop = await startDesktop();
  home = new TestHome();
  service = await TestService.start(home);
  await storeSession(service, home);
});
afterAll(async () => {
  await service.stop();
  await desktop.close();
  home.remove();
});

/** Ticks of a hundredth of a second. */
const processorTime = (pid: number) => {
  const fields = readFileSync(`/proc/${pid}/stat`, 'utf8').split(') ')[1]?.split(' ') ?? [];
  return (Number(fields[11]) + Number(fields[12])) / 100;
};

it('observes a meeting for next to nothing', async () => {
  const application = new TestApplication({ desktop, home, env: { ...service.env, ...MAC } });
  const page = await application.page();
  await application.waitForOutput('[distributed-agent] Started');
  const agents = new TestAgents(home);
  agents.meet('Anna');
  page.once('dialog', (dialog) => dialog.accept());
  await startButton(page).click();
  await listeningOverlay(page).waitFor();
  const { pid } = await agents.one('1.0.0');
  const before = processorTime(pid);
  await sleep(60_000);
  report({ name: 'processor time of the agent in a minute of listening', value: processorTime(pid) - before, unit: 's', most: 0.2 });
  await application.stop();
});

/** Milliseconds from the wish to quit to the end of the launcher. */
async function timeToQuit(system: NodeJS.ProcessEnv, sign: string): Promise<number> {
  const application = new TestApplication({ desktop, home, env: { ...service.env, ...MAC, ...system } });
  for (const text of ['main services ready', 'first main window shown', sign]) await application.waitForOutput(text);
  const begin = performance.now();
  application.launcher.kill('SIGTERM');
  await application.ended();
  return performance.now() - begin;
}

it('quits as fast with an agent as without', async () => {
  const ratios: number[] = [];
  for (let each = 0; each < 5; each++) {
    const without = await timeToQuit({ ZELU_DEV_SYSTEM_VERSION: '13' }, 'main services ready');
    ratios.push((await timeToQuit({}, '[distributed-agent] Started')) / without);
  }
  report({ name: 'quitting with an agent, against without', value: median(ratios), unit: 'times', most: 1.5 });
});
