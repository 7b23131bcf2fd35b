import * as v from 'valibot';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { LOGIN_WINDOW_SIZE, ONBOARDING_WINDOW_SIZE } from '../../common/entry-window.ts';
import { FakeDesktop, type FakeWindow } from '../../tests/support/fake-desktop.ts';
import { EntryWindowController, EntryWindowSize } from './entry-window.ts';
import { MainWindowPlacement } from './window-placement.ts';

let window: FakeWindow;
let placement: MainWindowPlacement;
let controller: EntryWindowController;

beforeEach(async () => {
  const desktop = new FakeDesktop();
  placement = await MainWindowPlacement.load(desktop.api, '/nowhere');
  const bounds = placement.workspaceBounds();
  window = desktop.openWindow({ path: '/', bridgeScript: '', scriptArguments: [], bounds, minimumSize: { width: 680, height: 600 } });
  placement.attach(window, true);
  controller = new EntryWindowController(window, placement);
});
afterEach(() => vi.useRealTimers());

const limits = () => {
  const { minimumSize, maximumSize, isResizable, isMaximizable, isFullScreenable } = window;
  return { minimumSize, maximumSize, isResizable, isMaximizable, isFullScreenable };
};

it('fixes the window at an entry size around its middle, and gives everything back', async () => {
  const before = { bounds: window.bounds, ...limits() };
  window.isMaximized = true;
  expect([controller.needsResize(null), controller.needsResize(LOGIN_WINDOW_SIZE)]).toEqual([false, true]);

  await controller.setSize(LOGIN_WINDOW_SIZE);
  expect(window.bounds).toEqual({ x: 320, y: 150, width: 800, height: 600 });
  expect(limits()).toEqual({
    minimumSize: LOGIN_WINDOW_SIZE,
    maximumSize: LOGIN_WINDOW_SIZE,
    isResizable: false,
    isMaximizable: false,
    isFullScreenable: false,
  });
  expect([controller.active, window.isMaximized, controller.needsResize(LOGIN_WINDOW_SIZE)]).toEqual([true, false, false]);

  await controller.setSize(ONBOARDING_WINDOW_SIZE);
  expect(controller.needsResize(null)).toBe(true);
  await controller.setSize(null);
  expect({ bounds: window.bounds, ...limits() }).toEqual(before);
  expect([controller.active, window.isMaximized]).toEqual([false, true]);
});

it('carries out changes one after another', async () => {
  window.isFullScreen = true;
  await Promise.all([controller.setSize(LOGIN_WINDOW_SIZE), controller.setSize(null), controller.setSize(ONBOARDING_WINDOW_SIZE)]);
  expect(window.bounds).toMatchObject(ONBOARDING_WINDOW_SIZE);
  expect([controller.active, window.isFullScreen]).toEqual([true, false]);
});

it('fails when the window does not follow in time, and goes on from there', async () => {
  vi.useFakeTimers();
  window.isMaximized = true;
  window.ignored.add('unmaximize');
  const failed = expect(controller.setSize(LOGIN_WINDOW_SIZE)).rejects.toThrow('Window transition did not complete: unmaximize');
  await vi.advanceTimersByTimeAsync(5000);
  await failed;
  window.ignored.clear();
  const done = controller.setSize(LOGIN_WINDOW_SIZE);
  await vi.advanceTimersByTimeAsync(5000);
  await done;
  expect(window.bounds).toMatchObject(LOGIN_WINDOW_SIZE);
});

it('is content with the state that a silent window has reached', async () => {
  vi.useFakeTimers();
  window.isMaximized = true;
  window.ignored.add('unmaximize');
  const done = controller.setSize(LOGIN_WINDOW_SIZE);
  window.isMaximized = false;
  await vi.advanceTimersByTimeAsync(6000);
  await done;
  expect(window.bounds).toMatchObject(LOGIN_WINDOW_SIZE);
});

it('ends quietly with its window', async () => {
  window.isMaximized = true;
  const change = controller.setSize(LOGIN_WINDOW_SIZE);
  setTimeout(() => window.destroy());
  await change;
  expect([controller.active, controller.needsResize(null)]).toEqual([false, false]);
  await controller.setSize(LOGIN_WINDOW_SIZE);
  expect(controller.active).toBe(false);
});

it('accepts whole sizes within limits only', () => {
  for (const size of [null, { width: 320, height: 240 }, { width: 4096, height: 4096 }])
    expect(v.parse(EntryWindowSize, size)).toEqual(size);
  for (const size of [undefined, 5, {}, { width: 319, height: 600 }, { width: 800.5, height: 600 }, { width: 800, height: 4097 }]) {
    expect(v.is(EntryWindowSize, size)).toBe(false);
  }
});
