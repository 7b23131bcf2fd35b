import type { BridgeResult } from '../../common/bridge-result.ts';
import type {
  AgentAccess,
  AgentConnection,
  AgentConnectOption,
  AgentHandBack,
  AgentKey,
  AgentKeyCreation,
  AgentScope,
  AgentSignIn,
} from '../../common/outside-agents.ts';
import { request } from '../rows.ts';

type Answer<T> = BridgeResult<{ value: T }>;

export const outsideAgents = {
  /** What changes something may have worked although no answer came: read the lists again, and never repeat it. */
  externalAgent: {
    listMcpKeys: request<() => Answer<AgentKey[]>>(),
    listMcpAccessHistory: request<() => Answer<AgentAccess[]>>(),
    /** The complete key comes here once, and never again. */
    createMcpKey: request<(creation: AgentKeyCreation) => Answer<{ key: AgentKey; apiKey: string; mcpUrl: string }>>(),
    revokeMcpKey: request<(keyId: string) => Answer<AgentKey>>(),
    listConnectOptions: request<() => Answer<AgentConnectOption[]>>(),
    listConnections: request<() => Answer<AgentConnection[]>>(),
    endConnection: request<(connectionId: string) => Answer<AgentConnection>>(),
    createConnectCode: request<(agent: string) => Answer<{ message: string; expiresAt: number }>>(),
    lookupAgentCode: request<(code: string) => Answer<{ agentName: string; scopes: AgentScope[]; expiresIn: number }>>(),
    connectAgentCode: request<(code: string) => Answer<{ agentName: string; scopes: AgentScope[] }>>(),
    disconnectAllAgents: request<() => Answer<{ connectionsEnded: number; keysRevoked: number }>>(),
    getAgentSignIn: request<(handoff: string) => Answer<AgentSignIn>>(),
    decideAgentSignIn: request<(handoff: string, approve: boolean) => Answer<{ handBack: AgentHandBack }>>('handoff', 'approve'),
  },
};
