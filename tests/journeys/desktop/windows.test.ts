/*
 * Runs windows of the desktop shell under an X window manager, and checks that what the shell
 * reports agrees with what X, the manager and the page itself say. Keys and mouse come from
 * outside through xdotool and the mouse helpers, and window properties are read back with xprop.
 * All tests share one shell, but each begins with the old windows destroyed and a new one shown at
 * `PLACE` with the focus. Orders take effect with a delay, so tests begin to listen before they
 * act, and then poll for the result.
 */
import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { type AddressInfo, createServer } from 'node:net';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { Rectangle, WindowEvents } from '../../../platform/desktop/api.ts';
import type { DesktopShell, PageWindow } from '../../../platform/desktop/shell.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { drag, managerIsDone } from '../../support/mouse.ts';
import { openBlank, openShell, run } from '../../support/shell.ts';
import { until } from '../../support/wait.ts';

const PLACE: Rectangle = { x: 200, y: 60, width: 900, height: 640 };

const journey = prepareJourneys({ isContinued: true });
let shell: DesktopShell;
let window: PageWindow;

beforeAll(async () => {
  shell = await openShell(journey);
});
beforeEach(async () => {
  for (const open of shell.windows) open.destroy();
  window = openBlank(shell, { bounds: PLACE, show: false });
  await happens('ready-to-show');
  window.show();
  await until(() => window.isVisible && window.isFocused, 'the window');
});

/** Its failure tells how the window stands. */
async function happens(event: keyof WindowEvents): Promise<void> {
  // Everything up to the first wait runs as soon as the function is called. A caller can therefore
  // take the promise, give the order and only then await it, without missing an event that comes
  // at once.
  let hasHappened = false;
  window.once(event, () => (hasHappened = true));
  await until(() => {
    const { isVisible, isFocused, isMinimized, isMaximized, isFullScreen, bounds } = window;
    if (!hasHappened) throw new Error(JSON.stringify({ isVisible, isFocused, isMinimized, isMaximized, isFullScreen, bounds }));
    return true;
  }, `“${event}”`);
}
const xdotool = (...words: (string | number)[]) =>
  execFileSync('xdotool', words.map(String), { env: { ...process.env, ...journey.desktop.env } });

/** Until the page itself has the focus, Chromium takes the keys for its own. */
const pageHasFocus = () => until(() => run(window, 'document.hasFocus()'), 'the focus of the page');

/** What a property of the newest window says. */
function property(name: string): string {
  // The search has no "--onlyvisible", so it finds hidden windows too. It prints one id to a line,
  // and the last one is taken for the newest.
  const ids = String(xdotool('search', '--class', 'Zelu'))
    .trim()
    .split('\n');
  return String(execFileSync('xprop', ['-id', String(ids.at(-1)), name], { env: { ...process.env, ...journey.desktop.env } }));
}

it('returns to its place, its page alive, from every other state', async () => {
  // This lives only in the memory of the page, so it would be lost if one of the round trips
  // loaded the page anew.
  await run(window, 'window.text = "typed"');
  const roundTrips: [keyof WindowEvents, () => void, keyof WindowEvents, () => void][] = [
    ['maximize', () => window.maximize(), 'unmaximize', () => window.unmaximize()],
    ['enter-full-screen', () => window.setFullScreen(true), 'leave-full-screen', () => window.setFullScreen(false)],
    ['minimize', () => window.minimize(), 'restore', () => window.restore()],
    ['hide', () => window.hide(), 'show', () => window.show()],
  ];
  for (const [there, go, back, comeBack] of roundTrips) {
    const left = happens(there);
    go();
    await left;
    // Wherever the window is now, its normal bounds must go on naming the place to which it will
    // return.
    expect(window.normalBounds, there).toEqual(PLACE);
    const returned = happens(back);
    comeBack();
    await returned;
    // The place may arrive later than the event, so it is polled for and not compared at once.
    await until(() => JSON.stringify(window.bounds) === JSON.stringify(PLACE), `the old place after "${back}"`);
  }
  expect(await run(window, 'text')).toBe('typed');
});

