/*
 * Describes what goes in and out of the calls by which a user hands agents access to the memory.
 * Each `message` value lists its fields with a number and a kind, and `Of` derives the TypeScript
 * type of the same name from it. Three paths run through the messages: a key is created, listed
 * and revoked; a code is made for an agent, or is shown by one, looked up and then connected; a
 * sign-in is read by its `handoff` and then decided. `McpConnection` brings keys and signed-in
 * agents together. Every answer starts with an error from an enumeration and a text.
 */
import { bool, int32, int64, member, message, type Of, oneOf, optional, plain, repeated, string } from '../../messages.ts';
import {
  ConnectAgentCodeError,
  CreateConnectCodeError,
  CreateMcpKeyError,
  DecideAgentSignInError,
  DisconnectAllConnectionsError,
  EndConnectionError,
  GetAgentSignInError,
  ListConnectionsError,
  ListConnectOptionsError,
  ListMcpAccessHistoryError,
  ListMcpKeysError,
  LookupAgentCodeError,
  McpConnectionKind,
  McpConnectMethod,
  McpKeyStatus,
  RevokeMcpKeyError,
} from './enumerations.ts';

/** Times are Unix times in seconds. */

/** An access key as lists show it, never the key itself. Without `expiresAt` it lives until it is revoked. */
export const McpKey = message('McpKey', {
  keyId: plain(1, string),
  name: plain(2, string),
  keyHint: plain(3, string),
  capabilities: repeated(4, string),
  scope: plain(5, string),
  status: plain(6, McpKeyStatus),
  expiresAt: optional(7, int64),
  lastUsedAt: optional(8, int64),
  createdAt: plain(9, int64),
});
/**
 * Shares its name with the value above: TypeScript keeps types and values apart, so one import
 * brings both. As it is derived, a field changed in the value changes here too.
 */
export type McpKey = Of<typeof McpKey>;

/**
 * The list comes whole, with no cursor or offset. An empty `keys` doesn't tell whether the user
 * has none or the call failed, so `error` has to be read first.
 */
export const ListMcpKeysResponse = message('ListMcpKeysResponse', {
  error: plain(1, ListMcpKeysError),
  message: plain(2, string),
  keys: repeated(3, McpKey),
});
export type ListMcpKeysResponse = Of<typeof ListMcpKeysResponse>;

/**
 * `lifetime` holds one of two choices, a number of days or life until revocation. A key for 30
 * days carries 30 in `expiresInDays`; one made with `untilRevoked` has no `expiresAt` in its
 * `McpKey`. The numbers 2 and 3 of the choices go on from `name`, because they count within the
 * whole request.
 */
export const CreateMcpKeyRequest = message('CreateMcpKeyRequest', {
  name: plain(1, string),
  lifetime: oneOf({ expiresInDays: member(2, int32), untilRevoked: member(3, bool) }),
});
export type CreateMcpKeyRequest = Of<typeof CreateMcpKeyRequest>;

/** The complete `apiKey` comes here once, and never again. */
export const CreateMcpKeyResponse = message('CreateMcpKeyResponse', {
  error: plain(1, CreateMcpKeyError),
  message: plain(2, string),
  key: optional(3, McpKey),
  apiKey: plain(4, string),
  mcpUrl: plain(5, string),
});
/**
 * `McpKey` also travels in the answers that list and revoke keys. The complete key therefore has a
 * field here and must not move into that record.
 */
export type CreateMcpKeyResponse = Of<typeof CreateMcpKeyResponse>;

export const RevokeMcpKeyRequest = message('RevokeMcpKeyRequest', { keyId: plain(1, string) });
export type RevokeMcpKeyRequest = Of<typeof RevokeMcpKeyRequest>;

/**
 * Hands back the whole record, so a caller can replace the row with the same `keyId` and show its
 * new status without listing again.
 */
export const RevokeMcpKeyResponse = message('RevokeMcpKeyResponse', {
  error: plain(1, RevokeMcpKeyError),
  message: plain(2, string),
  key: optional(3, McpKey),
});
export type RevokeMcpKeyResponse = Of<typeof RevokeMcpKeyResponse>;

/** One use of the memory. It names neither what was searched for nor what was found. */
export const McpAccessRecord = message('McpAccessRecord', {
  keyId: plain(1, string),
  operation: plain(2, string),
  refIds: repeated(3, string),
  result: plain(4, string),
  itemCount: plain(5, int32),
  createdAt: plain(6, int64),
});
export type McpAccessRecord = Of<typeof McpAccessRecord>;

