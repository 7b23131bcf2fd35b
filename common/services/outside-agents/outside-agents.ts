import { call, service } from '../../service.ts';
import * as messages from './messages.ts';

export * from './enumerations.ts';
export * from './messages.ts';

/** How programs with an agent of their own reach what Zelu remembers. A call that takes too long may have worked: nobody repeats it. */
export const ExternalAgent = service(16, 'ExternalAgent', {
  listMcpKeys: call(1, messages.ListMcpKeysRequest, messages.ListMcpKeysResponse),
  createMcpKey: call(2, messages.CreateMcpKeyRequest, messages.CreateMcpKeyResponse),
  revokeMcpKey: call(3, messages.RevokeMcpKeyRequest, messages.RevokeMcpKeyResponse),
  listMcpAccessHistory: call(4, messages.ListMcpAccessHistoryRequest, messages.ListMcpAccessHistoryResponse),
  listConnectOptions: call(5, messages.ListConnectOptionsRequest, messages.ListConnectOptionsResponse),
  listConnections: call(6, messages.ListConnectionsRequest, messages.ListConnectionsResponse),
  endConnection: call(7, messages.EndConnectionRequest, messages.EndConnectionResponse),
  createConnectCode: call(8, messages.CreateConnectCodeRequest, messages.CreateConnectCodeResponse),
  lookupAgentCode: call(9, messages.LookupAgentCodeRequest, messages.LookupAgentCodeResponse),
  connectAgentCode: call(10, messages.ConnectAgentCodeRequest, messages.ConnectAgentCodeResponse),
  disconnectAllConnections: call(11, messages.DisconnectAllConnectionsRequest, messages.DisconnectAllConnectionsResponse),
  getAgentSignIn: call(12, messages.GetAgentSignInRequest, messages.GetAgentSignInResponse),
  decideAgentSignIn: call(13, messages.DecideAgentSignInRequest, messages.DecideAgentSignInResponse),
});
