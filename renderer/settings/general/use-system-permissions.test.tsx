// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { DevicesState } from '../../../common/devices-state.ts';
import type { GuideAnswer, GuideEvent } from '../../../common/permissions.ts';
import { startI18n } from '../../i18n/language.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useSettingsDevices } from '../devices/use-settings-devices.ts';
import { useSystemPermissions } from './use-system-permissions.ts';

const FRAME = { x: 1, y: 2, width: 3, height: 4 };
const MISSING = { accessibility: false, fullDiskAccess: false, screenRecording: false, systemAudio: false, systemAudioSupported: true };

const tell = { guide: (_: GuideEvent) => {}, devices: (_: DevicesState) => {} };
const permissions = {
  watchOnboarding: vi.fn(async () => MISSING),
  unwatchOnboarding: vi.fn(async () => {}),
  onOnboardingChanged: () => () => {},
  startGuide: vi.fn(async (): Promise<GuideAnswer> => ({ ok: true, mode: 'guide' })),
  stopGuide: vi.fn(async () => {}),
  onGuideEvent: (listener: typeof tell.guide) => {
    tell.guide = listener;
    return () => {};
  },
};
const STATE: DevicesState = {
  ...{ available: true, localSupported: true, localUid: 'mac', runtimePhase: 'running' },
  ...{ devices: [], loading: false, saving: false, error: null },
};
const devices = {
  getState: vi.fn(async () => STATE),
  refresh: vi.fn(async () => STATE),
  setEnabled: vi.fn(async (): Promise<DevicesState> => STATE),
  onChanged: (listener: typeof tell.devices) => {
    tell.devices = listener;
    return () => {};
  },
};

const error = vi.spyOn(notify, 'error').mockReturnValue('');

beforeAll(startI18n);
beforeEach(() => vi.stubGlobal('zelu', { app: { platform: 'darwin' }, permissions, devices }));
afterEach(() => {
  cleanup();
  vi.clearAllMocks();
});

const open = async () => {
  const { result, unmount } = await act(async () => renderHook(useSystemPermissions));
  const grant = () => act(async () => result.current.onGrantSystemPermission?.('accessibility', FRAME));
  return { result, unmount, grant };
};

it('guides until that permission’s guide has ended, or the settings are closed', async () => {
  const { result, unmount, grant } = await open();
  await grant();
  expect(permissions.startGuide).toHaveBeenCalledWith({ panel: 'accessibility', sourceFrame: FRAME });
  act(() => tell.guide({ panel: 'screenRecording', kind: 'ended' }));
  expect(result.current.systemPermissionBusy).toBe('accessibility');
  act(() => tell.guide({ panel: 'accessibility', kind: 'dismissed' }));
  expect(result.current.systemPermissionBusy).toBeNull();
  await grant();
  unmount();
  expect([permissions.stopGuide, permissions.unwatchOnboarding].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
});

it.each<[string, () => Promise<GuideAnswer>, unknown[]]>([
  ['only opens the settings', async () => ({ ok: true, mode: 'deeplink' }), []],
  ['is refused', async () => ({ ok: false, message: 'No' }), [['Could not open system settings.', { description: 'No' }]]],
  ['fails', () => Promise.reject(new Error('Gone')), [['Could not open system settings.', { description: undefined }]]],
])('waits for no guide that %s', async (_, answer, notices) => {
  permissions.startGuide.mockImplementationOnce(answer);
  const { result, unmount, grant } = await open();
  await grant();
  expect([result.current.systemPermissionBusy, error.mock.calls]).toEqual([null, notices]);
  unmount();
  expect(permissions.stopGuide).not.toHaveBeenCalled();
});

it('asks nothing where the system keeps nothing from applications', async () => {
  vi.stubGlobal('zelu', { app: { platform: 'win32' }, permissions, devices });
  const { result } = await open();
  const { result: others } = await act(async () => renderHook(() => useSettingsDevices(true, 1)));
  expect([result.current.onGrantSystemPermission, others.current.data]).toEqual([undefined, undefined]);
  expect([permissions.watchOnboarding, devices.getState].flatMap(({ mock }) => mock.calls)).toEqual([]);
});

it('follows the devices of the signed-in user, and says when a change failed', async () => {
  let answer = (_: DevicesState) => {};
  devices.getState.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  const { result, rerender } = await act(async () =>
    renderHook(({ user }) => useSettingsDevices(user !== undefined, user), { initialProps: { user: 1 as number | undefined } }),
  );
  const pushed = { ...STATE, localUid: 'pushed' };
  act(() => tell.devices(pushed));
  await act(async () => answer(STATE));
  expect([result.current.data, devices.refresh.mock.calls.length]).toEqual([pushed, 1]);
  devices.setEnabled.mockResolvedValueOnce({ ...STATE, error: 'offline' });
  await act(async () => result.current.controls.onSetEnabled?.(false));
  expect(devices.setEnabled).toHaveBeenCalledWith(1, false);
  expect(error).toHaveBeenCalledWith('Could not update device information. Please try again.');
  await act(async () => rerender({ user: undefined }));
  expect(result.current).toEqual({ data: undefined, controls: {} });
});
