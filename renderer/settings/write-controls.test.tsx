// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { DeviceSessions, UserProfile } from '../../common/server/api/user.ts';
import { ZeluApiError } from '../../common/server/errors.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import { startI18n } from '../i18n/language.ts';
import { announceAccountChange } from '../store.ts';
import { toastQueue } from '../ui/notices/toast-queue.ts';
import { profileEditVisible } from './account/use-profile-controls.ts';
import { useSettingsWriteControls } from './use-settings-write-controls.ts';

const USER: UserProfile = {
  id: 7,
  email: 'mara@zelu.example',
  nickname: 'Mara',
  avatar: 'old',
  permissions: { notifications_enabled: true, listening_recap_notifications_enabled: true },
};

/** What the server has, what the page's cache has, and what the next edit does. */
let server: UserProfile;
let cached: UserProfile | undefined;
let edit: (change: object) => Promise<object>;

const userQuery = () => ({
  data: cached,
  mutate: vi.fn(async (change?: (user: UserProfile | undefined) => UserProfile) => {
    cached = change ? change(cached) : server;
    return cached;
  }),
});
const devicesQuery = () => ({ data: undefined, mutate: async () => ({ sessions: [] }) as unknown as DeviceSessions });
const queries = () => ({
  userQuery: userQuery(),
  devicesQuery: devicesQuery(),
  devicesData: undefined,
  onThemePreferenceChanged: vi.fn(),
  onUiLanguageChoiceChanged: vi.fn(),
});
const render = (enabled = true) => renderHook(() => useSettingsWriteControls(enabled, queries() as never));
const notices = () => toastQueue.getSnapshot().map(({ content }) => [content.title, content.description]);

beforeAll(() => startI18n());
beforeEach(() => {
  vi.useFakeTimers();
  server = USER;
  cached = USER;
  edit = async () => ({ ok: true, user: server });
  vi.stubGlobal('zelu', {
    auth: { edit: (change: object) => edit(change), logoutOtherDevices: async () => ({}) },
    i18n: { setLanguage: async () => {} },
  });
});
afterEach(() => {
  cleanup();
  toastQueue.clear();
  vi.useRealTimers();
});

it.each([
  ['a name exactly', { nickname: 'Mara' }, { nickname: 'Mara ' }, false],
  ['a photo at its address', { avatar: 'new' }, { avatar: 'new' }, true],
  ['a photo at another address', { avatar: 'new' }, { avatar: 'elsewhere' }, true],
  ['no photo that was there before', { avatar: 'new' }, { avatar: ' old ' }, false],
  ['no photo where there is none', { avatar: 'new' }, { avatar: null }, false],
])('recognises %s', (_, change, user, isVisible) => {
  expect(profileEditVisible(change, user, USER)).toBe(isVisible);
});

it('saves a name, and shows it at once', async () => {
  const { result } = render();
  edit = async () => {
    server = { ...USER, nickname: 'Captain' };
    return { ok: true, user: server };
  };
  await act(async () => expect(await result.current.profile.onSaveNickname?.('Captain')).toBe(true));
  expect([cached?.nickname, result.current.profile.busy, notices()]).toEqual(['Captain', null, [['Profile updated.', undefined]]]);
});

it.each([
  ['refuses it', { ok: false, reason: 'network' }, 'Couldn’t connect. Check your connection and try again.'],
  ['keeps another', { ok: true, user: USER }, 'The server accepted the change but did not return the updated profile.'],
])('takes no name for saved when the server %s', async (_, answer, reason) => {
  const { result } = render();
  edit = async () => answer;
  let isSaved: boolean | undefined;
  await act(async () => {
    const saving = result.current.profile.onSaveNickname?.('Captain');
    await vi.advanceTimersByTimeAsync(750 + 2500);
    isSaved = await saving;
  });
  expect([isSaved, cached?.nickname, notices()]).toEqual([false, 'Mara', [['Could not update your profile.', reason]]]);
});

