import {
  ConnectorAuthType,
  ConnectorStatus,
  GetConnectorError,
  ListConnectorBundlesError,
  RefreshConnectorsError,
  StartConnectorOAuthError,
} from '../../common/native-enumerations.ts';
import { defineZeluQueryOperation } from '../../common/server/operations.ts';
import type { ConnectorEntry } from '../../common/services/connector.ts';

/** The apps that can be connected to the account: how pages hold them, and read them through `window.zelu`. */

export interface ConnectorView {
  /** By which every request knows it. */
  readonly name: string;
  readonly display_name: string;
  readonly description: string;
  readonly auth_type: string;
  readonly status: string;
  readonly logo_url: string;
  /** Several apps under one authorisation. */
  readonly bundle: boolean;
  readonly connected_apps: readonly { readonly name: string; readonly display_name: string }[];
}

const STATUSES: Readonly<Record<number, string>> = {
  [ConnectorStatus.CONNECTOR_STATUS_ACTIVE]: 'active',
  [ConnectorStatus.CONNECTOR_STATUS_DISCONNECTED]: 'disconnected',
  [ConnectorStatus.CONNECTOR_STATUS_EXPIRED]: 'expired',
  [ConnectorStatus.CONNECTOR_STATUS_ERROR]: 'error',
};

const AUTH_TYPES: Readonly<Record<number, string>> = {
  [ConnectorAuthType.CONNECTOR_AUTH_TYPE_OAUTH2]: 'oauth2',
  [ConnectorAuthType.CONNECTOR_AUTH_TYPE_API_KEY]: 'api_key',
  [ConnectorAuthType.CONNECTOR_AUTH_TYPE_NO_AUTH]: 'no_auth',
  [ConnectorAuthType.CONNECTOR_AUTH_TYPE_NATIVE]: 'native',
  [ConnectorAuthType.CONNECTOR_AUTH_TYPE_MESSAGING]: 'messaging',
};

export function connectorForView(entry: ConnectorEntry, bundle = false): ConnectorView {
  return {
    name: entry.name,
    display_name: entry.displayName,
    description: entry.description,
    auth_type: AUTH_TYPES[entry.authType] ?? 'unknown',
    status: STATUSES[entry.status] ?? 'unknown',
    logo_url: entry.logoUrl,
    bundle,
    connected_apps: entry.connectedApps.map(({ name, displayName }) => ({ name, display_name: displayName })),
  };
}

/** What the user calls it. */
export const connectorLabel = ({ display_name, name }: Pick<ConnectorView, 'display_name' | 'name'>): string => display_name || name;

const unavailableFailure = (cause?: unknown) => new Error('Connector service is unavailable', { cause });

export function connectorBridge() {
  const bridge = window.zelu?.connector;
  if (!bridge) throw unavailableFailure();
  return bridge;
}

/** The same number in all their outcomes. */
const OK = GetConnectorError.GET_CONNECTOR_ERROR_OK;

/** A refusal is final, and queries say so. A service that isn't there looks like a lost connection, so it is asked again. */
async function succeed<A extends { readonly error: number; readonly message: string }>(asked: Promise<A>, unavailable: number): Promise<A> {
  const answer = await asked.catch((failure) => {
    // What a broken line says means nothing to the user.
    throw unavailableFailure(failure);
  });
  if (answer.error === OK) return answer;
  const failure = new Error(answer.message || 'Connector request failed');
  if (answer.error !== unavailable) failure.name = 'ZeluApiError';
  throw failure;
}

export const connectorSdk = {
  async refresh(): Promise<ConnectorView[]> {
    const { connectors } = await succeed(connectorBridge().refresh(), RefreshConnectorsError.REFRESH_CONNECTORS_ERROR_UNAVAILABLE);
    return connectors.map((entry) => connectorForView(entry));
  },
  async listBundles(): Promise<ConnectorView[]> {
    const { bundles } = await succeed(connectorBridge().listBundles(), ListConnectorBundlesError.LIST_CONNECTOR_BUNDLES_ERROR_UNAVAILABLE);
    return bundles.map((entry) => connectorForView(entry, true));
  },
  async get(name: string, bundle = false): Promise<ConnectorView> {
    const asked = bundle ? connectorBridge().getBundle(name) : connectorBridge().get(name);
    const { connector } = await succeed(asked, GetConnectorError.GET_CONNECTOR_ERROR_UNAVAILABLE);
    if (!connector) throw new Error('Connector detail is missing');
    return connectorForView(connector, bundle);
  },
  /** Answers the page on which the user allows it. */
  async startOAuth(name: string): Promise<string> {
    const asked = connectorBridge().startOAuth(name);
    return (await succeed(asked, StartConnectorOAuthError.START_CONNECTOR_O_AUTH_ERROR_UNAVAILABLE)).url;
  },
};

/** Every page reads the list by this, once for each language. */
export const settingsConnectorListQuery = defineZeluQueryOperation('settings.connectors.list', (_locale: string) => connectorSdk.refresh());

export const connectorBundleListQuery = defineZeluQueryOperation('settings.connectors.bundles', () => connectorSdk.listBundles());
