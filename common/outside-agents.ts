/** What pages know of the agents outside of Zelu that may read the user's memory. Times are Unix times in seconds. */

/** How the memory is called in the settings of an agent. */
export const MCP_SERVER_NAME = 'zelu-memory';

export type AgentKeyStatus = 'active' | 'expired' | 'revoked' | 'unknown';

/** An access key as lists show it, never the key itself. */
export interface AgentKey {
  readonly keyId: string;
  readonly name: string;
  readonly keyHint: string;
  readonly capabilities: readonly string[];
  readonly scope: string;
  readonly status: AgentKeyStatus;
  /** Null for one that lives until it is revoked. */
  readonly expiresAt: number | null;
  readonly lastUsedAt: number | null;
  readonly createdAt: number;
}

export interface AgentKeyCreation {
  readonly name: string;
  readonly lifetime?: { readonly kind: 'days'; readonly days: number } | { readonly kind: 'untilRevoked' };
}

/** One use of the memory, by a key or a connection. */
export interface AgentAccess {
  readonly keyId: string;
  readonly operation: string;
  readonly refIds: readonly string[];
  readonly result: string;
  readonly itemCount: number;
  readonly createdAt: number;
}

export type AgentConnectMethod = 'message' | 'connector' | 'key';

/** One way to connect an agent. */
export interface AgentConnectRoute {
  readonly method: AgentConnectMethod;
  /** How well it is known to work: "tested", "vendor_docs", "third_party" or "untested". */
  readonly evidence: string;
  readonly steps: readonly string[];
  readonly copyText: string | null;
  /** The text to copy comes from `createConnectCode`. */
  readonly connectCode: boolean;
}

export interface AgentConnectOption {
  readonly id: string;
  readonly name: string;
  readonly description: string | null;
  readonly routes: readonly AgentConnectRoute[];
}

/** An access key, or an agent that has signed in under a name of its own choice. */
export interface AgentConnection {
  readonly connectionId: string;
  readonly kind: 'key' | 'oauth';
  readonly name: string;
  readonly status: AgentKeyStatus;
  readonly expiresAt: number | null;
  readonly lastUsedAt: number | null;
  readonly createdAt: number;
}

export interface AgentScope {
  readonly scope: string;
  readonly description: string;
}

/** What an agent asks for, and where the browser goes back to afterwards. */
export interface AgentSignIn {
  readonly agentName: string;
  readonly scopes: readonly AgentScope[];
  /** It was begun by a link: the user should know that their own agent asked just now. */
  readonly fromLink: boolean;
  readonly destination: string | null;
  readonly expiresAt: number;
}

/** Whether the user's browser was led back to the agent. */
export type AgentHandBack = 'opened' | 'refused' | 'none';
