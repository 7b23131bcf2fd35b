// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { startI18n } from '../../i18n/language.ts';
import { notify } from '../../ui/notices/notify.ts';
import { useSettingsDiagnostics } from './use-settings-diagnostics.ts';

startI18n();

const connector = { refresh: vi.fn(() => new Promise(() => {})) };
const preferences = { get: vi.fn(async () => ({ sdkLogLevel: 'debug' })), update: vi.fn() };
const config = { apiBaseUrl: 'https://api.test/', agentApiBaseUrl: 'https://agent.test/' };

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  connector.refresh.mockClear();
  vi.stubGlobal('zelu', { config, connector, preferences, auth: { getAccessToken: async () => null } });
  vi.spyOn(zeluServerSdk.user, 'info').mockResolvedValue({} as never);
  vi.spyOn(zeluServerSdk.user, 'devices').mockRejectedValue(new DOMException('signal', 'TimeoutError'));
  vi.spyOn(zeluServerSdk.settings, 'tone').mockRejectedValue(new Error(''));
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const open = async (enabled: boolean) => {
  const { result } = await act(async () => renderHook(() => useSettingsDiagnostics({ enabled, releaseApiBaseUrl: undefined })));
  return result;
};

it('shows all outcomes together, each with its own reason', async () => {
  const result = await open(true);
  const rows = () => result.current.data.networkChecks.map(({ status, detail }) => `${status}: ${detail}`);
  expect(new Set(rows())).toEqual(new Set(['idle: Not run yet']));
  await act(async () => void result.current.controls.onRunNetworkDiagnostics?.());
  expect([new Set(rows()), result.current.controls.runningNetworkDiagnostics]).toEqual([new Set(['checking: Checking...']), true]);
  await act(() => vi.advanceTimersByTimeAsync(10_000));
  const late = 'error: The check timed out.';
  expect(rows()).toEqual(['error: Missing', 'success: OK', 'error: An unknown error occurred.', late, late]);
  expect(result.current.data.accessTokenStatus).toBe('missing');
});

it('asks nobody while signed out', async () => {
  const result = await open(false);
  await act(async () => void result.current.controls.onRunNetworkDiagnostics?.());
  const [first] = result.current.data.networkChecks;
  expect(first).toMatchObject({ status: 'skipped', detail: 'Sign in before running server checks.', durationMs: null });
  expect([zeluServerSdk.user.info, connector.refresh].map((request) => vi.mocked(request).mock.calls.length)).toEqual([0, 0]);
});

it('goes back to the log level that is stored when another can’t be, and says so', async () => {
  const error = vi.spyOn(notify, 'error').mockReturnValue('');
  const result = await open(true);
  let fail = (_: Error) => {};
  preferences.update.mockReturnValue(new Promise((_, reject) => (fail = reject)));
  await act(async () => void result.current.controls.onSetSdkLogLevel?.('trace'));
  expect([result.current.controls.sdkLogLevel, result.current.controls.sdkLogLevelSaving]).toEqual(['trace', true]);
  await act(async () => fail(new Error('Full')));
  expect([result.current.controls.sdkLogLevel, result.current.controls.sdkLogLevelSaving]).toEqual(['debug', false]);
  expect(error).toHaveBeenCalledExactlyOnceWith('Could not update the preference.', { description: 'Full' });
});
