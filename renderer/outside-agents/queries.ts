import { Generation } from '../../common/concurrency/generation.ts';
import type {
  AgentAccess,
  AgentConnection,
  AgentConnectMethod,
  AgentConnectOption,
  AgentConnectRoute,
  AgentKey,
} from '../../common/outside-agents.ts';
import { defineZeluQueryOperation } from '../../common/server/operations.ts';
import { sleep } from '../../common/time.ts';
import { queryCache } from '../server/query-cache.ts';
import { createZeluQueryKey, serializeKey } from '../server/query-keys.ts';
import { notifyZeluQueryInvalidations, type RevalidationOptions } from '../server/revalidation.ts';
import { currentUser } from '../store.ts';
import { askExternalAgents, bridged, unwrap } from './external-agent.ts';

/** What the settings show of the agents outside of Zelu. Times are Unix times in seconds. */

export type SettingsMcpKey = Omit<AgentKey, 'capabilities' | 'scope'>;
export type SettingsMcpAccessRecord = Omit<AgentAccess, 'refIds' | 'result'>;
export type SettingsMcpConnection = Omit<AgentConnection, 'status'>;

export interface SettingsMcpRoute extends AgentConnectRoute {
  readonly evidence: 'tested' | 'vendor_docs' | 'third_party' | 'untested';
}

export interface SettingsMcpAgent {
  readonly id: string;
  readonly name: string;
  readonly description?: string;
  /** Never empty. */
  readonly routes: readonly SettingsMcpRoute[];
}

export const keyToSettings = ({ capabilities: _, scope: __, ...key }: AgentKey): SettingsMcpKey => key;
const recordToSettings = ({ refIds: _, result: __, ...record }: AgentAccess): SettingsMcpAccessRecord => record;
const connectionToSettings = ({ status: _, ...connection }: AgentConnection): SettingsMcpConnection => connection;

const METHODS: readonly AgentConnectMethod[] = ['message', 'connector', 'key'];
const ROUTE_EVIDENCE: readonly string[] = ['tested', 'vendor_docs', 'third_party', 'untested'];

/** Nothing where the route can't be shown: without a text to copy, only keys lead anywhere. */
function routeToSettings(route: AgentConnectRoute): SettingsMcpRoute | undefined {
  const { method, evidence, copyText, connectCode } = route;
  if (!METHODS.includes(method) || (method !== 'key' && !copyText)) return undefined;
  return {
    ...route,
    evidence: (ROUTE_EVIDENCE.includes(evidence) ? evidence : 'untested') as SettingsMcpRoute['evidence'],
    connectCode: method === 'message' && connectCode,
  };
}

export const agentsFromOptions = (options: readonly AgentConnectOption[]): SettingsMcpAgent[] =>
  options.flatMap(({ id, name, description, routes }) => {
    const shown = routes.flatMap((route) => routeToSettings(route) ?? []);
    const text = description?.trim();
    return shown.length > 0 ? [{ id, name, ...(text && { description: text }), routes: shown }] : [];
  });

export const mcpKeysQuery = defineZeluQueryOperation('settings.mcp.keys', async () =>
  (await askExternalAgents((agents) => agents.listMcpKeys())).map(keyToSettings),
);

export const mcpAccessHistoryQuery = defineZeluQueryOperation('settings.mcp.accessHistory', async () =>
  (await askExternalAgents((agents) => agents.listMcpAccessHistory())).map(recordToSettings),
);

/** Servers that know no way to connect agents still have keys. */
const NO_PICKER: readonly string[] = ['unsupported', 'not-found', 'feature-disabled'];

export const mcpConnectOptionsQuery = defineZeluQueryOperation('settings.mcp.connectOptions', async () => {
  const result = await bridged((agents) => agents.listConnectOptions());
  return !result.ok && NO_PICKER.includes(result.reason) ? [] : agentsFromOptions(unwrap(result));
});

export const mcpConnectionsQuery = defineZeluQueryOperation('settings.mcp.connections', async () => {
  const connections = await askExternalAgents((agents) => agents.listConnections());
  const some = (isActive: boolean) => connections.filter(({ status }) => (status === 'active') === isActive).map(connectionToSettings);
  return { active: some(true), past: some(false) };
});

// Reading again

const INVALIDATION = 'external-agent:access';

/** For keys, connections and history. */
export const mcpRevalidation: RevalidationOptions = { onReconnect: true, onInvalidation: (keys) => keys.has(INVALIDATION) };

/** Reads again what of them is on screen. Nobody waits for it. */
export const refreshExternalAgents = (): void => void notifyZeluQueryInvalidations(new Set([INVALIDATION])).catch(() => {});

const ARRIVAL_READ_MS = 2500;
const waits = new Generation();

const signedInIds = () => {
  const { data } = queryCache.stateOf(serializeKey(createZeluQueryKey(mcpConnectionsQuery)));
  return (data as Awaited<ReturnType<typeof mcpConnectionsQuery>> | undefined)?.active.flatMap(({ kind, connectionId }) =>
    kind === 'oauth' ? [connectionId] : [],
  );
};

/**
 * An agent that was let in fetches its access by itself, a little later. Reads the lists on screen until it is there,
 * or until it has had the time, in milliseconds.
 */
export async function awaitExternalAgent(timeMs: number): Promise<void> {
  const [isLatest, isSameUser, end] = [waits.next(), currentUser(), Date.now() + timeMs];
  const known = signedInIds();
  while (isLatest() && isSameUser() && Date.now() < end) {
    refreshExternalAgents();
    await sleep(ARRIVAL_READ_MS);
    if (known && signedInIds()?.some((id) => !known.includes(id))) return refreshExternalAgents();
  }
}
