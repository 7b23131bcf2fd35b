import type { AgentConnection, AgentConnectMethod, AgentConnectOption, AgentKey, AgentKeyStatus } from '../../common/outside-agents.ts';
import {
  type McpConnection,
  McpConnectionKind,
  McpConnectMethod,
  type McpConnectOption,
  type McpKey,
  McpKeyStatus,
} from '../../common/services/outside-agents/outside-agents.ts';

/** What the pages see of the service's records. */

const STATUSES: Readonly<Record<number, AgentKeyStatus>> = {
  [McpKeyStatus.MCP_KEY_STATUS_ACTIVE]: 'active',
  [McpKeyStatus.MCP_KEY_STATUS_EXPIRED]: 'expired',
  [McpKeyStatus.MCP_KEY_STATUS_REVOKED]: 'revoked',
};
const statusFromMessage = (status: number): AgentKeyStatus => STATUSES[status] ?? 'unknown';

const METHODS: Readonly<Record<number, AgentConnectMethod>> = {
  [McpConnectMethod.MCP_CONNECT_METHOD_MESSAGE]: 'message',
  [McpConnectMethod.MCP_CONNECT_METHOD_CONNECTOR]: 'connector',
  [McpConnectMethod.MCP_CONNECT_METHOD_KEY]: 'key',
};

type Times = Pick<AgentKey, 'expiresAt' | 'lastUsedAt' | 'createdAt'>;
const timesOf = ({ expiresAt, lastUsedAt, createdAt }: Pick<McpKey, keyof Times>): Times => ({
  expiresAt: expiresAt ?? null,
  lastUsedAt: lastUsedAt ?? null,
  createdAt,
});

export const keyFromMessage = (key: McpKey): AgentKey => ({ ...key, ...timesOf(key), status: statusFromMessage(key.status) });

/** A way that this version doesn't know is left out. */
export const optionFromMessage = ({ id, name, description, routes }: McpConnectOption): AgentConnectOption => ({
  id,
  name,
  description: description ?? null,
  routes: routes.flatMap((route) => {
    const method = METHODS[route.method];
    return method ? [{ ...route, method, copyText: route.copyText ?? null }] : [];
  }),
});

/** One of a kind that this version doesn't know can still be ended. */
export const connectionFromMessage = (connection: McpConnection): AgentConnection => ({
  connectionId: connection.connectionId,
  kind: connection.kind === McpConnectionKind.MCP_CONNECTION_KIND_KEY ? 'key' : 'oauth',
  name: connection.name,
  status: statusFromMessage(connection.status),
  ...timesOf(connection),
});
