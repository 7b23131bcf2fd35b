import { type BridgeFailure, failure } from '../../common/bridge-result.ts';
import { createLogger } from '../../common/logger.ts';
import { isRecord } from '../../common/loose-values.ts';
import type { AgentHandBack } from '../../common/outside-agents.ts';
import { isOpenableReturnUrl } from '../../common/return-address.ts';
import * as Agents from '../../common/services/outside-agents/outside-agents.ts';
import { guarded, unavailable } from '../bridge/answers.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';
import { connectionFromMessage, keyFromMessage, optionFromMessage } from './records.ts';

/**
 * The pages' requests for what agents outside of Zelu may do with the user's memory, each one call of their service.
 * No key, code, handoff or return address is kept, logged or reported here.
 */

const logger = createLogger('external-agent');

/** By the end of the outcome's name, as its number differs from method to method. */
const REASONS: Readonly<Record<string, string>> = {
  SIGNED_OUT: 'signed-out',
  INVALID_INPUT: 'invalid',
  FEATURE_DISABLED: 'feature-disabled',
  NOT_FOUND: 'not-found',
  INVALID_CODE: 'invalid-code',
  RATE_LIMITED: 'rate-limited',
  UNAVAILABLE: 'unavailable',
};

interface Outcome {
  readonly error: number;
  readonly message: string;
}

/** The failure in an answer. An outcome that isn't known is none that succeeded. */
function refusalIn(outcomes: Readonly<Record<number, string>>, { error, message }: Outcome): BridgeFailure | undefined {
  const name = outcomes[error]?.split('_ERROR_')[1] ?? '';
  return name === 'OK' ? undefined : failure(REASONS[name] ?? 'rejected', message);
}

const value = <T>(value: T) => ({ ok: true as const, value });

const textArgument = (value: unknown): string => (typeof value === 'string' ? value : '');

function createRequestToMessage(creation: unknown): Agents.CreateMcpKeyRequest {
  const { name, lifetime } = isRecord(creation) ? creation : {};
  const { kind, days } = isRecord(lifetime) ? lifetime : {};
  const request = Agents.CreateMcpKeyRequest.create({ name: textArgument(name) });
  if (kind === 'days') return { ...request, lifetime: { $case: 'expiresInDays', expiresInDays: days as number } };
  return kind === 'untilRevoked' ? { ...request, lifetime: { $case: 'untilRevoked', untilRevoked: true } } : request;
}

interface AgentHost {
  /** Fails when no program of the system opens the address. */
  openExternal(url: string): Promise<void>;
}

/** Leads the user's browser back to the agent that waits there for the decision. */
async function handBack(openUrl: string, { openExternal }: AgentHost): Promise<AgentHandBack> {
  if (openUrl === '') return 'none';
  if (!isOpenableReturnUrl(openUrl)) {
    logger.warn('agent sign-in: return address refused');
    return 'refused';
  }
  try {
    await openExternal(openUrl);
    return 'opened';
  } catch {
    logger.warn('agent sign-in: return address could not be opened');
    return 'refused';
  }
}

/** A failure of these calls could name what nobody else may read. */
async function guardedSignIn<A>(origin: string, run: () => Promise<A>): Promise<A | BridgeFailure> {
  try {
    return await run();
  } catch {
    return { ...unavailable(new Error('agent sign-in call failed'), origin), message: 'sdk call failed' };
  }
}

export function registerExternalAgentIpc(requests: RequestRegistry, { externalAgent }: Pick<ZeluClient, 'externalAgent'>, host: AgentHost) {
  registerKeys(requests, externalAgent);
  registerConnections(requests, externalAgent);
  registerSignIn(requests, externalAgent, host);
}

type Service = ZeluClient['externalAgent'];

const WITHOUT_KEY = failure('rejected', 'the SDK answered OK without a key');

