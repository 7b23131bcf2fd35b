import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, type Mock, vi } from 'vitest';
import { LOGIN_WINDOW_SIZE } from '../../common/entry-window.ts';
import { DEFAULT_ZELU_PREFERENCES } from '../../common/preferences.ts';
import type { ZeluPreloadState } from '../../common/preload-state.ts';
import type { Size } from '../../platform/desktop/api.ts';
import { FakeDesktop, type FakeWindow } from '../../tests/support/fake-desktop.ts';
import { until } from '../../tests/support/wait.ts';
import { Lifecycle } from './lifecycle.ts';
import { firstEntrySize, MainWindow } from './main-window.ts';
import { PreferenceStore } from './preference-store.ts';
import { registerWindowControls } from './window-controls.ts';
import { MainWindowPlacement } from './window-placement.ts';

let directory: string;
let desktop: FakeDesktop;
let preferences: PreferenceStore;
let mayQuit: boolean;
let exit: Mock<() => void>;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockImplementation(() => {});
  directory = mkdtempSync(join(tmpdir(), 'zelu-window-'));
  desktop = new FakeDesktop();
  preferences = await PreferenceStore.load(directory);
  mayQuit = true;
  exit = vi.fn();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  rmSync(directory, { recursive: true });
});

async function create(entrySize?: Size): Promise<{ main: MainWindow; window: FakeWindow; lifecycle: Lifecycle }> {
  const lifecycle = new Lifecycle({ mayQuit: async () => mayQuit, closeWindows: async () => {}, exit });
  const placement = await MainWindowPlacement.load(desktop.api, directory);
  const startState = {} as ZeluPreloadState;
  const main = new MainWindow({ desktop: desktop.api, lifecycle, preferences, placement, bridgeScript: '', startState, entrySize });
  registerWindowControls(desktop.api, main);
  return { main, window: desktop.windows[0] as FakeWindow, lifecycle };
}

async function open(entrySize?: Size): ReturnType<typeof create> {
  const opened = await create(entrySize);
  opened.window.emit('ready-to-show');
  await until(() => opened.window.isVisible);
  return opened;
}

it('shows no empty window when Zelu is started twice', async () => {
  const { main, window } = await create();
  const show = vi.spyOn(window, 'show');
  main.focus();
  expect(show).not.toHaveBeenCalled();
  window.emit('ready-to-show');
  expect(show).toHaveBeenCalledTimes(1);
});

it.each([
  ['dark', undefined, '#161619'],
  ['light', undefined, '#f9f7f5'],
  ['dark', LOGIN_WINDOW_SIZE, '#f9f7f5'],
] as const)('opens on the ground of the page that comes: %s, %o', async (theme, entrySize, ground) => {
  desktop.themeSource = theme;
  expect((await open(entrySize)).window.options.backgroundColor).toBe(ground);
});

it('has the ground of the workspace before it grows out of the sign-in', async () => {
  desktop.themeSource = 'dark';
  const { main, window } = await open(LOGIN_WINDOW_SIZE);
  const steps: unknown[] = [];
  vi.spyOn(window, 'setBackgroundColor').mockImplementation((...color: unknown[]) => void steps.push(...color));
  window.on('resize', () => steps.push('grown'));
  await main.entry.setSize(null);
  expect(steps).toEqual(['#161619', 'grown']);
});

it('hides when it is closed, and comes back to the front', async () => {
  const { main, window } = await open();
  window.close();
  await until(() => !window.isVisible);
  main.focus();
  await until(() => window.isVisible && window.isFocused);
  expect([window.isDestroyed, exit.mock.calls.length]).toEqual([false, 0]);
});

it('leaves full screen before it hides', async () => {
  const { window } = await open();
  window.isFullScreen = true;
  const steps: string[] = [];
  window.on('leave-full-screen', () => steps.push('window'));
  window.on('hide', () => steps.push('hidden'));
  window.close();
  await until(() => steps.length === 2);
  expect(steps).toEqual(['window', 'hidden']);
});

