import { later } from '../rows.ts';

export const outsideAgents = {
  externalAgent: {
    listMcpKeys: later.request(),
    listMcpAccessHistory: later.request(),
    createMcpKey: later.request(),
    revokeMcpKey: later.request(),
    listConnectOptions: later.request(),
    listConnections: later.request(),
    endConnection: later.request(),
    createConnectCode: later.request(),
    lookupAgentCode: later.request(),
    connectAgentCode: later.request(),
    disconnectAllAgents: later.request(),
    getAgentSignIn: later.request(),
    decideAgentSignIn: later.request('handoff', 'approve'),
  },
};
