import { beforeEach, expect, it, vi } from 'vitest';
import type { SignInState } from '../../common/sign-in.ts';
import * as analytics from './analytics.ts';

const client = { capture: vi.fn(), captureException: vi.fn(), flush: vi.fn(async () => {}) };
let tell: (state: SignInState) => void = () => {};
const signedOut: SignInState = { isValidating: false, isLoading: false, userinfo: null };
const ID = `au_${'0'.repeat(32)}`;
const as = (analyticsUserId: string) => tell({ ...signedOut, userinfo: { id: 1, analyticsUserId } as never });

beforeEach(() => vi.clearAllMocks());

it('reports nothing before it has started', async () => {
  analytics.captureMainEvent('user_logged_in');
  analytics.captureMainException(new Error('a'), { error_origin: 'test' });
  await analytics.flushMainAnalytics();
  analytics.startMainAnalytics({
    appVersion: '2.0.0',
    platform: 'linux',
    deviceId: 'd-1',
    environment: 'production',
    auth: {
      getState: () => signedOut,
      subscribe: (listener) => {
        tell = listener;
        return () => {};
      },
    },
    client,
  });
  expect(client.capture).not.toHaveBeenCalled();
  expect(client.captureException).not.toHaveBeenCalled();
});

it('reports as the user only while one with a well-formed identifier is known', () => {
  const report = () => {
    analytics.captureMainEvent('user_logged_in');
    return client.capture.mock.lastCall?.[0].distinctId;
  };
  const seen = [report()];
  for (const id of [ID, ID.slice(0, -1), ID.toUpperCase()]) {
    as(id);
    seen.push(report());
  }
  as(ID);
  tell(signedOut);
  expect([...seen, report()]).toEqual(['anon_d-1', ID, 'anon_d-1', 'anon_d-1', 'anon_d-1']);
});

it('filters an event of the native runtime also when it calls itself an exception', () => {
  analytics.captureSdkTelemetryEvent('$exception', { text: 'private', platform: 'core', duration_ms: 5 });
  const { event, properties } = client.capture.mock.lastCall?.[0] ?? {};
  expect(event).toBe('$exception');
  expect(properties).toMatchObject({ app_name: 'zelu-desktop', platform: 'core', duration_ms: 5, $device_id: 'd-1' });
  expect(properties).not.toHaveProperty('text');
});

it.each([
  ['main-frame-load-failed', { errorCode: -105 }, { errorCode: -105 }],
  ['render-process-gone', { reason: 'crashed', exitCode: 11, window: 'main' }, { reason: 'crashed', exitCode: 11, window: 'main' }],
  ['window-unresponsive', { window: 'main', reason: 'a' }, { window: 'main' }],
] as const)('reports of "%s" what helps', (reason, metadata, expected) => {
  analytics.reportRendererFailure(reason, metadata);
  const { app_name, platform, app_platform, app_version, mode, environment, server_environment, process_type, ...own } =
    client.capture.mock.lastCall?.[0].properties ?? {};
  expect(own).toEqual({ $device_id: 'd-1', $geoip_disable: true, failure_reason: reason, ...expected });
});

it('reports an exception with its message, and waits for reports no longer than 1.5 s', async () => {
  analytics.captureMainException(new Error('a "b"'), { error_origin: 'test', action: 'open' });
  expect(client.captureException.mock.lastCall?.[2]).toMatchObject({ error_origin: 'test', action: 'open', error_message: 'a "b"' });
  vi.useFakeTimers();
  client.flush.mockReturnValueOnce(new Promise(() => {}));
  const flushed = analytics.flushMainAnalytics();
  await vi.advanceTimersByTimeAsync(1500);
  await flushed;
  vi.useRealTimers();
});