it('stays in the task list where there is no tray', async () => {
  desktop.hasTray = false;
  const { window } = await open();
  window.close();
  await until(() => window.isMinimized);
  expect(window.isVisible).toBe(true);
});

it.each<[string, (main: MainWindow) => unknown]>([
  ['the user wants that', () => preferences.update({ keepRunningOnClose: false })],
  ['Zelu has started only in part', (main) => (main.quitsWhenClosed = true)],
])('quits Zelu when it is closed and %s, unless the user takes it back', async (_, prepare) => {
  const { main, window } = await open();
  await prepare(main);
  mayQuit = false;
  window.close();
  await new Promise((resolve) => setTimeout(resolve, 10));
  expect(window.isDestroyed).toBe(false);
  mayQuit = true;
  window.close();
  await until(() => exit.mock.calls.length === 1);
  expect(window.isDestroyed).toBe(true);
});

it('asks the page first while this device listens', async () => {
  const { main, window } = await open();
  await preferences.update({ keepRunningOnClose: false });
  main.isListening = () => true;
  window.close();
  expect(window.pushes).toContainEqual(['window.onCloseRequested', undefined]);
  expect(window.isDestroyed).toBe(false);
  await desktop.ask('window.confirmClose', undefined, window);
  expect(window.isDestroyed).toBe(true);
});

it('lets its page choose the size, and keeps other windows out of that', async () => {
  const { main, window } = await open(LOGIN_WINDOW_SIZE);
  expect(window.options.bounds).toEqual({ x: 320, y: 150, ...LOGIN_WINDOW_SIZE });
  expect(await desktop.ask('window.toggleShellWindowMaximized', undefined, window)).toBe(false);
  const other = desktop.openWindow(window.options);
  expect(await desktop.ask('window.needsEntryWindowResize', null, window)).toBe(true);
  expect(await desktop.ask('window.needsEntryWindowResize', null, other)).toBe(false);
  await expect(desktop.ask('window.setEntryWindowSize', { width: 1 }, other)).rejects.toThrow('Invalid entry window size.');

  await desktop.ask('window.setEntryWindowSize', null, window);
  expect([main.entry.active, window.bounds.width, window.isResizable]).toEqual([false, 1280, true]);
  expect(await desktop.ask('window.toggleShellWindowMaximized', undefined, window)).toBe(true);
  await until(() => window.isMaximized);
  expect(await desktop.ask('window.toggleShellWindowMaximized', undefined, window)).toBe(false);
});

it('tells its page about full screen, also after a reload', async () => {
  const { window } = await open();
  window.isFullScreen = true;
  window.emit('enter-full-screen');
  window.emit('did-finish-load');
  expect(window.pushes.slice(-2)).toEqual([
    ['window.onFullScreenChanged', true],
    ['window.onFullScreenChanged', true],
  ]);
});

it.each([
  ['darwin', false, false, LOGIN_WINDOW_SIZE],
  ['darwin', true, false, { width: 900, height: 640 }],
  ['darwin', true, true, undefined],
  ['win32', true, false, undefined],
])('opens on %s, with a session: %s, permissions settled: %s, at %j', (platform, session, onboardingPermissionsCompleted, size) => {
  vi.stubEnv('ZELU_DEV_PLATFORM', platform);
  expect(firstEntrySize(session, { ...DEFAULT_ZELU_PREFERENCES, onboardingPermissionsCompleted })).toEqual(size);
});

it('opens the settings in front, as soon as its page is there to do it', async () => {
  const { main, window } = await open();
  window.minimize();
  await until(() => window.isMinimized);
  const requests = () => window.pushes.filter(([channel]) => channel === 'menu.onOpenSettings').map(([, request]) => request);
  main.openSettings('account');
  await until(() => !window.isMinimized);
  expect(requests()).toEqual([]);
  main.entry.needsResize(null);
  main.openSettings('general');
  await until(() => requests().length === 2);
  expect(requests()).toEqual([{ section: 'account' }, { section: 'general' }]);
});