it('tells where the user has dragged it', async () => {
  // The drag begins 10 pixels below the upper edge, in the title bar, which is 20 high. From x 200
  // and y 60, a move by 50 and 70 must end at 250 and 130.
  await drag(journey.desktop, [PLACE.x + 300, PLACE.y + 10], [50, 70]);
  await until(() => window.bounds.x === PLACE.x + 50 && window.bounds.y === PLACE.y + 70, 'the new place');
  await until(() => window.normalBounds.x === PLACE.x + 50, 'the new normal place');
});

it('keeps a fixed size against mouse and maximising, and lets go of it', async () => {
  const size = { width: 800, height: 600 };
  window.setResizable(false);
  window.setBounds({ ...PLACE, ...size });
  window.setMinimumSize(size);
  window.setMaximumSize(size);
  await until(() => window.bounds.width === 800, 'the fixed size');
  // This is point 980, 660. At 800 by 600 below a title bar of 20, the window ends at 1000, 680,
  // so the point lies just inside its lower right corner.
  const corner: [number, number] = [PLACE.x + 780, PLACE.y + 600];
  await drag(journey.desktop, corner, [90, 70], { button: 3, isFixed: true });
  window.maximize();
  // That nothing has changed proves something only after the window manager has dealt with the
  // drag and the order to maximise.
  await managerIsDone(journey.desktop);
  expect([window.bounds, window.isMaximized]).toEqual([{ ...PLACE, ...size }, false]);

  window.setMaximumSize({ width: 0, height: 0 });
  window.setMinimumSize({ width: 680, height: 500 });
  window.setResizable(true);
  // The window manager goes by these hints when the user resizes, so the drag has to wait until
  // they have reached X.
  await until(() => property('WM_NORMAL_HINTS').includes('minimum size: 680 by 500'), 'the new limits');
  await drag(journey.desktop, corner, [-400, -50], { button: 3 });
  // The drag asks for 800 - 400 = 400 in width, which the minimum raises to 680. The height of 600
  // - 50 = 550 is above its minimum of 500 and is taken as it is.
  await until(() => window.bounds.width === 680 && window.bounds.height === 550, 'the smallest width');
});

it('tells a hidden page that it is hidden, and lists no task for it', async () => {
  window.hide();
  await until(() => !window.isVisible, 'the hidden window');
  // A minimised window is out of sight as well, so both values are needed to tell that this one is
  // hidden.
  expect([window.isMinimized, await run(window, 'document.visibilityState')]).toEqual([false, 'hidden']);
  expect(property('_NET_WM_STATE')).toContain('SKIP_TASKBAR');
  window.show();
  await until(() => window.isVisible && window.isFocused, 'the window');
  await until(async () => (await run(window, 'document.visibilityState')) === 'visible', 'the visible page');
  expect(property('_NET_WM_STATE')).not.toContain('SKIP_TASKBAR');
});

it('stays out of sight until it is shown, and appears under its own name', async () => {
  const other = openBlank(shell, { path: '/', title: 'Notes', show: false });
  // `happens` listens to the shared window only, so a second window needs a promise of its own.
  await new Promise<void>((resolve) => other.once('ready-to-show', resolve));
  // "%@" makes xdotool name every window that it has found. The names are sorted because the order
  // in which it finds them doesn't matter here.
  const visible = () =>
    String(xdotool('search', '--onlyvisible', '--class', 'Zelu', 'getwindowname', '%@'))
      .trim()
      .split('\n')
      .sort();
  expect([visible(), other.isVisible]).toEqual([['Zelu'], false]);
  other.show();
  await until(() => String(visible()) === 'Notes,Zelu', 'both names');
});

