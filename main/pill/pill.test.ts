import { afterEach, beforeEach, expect, it, type Mock, vi } from 'vitest';
import type { BridgeResult } from '../../common/bridge-result.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { DEFAULT_ZELU_PREFERENCES } from '../../common/preferences.ts';
import type { SignInState } from '../../common/sign-in.ts';
import { display, FakeDesktop, type FakeWindow } from '../../tests/support/fake-desktop.ts';
import { ListeningStartHandoff } from './start-handoff.ts';
import { FloatingWindowSync } from './visibility.ts';
import { FloatingWindow } from './window.ts';

const rethrow = (failure: unknown) => {
  throw failure;
};

let desktop: FakeDesktop;
let main: FakeWindow;
let pill: FloatingWindow;
let sync: FloatingWindowSync;
let isEnabled: boolean;
let hasPrompt: boolean;
let userId: number | undefined;
const changes = new Listeners<[]>(rethrow);
const signIn = (): SignInState => ({
  isValidating: false,
  isLoading: false,
  userinfo: userId === undefined ? null : ({ id: userId } as never),
});

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  [isEnabled, hasPrompt, userId] = [true, false, 1];
  desktop = new FakeDesktop();
  main = desktop.openWindow({ path: '/', bridgeScript: '', scriptArguments: [] });
  pill = new FloatingWindow({ desktop: desktop.api, pageAt: (path) => ({ path, bridgeScript: '', scriptArguments: [] }) });
  sync = new FloatingWindowSync({
    pill,
    mainWindow: main,
    preferences: {
      get: () => ({ ...DEFAULT_ZELU_PREFERENCES, floatingWindowEnabled: isEnabled }),
      subscribe: (listener) => changes.add(() => listener(DEFAULT_ZELU_PREFERENCES)),
    },
    meetingPrompt: { hasPendingPrompt: () => hasPrompt, onPromptChanged: (listener) => changes.add(listener) },
    auth: { getState: signIn, subscribe: (listener) => changes.add(() => listener(signIn())) },
  });
});
afterEach(() => {
  sync.dispose();
  changes.clear();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const window = () => desktop.windows.findLast((each) => each !== main && !each.isDestroyed);
/** Lets so much time pass, in which a new window also gets ready. */
function wait(ms: number): void {
  vi.advanceTimersByTime(1);
  window()?.emit('ready-to-show');
  vi.advanceTimersByTime(ms - 1);
}
const leaveMain = () => {
  main.isFocused = false;
  main.emit('blur');
};
const useMain = () => {
  main.show();
  wait(5);
  main.emit('focus');
  wait(5);
};

it('stays away until the main window has been shown, and comes when the user has left it', () => {
  wait(1000);
  expect(window()).toBeUndefined();
  useMain();
  leaveMain();
  wait(395);
  expect(window()).toBeUndefined();
  useMain();
  wait(1000);
  expect(window()).toBeUndefined();
  leaveMain();
  wait(400);
  wait(5);
  expect([pill.isVisible, window()?.pushes.at(-1)]).toEqual([true, ['floatingWindow.onVisibilityChanged', true]]);

  // The page fades before its window goes.
  useMain();
  wait(200);
  expect([pill.isVisible, window()?.pushes.at(-1)]).toEqual([true, ['floatingWindow.onVisibilityChanged', false]]);
  wait(100);
  expect(pill.isVisible).toBe(false);
  main.minimize();
  wait(10);
  expect(pill.isVisible).toBe(true);
});

it('stays away when the user is signed in before the new main window has the focus', () => {
  userId = undefined;
  main.isVisible = true;
  main.isFocused = false;
  main.emit('show');
  userId = 1;
  changes.emit();
  wait(1900);
  expect(window()).toBeUndefined();
  useMain();
  wait(1000);
  expect(window()).toBeUndefined();
});

it('stays dismissed until the user returns, except for a meeting', () => {
  useMain();
  leaveMain();
  wait(400);
  wait(5);
  sync.dismissUntilMainReturns();
  wait(400);
  expect(pill.isVisible).toBe(false);
  const ask = (asks: boolean) => {
    hasPrompt = asks;
    changes.emit();
    wait(400);
  };
  ask(true);
  expect(pill.isVisible).toBe(true);
  ask(false);
  expect(pill.isVisible).toBe(false);
  isEnabled = false;
  useMain();
  leaveMain();
  wait(500);
  expect(pill.isVisible).toBe(false);
  ask(true);
  expect(pill.isVisible).toBe(true);
});

it('shows nobody a page that another user has had', () => {
  useMain();
  leaveMain();
  wait(400);
  wait(5);
  const first = window();
  userId = undefined;
  changes.emit();
  expect([first?.isDestroyed, window()]).toEqual([true, undefined]);
  userId = 2;
  changes.emit();
  wait(5);
  expect([pill.isVisible, window() === first]).toEqual([true, false]);
});

it.each([
  ['ended', 'render-process-gone', { reason: 'crashed', exitCode: 5 }],
  ['hangs', 'unresponsive', undefined],
] as const)('comes back with a new page when the old one has %s', (_, failure, end) => {
  useMain();
  leaveMain();
  wait(400);
  wait(5);
  for (const delay of [1000, 2000]) {
    const failed = window();
    failed?.emit(failure as 'render-process-gone', end as never);
    expect([failed?.isDestroyed, window()]).toEqual([true, undefined]);
    wait(delay - 1);
    expect(window()).toBeUndefined();
    wait(5);
    wait(5);
    expect(pill.isVisible).toBe(true);
  }
});

it('returns from a display that has gone', () => {
  useMain();
  leaveMain();
  wait(400);
  pill.setHitRegion([{ x: 280, y: 40, width: 80, height: 42, needsRoom: true }]);
  const shown = window() as FakeWindow;
  shown.setBounds({ ...shown.bounds, x: 1500 });
  wait(5);
  useMain();
  wait(400);
  leaveMain();
  wait(500);
  expect(window()?.bounds.x).toBe(1024);

  desktop.changeDisplays([display(2, { x: 0, y: 0, width: 1000, height: 700 })]);
  wait(5);
  expect(window()?.bounds.x).toBe(584);
});

it('comes in from the edge of the screen while it is large, and goes back, but stays for a menu', () => {
  useMain();
  leaveMain();
  wait(400);
  const shown = window() as FakeWindow;
  const small = [{ x: 280, y: 40, width: 80, height: 42, needsRoom: true }];
  const large = [{ x: 40, y: 40, width: 320, height: 402, needsRoom: true }];
  const withMenu = [...small, { x: 200, y: 90, width: 190, height: 110 }];
  const places = [small, withMenu, large, small].map((region, step) => {
    if (step === 1) shown.setBounds({ ...shown.bounds, x: -200, y: 800 });
    wait(5);
    pill.setHitRegion(region);
    wait(5);
    return [shown.bounds.x, shown.bounds.y];
  });
  expect(places).toEqual([
    [1024, 96],
    [-200, 800],
    [-32, 450],
    [-200, 800],
  ]);
});

it('turns in the lower half of the screen, where the page draws it at the other end of the window', () => {
  useMain();
  leaveMain();
  wait(400);
  const shown = window() as FakeWindow;
  const growths = () => shown.pushes.filter(([channel]) => channel === 'floatingWindow.onGrowthChanged').map(([, growth]) => growth);
  const show = (y: number, height: number) => {
    pill.setHitRegion([{ x: 167, y, width: 193, height, needsRoom: true }]);
    wait(5);
    return shown.bounds.y;
  };
  show(40, 42);
  shown.setBounds({ ...shown.bounds, y: 700 });
  wait(5);
  shown.emit('move');
  expect(growths()).toEqual([
    { up: false, right: false },
    { up: true, right: false },
  ]);
  // The pill's lower edge stays at 782.
  expect([show(432, 42), show(72, 402), show(432, 42)]).toEqual([308, 308, 308]);
});

it('leaves the screen before the work begins that needs it, and comes back only if it is still wanted', async () => {
  useMain();
  leaveMain();
  wait(400);
  wait(5);
  const seen: boolean[] = [];
  const work = async () => {
    seen.push(pill.isVisible);
    // Another window has the focus now, and that must not bring the pill.
    changes.emit();
    await new Promise((resolve) => setTimeout(resolve, 50));
    seen.push(pill.isVisible);
    return 'picture';
  };
  const first = pill.hideDuring(work);
  await vi.advanceTimersByTimeAsync(500);
  expect([await first, seen, pill.isVisible]).toEqual(['picture', [false, false], true]);
  const second = pill.hideDuring(work);
  await vi.advanceTimersByTimeAsync(120);
  sync.dismissUntilMainReturns();
  await vi.advanceTimersByTimeAsync(500);
  await second;
  expect(pill.isVisible).toBe(false);
});

it('hands a start over once, to the main window or past it', () => {
  const start: Mock<() => Promise<BridgeResult>> = vi.fn(async () => ({ ok: true }));
  const starts = new ListeningStartHandoff(main, start);
  expect(starts.consume(main)).toBe(false);
  starts.request();
  vi.advanceTimersByTime(2000);
  starts.request();
  vi.advanceTimersByTime(2000);
  expect([starts.consume({}), starts.consume(main), starts.consume(main)]).toEqual([false, true, false]);
  vi.advanceTimersByTime(5000);
  expect(start).not.toHaveBeenCalled();
  starts.request();
  vi.advanceTimersByTime(2500);
  expect([start.mock.calls.length, starts.consume(main)]).toEqual([1, false]);
});
