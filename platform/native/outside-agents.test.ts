import { expect, it, vi } from 'vitest';
import { type CallResult, Status } from '../../common/service.ts';
import { GetAccessTokenError } from '../../common/services/auth.ts';
import { ConnectAgentCodeError, ConnectAgentCodeResponse, ListMcpKeysError } from '../../common/services/outside-agents/outside-agents.ts';
import { outsideAgentMethods } from './outside-agents.ts';
import type { Session } from './session.ts';
import type { SignedInLine } from './signed-in-line.ts';

const { GET_ACCESS_TOKEN_ERROR_OK: SIGNED_IN, GET_ACCESS_TOKEN_ERROR_SIGNED_OUT: SIGNED_OUT } = GetAccessTokenError;

function prepare(answer: Promise<CallResult>, error: number = SIGNED_IN) {
  const call = vi.fn(() => answer);
  const session = { accessToken: () => ({ error, accessToken: '' }) };
  return { call, methods: outsideAgentMethods({ call } as unknown as SignedInLine, session as unknown as Session, 20) };
}

it('hands on what the service answers', async () => {
  const payload = ConnectAgentCodeResponse.encode(ConnectAgentCodeResponse.create({ error: 1, agentName: 'Ada' })).finish();
  const { methods } = prepare(Promise.resolve({ status: Status.OK, payload }));
  expect(await methods.connectAgentCode?.({ code: 'x' })).toMatchObject({ error: 1, agentName: 'Ada' });
});

it('never asks twice when no answer comes', async () => {
  const { call, methods } = prepare(new Promise(() => {}));
  const { CONNECT_AGENT_CODE_ERROR_UNAVAILABLE: error } = ConnectAgentCodeError;
  expect(await methods.connectAgentCode?.({ code: 'x' })).toMatchObject({ error });
  expect(call).toHaveBeenCalledTimes(1);
});

it('says in the words of each method that nobody is signed in', async () => {
  const { methods } = prepare(Promise.resolve({ status: Status.FAILED }), SIGNED_OUT);
  expect(await methods.listMcpKeys?.({})).toMatchObject({ error: ListMcpKeysError.LIST_MCP_KEYS_ERROR_SIGNED_OUT });
});