it.each([['at once'], ['late']])('appears where it was last put, without flying in, when the window manager answers %s', async (when) => {
  await managerIsDone(journey.desktop);
  // Holding the manager gives back the function that lets it go on. It is called 300 ms after the
  // order to show, so the window has to cope with silence until then.
  const answer = when === 'late' ? journey.desktop.holdManager() : () => {};
  const other = openBlank(shell, { bounds: PLACE, show: false });
  await new Promise<void>((resolve) => other.once('ready-to-show', resolve));
  const place = { ...PLACE, x: 320, width: 700 };
  // The window was made for `PLACE` and is moved while still hidden. It must appear at x 320 with
  // a width of 700, and not at x 200 with 900.
  other.setBounds(place);
  // A set keeps each place once, however many events report it. A window that appeared at `PLACE`
  // first and moved afterwards would leave two entries.
  const places = new Set<string>();
  const note = () => places.add(JSON.stringify(other.bounds));
  other.once('show', note);
  for (const change of ['move', 'resize'] as const) other.on(change, note);
  other.show();
  setTimeout(answer, 300);
  await until(() => other.isVisible && other.isFocused, 'the window');
  // The page hears of its place and size later than its window. The title bar of the window manager stands above it.
  await expect.poll(() => run(other, '[screenX, screenY, innerWidth]')).toEqual([place.x + 1, place.y + 20, place.width]);
  expect([...places]).toEqual([JSON.stringify(place)]);
});

it('appears at its size, whatever Chromium has made of that meanwhile', async () => {
  const other = openBlank(shell, { bounds: PLACE, show: false });
  await new Promise<void>((resolve) => other.once('ready-to-show', resolve));
  const newest = String(xdotool('search', '--class', 'Zelu'))
    .trim()
    .split('\n')
    .at(-1) as string;
  // This changes the hidden X window without the knowledge of the shell, and "--sync" waits until
  // the size has really changed. Showing the window must bring back 900 by 640.
  xdotool('windowsize', '--sync', newest, 800, 600);
  other.show();
  await until(() => other.isVisible && other.isFocused, 'the window');
  // The window manager tells of the place after the focus.
  await vi.waitFor(() => expect(other.bounds).toEqual(PLACE), { timeout: 30_000 });
  expect(await run(other, '[innerWidth, innerHeight]')).toEqual([PLACE.width, PLACE.height]);
});

it('appears without taking the focus', async () => {
  const other = openBlank(shell, { show: false });
  await new Promise<void>((resolve) => other.once('ready-to-show', resolve));
  other.showInactive();
  await until(() => other.isVisible, 'the other window');
  await until(() => window.isFocused && !other.isFocused, 'the focus where it was');
});

it('asks before it closes, also for a page that nobody has touched, and never for a reload', async () => {
  let questions = 0;
  let mayClose = false;
  // Refusing keeps the window open, so the same listener can count several attempts before the
  // last one is allowed.
  window.on('close', (event) => {
    questions++;
    if (!mayClose) event.preventDefault();
  });
  // A reload can come from the shell or from the page. The page's own may take away the answer to
  // the script that asked for it, hence the ignored failure.
  for (const reload of [() => window.reload(), () => void run(window, 'location.reload()').catch(() => {})]) {
    const loaded = happens('did-finish-load');
    reload();
    await loaded;
  }
  expect(questions).toBe(0);

  const closings = [() => xdotool('key', 'alt+F4'), () => window.close()];
  for (const [index, close] of closings.entries()) {
    close();
    // The count must grow by exactly one for each way of closing: 1 after the key, 2 after the
    // call.
    await until(() => questions === index + 1, 'the question');
  }
  // After two refusals the page must still be there and give answers.
  expect(await run(window, '1 + 1')).toBe(2);
  mayClose = true;
  xdotool('key', 'alt+F4');
  await until(() => window.isDestroyed, 'the end of the window');
});