/**
 * A record names its key by `keyId` alone. To show the key's name, it has to be matched with the
 * `keys` of `ListMcpKeysResponse`.
 */
export const ListMcpAccessHistoryResponse = message('ListMcpAccessHistoryResponse', {
  error: plain(1, ListMcpAccessHistoryError),
  message: plain(2, string),
  records: repeated(3, McpAccessRecord),
});
export type ListMcpAccessHistoryResponse = Of<typeof ListMcpAccessHistoryResponse>;

/** One way to connect an agent. `connectCode` asks for a message with a code of its own in place of `copyText`. */
export const McpConnectRoute = message('McpConnectRoute', {
  method: plain(1, McpConnectMethod),
  evidence: plain(2, string),
  steps: repeated(3, string),
  copyText: optional(4, string),
  connectCode: plain(5, bool),
});
export type McpConnectRoute = Of<typeof McpConnectRoute>;

/** An agent of the picker, its routes in the order in which they are offered. */
export const McpConnectOption = message('McpConnectOption', {
  id: plain(1, string),
  name: plain(2, string),
  description: optional(3, string),
  routes: repeated(4, McpConnectRoute),
});
export type McpConnectOption = Of<typeof McpConnectOption>;

/**
 * `retryAfterSeconds` is a span and not a moment: 30 means half a minute from now, while the
 * fields ending in `At` are Unix times.
 */
export const ListConnectOptionsResponse = message('ListConnectOptionsResponse', {
  error: plain(1, ListConnectOptionsError),
  message: plain(2, string),
  retryAfterSeconds: optional(3, int32),
  options: repeated(4, McpConnectOption),
});
export type ListConnectOptionsResponse = Of<typeof ListConnectOptionsResponse>;

/** What can read the user's memory: an access key, or an agent that has signed in. Such an agent chose its `name` itself. */
export const McpConnection = message('McpConnection', {
  connectionId: plain(1, string),
  kind: plain(2, McpConnectionKind),
  name: plain(3, string),
  scopes: repeated(4, string),
  status: plain(5, McpKeyStatus),
  keyHint: optional(6, string),
  clientId: optional(7, string),
  clientUri: optional(8, string),
  expiresAt: optional(9, int64),
  lastUsedAt: optional(10, int64),
  createdAt: plain(11, int64),
});
export type McpConnection = Of<typeof McpConnection>;

/**
 * Keys and agents stand in one list, told apart by `kind`. What only some of them have, such as
 * `keyHint` or `clientId`, is optional in `McpConnection` and may be absent.
 */
export const ListConnectionsResponse = message('ListConnectionsResponse', {
  error: plain(1, ListConnectionsError),
  message: plain(2, string),
  retryAfterSeconds: optional(3, int32),
  connections: repeated(4, McpConnection),
});
export type ListConnectionsResponse = Of<typeof ListConnectionsResponse>;

/**
 * Serves both kinds of connection, so it needs no `kind`. The id is the `connectionId` of an
 * `McpConnection`.
 */
export const EndConnectionRequest = message('EndConnectionRequest', { connectionId: plain(1, string) });
export type EndConnectionRequest = Of<typeof EndConnectionRequest>;

export const EndConnectionResponse = message('EndConnectionResponse', {
  error: plain(1, EndConnectionError),
  message: plain(2, string),
  retryAfterSeconds: optional(3, int32),
  connection: optional(4, McpConnection),
});
export type EndConnectionResponse = Of<typeof EndConnectionResponse>;

/**
 * Belongs to the routes with `connectCode` set: the `connectMessage` of the answer then stands
 * where `copyText` would have been.
 */
export const CreateConnectCodeRequest = message('CreateConnectCodeRequest', { agent: plain(1, string) });
export type CreateConnectCodeRequest = Of<typeof CreateConnectCodeRequest>;

/** The message that the user gives to the agent, with a code that connects once. */
export const CreateConnectCodeResponse = message('CreateConnectCodeResponse', {
  error: plain(1, CreateConnectCodeError),
  message: plain(2, string),
  retryAfterSeconds: optional(3, int32),
  connectMessage: plain(4, string),
  code: plain(5, string),
  expiresIn: plain(6, int32),
  expiresAt: plain(7, int64),
});
export type CreateConnectCodeResponse = Of<typeof CreateConnectCodeResponse>;

/**
 * Pairs a scope with words for the user. `McpConnection` has the bare scopes only, so a
 * description can't be taken from there.
 */
export const McpAgentScope = message('McpAgentScope', { scope: plain(1, string), description: plain(2, string) });
export type McpAgentScope = Of<typeof McpAgentScope>;

