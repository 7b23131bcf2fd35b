import type { ConnectorSnapshotPush } from '../../common/connectors.ts';
import type {
  GetConnectorResponse,
  ListConnectorBundlesResponse,
  RefreshConnectorsResponse,
  StartConnectorOAuthResponse,
} from '../../common/services/connector.ts';
import { later, push, request } from '../rows.ts';

export const connectors = {
  /** These answer with the service's own records. */
  connector: {
    refresh: request<() => RefreshConnectorsResponse>(),
    listBundles: request<() => ListConnectorBundlesResponse>(),
    get: request<(name: string) => GetConnectorResponse>(),
    getBundle: later.request(),
    fetchCard: later.request(),
    startOAuth: request<(name: string) => StartConnectorOAuthResponse>(),
    startNative: later.request(),
    connect: later.request('name', 'apiKey'),
    disconnect: later.request(),
    /** A page has one subscription: another takes its place. */
    subscribe: request<() => void>(),
    unsubscribe: request<() => void>(),
    onSnapshot: push<ConnectorSnapshotPush>(),
  },
};
