import { execFileSync, spawnSync } from 'node:child_process';
import { mkdirSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { APP_STORAGE_ID } from '../../../main/shell/user-data.ts';
import { askForCode, logOut, storeSession, waitForUser } from '../../support/account.ts';
import { sendMessage } from '../../support/chat-windows.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { until } from '../../support/wait.ts';
import { within } from '../../support/within.ts';

/** Links of Zelu that other programs open. The user's own Zelu runs here, as only that one opens them. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let env: NodeJS.ProcessEnv;
let page: Page;
let other: Page;

async function start(...words: string[]): Promise<void> {
  const pages = await journey.start({ ...env, ZELU_DEV_PAGE: '/?second' }, words, true).pages(2);
  // Either may be there first.
  [page, other] = pages.sort((one, another) => one.url().length - another.url().length) as [Page, Page];
  await other.setViewportSize({ width: 1000, height: 700 });
}

/** Opens a link as any program does. */
const open = (link: string) => execFileSync('xdg-open', [link], { env: { ...process.env, ...env }, stdio: 'ignore' });

/** How many windows of Zelu the window manager shows. */
const windowsOnScreen = () =>
  spawnSync('xdotool', ['search', '--onlyvisible', '--class', 'Zelu'], { encoding: 'utf8', env: { ...process.env, ...env } })
    .stdout.split('\n')
    .filter(Boolean).length;
const { question } = within(() => page);
const messages = () => page.locator('[data-chat-turn=user]').allInnerTexts();

beforeAll(async () => {
  const { home, service, desktop } = journey;
  const folder = (name: string) => {
    const path = join(home.directory, name);
    mkdirSync(path, { recursive: true });
    return path;
  };
  await storeSession(service, home);
  env = { ...desktop.env, HOME: folder('home'), XDG_CONFIG_HOME: folder('config'), XDG_DATA_HOME: folder('data') };
  symlinkSync(home.userData, join(home.directory, 'config', APP_STORAGE_ID));
  await service.control('switch', { answerPace: 1000 });
});

it('starts with the place that a link names', async () => {
  await start('zelu://memory');
  await waitForUser(page);
  await page.locator('[data-route-id=memory][aria-current]').waitFor();
});

it('comes forward from the background, and shows the page in place of the settings', async () => {
  const windows = windowsOnScreen();
  await page.keyboard.press('Control+,');
  await page.getByRole('dialog', { name: 'Settings' }).waitFor();
  await page.evaluate(() => window.zelu?.window.close());
  await until(() => windowsOnScreen() < windows, 'the hidden window');
  open('zelu://for-you');
  await until(() => windowsOnScreen() === windows, 'the window');
  await until(() => page.evaluate(() => document.hasFocus()), 'the focus');
  await page.locator('[data-route-id=for-you][aria-current]').waitFor();
  await page.getByRole('dialog', { name: 'Settings' }).waitFor({ state: 'detached' });
});

it('shows all that a message would say, and sends it once', async () => {
  const link = 'zelu://action/message?text=Hello&hidden_text=Answer+in+French';
  open(link);
  await question().getByText('Answer in French').waitFor();
  await question().getByRole('button', { name: 'Cancel' }).click();
  await question().waitFor({ state: 'detached' });
  expect(await messages()).toEqual([]);
  open(link);
  for (const text of ['A new one', 'Hello']) await question().getByText(text, { exact: true }).waitFor();
  await question().getByRole('button', { name: 'Send' }).click();
  await until(async () => (await messages()).length > 0, 'the message');
  await page.locator('[data-chat-turn=answer]').waitFor();
  expect(await messages()).toEqual(['Hello']);
});

it('asks before a link cancels a task, which all windows then show', async () => {
  await journey.service.control('switch', { taskPace: 60_000 });
  await sendMessage(page, 'Collect everything about Lisbon');
  const card = (window: Page) => window.getByRole('article').filter({ hasText: 'Collect everything about Lisbon' }).last();
  await other.locator('[data-chat-session-id]').first().click();
  await card(page).getByRole('button', { name: 'Accept', exact: true }).click();
  await card(other).getByText('In progress', { exact: true }).waitFor();
  open('zelu://action/task-cancel?id_str=1');
  await question().getByRole('button', { name: 'Run' }).click();
  await card(other).getByText('Cancelled', { exact: true }).waitFor();
});

it('says once that a chat isn’t there, and sends nothing', async () => {
  const before = await messages();
  open('zelu://action/message?text=Hello&chat_id=999');
  const notice = page.getByText('Couldn’t complete this action. Please try again.');
  await notice.waitFor();
  expect([await notice.count(), await question().count(), await messages()]).toEqual([1, 0, before]);
});

it('keeps a link until somebody has signed in', async () => {
  await logOut(page);
  await page.getByText('Continue with email').waitFor();
  open('zelu://memory');
  const code = await askForCode(page, journey.service, 'ada@example.com');
  await page.keyboard.type(code);
  await waitForUser(page);
  await page.locator('[data-route-id=memory][aria-current]').waitFor();
});
