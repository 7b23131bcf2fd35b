/*
 * Translates a named outcome into the number that a given method uses for it, since each method
 * has an error enumeration of its own. `OUTCOMES` leads from the method to its enumeration, and
 * `numberOf` searches that by the end of the name.
 */
import * as errors from './enumerations.ts';
import type { ExternalAgent } from './outside-agents.ts';

/**
 * Taken from the service itself, so the names can't drift apart. The import is for types only and
 * loads nothing at run time.
 */
export type AgentMethod = keyof typeof ExternalAgent.methods;

/** How a call ends. No method knows all of them. */
export type AgentOutcome =
  'OK' | 'SIGNED_OUT' | 'INVALID_INPUT' | 'FEATURE_DISABLED' | 'NOT_FOUND' | 'INVALID_CODE' | 'RATE_LIMITED' | 'REJECTED' | 'UNAVAILABLE';

/**
 * `Record` over `AgentMethod` makes the compiler demand an entry for every method of the service.
 */
const OUTCOMES: Readonly<Record<AgentMethod, object>> = {
  listMcpKeys: errors.ListMcpKeysError,
  createMcpKey: errors.CreateMcpKeyError,
  revokeMcpKey: errors.RevokeMcpKeyError,
  listMcpAccessHistory: errors.ListMcpAccessHistoryError,
  listConnectOptions: errors.ListConnectOptionsError,
  listConnections: errors.ListConnectionsError,
  endConnection: errors.EndConnectionError,
  createConnectCode: errors.CreateConnectCodeError,
  lookupAgentCode: errors.LookupAgentCodeError,
  connectAgentCode: errors.ConnectAgentCodeError,
  disconnectAllConnections: errors.DisconnectAllConnectionsError,
  getAgentSignIn: errors.GetAgentSignInError,
  decideAgentSignIn: errors.DecideAgentSignInError,
};

/** The number that an outcome has in the answers of a method. */
export function numberOf(method: AgentMethod, outcome: AgentOutcome): number {
  // The search needs `_ERROR_` in front of the outcome: for `OK`, a name ending in `_ERROR_NOT_OK`
  // would not match. A numeric enumeration also lists its numbers as keys, but "0" has no such
  // ending and is passed over.
  const found = Object.entries(OUTCOMES[method]).find(([name]) => name.endsWith(`_ERROR_${outcome}`));
  // The types let any outcome go with any method, so a wrong pair shows only here, at run time.
  if (!found) throw new Error(`${method} never ends with ${outcome}`);
  // `object` hides the kind of the values, so the compiler doesn't check that this is a number.
  return found[1];
}