it('gives a photo to nobody else who signs in while it is uploaded', async () => {
  const { result } = render();
  edit = vi.fn(edit);
  vi.spyOn(zeluServerSdk.upload, 'image').mockImplementation(async () => {
    announceAccountChange();
    return { url: 'new' };
  });
  await act(async () => result.current.profile.onPickAvatar?.(new File(['a'], 'me.png', { type: 'image/png' })));
  expect([vi.mocked(edit).mock.calls, result.current.profile.busy, notices()]).toEqual([[], null, []]);
});

it.each([
  ['a lost connection', new TypeError('Failed to fetch'), 'Couldn’t connect. Check your connection and try again.'],
  [
    'a full disk',
    new ZeluApiError({ code: 50000, message: 'internal failure', status: 500 }),
    'Zelu’s service is temporarily unavailable. Please try again later.',
  ],
  ['a refusal', new ZeluApiError({ code: 40001, message: 'that is no picture', status: 200 }), 'that is no picture'],
])('says in words that users know that a photo was not saved because of %s', async (_, failure, reason) => {
  const { result } = render();
  vi.spyOn(zeluServerSdk.upload, 'image').mockRejectedValue(failure);
  await act(async () => result.current.profile.onPickAvatar?.(new File(['a'], 'me.png', { type: 'image/png' })));
  expect(notices()).toEqual([['Could not update your profile.', reason]]);
});

it('saves different switches side by side, and the same one never twice', async () => {
  const { result } = render();
  const answers: (() => void)[] = [];
  edit = (change) =>
    new Promise((resolve) => {
      answers.push(() => resolve({ ok: false, reason: 'network', change }));
    });
  const flip = (key: 'notificationsEnabled' | 'listeningRecapNotificationsEnabled', name: string) =>
    act(async () => result.current.system.onUpdate?.({ kind: 'notification', key, enabled: false }, name));
  await flip('notificationsEnabled', 'push');
  await flip('notificationsEnabled', 'push');
  await flip('listeningRecapNotificationsEnabled', 'recaps');
  expect([answers.length, result.current.system.savingKey, result.current.system.savingKeys]).toEqual([2, 'push', ['push', 'recaps']]);
  await act(async () => answers[0]?.());
  expect([result.current.system.savingKeys, cached, notices().length]).toEqual([['recaps'], USER, 1]);
});

it('tells the server of another language, and not of the same one', async () => {
  const { result } = render();
  const changes: object[] = [];
  edit = async (change) => {
    changes.push(change);
    return { ok: true, user: USER };
  };
  for (const language of ['en', 'en', 'system'] as const) {
    await act(async () => result.current.system.onUpdate?.({ kind: 'language', language }, 'language'));
  }
  expect(changes).toEqual([{ language: 'en' }, { language: 'en' }]);
});

it('turns macOS notifications off in the system alone, and on in both places', async () => {
  const changes: unknown[] = [];
  let push: (status: string) => void = () => {};
  const permissions = {
    watchNotifications: async () => 'unknown',
    unwatchNotifications: async () => {},
    onNotificationsChanged: (listener: typeof push) => {
      push = listener;
      return () => {};
    },
    changeNotifications: async (enabled: boolean) => {
      changes.push(enabled);
      return 'granted';
    },
  };
  edit = async (change) => {
    changes.push(change);
    return { ok: true, user: USER };
  };
  vi.stubGlobal('zelu', { ...window.zelu, app: { platform: 'darwin' }, permissions });
  const { result } = render();
  await act(async () => {});
  const { system } = result.current;
  const flip = (enabled: boolean) =>
    act(async () => result.current.system.onUpdate?.({ kind: 'notification', key: 'notificationsEnabled', enabled }, 'push'));
  expect(system.notificationsEnabled).toBe(null);
  await act(async () => push('denied'));
  expect(result.current.system.notificationsEnabled).toBe(false);
  await flip(true);
  expect([result.current.system.notificationsEnabled, changes]).toEqual([true, [true, { permissions: { notificationsEnabled: true } }]]);
  await flip(false);
  expect(changes.slice(2)).toEqual([false]);
});

it('changes nothing while nobody is signed in', () => {
  const { profile, system, devices } = render(false).result.current;
  expect([profile.onSaveNickname, system.onUpdate, devices.onLogoutDevice]).toEqual([undefined, undefined, undefined]);
});
