import { numbered } from '../../native-enumerations.ts';

export const McpKeyStatus = numbered('MCP_KEY_STATUS', 'ACTIVE', 'EXPIRED', 'REVOKED');
export const McpConnectMethod = numbered('MCP_CONNECT_METHOD', 'MESSAGE', 'CONNECTOR', 'KEY');
export const McpConnectionKind = numbered('MCP_CONNECTION_KIND', 'KEY', 'OAUTH');

/** The same outcome has another number in each of these, which differ in what a request can name wrongly. */
const ACCOUNT_OUTCOMES = ['OK', 'SIGNED_OUT', 'FEATURE_DISABLED', 'RATE_LIMITED', 'REJECTED', 'UNAVAILABLE'] as const;
const INPUT_OUTCOMES = ['OK', 'SIGNED_OUT', 'INVALID_INPUT', 'FEATURE_DISABLED', 'RATE_LIMITED', 'REJECTED', 'UNAVAILABLE'] as const;
const RECORD_OUTCOMES = [
  'OK',
  'SIGNED_OUT',
  'INVALID_INPUT',
  'FEATURE_DISABLED',
  'NOT_FOUND',
  'RATE_LIMITED',
  'REJECTED',
  'UNAVAILABLE',
] as const;
const CODE_OUTCOMES = [
  'OK',
  'SIGNED_OUT',
  'INVALID_INPUT',
  'FEATURE_DISABLED',
  'INVALID_CODE',
  'RATE_LIMITED',
  'REJECTED',
  'UNAVAILABLE',
] as const;

export const ListMcpKeysError = numbered('LIST_MCP_KEYS_ERROR', ...ACCOUNT_OUTCOMES);
export const CreateMcpKeyError = numbered('CREATE_MCP_KEY_ERROR', ...INPUT_OUTCOMES);
export const RevokeMcpKeyError = numbered('REVOKE_MCP_KEY_ERROR', ...RECORD_OUTCOMES);
export const ListMcpAccessHistoryError = numbered('LIST_MCP_ACCESS_HISTORY_ERROR', ...ACCOUNT_OUTCOMES);
export const ListConnectOptionsError = numbered('LIST_CONNECT_OPTIONS_ERROR', ...ACCOUNT_OUTCOMES);
export const ListConnectionsError = numbered('LIST_CONNECTIONS_ERROR', ...ACCOUNT_OUTCOMES);
export const EndConnectionError = numbered('END_CONNECTION_ERROR', ...RECORD_OUTCOMES);
export const CreateConnectCodeError = numbered('CREATE_CONNECT_CODE_ERROR', ...INPUT_OUTCOMES);
export const LookupAgentCodeError = numbered('LOOKUP_AGENT_CODE_ERROR', ...CODE_OUTCOMES);
export const ConnectAgentCodeError = numbered('CONNECT_AGENT_CODE_ERROR', ...CODE_OUTCOMES);
export const DisconnectAllConnectionsError = numbered('DISCONNECT_ALL_CONNECTIONS_ERROR', ...ACCOUNT_OUTCOMES);
export const GetAgentSignInError = numbered('GET_AGENT_SIGN_IN_ERROR', ...RECORD_OUTCOMES);
export const DecideAgentSignInError = numbered('DECIDE_AGENT_SIGN_IN_ERROR', ...RECORD_OUTCOMES);