it('asks also while the page is still loading', async () => {
  // It accepts connections and never replies, so whatever a page requests from it stays pending.
  const silentServer = createServer().listen(0, '127.0.0.1');
  await once(silentServer, 'listening');
  const image = `http://127.0.0.1:${(silentServer.address() as AddressInfo).port}/`;
  // The image is added once the body exists but before the page counts as loaded. As it never
  // arrives, the document stays "interactive" and doesn't become "complete".
  const loading = openBlank(shell, {
    bridgeScript: `addEventListener('DOMContentLoaded', () => document.body.append(Object.assign(new Image(), { src: '${image}' })));`,
  });
  let questions = 0;
  loading.on('close', (event) => {
    questions++;
    event.preventDefault();
  });
  await until(() => run(loading, 'document.images.length'), 'the endless image');
  loading.show();
  await until(() => loading.isFocused, 'the focus');
  xdotool('key', 'alt+F4');
  await until(() => questions === 1, 'the question');
  expect(await run(loading, 'document.readyState')).toBe('interactive');
  silentServer.close();
});

it('has no browser inside', async () => {
  await run(
    window,
    `document.body.innerHTML = '<a id="link" href="/other" target="_blank">link</a><form action="/other" target="_blank"><button>send</button></form>';
    window.keys = [];
    addEventListener('keydown', (event) => keys.push(event.key + event.defaultPrevented)); 0`,
  );
  await pageHasFocus();
  // Before its first paint, a page gets no keys either.
  await until(() => run(window, 'performance.getEntriesByType("paint").length'), 'the first paint');
  // Each key is noted together with whether it was cancelled, so Ctrl+N must leave "nfalse" in the
  // list. The modifier keys add entries of their own, which is why the test looks for one entry
  // and doesn't compare the whole list.
  const presses = { 'ctrl+n': 'n', 'ctrl+t': 't', 'ctrl+h': 'h', F12: 'F12', 'alt+Home': 'Home', 'alt+Left': 'ArrowLeft' };
  for (const [keys, name] of Object.entries(presses)) {
    xdotool('key', keys);
    // The page's own listener comes first, and finds that nobody has cancelled the key.
    await until(async () => (await run<string[]>(window, 'keys')).includes(`${name}false`), keys);
  }

  const { x, y } = await run<{ x: number; y: number }>(window, 'link.getBoundingClientRect().toJSON()');
  // The link's position counts from the corner of the page, so the place of the window and the 20
  // pixels of title bar are added, and 5 more to hit the link itself. A middle click, a plain
  // click and one with Ctrl are the ways to open it.
  xdotool('mousemove', PLACE.x + x + 5, PLACE.y + 20 + y + 5, 'click', 2, 'click', 1, 'keydown', 'ctrl', 'click', 1, 'keyup', 'ctrl');
  const opened = await run(window, '[open("/other"), typeof open]', true);
  await run(window, 'document.querySelector("button").click(); location.href = "http://example.com/"; location.assign("/other"); 0', true);
  // No event tells that a window has failed to open, so a possible one gets a second to appear.
  await sleep(1000);
  const windows = String(xdotool('search', '--onlyvisible', '--class', 'Zelu'))
    .trim()
    .split('\n');
  // `open` still exists but returns null. The six presses have left more than five entries in the
  // list, which would be gone if any link, form or script had led the page elsewhere.
  expect([opened, windows.length, await run(window, '[location.pathname, keys.length > 5]')]).toEqual([
    [null, 'function'],
    1,
    ['/~blank', true],
  ]);
});

it('remembers nothing that is typed into forms', () => {
  // Chromium writes this file anew, and would drop a setting that it doesn't know.
  const { autofill } = JSON.parse(readFileSync(join(journey.home.userData, 'Chromium', 'Default', 'Preferences'), 'utf8'));
  expect(autofill).toMatchObject({ profile_enabled: false, credit_card_enabled: false });
});

it('asks nobody for a permission, and grants none', async () => {
  const states = `Promise.all(['notifications', 'geolocation', 'microphone', 'camera', 'clipboard-read']
    .map((name) => navigator.permissions.query({ name }).then(({ state }) => state)))`;
  // The set folds five answers into one, so a single permission with another state would make it
  // differ.
  expect(new Set(await run<string[]>(window, states))).toEqual(new Set(['denied']));
});

