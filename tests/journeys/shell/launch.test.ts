import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { prepareJourneys } from '../../support/journey.ts';

const journey = prepareJourneys();

it.each(['ZELU_API_BASE_URL', 'ZELU_UPDATE_FEED_URL'])('ends with one clear line, and no window, when %s is no address', async (name) => {
  const application = journey.start({ [name]: 'foo' });
  expect(await application.ended()).toBe(1);
  expect(application.output).toContain(`\n${name} is set but is not a valid URL: "foo"\n`);
  expect(application.output).not.toContain('first main window');
  await application.waitUntilGone();
});

it.each<[string, NodeJS.ProcessEnv, string]>([
  ['there is no screen', { DISPLAY: undefined, WAYLAND_DISPLAY: undefined }, 'Zelu needs a screen, and DISPLAY names none'],
  ['the screen does not answer', { DISPLAY: ':54321' }, 'Zelu could not open its window. The lines above say why.'],
  ['Chromium fails', { ZELU_CHROMIUM: '/bin/false' }, 'Zelu could not open its window. The lines above say why.'],
])('fails with one clear line when %s', async (_, env, line) => {
  const application = journey.start(env);
  expect(await application.ended()).toBe(1);
  expect(application.output.split('\n').filter((text) => text === line)).toHaveLength(1);
  // Nobody has killed it.
  expect(application.output).not.toContain('Chromium ended with SIGKILL');
  await application.waitUntilGone();
});

it('keeps the theme over a restart', async () => {
  const first = journey.start();
  await (await first.page()).evaluate(() => window.zelu?.appearance.setTheme('dark'));
  await first.stop();
  const page = await journey.start().page();
  expect(await page.evaluate(() => matchMedia('(prefers-color-scheme: dark)').matches)).toBe(true);
  expect(await page.evaluate(() => window.zelu?.appearance.getTheme())).toBe('dark');
});

it('starts with the defaults when the preferences are damaged, says so and keeps the old file', async () => {
  const half = '{"keepRunningOnClose":false,"server';
  const file = join(journey.home.userData, 'zelu-preference.json');
  mkdirSync(journey.home.userData, { recursive: true });
  writeFileSync(file, half);
  const application = journey.start();
  const page = await application.page();
  expect(await page.evaluate(() => window.zelu?.preferences.get())).toMatchObject({ keepRunningOnClose: true });
  expect(application.output).toContain("[zelu:preferences] The preferences can't be read");
  expect(readFileSync(file, 'utf8')).toBe(half);
  await page.evaluate(() => window.zelu?.preferences.update({ launchAtLogin: true }));
  expect(readFileSync(join(journey.home.userData, 'zelu-preference.damaged.json'), 'utf8')).toBe(half);
});
