import { expect, it, vi } from 'vitest';
import { isOpenableReturnUrl } from '../../common/return-address.ts';
import * as Agents from '../../common/services/outside-agents/outside-agents.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';
import { registerExternalAgentIpc } from './requests.ts';

vi.mock('../analytics/analytics.ts', async (load) => ({
  ...(await load<object>()),
  captureMainException: (...report: unknown[]) => reports.push(report),
}));
const reports: unknown[] = [];

function setUp(answers: Partial<Record<keyof ZeluClient['externalAgent'], unknown>>, openExternal = async (_: string) => {}) {
  const service = Object.fromEntries(Object.entries(answers).map(([name, answer]) => [name, vi.fn(async () => answer)]));
  const handlers = new Map<string, (payload: unknown, sender: PageDocument) => unknown>();
  const requests = { handle: (channel: string, handler: never) => void handlers.set(channel, handler) } as RequestRegistry;
  registerExternalAgentIpc(requests, { externalAgent: service as unknown as ZeluClient['externalAgent'] }, { openExternal });
  return {
    service,
    ask: async (method: string, payload?: unknown) => handlers.get(`externalAgent.${method}`)?.(payload, {} as PageDocument),
  };
}

it.each([
  ['listMcpKeys', 0, 'rejected'],
  ['listMcpKeys', 4, 'rate-limited'],
  ['createMcpKey', 4, 'feature-disabled'],
  ['revokeMcpKey', 5, 'not-found'],
  ['lookupAgentCode', 5, 'invalid-code'],
  ['endConnection', 8, 'unavailable'],
  ['getAgentSignIn', 2, 'signed-out'],
  ['connectAgentCode', 99, 'rejected'],
] as const)('tells the outcome of %s with the number %i as "%s"', async (method, error, reason) => {
  expect(await setUp({ [method]: { error, message: 'because' } }).ask(method)).toEqual({ ok: false, reason, message: 'because' });
});

it('hands on a new key once, with the lifetime that the user chose', async () => {
  const key = Agents.McpKey.create({ keyId: 'k', status: 1, createdAt: 5 });
  const { ask, service } = setUp({
    createMcpKey: { error: 1, key, apiKey: 'secret', mcpUrl: 'http://127.0.0.1/' },
    revokeMcpKey: { error: 1 },
  });
  expect(await ask('createMcpKey', { name: 'Laptop', lifetime: { kind: 'days', days: 30 } })).toMatchObject({
    ok: true,
    value: { apiKey: 'secret', key: { keyId: 'k', status: 'active', expiresAt: null } },
  });
  for (const lifetime of [{ kind: 'untilRevoked' }, { kind: 'for good' }, undefined]) await ask('createMcpKey', { name: 7, lifetime });
  expect(service.createMcpKey?.mock.calls).toEqual([
    [{ name: 'Laptop', lifetime: { $case: 'expiresInDays', expiresInDays: 30 } }],
    [{ name: '', lifetime: { $case: 'untilRevoked', untilRevoked: true } }],
    [{ name: '' }],
    [{ name: '' }],
  ]);
  expect(await ask('revokeMcpKey', 7)).toMatchObject({ reason: 'rejected', message: 'the SDK answered OK without a key' });
  expect(service.revokeMcpKey).toHaveBeenCalledWith({ keyId: '' });
});

it('lists what it knows by another name only, and leaves out ways that it doesn’t know', async () => {
  const routes = [Agents.McpConnectRoute.create({ method: 9 }), Agents.McpConnectRoute.create({ method: 3 })];
  const { ask } = setUp({
    listConnections: { error: 1, connections: [Agents.McpConnection.create({ connectionId: 'c', kind: 7, status: 4, scopes: ['all'] })] },
    listConnectOptions: { error: 1, options: [Agents.McpConnectOption.create({ id: 'a', routes })] },
  });
  const connection = { connectionId: 'c', kind: 'oauth', name: '', status: 'unknown', expiresAt: null, lastUsedAt: null, createdAt: 0 };
  expect(await ask('listConnections')).toEqual({ ok: true, value: [connection] });
  expect(await ask('listConnectOptions')).toMatchObject({ value: [{ description: null, routes: [{ method: 'key', copyText: null }] }] });
});

it('approves a sign-in only for a plain yes, and leads back to the agent after either decision', async () => {
  const opened: string[] = [];
  const decide = async (openUrl: string, approve: unknown) => {
    const { ask, service } = setUp({ decideAgentSignIn: { error: 1, openUrl } }, async (url) => {
      if (url.startsWith('gone:')) throw new Error(`No program opens ${url}`);
      opened.push(url);
    });
    const answer = (await ask('decideAgentSignIn', { handoff: 'h', approve })) as { value: { handBack: string } };
    return [service.decideAgentSignIn?.mock.calls[0]?.[0 as never], answer.value.handBack];
  };
  expect(await decide('', true)).toEqual([{ handoff: 'h', approve: true }, 'none']);
  expect(await decide('https://agent.example/back', 'true')).toEqual([{ handoff: 'h', approve: false }, 'opened']);
  expect(await decide('gone:back', true)).toEqual([{ handoff: 'h', approve: true }, 'refused']);
  expect(await decide('javascript:alert(1)', 1)).toEqual([{ handoff: 'h', approve: false }, 'refused']);
  expect(opened).toEqual(['https://agent.example/back']);
});

it('says nothing of what failed in a sign-in', async () => {
  const { ask } = setUp({});
  expect(await ask('getAgentSignIn', 'handoff-7')).toEqual({ ok: false, reason: 'unavailable', message: 'sdk call failed' });
  expect(reports).toEqual([[new Error('agent sign-in call failed'), { error_origin: 'external-agent-get-agent-sign-in' }]]);
});

it.each([
  ['https://agent.example/back?code=1', true],
  ['agent-app:/signed-in', true],
  ['http://', false],
  ['C:\\back', false],
  ['JavaScript:alert(1)', false],
  ['ZELU://chat', false],
  ['https://agent.example/a b', false],
  ['https://agent.example/\n', false],
  ['', false],
  [undefined, false],
])('takes %j as an address to go back to: %s', (url, isOpenable) => {
  expect(isOpenableReturnUrl(url)).toBe(isOpenable);
});
