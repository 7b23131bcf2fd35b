// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { startI18n } from '../i18n/language.ts';
import { confirm } from '../ui/dialogs/alert-queue.ts';
import { toastQueue } from '../ui/notices/toast-queue.ts';
import { type ConnectorView, connectorForView, connectorSdk } from './connectors.ts';
import { subscribeConnectorSnapshots } from './snapshots.ts';
import { type ConnectableApp, useConnectorControls } from './use-connector-controls.ts';

vi.mock(import('../ui/dialogs/alert-queue.ts'), async (original) => ({
  ...(await original()),
  confirm: vi.fn(async ({ action }) => {
    await action?.(false);
    return true;
  }),
}));

startI18n();

const entry = (status: number) => ({ name: 'outlook', displayName: 'Outlook', status, connectedApps: [] });
const connector = {
  get: vi.fn(),
  startOAuth: vi.fn(),
  connect: vi.fn(),
  disconnect: vi.fn(),
  subscribe: vi.fn(async () => {}),
  unsubscribe: vi.fn(async () => {}),
  onSnapshot: vi.fn((_: unknown) => () => {}),
};
const openUrl = vi.fn(async (_: string) => ({ ok: true }));
/** What the server's list holds. */
let list: ConnectorView[];
const connectorsQuery = { mutate: vi.fn(async () => list) };

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  connector.get.mockResolvedValue({ error: 1, connector: entry(2) });
  connector.startOAuth.mockResolvedValue({ error: 1, url: 'https://connect.example/authorize' });
  connector.connect.mockResolvedValue({ error: 1, status: 1 });
  connector.disconnect.mockResolvedValue({ error: 1 });
  vi.stubGlobal('zelu', { connector, external: { openUrl } });
  list = [];
});
afterEach(() => {
  cleanup();
  toastQueue.clear();
  vi.useRealTimers();
});

const app = (name: string, auth_type = 'oauth2', more: Partial<ConnectableApp> = {}) => ({
  ...{ name, display_name: name.toUpperCase(), auth_type, bundle: false },
  ...more,
});
const pass = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms));
const controls = () => renderHook(() => useConnectorControls(true, { connectorsQuery })).result;
const notices = () => toastQueue.getSnapshot().map(({ content }) => content.title);
const names = ({ current: { busyName, authorizingName } }: ReturnType<typeof controls>) => [busyName, authorizingName];

async function start(result: ReturnType<typeof controls>, connector: ConnectableApp) {
  let answer: unknown;
  act(() => void result.current.onStartAuthorization?.(connector).then((end) => (answer = end)));
  await pass();
  return () => answer;
}

it('shows that it waits for the browser, and ends with the app connected', async () => {
  const result = controls();
  await start(result, app('outlook'));
  expect([names(result), notices()]).toEqual([[null, 'outlook'], ['Finish authorizing OUTLOOK in your browser.']]);
  connector.get.mockResolvedValue({ error: 1, connector: entry(1) });
  await pass(2000);
  expect([names(result), notices(), connectorsQuery.mutate.mock.calls.length]).toEqual([[null, null], ['OUTLOOK connected.'], 1]);
});

it('says nothing when only the list couldn’t be read afterwards', async () => {
  connector.get.mockResolvedValue({ error: 1, connector: entry(1) });
  connectorsQuery.mutate.mockRejectedValueOnce(new Error('away'));
  const result = controls();
  await start(result, app('outlook'));
  expect([names(result), notices()]).toEqual([[null, null], ['OUTLOOK connected.']]);
});

it('leaves one app for another without a word, and stops when the user cancels', async () => {
  const result = controls();
  await start(result, app('outlook'));
  await start(result, app('slack'));
  expect(names(result)).toEqual([null, 'slack']);
  act(() => result.current.onCancelAuthorization?.());
  connector.get.mockClear();
  await pass(6 * 60_000);
  expect([names(result), notices(), connector.get.mock.calls.length]).toEqual([[null, null], [], 0]);
});