/** Only reads whom a code belongs to that an agent has shown. */
export const LookupAgentCodeRequest = message('LookupAgentCodeRequest', { code: plain(1, string) });
export type LookupAgentCodeRequest = Of<typeof LookupAgentCodeRequest>;

/**
 * What the user can judge before connecting: who asks, and for what. `expiresIn` tells how long
 * the code still lasts, counted from the answer, so it grows stale while it is on screen.
 */
export const LookupAgentCodeResponse = message('LookupAgentCodeResponse', {
  error: plain(1, LookupAgentCodeError),
  message: plain(2, string),
  retryAfterSeconds: optional(3, int32),
  agentName: plain(4, string),
  scopes: repeated(5, McpAgentScope),
  expiresIn: plain(6, int32),
});
export type LookupAgentCodeResponse = Of<typeof LookupAgentCodeResponse>;

/**
 * Has the same single field as the lookup. The call it is sent with decides whether the code is
 * only read or is used to connect.
 */
export const ConnectAgentCodeRequest = message('ConnectAgentCodeRequest', { code: plain(1, string) });
export type ConnectAgentCodeRequest = Of<typeof ConnectAgentCodeRequest>;

/**
 * Fields 1 to 5 are those of `LookupAgentCodeResponse`, so one view can show both. There is no
 * `expiresIn`, since the code has done its work.
 */
export const ConnectAgentCodeResponse = message('ConnectAgentCodeResponse', {
  error: plain(1, ConnectAgentCodeError),
  message: plain(2, string),
  retryAfterSeconds: optional(3, int32),
  agentName: plain(4, string),
  scopes: repeated(5, McpAgentScope),
});
export type ConnectAgentCodeResponse = Of<typeof ConnectAgentCodeResponse>;

/**
 * Gives counts and no records. A list already on screen has to be fetched again to show the new
 * statuses.
 */
export const DisconnectAllConnectionsResponse = message('DisconnectAllConnectionsResponse', {
  error: plain(1, DisconnectAllConnectionsError),
  message: plain(2, string),
  retryAfterSeconds: optional(3, int32),
  connectionsEnded: plain(4, int32),
  keysRevoked: plain(5, int32),
});
export type DisconnectAllConnectionsResponse = Of<typeof DisconnectAllConnectionsResponse>;

/**
 * `handoff` names the sign-in here and again in `DecideAgentSignInRequest`, so a caller has to
 * keep it from the first call to the second.
 */
export const GetAgentSignInRequest = message('GetAgentSignInRequest', { handoff: plain(1, string) });
export type GetAgentSignInRequest = Of<typeof GetAgentSignInRequest>;

/**
 * Shows what is about to be decided. Unlike the answer to a code lookup, it gives the end as a
 * moment, `expiresAt`, from which the time left can be worked out anew.
 */
export const GetAgentSignInResponse = message('GetAgentSignInResponse', {
  error: plain(1, GetAgentSignInError),
  message: plain(2, string),
  retryAfterSeconds: optional(3, int32),
  agentName: plain(4, string),
  scopes: repeated(5, McpAgentScope),
  fromLink: plain(6, bool),
  destination: plain(7, string),
  expiresAt: plain(8, int64),
});
export type GetAgentSignInResponse = Of<typeof GetAgentSignInResponse>;

/**
 * Both decisions go through this message: `approve` is false for a refusal. Closing the page
 * without sending it decides nothing.
 */
export const DecideAgentSignInRequest = message('DecideAgentSignInRequest', { handoff: plain(1, string), approve: plain(2, bool) });
export type DecideAgentSignInRequest = Of<typeof DecideAgentSignInRequest>;

/** `openUrl` leads back to the agent's own sign-in, after a refusal too. */
export const DecideAgentSignInResponse = message('DecideAgentSignInResponse', {
  error: plain(1, DecideAgentSignInError),
  message: plain(2, string),
  retryAfterSeconds: optional(3, int32),
  openUrl: plain(4, string),
});
export type DecideAgentSignInResponse = Of<typeof DecideAgentSignInResponse>;

/**
 * `call` takes a request and an answer, so calls without parameters still need a message. These
 * five are empty and have no type of their own.
 */
export const ListMcpKeysRequest = message('ListMcpKeysRequest', {});
export const ListMcpAccessHistoryRequest = message('ListMcpAccessHistoryRequest', {});
export const ListConnectOptionsRequest = message('ListConnectOptionsRequest', {});
export const ListConnectionsRequest = message('ListConnectionsRequest', {});
export const DisconnectAllConnectionsRequest = message('DisconnectAllConnectionsRequest', {});