function registerKeys(requests: RequestRegistry, agents: Service): void {
  requests.handle(
    'externalAgent.listMcpKeys',
    guarded('external-agent-list-keys', async () => {
      const answer = await agents.listMcpKeys({});
      return refusalIn(Agents.ListMcpKeysError, answer) ?? value(answer.keys.map(keyFromMessage));
    }),
  );
  requests.handle(
    'externalAgent.createMcpKey',
    guarded('external-agent-create-key', async (creation: unknown) => {
      const answer = await agents.createMcpKey(createRequestToMessage(creation));
      const { key, apiKey, mcpUrl } = answer;
      const refusal = refusalIn(Agents.CreateMcpKeyError, answer);
      if (refusal) return refusal;
      return key ? value({ key: keyFromMessage(key), apiKey, mcpUrl }) : WITHOUT_KEY;
    }),
  );
  requests.handle(
    'externalAgent.revokeMcpKey',
    guarded('external-agent-revoke-key', async (keyId: unknown) => {
      const answer = await agents.revokeMcpKey({ keyId: textArgument(keyId) });
      const refusal = refusalIn(Agents.RevokeMcpKeyError, answer);
      if (refusal) return refusal;
      return answer.key ? value(keyFromMessage(answer.key)) : WITHOUT_KEY;
    }),
  );
  requests.handle(
    'externalAgent.listMcpAccessHistory',
    guarded('external-agent-access-history', async () => {
      const answer = await agents.listMcpAccessHistory({});
      return refusalIn(Agents.ListMcpAccessHistoryError, answer) ?? value(answer.records);
    }),
  );
}

function registerConnections(requests: RequestRegistry, agents: Service): void {
  requests.handle(
    'externalAgent.listConnectOptions',
    guarded('external-agent-list-connect-options', async () => {
      const answer = await agents.listConnectOptions({});
      return refusalIn(Agents.ListConnectOptionsError, answer) ?? value(answer.options.map(optionFromMessage));
    }),
  );
  requests.handle(
    'externalAgent.listConnections',
    guarded('external-agent-list-connections', async () => {
      const answer = await agents.listConnections({});
      return refusalIn(Agents.ListConnectionsError, answer) ?? value(answer.connections.map(connectionFromMessage));
    }),
  );
  requests.handle(
    'externalAgent.endConnection',
    guarded('external-agent-end-connection', async (connectionId: unknown) => {
      const answer = await agents.endConnection({ connectionId: textArgument(connectionId) });
      const refusal = refusalIn(Agents.EndConnectionError, answer);
      if (refusal) return refusal;
      if (!answer.connection) return failure('rejected', 'the SDK answered OK without a connection');
      return value(connectionFromMessage(answer.connection));
    }),
  );
  requests.handle(
    'externalAgent.disconnectAllAgents',
    guarded('external-agent-disconnect-all', async () => {
      const answer = await agents.disconnectAllConnections({});
      const { connectionsEnded, keysRevoked } = answer;
      return refusalIn(Agents.DisconnectAllConnectionsError, answer) ?? value({ connectionsEnded, keysRevoked });
    }),
  );
}

function registerSignIn(requests: RequestRegistry, agents: Service, host: AgentHost): void {
  requests.handle(
    'externalAgent.createConnectCode',
    guarded('external-agent-create-connect-code', async (agent: unknown) => {
      const answer = await agents.createConnectCode({ agent: textArgument(agent) });
      const { connectMessage: message, expiresAt } = answer;
      return refusalIn(Agents.CreateConnectCodeError, answer) ?? value({ message, expiresAt });
    }),
  );
  requests.handle(
    'externalAgent.lookupAgentCode',
    guarded('external-agent-lookup-agent-code', async (code: unknown) => {
      const answer = await agents.lookupAgentCode({ code: textArgument(code) });
      const { agentName, scopes, expiresIn } = answer;
      return refusalIn(Agents.LookupAgentCodeError, answer) ?? value({ agentName, scopes, expiresIn });
    }),
  );
  requests.handle(
    'externalAgent.connectAgentCode',
    guarded('external-agent-connect-agent-code', async (code: unknown) => {
      const answer = await agents.connectAgentCode({ code: textArgument(code) });
      const { agentName, scopes } = answer;
      return refusalIn(Agents.ConnectAgentCodeError, answer) ?? value({ agentName, scopes });
    }),
  );
  requests.handle('externalAgent.getAgentSignIn', (handoff: unknown) =>
    guardedSignIn('external-agent-get-agent-sign-in', async () => {
      const answer = await agents.getAgentSignIn({ handoff: textArgument(handoff) });
      const { agentName, scopes, fromLink, destination, expiresAt } = answer;
      const refusal = refusalIn(Agents.GetAgentSignInError, answer);
      return refusal ?? value({ agentName, scopes, fromLink, destination: destination || null, expiresAt });
    }),
  );
  requests.handle('externalAgent.decideAgentSignIn', (decision: unknown) =>
    guardedSignIn('external-agent-decide-agent-sign-in', async () => {
      const { handoff, approve } = isRecord(decision) ? decision : {};
      const answer = await agents.decideAgentSignIn({ handoff: textArgument(handoff), approve: approve === true });
      return refusalIn(Agents.DecideAgentSignInError, answer) ?? value({ handBack: await handBack(answer.openUrl, host) });
    }),
  );
}
