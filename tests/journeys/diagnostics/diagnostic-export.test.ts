/*
 * Exports diagnostic logs through the real save dialog, and checks the archive, the messages on
 * the page and the log. Each export runs in the application while the test answers the dialog in a
 * second window, so the two have to overlap. The home of the journey also serves as HOME, which
 * puts the dialog into a Downloads folder prepared here. Other tests break the page on purpose to
 * reach its export and restart buttons, and open the developer tools.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { logsDirectory, readLogs } from '../../support/logs.ts';
import { shellWindow } from '../../support/shell-window.ts';
import { until } from '../../support/wait.ts';
import { readZip } from '../../support/zip.ts';

const journey = prepareJourneys({ withService: true });

/** A home whose folder for downloads has an old file. */
function prepareDownloads(): string {
  const downloads = join(journey.home.directory, 'Downloads');
  mkdirSync(join(downloads, 'Meetings'), { recursive: true });
  // This file is there to be replaced, and its name in the list also tells `saveDialog` that the
  // folder has been read.
  writeFileSync(join(downloads, 'old.zip'), 'old');
  return downloads;
}

/** What the native runtime keeps of the session. */
function storedTokens(): string[] {
  const storage = join(journey.home.userData, 'SDKStorage');
  // The first entry is taken for the folder of the session, so the storage must hold nothing that
  // comes before it.
  const file = join(storage, readdirSync(storage)[0] as string, 'credentials.json');
  const { accessToken, refreshToken } = JSON.parse(readFileSync(file, 'utf8'));
  return [accessToken, refreshToken];
}

const start = () => journey.start({ HOME: journey.home.directory });

/** The dialog may close before the key or button is up again. */
const atLast = (action: Promise<void>) => action.catch(() => {});

async function saveDialog(page: Page): Promise<Page> {
  const dialog = await shellWindow(page, 'the save dialog');
  await dialog.getByText('old.zip').waitFor();
  return dialog;
}

it('saves the logs of all processes and the dump of a crashed page in one archive, and no secret', async () => {
  const { home, service } = journey;
  const downloads = prepareDownloads();
  await storeSession(service, home);
  const crashed = start();
  const crashing = await crashed.page();
  // A crashed page gives no answer, so the test waits for the end of the application instead.
  void (await crashing.context().newCDPSession(crashing)).send('Page.navigate', { url: 'chrome://crash' }).catch(() => {});
  await crashed.ended();

  const page = await start().page();
  // This isn't awaited yet, because the export ends only after the dialog below has been answered.
  const answer = page.evaluate(() => window.zelu?.diagnostics.exportLogs());
  const dialog = await saveDialog(page);
  // Going into a folder and back out by ".." must lead to the same list, where the old file can
  // still be chosen.
  await dialog.getByText('Meetings').click();
  await dialog.getByText('..').click();
  await dialog.getByText('old.zip').click();
  await dialog.keyboard.press('Enter');
  await dialog.getByText('“old.zip” already exists. Do you want to replace it?').waitFor();
  await atLast(dialog.getByRole('button', { name: 'Replace' }).click());

  const path = join(downloads, 'old.zip');
  expect(await answer).toEqual({ ok: true, path });
  // The mask drops the bits for the file type. What remains lets only the owner read and write,
  // although the old file was made with default rights, which writing into it would have kept.
  expect(statSync(path).mode & 0o777).toBe(0o600);
  const files = readZip(path);
  // The order in the archive matters: the metadata comes first, and a crash dump last.
  const [first, ...others] = [...files.keys()];
  expect(first).toBe('metadata.json');
  for (const series of ['zelu-main', 'zelu-renderer', 'chromium', 'sdk']) {
    expect(others.some((name) => name.startsWith(`logs/${series}-`))).toBe(true);
  }
  expect(others.at(-1)).toMatch(/^crashes\/.+\.dmp$/);
  expect(JSON.parse(String(files.get('metadata.json')))).toMatchObject({
    app: { name: 'Zelu', packaged: true },
    platform: { versions: { chromium: expect.stringMatching(/^\d+\./), node: process.versions.node } },
    logsDirectory: logsDirectory(home),
    userProfile: { email: 'ada@example.com' },
  });
  // The secrets are searched for in the bytes of every file, dumps included, and the name of the
  // file appears in a failure.
  for (const secret of [...storedTokens(), service.secret]) {
    for (const [name, bytes] of files) expect(bytes.includes(secret), name).toBe(false);
  }
});

it('offers the logs and a new start when a page breaks down', async () => {
  const downloads = prepareDownloads();
  const application = start();
  const page = await application.page();
  await page.evaluate(() => {
    const { createElement } = document;
    // Pages build their fields with this function, so the form for the email breaks while it is
    // being drawn. Other elements still work, since the original is called with the document it
    // needs.
    document.createElement = (name: string) => {
      if (name === 'input') throw new Error('No fields today');
      return createElement.call(document, name);
    };
  });
  await page.getByText('Continue with email').click();
  await page.getByText(/^Linux \d/).waitFor();
  const exportLogs = () => page.getByRole('button', { name: 'Export logs' }).click();

  await exportLogs();
  // Escape calls the export off. The progress message must then go away, and the button must work
  // again for the next attempt.
  await atLast((await saveDialog(page)).keyboard.press('Escape'));
  await page.getByText('Exporting logs…').waitFor({ state: 'detached' });

  await exportLogs();
  const dialog = await saveDialog(page);
  // The folder vanishes while the dialog still shows it, so saving fails with ENOENT. The page
  // gets a readable sentence, and the log keeps the code.
  rmSync(downloads, { recursive: true });
  await atLast(dialog.getByRole('button', { name: 'Save' }).click());
  await page.getByText('Couldn’t export the logs: This folder no longer exists.').waitFor();
  expect(readLogs(journey.home, 'zelu-main')).toContain(' ERROR diagnostic log export failed {"error":"ENOENT');

  prepareDownloads();
  await exportLogs();
  await atLast((await saveDialog(page)).getByRole('button', { name: 'Save' }).click());
  await page.getByText(`Logs saved to ${downloads}/Zelu-diagnostics-`).waitFor();
  // The folder also holds the old file and "Meetings", so the new archive is picked out by its
  // name.
  const [name] = readdirSync(downloads).filter((each) => each.includes('Zelu-'));
  // The error that broke the page must have reached the logs within the archive.
  expect(String([...readZip(join(downloads, name as string)).values()])).toContain('No fields today');

  // The restart is recognised by another process running main.js, so the present one is noted
  // before the click.
  const before = application.processOf('main.js');
  await page.getByRole('button', { name: 'Restart Zelu' }).click();
  await until(() => application.processOf('main.js') !== before, 'the new start');
});

it('opens the developer tools of a page in a window of their own', async () => {
  const page = await start().page();
  await page.evaluate(() => window.zelu?.diagnostics.openDevTools());
  const session = await page.context().browser()?.newBrowserCDPSession();
  await until(async () => {
    // The empty filter matches targets of every type, so the developer tools are listed whatever
    // type they have.
    const found = await session?.send('Target.getTargets', { filter: [{}] });
    return found?.targetInfos.some(({ url }) => url.startsWith('devtools://'));
  }, 'the developer tools');
  // The page itself must still be the application's, and not have turned into the tools.
  expect(await page.title()).toBe('Zelu');
});
