import { numbered } from '../../native-enumerations.ts';

/** The same outcome has another number in each method. */

export const McpKeyStatus = numbered('MCP_KEY_STATUS', 'ACTIVE', 'EXPIRED', 'REVOKED');
export const McpConnectMethod = numbered('MCP_CONNECT_METHOD', 'MESSAGE', 'CONNECTOR', 'KEY');
export const McpConnectionKind = numbered('MCP_CONNECTION_KIND', 'KEY', 'OAUTH');

export const ListMcpKeysError = numbered(
  'LIST_MCP_KEYS_ERROR',
  'OK',
  'SIGNED_OUT',
  'FEATURE_DISABLED',
  'RATE_LIMITED',
  'REJECTED',
  'UNAVAILABLE',
);
export const CreateMcpKeyError = numbered(
  'CREATE_MCP_KEY_ERROR',
  'OK',
  'SIGNED_OUT',
  'INVALID_INPUT',
  'FEATURE_DISABLED',
  'RATE_LIMITED',
  'REJECTED',
  'UNAVAILABLE',
);
export const RevokeMcpKeyError = numbered(
  'REVOKE_MCP_KEY_ERROR',
  'OK',
  'SIGNED_OUT',
  'INVALID_INPUT',
  'FEATURE_DISABLED',
  'NOT_FOUND',
  'RATE_LIMITED',
  'REJECTED',
  'UNAVAILABLE',
);
export const ListMcpAccessHistoryError = numbered(
  'LIST_MCP_ACCESS_HISTORY_ERROR',
  'OK',
  'SIGNED_OUT',
  'FEATURE_DISABLED',
  'RATE_LIMITED',
  'REJECTED',
  'UNAVAILABLE',
);
export const ListConnectOptionsError = numbered(
  'LIST_CONNECT_OPTIONS_ERROR',
  'OK',
  'SIGNED_OUT',
  'FEATURE_DISABLED',
  'RATE_LIMITED',
  'REJECTED',
  'UNAVAILABLE',
);
export const ListConnectionsError = numbered(
  'LIST_CONNECTIONS_ERROR',
  'OK',
  'SIGNED_OUT',
  'FEATURE_DISABLED',
  'RATE_LIMITED',
  'REJECTED',
  'UNAVAILABLE',
);
export const EndConnectionError = numbered(
  'END_CONNECTION_ERROR',
  'OK',
  'SIGNED_OUT',
  'INVALID_INPUT',
  'FEATURE_DISABLED',
  'NOT_FOUND',
  'RATE_LIMITED',
  'REJECTED',
  'UNAVAILABLE',
);
export const CreateConnectCodeError = numbered(
  'CREATE_CONNECT_CODE_ERROR',
  'OK',
  'SIGNED_OUT',
  'INVALID_INPUT',
  'FEATURE_DISABLED',
  'RATE_LIMITED',
  'REJECTED',
  'UNAVAILABLE',
);
export const LookupAgentCodeError = numbered(
  'LOOKUP_AGENT_CODE_ERROR',
  'OK',
  'SIGNED_OUT',
  'INVALID_INPUT',
  'FEATURE_DISABLED',
  'INVALID_CODE',
  'RATE_LIMITED',
  'REJECTED',
  'UNAVAILABLE',
);
export const ConnectAgentCodeError = numbered(
  'CONNECT_AGENT_CODE_ERROR',
  'OK',
  'SIGNED_OUT',
  'INVALID_INPUT',
  'FEATURE_DISABLED',
  'INVALID_CODE',
  'RATE_LIMITED',
  'REJECTED',
  'UNAVAILABLE',
);
export const DisconnectAllConnectionsError = numbered(
  'DISCONNECT_ALL_CONNECTIONS_ERROR',
  'OK',
  'SIGNED_OUT',
  'FEATURE_DISABLED',
  'RATE_LIMITED',
  'REJECTED',
  'UNAVAILABLE',
);
export const GetAgentSignInError = numbered(
  'GET_AGENT_SIGN_IN_ERROR',
  'OK',
  'SIGNED_OUT',
  'INVALID_INPUT',
  'FEATURE_DISABLED',
  'NOT_FOUND',
  'RATE_LIMITED',
  'REJECTED',
  'UNAVAILABLE',
);
export const DecideAgentSignInError = numbered(
  'DECIDE_AGENT_SIGN_IN_ERROR',
  'OK',
  'SIGNED_OUT',
  'INVALID_INPUT',
  'FEATURE_DISABLED',
  'NOT_FOUND',
  'RATE_LIMITED',
  'REJECTED',
  'UNAVAILABLE',
);
