// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { startI18n } from '../i18n/language.ts';
import { queryCache } from '../server/query-cache.ts';
import { type ConfirmRequest, dismissActiveAlert, getActiveAlert } from '../ui/dialogs/alert-queue.ts';
import { notify } from '../ui/notices/notify.ts';
import { agentsFromOptions } from './queries.ts';
import { useSettingsMcpKeys } from './use-settings-mcp-keys.ts';

const value = (value: unknown) => ({ ok: true, value });
const failed = (reason: string) => ({ ok: false, reason, message: '' });
const key = { keyId: 'k', name: 'Laptop', keyHint: '…x', status: 'active', expiresAt: null, lastUsedAt: null, createdAt: 1 };
const connection = { connectionId: 'c', kind: 'oauth', name: 'Agent', status: 'active', expiresAt: null, lastUsedAt: null, createdAt: 1 };
const route = { method: 'key', evidence: 'lab', steps: [], copyText: null, connectCode: true };

const api = {
  listMcpKeys: vi.fn(),
  listMcpAccessHistory: vi.fn(),
  listConnectOptions: vi.fn(),
  listConnections: vi.fn(),
  createMcpKey: vi.fn(),
  revokeMcpKey: vi.fn(),
  endConnection: vi.fn(),
  disconnectAllAgents: vi.fn(),
};
const told = { success: vi.fn(), error: vi.fn() };

beforeAll(startI18n);
beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(notify, 'success').mockImplementation(told.success);
  vi.spyOn(notify, 'error').mockImplementation(told.error);
  vi.stubGlobal('zelu', { externalAgent: api });
  api.listMcpKeys.mockResolvedValue(value([key]));
  api.listMcpAccessHistory.mockResolvedValue(value([]));
  api.listConnectOptions.mockResolvedValue(value([{ id: 'a', name: 'A', description: ' ', routes: [route] }]));
  api.listConnections.mockResolvedValue(value([connection, { ...connection, connectionId: 'old', status: 'revoked' }]));
});
afterEach(() => {
  cleanup();
  queryCache.clear();
  vi.restoreAllMocks();
  vi.clearAllMocks();
  vi.unstubAllGlobals();
});

async function show(enabled = true) {
  const { result } = renderHook(() => useSettingsMcpKeys({ enabled }));
  await act(async () => {});
  return result;
}

/** Agrees to the question that is asked. */
const agree = () =>
  act(async () => {
    const question = getActiveAlert() as ConfirmRequest;
    await question.action?.(false);
    question.resolve(true);
    dismissActiveAlert();
  });

it('leaves out what can’t be shown of the ways to connect', () => {
  const options = [
    { id: 'a', name: 'A', description: ' For all ', routes: [route, { ...route, method: 'message', evidence: 'tested', copyText: 'Hi' }] },
    { id: 'b', name: 'B', description: null, routes: [{ ...route, method: 'message' }] },
    { id: 'c', name: 'C', description: null, routes: [{ ...route, method: 'pigeon', copyText: 'Hi' }] },
  ];
  expect(agentsFromOptions(options as never)).toEqual([
    {
      id: 'a',
      name: 'A',
      description: 'For all',
      routes: [
        { ...route, evidence: 'untested', connectCode: false },
        { ...route, method: 'message', evidence: 'tested', copyText: 'Hi' },
      ],
    },
  ]);
});

it('goes on with the keys when the history or the picker can’t be read', async () => {
  api.listMcpAccessHistory.mockResolvedValue(failed('rejected'));
  api.listConnectOptions.mockResolvedValue(failed('unsupported'));
  const { current } = await show();
  expect(current).toMatchObject({ data: { keys: [key], records: null }, controls: { loading: false }, error: null });
  expect(current.data?.agents).toBeUndefined();
  expect(api.listConnections).not.toHaveBeenCalled();
});

it('asks for nothing while agents may not come in', async () => {
  expect((await show(false)).current).toMatchObject({ data: undefined, error: null });
  expect(api.listMcpKeys).not.toHaveBeenCalled();
});

it.each([
  ['a key that has gone', 'not-found', true],
  ['a key that the service keeps', 'rejected', false],
])('ends %s', async (_, reason, isEnded) => {
  api.revokeMcpKey.mockResolvedValue(failed(reason));
  const result = await show();
  act(() => result.current.controls.onRevokeKey?.(key as never));
  await agree();
  expect([told.success.mock.calls.length, told.error.mock.calls.length]).toEqual(isEnded ? [1, 0] : [0, 1]);
  expect(result.current.controls.busyKeyId).toBeNull();
});

it('says that not everything was disconnected, whatever the reason', async () => {
  api.disconnectAllAgents.mockResolvedValue(failed('not-found'));
  const result = await show();
  expect(result.current.data).toMatchObject({ connections: [{ connectionId: 'c' }], pastConnections: [{ connectionId: 'old' }] });
  act(() => result.current.controls.onDisconnectAll?.());
  await agree();
  expect([told.success.mock.calls, told.error.mock.calls]).toEqual([[], [['Could not disconnect your agents.']]]);
});

it.each([
  ['unavailable', 'The request timed out. Check the list before trying again — the key may already exist.'],
  ['rate-limited', 'Too many requests. Try again in a moment.'],
  ['rejected', 'Could not create the key.'],
])('asks once for a key of 30 days, and looks whether it is there after "%s"', async (reason, text) => {
  api.createMcpKey.mockResolvedValue(failed(reason));
  const result = await show();
  const reads = api.listMcpKeys.mock.calls.length;
  await act(async () => expect(await result.current.controls.onCreateKey?.('Laptop', 'default')).toBeNull());
  expect(api.createMcpKey.mock.calls).toEqual([[{ name: 'Laptop', lifetime: { kind: 'days', days: 30 } }]]);
  expect(told.error.mock.calls).toEqual([[text]]);
  expect(api.listMcpKeys.mock.calls.length).toBe(reads + 1);
});
