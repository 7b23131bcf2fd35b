import { statSync } from 'node:fs';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest';
import { TestApplication, TestHome } from '../support/application.ts';
import { startDesktop, type TestDesktop } from '../support/desktop.ts';

let desktop: TestDesktop;
let home: TestHome;
let running: TestApplication[];

beforeAll(async () => {
  desktop = await startDesktop();
});
afterAll(() => desktop.close());
beforeEach(() => {
  home = new TestHome();
  running = [];
});
afterEach(async () => {
  for (const application of running) await application.stop();
  home.remove();
});

function start(): TestApplication {
  const application = new TestApplication({ desktop, home });
  running.push(application);
  return application;
}

it('admits one of two starts at the same moment, and the other ends well without a service of its own', async () => {
  const both = [start(), start()];
  const refused = await Promise.race(both.map(async (application) => ({ application, code: await application.ended() })));
  expect([refused.code, refused.application.output]).toEqual([0, '']);
  const admitted = both.find((application) => application !== refused.application) as TestApplication;
  await admitted.page();
  expect(statSync(`${home.userData}.socket`).mode & 0o777).toBe(0o600);
});

it('starts again after a launcher that was killed', async () => {
  const killed = start();
  await killed.page();
  killed.launcher.kill('SIGKILL');
  await killed.waitUntilGone();
  await start().page();
});
