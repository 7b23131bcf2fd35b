// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { notify } from '../ui/notices/notify.ts';
import { type ConnectorView, connectorSdk } from './connectors.ts';
import { subscribeConnectorSnapshots } from './snapshots.ts';
import { useConnectorControls } from './use-connector-controls.ts';

vi.mock('react-i18next', () => ({ useTranslation: () => ({ t: (key: string) => key }) }));

const ENTRY = { name: 'outlook', displayName: 'Outlook', status: 2, authType: 1, connectedApps: [] };
const connector = {
  get: vi.fn(),
  startOAuth: vi.fn(),
  subscribe: vi.fn(async () => {}),
  unsubscribe: vi.fn(async () => {}),
  onSnapshot: vi.fn((_: unknown) => () => {}),
};
const openUrl = vi.fn(async (_: string) => ({ ok: true }));
const revalidate = vi.fn(async () => {});

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  for (const tone of ['info', 'success', 'error'] as const) vi.spyOn(notify, tone);
  connector.get.mockResolvedValue({ error: 1, connector: ENTRY });
  connector.startOAuth.mockResolvedValue({ error: 1, url: 'https://connect.example/authorize' });
  vi.stubGlobal('zelu', { connector, external: { openUrl } });
});
afterEach(() => vi.useRealTimers());

const app = (name: string) => ({ name, display_name: '', auth_type: 'oauth2' }) as ConnectorView;
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

async function connect(name = 'outlook') {
  const { result } = renderHook(() => useConnectorControls({ enabled: true, revalidate, showConnectedToast: false }));
  act(() => result.current.onStartAuthorization?.(app(name)));
  await pass(0);
  return result;
}

it('follows a connection until the user has allowed it in the browser', async () => {
  const controls = await connect();
  expect(openUrl).toHaveBeenCalledExactlyOnceWith('https://connect.example/authorize');
  expect(controls.current).toMatchObject({ busyName: null, authorizingName: 'outlook' });
  connector.get.mockResolvedValue({ error: 1, connector: { ...ENTRY, status: 1 } });
  await pass(2000);
  expect([controls.current.authorizingName, revalidate.mock.calls.length]).toEqual([null, 1]);
});

it('gives up after five minutes, or at once when the user cancels', async () => {
  const controls = await connect();
  await pass(5 * 60_000);
  expect(controls.current.authorizingName).toBeNull();
  expect(notify.info).toHaveBeenLastCalledWith('settings.connectors.oauthTimedOut');

  act(() => controls.current.onStartAuthorization?.(app('slack')));
  await pass(0);
  act(() => controls.current.onCancelAuthorization?.());
  connector.get.mockClear();
  await pass(60_000);
  expect([controls.current.authorizingName, connector.get.mock.calls.length]).toEqual([null, 0]);
});

it.each([
  ['the service refuses', { error: 4, message: 'No such app' }, 'No such app'],
  ['the page is none of the web', { error: 1, url: 'file:///etc/passwd' }, 'Unable to open connector authorization'],
])('tells why nothing opens when %s', async (_, answer, description) => {
  connector.startOAuth.mockResolvedValue(answer);
  const controls = await connect();
  expect(notify.error).toHaveBeenCalledExactlyOnceWith('settings.connectors.connectFailed', { description });
  expect([openUrl.mock.calls.length, controls.current.busyName]).toEqual([0, null]);
});

it('says whether a failed reading is final', async () => {
  connector.get.mockResolvedValue({ error: 4, message: 'No such app' });
  await expect(connectorSdk.get('x')).rejects.toMatchObject({ name: 'ZeluApiError', message: 'No such app' });
  connector.get.mockResolvedValue({ error: 5, message: '' });
  await expect(connectorSdk.get('x')).rejects.toMatchObject({ name: 'Error', message: 'Connector request failed' });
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
  await pass(0);
  expect(order).toEqual(['subscribe', 'unsubscribe', 'subscribe']);
  end();
});
