import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest';
import { setupI18n } from '../../common/i18n/i18n.ts';
import { registerI18nIpc } from '../../main/i18n/requests.ts';
import { DesktopShell, type PageWindow } from '../../platform/desktop/shell.ts';
import { projectRoot, TestApplication, TestHome } from '../support/application.ts';
import { startDesktop, type TestDesktop } from '../support/desktop.ts';
import { pageState } from '../support/page-state.ts';
import { until } from '../support/wait.ts';

const ENGLISH = 'This space is coming soon.';
const GERMAN = 'Hier ist bald mehr zu sehen.';

let desktop: TestDesktop;
let home: TestHome;
let application: TestApplication | undefined;

beforeAll(async () => {
  desktop = await startDesktop();
});
afterAll(() => desktop.close());
beforeEach(() => {
  home = new TestHome();
});
afterEach(async () => {
  await application?.stop();
  application = undefined;
  home.remove();
});

async function restart(systemLanguage: string): Promise<Page> {
  await application?.stop();
  application = new TestApplication({ desktop, home, env: { LANG: systemLanguage } });
  return application.page();
}

/** Waits until the page shows the text, and its document and the main process have the language. */
async function expectLanguage(page: Page, language: string, text: string): Promise<void> {
  await page.getByText(text).waitFor();
  expect(await page.evaluate(() => document.documentElement.lang)).toBe(language);
  await expect.poll(() => page.evaluate(() => window.zelu?.i18n.getLanguage())).toEqual({ language });
}

it('speaks the language of the system, from the first text on', async () => {
  const page = await restart('de_DE.UTF-8');
  await expectLanguage(page, 'de', GERMAN);
  await page.addInitScript(() => {
    const shown = new Set<string>();
    Object.assign(window, { shown });
    new MutationObserver(() => shown.add(document.querySelector('main')?.textContent ?? '')).observe(document, {
      childList: true,
      subtree: true,
      characterData: true,
    });
  });
  await page.reload();
  await page.getByText(GERMAN).waitFor();
  const shown = await page.evaluate(() => [...(window as unknown as { shown: Set<string> }).shown].filter(Boolean));
  expect(shown).toEqual([expect.stringContaining(GERMAN)]);
});

it('keeps the chosen language over restarts, and the system’s where the stored choice names none', async () => {
  const store = (page: Page, choice: string) => page.evaluate((value) => localStorage.setItem('zelu.uiLanguageChoice', value), choice);
  let page = await restart('en_US.UTF-8');
  await expectLanguage(page, 'en', ENGLISH);
  await store(page, 'de');
  page = await restart('en_US.UTF-8');
  await expectLanguage(page, 'de', GERMAN);
  await store(page, 'zh-hant');
  page = await restart('en_US.UTF-8');
  await expectLanguage(page, 'en', ENGLISH);
});

it('turns to a choice at once that was made in another window, and back when the storage is emptied', async () => {
  setupI18n([], { language: 'en' });
  process.env.DISPLAY = desktop.display;
  const shell = new DesktopShell({
    buildDirectory: join(projectRoot, 'build'),
    userDataDirectory: home.userData,
    chromium: process.env.ZELU_TEST_CHROMIUM as string,
    switches: ['--accept-lang=en-US'],
  });
  registerI18nIpc({ handle: (channel, handler) => shell.handle(channel, handler) });
  const bridgeScript = readFileSync(join(projectRoot, 'build', 'bridge.js'), 'utf8');
  const open = () => shell.openWindow({ path: '/', bridgeScript, scriptArguments: [pageState()] });
  const run = async (window: PageWindow, expression: string): Promise<unknown> => {
    const { result } = await (await window.opened).send('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true });
    return result.value;
  };
  try {
    const [first, second] = [open(), open()];
    const text = (window: PageWindow) => run(window, 'document.querySelector("main")?.innerText');
    const shows = (window: PageWindow, words: string) => until(async () => String(await text(window)).includes(words), words);
    await Promise.all([shows(first, ENGLISH), shows(second, ENGLISH)]);
    await run(first, 'localStorage.setItem("zelu.uiLanguageChoice", "de")');
    await shows(second, GERMAN);
    await until(async () => (await run(second, 'zelu.i18n.getLanguage().then(({ language }) => language)')) === 'de', 'the main process');
    await run(first, 'localStorage.clear()');
    await shows(second, ENGLISH);
  } finally {
    await shell.close();
  }
});
