import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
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

function start(env: NodeJS.ProcessEnv = {}): TestApplication {
  const application = new TestApplication({ desktop, home, env });
  running.push(application);
  return application;
}

it.each(['ZELU_API_BASE_URL', 'ZELU_UPDATE_FEED_URL'])('ends with one clear line, and no window, when %s is no address', async (name) => {
  const application = start({ [name]: 'foo' });
  expect(await application.ended()).toBe(1);
  expect(application.output).toContain(`\n${name} is set but is not a valid URL: "foo"\n`);
  expect(application.output).not.toContain('first main window');
  await application.waitUntilGone();
});

it('keeps the theme over a restart', async () => {
  const first = start();
  await (await first.page()).evaluate(() => window.zelu?.appearance.setTheme('dark'));
  await first.stop();
  const page = await start().page();
  expect(await page.evaluate(() => matchMedia('(prefers-color-scheme: dark)').matches)).toBe(true);
  expect(await page.evaluate(() => window.zelu?.appearance.getTheme())).toBe('dark');
});

it('starts with the defaults when the preferences are damaged, says so and keeps the old file', async () => {
  const half = '{"keepRunningOnClose":false,"server';
  const file = join(home.userData, 'zelu-preference.json');
  mkdirSync(home.userData, { recursive: true });
  writeFileSync(file, half);
  const application = start();
  const page = await application.page();
  expect(await page.evaluate(() => window.zelu?.preferences.get())).toMatchObject({ keepRunningOnClose: true });
  expect(application.output).toContain("[zelu:preferences] The preferences can't be read");
  expect(readFileSync(file, 'utf8')).toBe(half);
  await page.evaluate(() => window.zelu?.preferences.update({ launchAtLogin: true }));
  expect(readFileSync(join(home.userData, 'zelu-preference.damaged.json'), 'utf8')).toBe(half);
});
