import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { PushBanner, type PushEvent } from '../../common/services/events/events.ts';
import type { SignInState } from '../../common/sign-in.ts';
import { FakeWindow } from '../../tests/support/fake-desktop.ts';
import { registerInAppNotifications } from './in-app-notifications.ts';

const DAY = 24 * 60 * 60;
const START = 1_700_000_000;

let window: FakeWindow;
let signIn: (id?: number) => void;
let receive: (banner: Partial<PushBanner>) => void;
let dispose: () => void;
let hasRemotePush: boolean;
let takenBack: string[];

/** Titles of the banners that the user was told of; null takes them away. */
const shown = () => window.pushes.splice(0).map(([, banner]) => (banner as PushBanner | null)?.title ?? null);
const focus = (isFocused: boolean) => {
  window.isFocused = isFocused;
  window.emit(isFocused ? 'focus' : 'blur');
};
/** Banners live for a day from the second in which they are made. */
const fresh = (title: string, notificationId = '') => ({ title, notificationId, expiresAt: Math.ceil(Date.now() / 1000) + DAY });

beforeEach(() => {
  hasRemotePush = true;
  vi.useFakeTimers({ now: START * 1000 });
  begin();
});
afterEach(() => vi.useRealTimers());

function begin(): void {
  takenBack = [];
  window = new FakeWindow({ path: '/', bridgeScript: '', scriptArguments: [] });
  window.isFocused = window.isVisible = true;
  let tell: (state: SignInState) => void = () => {};
  const state = (id?: number) => ({ userinfo: id ? { id } : null }) as SignInState;
  signIn = (id) => tell(state(id));
  dispose = registerInAppNotifications({
    window,
    hasRemotePush,
    tell: (banner) => {
      window.push('events.onNotification', banner);
      return () => takenBack.push(banner.title);
    },
    auth: {
      getState: () => state(7),
      subscribe(listener) {
        tell = listener;
        return () => {};
      },
    },
    hub: {
      subscribe(_, listener) {
        receive = (banner) => (listener as (event: PushEvent) => void)({ kind: { $case: 'banner', banner: PushBanner.create(banner) } });
        return () => {};
      },
    },
  });
  shown();
}

it('shows a banner once, and one without an id each time', () => {
  for (const banner of [fresh('a', '1'), fresh('a', '1'), fresh('b'), fresh('b')]) receive(banner);
  expect(shown()).toEqual(['a', 'b', 'b']);
  receive({ title: 'c', notificationId: '2' });
  vi.setSystemTime((START + DAY) * 1000);
  receive({ title: 'c', notificationId: '2' });
  expect(shown()).toEqual(['c', 'c']);
});

it('tells at once what comes while the window lacks the focus, where nobody else does', () => {
  hasRemotePush = false;
  begin();
  focus(false);
  const banner = fresh('a', '1');
  receive(banner);
  vi.advanceTimersByTime(5000);
  focus(true);
  receive(banner);
  receive({ ...banner, title: 'late', notificationId: '2' });
  expect(shown()).toEqual([null, 'a', 'late']);
});

it('never shows what the system has shown while the window lacked the focus', () => {
  focus(false);
  receive(fresh('a', '1'));
  const before = fresh('b', '2');
  vi.advanceTimersByTime(5000);
  focus(true);
  receive(fresh('a', '1'));
  receive(before);
  receive(fresh('c', '3'));
  expect(shown()).toEqual([null, 'c']);
});

it.each([
  ['expired', { title: 'a', expiresAt: START }],
  ['blank', { title: ' ', body: '\n' }],
])('shows no %s banner', (_, banner) => {
  receive(banner);
  expect(shown()).toEqual([]);
});

it('begins anew with another user, and shows nothing to nobody', () => {
  receive(fresh('a', '1'));
  signIn(7);
  signIn(8);
  receive(fresh('a', '1'));
  signIn();
  receive(fresh('b', '2'));
  dispose();
  expect(shown()).toEqual(['a', null, 'a', null, null]);
  // Also from the system, as each user left
  expect(takenBack).toEqual(['a', 'a']);
});
