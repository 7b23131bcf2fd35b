import type { ConnectorSnapshotPush } from '../../common/connectors.ts';
import type {
  ConnectConnectorResponse,
  DisconnectConnectorResponse,
  FetchConnectorCardResponse,
  GetConnectorResponse,
  ListConnectorBundlesResponse,
  RefreshConnectorsResponse,
  StartConnectorOAuthResponse,
  StartNativeAuthorizationResponse,
} from '../../common/services/connector.ts';
import { push, request } from '../rows.ts';

export const connectors = {
  /** These answer with the service's own records. */
  connector: {
    refresh: request<() => RefreshConnectorsResponse>(),
    listBundles: request<() => ListConnectorBundlesResponse>(),
    get: request<(name: string) => GetConnectorResponse>(),
    getBundle: request<(name: string) => GetConnectorResponse>(),
    fetchCard: request<(toolkit: string) => FetchConnectorCardResponse>(),
    startOAuth: request<(name: string) => StartConnectorOAuthResponse>(),
    startNative: request<(name: string) => StartNativeAuthorizationResponse>(),
    /** Those that need no authorisation take an empty key. */
    connect: request<(name: string, apiKey: string) => ConnectConnectorResponse>('name', 'apiKey'),
    disconnect: request<(name: string) => DisconnectConnectorResponse>(),
    /** A page has one subscription: another takes its place. */
    subscribe: request<() => void>(),
    unsubscribe: request<() => void>(),
    onSnapshot: push<ConnectorSnapshotPush>(),
  },
};