it.each([
  ['oauth2', 'Authorization is taking longer than expected. Refresh after finishing in the browser.'],
  ['messaging', 'Connection is taking longer than expected. Refresh after sending the message.'],
])('says what to do when %s takes too long', async (authType, notice) => {
  const messaging = { platform: '', recipient: '', bindings: [], connect: { request_id: '', message: '', expires_at: 1e11, url: 'sms:1' } };
  const result = controls();
  await start(result, app('outlook', authType, { messaging }));
  await pass(5 * 60_000);
  expect([names(result), notices(), connectorsQuery.mutate.mock.calls.length]).toEqual([[null, null], [notice], 1]);
});

it('has a prepared message only sent while it counts', async () => {
  const message = (expires_at: number, url: string) => ({ request_id: '', message: '', expires_at, url });
  const fresh = { bindings: [], connect: { url: 'sms:new' } };
  connector.get.mockResolvedValue({ error: 1, connector: { ...entry(2), messaging: fresh } });
  const result = controls();
  for (const seconds of [60, -1]) {
    const connect = message(Date.now() / 1000 + seconds, 'sms:listed');
    await start(result, app('outlook', 'messaging', { messaging: { platform: '', recipient: '', bindings: [], connect } }));
  }
  expect(openUrl.mock.calls).toEqual([['sms:listed'], ['sms:new']]);
});

it('asks for a key, and says why one was refused', async () => {
  const result = controls();
  expect((await start(result, app('notes', 'api_key')))()).toBe('api-key-required');
  expect(names(result)).toEqual([null, null]);
  const connect = async () => {
    const connected = result.current.onConnectApiKey?.(app('notes', 'api_key'), 'k');
    await pass(3500);
    return connected;
  };
  connector.connect.mockResolvedValueOnce({ error: 4, message: 'No such key' });
  expect(await connect()).toBe(false);
  expect(toastQueue.getSnapshot()[0]?.content).toMatchObject({ title: 'Could not connect NOTES.', description: 'No such key' });
  // The list may lag behind.
  expect(await connect()).toBe(true);
  expect(connectorsQuery.mutate).toHaveBeenCalledTimes(3);
});

it('disconnects once the user has agreed, and tells when that fails', async () => {
  const result = controls();
  await act(() => result.current.onDisconnect?.(app('outlook')));
  connector.disconnect.mockResolvedValue({ error: 4, message: 'Not now' });
  await act(() => result.current.onDisconnect?.(app('outlook')));
  expect(notices()).toEqual(expect.arrayContaining(['OUTLOOK disconnected.', 'Could not disconnect OUTLOOK.']));
  vi.mocked(confirm).mockResolvedValueOnce(false);
  await act(() => result.current.onDisconnect?.(app('outlook')));
  expect([names(result), connector.disconnect.mock.calls.length]).toEqual([[null, null], 2]);
});

it('says whether a failed reading is final', async () => {
  connector.get.mockResolvedValue({ error: 4, message: 'No such app' });
  await expect(connectorSdk.get('x')).rejects.toMatchObject({ name: 'ZeluApiError', message: 'No such app' });
  connector.get.mockResolvedValue({ error: 5, message: 'status 4' });
  await expect(connectorSdk.get('x')).rejects.toMatchObject({ name: 'Error', message: expect.stringContaining('Check your connection') });
});

it('has words for numbers of the service that it doesn’t know', () => {
  const app = connectorForView({ ...entry(17), authType: -1 } as never);
  expect(app).toMatchObject({ status: 'unknown', auth_type: 'unknown', messaging: undefined });
});

it('shares one subscription among all listeners, and opens another only after its end', async () => {
  const order: string[] = [];
  connector.subscribe.mockImplementation(async () => void order.push('subscribe'));
  connector.unsubscribe.mockImplementation(async () => void order.push('unsubscribe'));
  const [first, second] = [vi.fn(), vi.fn()];
  const ends = [first, second].map((listener) => subscribeConnectorSnapshots(listener));
  ends[0]?.();
  ends[1]?.();
  ends[1]?.();
  const end = subscribeConnectorSnapshots(first);
  await pass();
  expect(order).toEqual(['subscribe', 'unsubscribe', 'subscribe']);
  end();
});
