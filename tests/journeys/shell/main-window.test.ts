import { execFileSync, spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { logOut, storeSession } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { drag, managerIsDone } from '../../support/mouse.ts';
import { until } from '../../support/wait.ts';

const journey = prepareJourneys({ withService: true });

async function start(): Promise<Page> {
  const application = await journey.restart();
  const page = await application.page();
  await application.waitForOutput('first main window shown');
  // A page gets no key before it has painted and has the focus.
  await until(() => page.evaluate(() => document.hasFocus() && performance.getEntriesByType('paint').length > 0), 'the focus');
  return page;
}

const xdotool = (...words: (string | number)[]) =>
  execFileSync('xdotool', words.map(String), { env: { ...process.env, ...journey.desktop.env } });

/** Whether the window manager shows a window of Zelu. */
const isOnScreen = () =>
  spawnSync('xdotool', ['search', '--onlyvisible', '--class', 'Zelu'], { env: { ...process.env, ...journey.desktop.env } }).status === 0;

const sizeOf = (page: Page) => page.evaluate(() => [innerWidth, innerHeight]);
const placeOf = (page: Page) => page.evaluate(() => [screenX, screenY, innerWidth, innerHeight]);

const isAt = (page: Page, place: readonly number[]) => expect.poll(() => placeOf(page)).toEqual(place);

/** Moves the window a little, and answers where it stands then. */
async function move(page: Page): Promise<number[]> {
  const [x = 0, y = 0, ...size] = await placeOf(page);
  const place = [x + 60, y + 5, ...size];
  await drag(journey.desktop, [700, 500], [60, 5]);
  await isAt(page, place);
  return place;
}

it('opens in the middle at the size of the sign-in, which nobody can change', async () => {
  const page = await start();
  const place = await placeOf(page);
  const [x, y, width, height] = place as [number, number, number, number];
  expect([width, height]).toEqual([800, 600]);
  // The window manager's frame moves the page a little.
  expect(Math.hypot(x + width / 2 - 720, y + height / 2 - 450)).toBeLessThan(25);
  await drag(journey.desktop, [700, 500], [120, 90], { button: 3, isFixed: true });
  xdotool('key', 'super+Up');
  await page.evaluate(() => window.zelu?.window.toggleShellWindowMaximized());
  await managerIsDone(journey.desktop);
  expect(await placeOf(page)).toEqual(place);
});

it('goes on in the background when it is closed, comes back as it was, and quits from the tray', async () => {
  await storeSession(journey.service, journey.home);
  const page = await start();
  const place = await move(page);
  await page.evaluate(() => Object.assign(window, { note: 'typed' }));
  xdotool('key', 'alt+F4');
  await until(() => !isOnScreen(), 'the hidden window');
  expect(journey.application.launcher.exitCode).toBeNull();

  expect(await journey.desktop.bus.trayMenu()).toEqual(['Open Zelu', 'Settings', '', 'Quit Zelu']);
  await journey.desktop.bus.clickTray('Open Zelu');
  await until(isOnScreen, 'the window');
  await isAt(page, place);
  expect(await page.evaluate('note')).toBe('typed');

  await journey.desktop.bus.clickTray('Quit Zelu');
  expect(await journey.application.ended()).toBe(0);
  await journey.application.waitUntilGone();
  await isAt(await start(), place);
});

it.each([
  ['Ctrl+Q', 'ctrl+q', true],
  ['closing, where Zelu is not to keep running', 'alt+F4', false],
])('quits by %s', async (_, keys, keepRunningOnClose) => {
  const page = await start();
  await page.evaluate((patch) => window.zelu?.preferences.update(patch), { keepRunningOnClose });
  xdotool('key', keys);
  expect(await journey.application.ended()).toBe(0);
  await journey.application.waitUntilGone();
});

it('comes back where the user has moved it, and stays there when nobody moves it again', async () => {
  await storeSession(journey.service, journey.home);
  const first = await start();
  expect(await sizeOf(first)).toEqual([1280, 840]);
  const place = await move(first);
  const file = join(journey.home.userData, 'zelu-window-state.json');
  xdotool('key', 'alt+F4');
  const saved = await until(() => readFileSync(file, 'utf8'), 'the saved place');
  await journey.application.stop();
  for (let each = 0; each < 2; each++) {
    await isAt(await start(), place);
    await journey.application.stop();
    expect(readFileSync(file, 'utf8')).toBe(saved);
  }
});

it('shows the sign-in in the middle of where the workspace stood, also after one that filled the screen', async () => {
  await storeSession(journey.service, journey.home);
  const page = await start();
  const [x = 0, y = 0, width = 0, height = 0] = await move(page);
  await page.evaluate(() => window.zelu?.window.toggleShellWindowMaximized());
  await until(async () => (await sizeOf(page))[0] === 1440, 'the whole screen');
  await logOut(page);
  await page.getByRole('button', { name: 'Continue with email' }).waitFor();
  const middle = [x + width / 2, y + height / 2] as const;
  // The frame is narrower around a window that nobody can resize.
  const isInTheMiddle = ([left = 0, top = 0, ...size]: readonly number[]) =>
    String(size) === '800,600' && Math.hypot(left + 400 - middle[0], top + 300 - middle[1]) < 3;
  await until(async () => isInTheMiddle(await placeOf(page)), `the sign-in around ${middle}`);
});

it('comes forward when Zelu is started again, hidden or not, and opens no second window', async () => {
  const page = await start();
  await page.evaluate(() => Object.assign(window, { note: 'typed' }));
  xdotool('key', 'alt+F4');
  await until(() => !isOnScreen(), 'the hidden window');
  const { application } = journey;
  for (const words of [[], ['zelu://chat?text=secret']]) {
    const second = journey.start({}, words);
    expect([await second.ended(), second.output]).toEqual([0, '']);
    await until(isOnScreen, 'the window');
  }
  await application.waitForOutput('received /');
  expect(application.output).not.toContain('secret');
  expect(await application.pages()).toEqual([page]);
  expect(await page.evaluate('note')).toBe('typed');
});

it('stays one window with one page, whatever a browser would do', async () => {
  const page = await start();
  await page.evaluate(() => {
    Object.assign(window, { note: 'typed' });
    document.body.insertAdjacentHTML(
      'afterbegin',
      '<a id="link" href="https://zelu.example/" style="position: fixed; z-index: 9">elsewhere</a>',
    );
  });
  const other = 'https://zelu.example/';
  for (const keys of ['ctrl+n', 'ctrl+t', 'ctrl+h', 'F12']) xdotool('key', keys);
  await page.locator('#link').click({ button: 'middle' });
  expect(await page.evaluate((address) => window.open(address) === null, other)).toBe(true);
  await page.evaluate((address) => location.assign(address), other);
  await sleep(1000);
  expect(await journey.application.pages()).toEqual([page]);
  expect(await page.evaluate('note')).toBe('typed');
});