it('shows the colours that the user wants, in every window', async () => {
  const isDark = () => run<boolean>(window, 'matchMedia("(prefers-color-scheme: dark)").matches');
  const updates: boolean[] = [];
  const stop = shell.onThemeUpdated(() => updates.push(shell.shouldUseDarkColors));
  journey.desktop.bus.setDark(true);
  await until(async () => shell.shouldUseDarkColors && (await isDark()), 'the dark system');
  // The shell's own theme outweighs the system's, which stays dark through all that follows.
  shell.themeSource = 'light';
  await until(async () => !(await isDark()), 'the light theme');
  // A window that opens only now must start with the chosen theme too, and not with the system's.
  const other = openBlank(shell);
  expect(await run(other, 'matchMedia("(prefers-color-scheme: dark)").matches')).toBe(false);
  shell.themeSource = 'system';
  await until(isDark, 'the dark system again');
  // One update is due for each change: dark by the system, light by choice, and dark again when
  // the system decides.
  expect(updates).toEqual([true, false, true]);
  stop();
});

it('fills the screen with F11 only where the window may', async () => {
  await pageHasFocus();
  const entered = happens('enter-full-screen');
  xdotool('key', 'F11');
  await entered;
  const left = happens('leave-full-screen');
  xdotool('key', 'F11');
  await left;
  // While Chromium believes that it fills the screen, it obeys the key itself.
  await until(() => run(window, '!matchMedia("(display-mode: fullscreen)").matches'), 'the end of the full screen');
  window.setFullScreenable(false);
  // The key must now reach the page. Its arrival shows that the press has been dealt with, so the
  // check of the full screen doesn't come too early.
  await run(window, 'window.keys = []; addEventListener("keydown", ({ key }) => keys.push(key)); 0');
  xdotool('key', 'F11');
  await until(async () => (await run<string[]>(window, 'keys')).length > 0, 'the key');
  await managerIsDone(journey.desktop);
  expect(window.isFullScreen).toBe(false);
});

/**
 * The process is found through its window, and the first number printed is its id. SIGKILL can't
 * be caught, so Chromium gets no chance to put anything in order.
 */
const killChromium = () => process.kill(Number(/\d+/.exec(String(xdotool('search', '--class', 'Zelu', 'getwindowpid')))?.[0]), 'SIGKILL');

// Each row has a way into a state and a test for it, which is used both before the kill and after
// the return. The last two differ only in `isMinimized`, since neither window is visible.
it.each<[string, () => void, () => boolean]>([
  ['shown', () => {}, () => window.isVisible && window.isFocused],
  ['maximised', () => window.maximize(), () => window.isMaximized],
  ['minimised', () => window.minimize(), () => window.isMinimized],
  ['hidden', () => window.hide(), () => !window.isVisible && !window.isMinimized],
])('comes back %s, at its place, when it is reloaded after Chromium was killed', async (_, change, isSo) => {
  change();
  await until(isSo, 'the state');
  await managerIsDone(journey.desktop);
  // The reload is asked for within the event itself, before the shell is told of anything else by
  // this test.
  window.once('render-process-gone', () => window.reload());
  const isBack = happens('ready-to-show');
  killChromium();
  await isBack;
  await until(isSo, 'the same state');
  // The state is checked once more after the manager has finished, because it must last and not
  // just be passed through.
  await managerIsDone(journey.desktop);
  expect([isSo(), window.isDestroyed, window.normalBounds]).toEqual([true, false, PLACE]);
});

it('tells that all windows have gone when Chromium was killed, and opens new ones', async () => {
  const gone = new Promise<void>((resolve) => void shell.onAllWindowsClosed(resolve));
  killChromium();
  await gone;
  expect(window.isDestroyed).toBe(true);
  // The same shell is used again, so it has to bring up a new Chromium for this window.
  expect(await run(openBlank(shell), '1 + 1')).toBe(2);
});
