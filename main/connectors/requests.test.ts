import { expect, it, vi } from 'vitest';
import type { StreamEvent } from '../../common/service.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import { registerConnectorIpc } from './requests.ts';

function setUp() {
  const getConnector = vi.fn(async () => ({ error: 1 }));
  const connectConnector = vi.fn(async () => ({ error: 1 }));
  const streams: { callback: (event: StreamEvent<unknown>) => void; cancelled: boolean }[] = [];
  const subscribeConnectors = (_: unknown, callback: (event: StreamEvent<unknown>) => void) => {
    const stream = { callback, cancelled: false };
    streams.push(stream);
    return () => {
      stream.cancelled = true;
    };
  };
  const pushed: object[] = [];
  const page = { id: 1, onEnd: () => () => {}, window: { push: (_: string, value: object) => pushed.push(value) } };
  const handlers = new Map<string, (payload: unknown, sender: PageDocument) => unknown>();
  const requests = { handle: (channel: string, handler: never) => void handlers.set(channel, handler) } as RequestRegistry;
  registerConnectorIpc(requests, { connector: { getConnector, connectConnector, subscribeConnectors } as never });
  return {
    getConnector,
    connectConnector,
    streams,
    pushed,
    ask: async (method: string, payload?: unknown) => handlers.get(`connector.${method}`)?.(payload, page as never),
  };
}

it('asks for an app by its trimmed name only', async () => {
  const { ask, getConnector } = setUp();
  await ask('get', ' outlook ');
  expect(getConnector).toHaveBeenCalledExactlyOnceWith({ name: 'outlook' });
  for (const name of [' ', 7, undefined, `${'a'.repeat(200)} `]) await expect(ask('get', name)).rejects.toThrow('Invalid connector name');
});

it('hands on a key as it is, and looks at it before the name', async () => {
  const { ask, connectConnector } = setUp();
  await ask('connect', { name: ' notes ', apiKey: ' key ' });
  await ask('connect', { name: 'notes', apiKey: '' });
  expect(connectConnector.mock.calls).toEqual([[{ name: 'notes', apiKey: ' key ' }], [{ name: 'notes', apiKey: '' }]]);
  await expect(ask('connect', { name: '', apiKey: 'a'.repeat(16_385) })).rejects.toThrow('Invalid connector API key');
  await expect(ask('connect', { name: '', apiKey: '' })).rejects.toThrow('Invalid connector name');
});

it('shows a page the list as it changes, by one stream', async () => {
  const { ask, streams, pushed } = setUp();
  await ask('subscribe');
  await ask('subscribe');
  expect(streams.map(({ cancelled }) => cancelled)).toEqual([true, false]);
  const catalog = { connectors: [], fromServer: true };
  streams[0]?.callback({ type: 'message', value: catalog });
  streams[1]?.callback({ type: 'message', value: catalog });
  streams[1]?.callback({ type: 'completed' });
  expect(pushed).toMatchObject([{ type: 'snapshot', value: catalog }]);
  expect(streams[1]?.cancelled).toBe(true);
});
