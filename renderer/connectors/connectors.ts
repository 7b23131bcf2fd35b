import { i18n } from '../../common/i18n/i18n.ts';
import { ConnectorAuthType, ConnectorStatus, GetConnectorError, RefreshConnectorsError } from '../../common/native-enumerations.ts';
import { defineZeluQueryOperation } from '../../common/server/operations.ts';
import type { ConnectorCard, ConnectorEntry, StartNativeAuthorizationResponse } from '../../common/services/connector.ts';
import { isConnectedConnectorStatus } from '../ui/brands/connector-order.ts';

/** The apps that can be connected to the account: how pages hold them, and read them through `window.zelu`. */

export interface ConnectorView {
  /** By which every request knows it. */
  readonly name: string;
  readonly display_name: string;
  readonly description: string;
  readonly auth_type: string;
  readonly status: string;
  readonly account_email: string;
  readonly logo_url: string;
  readonly icon_color: string;
  readonly configured: boolean;
  readonly long_description: string;
  readonly key_features: readonly { readonly title: string; readonly description: string }[];
  readonly tools: readonly string[];
  readonly note: string;
  readonly author?: { readonly name: string; readonly url: string } | undefined;
  readonly connector_url: string;
  readonly links: readonly { readonly label: string; readonly url: string }[];
  /** Only for apps that the user writes to. */
  readonly messaging?: ConnectorMessagingView | undefined;
  readonly connected_apps: readonly { readonly name: string; readonly display_name: string }[];
  /** Several apps under one authorisation. */
  readonly bundle: boolean;
}

interface ConnectorMessagingView {
  readonly platform: string;
  readonly recipient: string;
  readonly bindings: readonly { readonly id: string; readonly sender_hint: string }[];
  /** The message that the user has still to send. */
  readonly connect?:
    | {
        readonly request_id: string;
        readonly message: string;
        /** In seconds. */
        readonly expires_at: number;
        readonly url: string;
      }
    | undefined;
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
    account_email: entry.accountEmail,
    logo_url: entry.logoUrl,
    icon_color: entry.iconColor,
    configured: entry.configured,
    long_description: entry.longDescription,
    key_features: entry.keyFeatures,
    tools: entry.tools,
    note: entry.note,
    author: entry.author,
    connector_url: entry.connectorUrl,
    links: entry.links,
    messaging: entry.messaging && messagingForView(entry.messaging),
    connected_apps: entry.connectedApps.map(({ name, displayName }) => ({ name, display_name: displayName })),
    bundle,
  };
}

const messagingForView = ({
  platform,
  recipient,
  bindings,
  connect,
}: NonNullable<ConnectorEntry['messaging']>): ConnectorMessagingView => ({
  platform,
  recipient,
  bindings: bindings.map(({ id, senderHint }) => ({ id, sender_hint: senderHint })),
  connect: connect && { request_id: connect.requestId, message: connect.message, expires_at: connect.expiresAt, url: connect.url },
});

export const isConnected = ({ status }: Pick<ConnectorView, 'status'>): boolean => isConnectedConnectorStatus(status);

/** What the user calls it. */
export const connectorLabel = ({ display_name, name }: Pick<ConnectorView, 'display_name' | 'name'>): string => display_name || name;

export function connectorBridge() {
  const bridge = window.zelu?.connector;
  if (!bridge) throw new Error('Connector service is unavailable');
  return bridge;
}

/** Requests without an input have one outcome less, so the later ones have other numbers. Success is the same in all. */
const { GET_CONNECTOR_ERROR_OK: OK, GET_CONNECTOR_ERROR_UNAVAILABLE: UNAVAILABLE } = GetConnectorError;
const { REFRESH_CONNECTORS_ERROR_UNAVAILABLE: LIST_UNAVAILABLE } = RefreshConnectorsError;

/** A refusal is final, and queries say so. A service that isn't there looks like a lost connection, so it is asked again. */
async function succeed<A extends { readonly error: number; readonly message: string }>(
  asked: Promise<A>,
  unavailable: number = UNAVAILABLE,
): Promise<A> {
  const answer = await asked;
  if (answer.error === OK) return answer;
  // What the application says of itself then is no text for the user.
  if (answer.error === unavailable) throw new Error(i18n.t('auth.error.network'));
  const failure = new Error(answer.message || 'Connector request failed');
  failure.name = 'ZeluApiError';
  throw failure;
}

function present<T>(record: T | undefined, what: string): T {
  if (record === undefined) throw new Error(`Connector ${what} is missing`);
  return record;
}

export const connectorSdk = {
  async refresh(): Promise<ConnectorView[]> {
    const { connectors } = await succeed(connectorBridge().refresh(), LIST_UNAVAILABLE);
    return connectors.map((entry) => connectorForView(entry));
  },
  async listBundles(): Promise<ConnectorView[]> {
    const { bundles } = await succeed(connectorBridge().listBundles(), LIST_UNAVAILABLE);
    return bundles.map((entry) => connectorForView(entry, true));
  },
  async get(name: string, bundle = false): Promise<ConnectorView> {
    const { connector } = await succeed(bundle ? connectorBridge().getBundle(name) : connectorBridge().get(name));
    return connectorForView(present(connector, 'detail'), bundle);
  },
  /** What a card says that asks for the app. It doesn't know whether the app is connected. */
  async fetchCard(toolkit: string): Promise<ConnectorCard> {
    return present((await succeed(connectorBridge().fetchCard(toolkit))).card, 'card');
  },
  /** Answers the page on which the user allows it. */
  async startOAuth(name: string): Promise<string> {
    return (await succeed(connectorBridge().startOAuth(name))).url;
  },
  /** Answers the step that the user has to take now. */
  startNative: async (name: string): Promise<StartNativeAuthorizationResponse> => succeed(connectorBridge().startNative(name)),
  /** Answers the status that the app has then. */
  async connect(name: string, apiKey: string): Promise<string> {
    const { status } = await succeed(connectorBridge().connect(name, apiKey));
    return STATUSES[status] ?? 'unknown';
  },
  async disconnect(name: string): Promise<void> {
    await succeed(connectorBridge().disconnect(name));
  },
};

/** Every page reads the list by this, once for each language. */
export const settingsConnectorListQuery = defineZeluQueryOperation('settings.connectors.list', (_locale: string) => connectorSdk.refresh());

export const connectorBundleListQuery = defineZeluQueryOperation('settings.connectors.bundles', () => connectorSdk.listBundles());

/** One app as it is now, for whoever shows no list. */
export const connectorStatusQuery = defineZeluQueryOperation('connector.status', (toolkit: string) => connectorSdk.get(toolkit));

export const connectorCardQuery = defineZeluQueryOperation('connector.card', (toolkit: string) => connectorSdk.fetchCard(toolkit));
