import { bool, int32, int64, message, type Of, optional, plain, repeated, string, type ValueType } from '../messages.ts';
import {
  ConnectConnectorError,
  ConnectorAuthType,
  ConnectorStatus,
  DisconnectConnectorError,
  FetchConnectorCardError,
  GetConnectorError,
  ListConnectorBundlesError,
  RefreshConnectorsError,
  StartConnectorOAuthError,
  StartNativeAuthorizationError,
} from '../native-enumerations.ts';
import { call, service, stream } from '../service.ts';

export const ConnectorKeyFeature = message('ConnectorKeyFeature', { title: plain(1, string), description: plain(2, string) });
export const ConnectorLink = message('ConnectorLink', { label: plain(1, string), url: plain(2, string) });
export const ConnectorAuthor = message('ConnectorAuthor', { name: plain(1, string), url: plain(2, string) });
export const ConnectorApp = message('ConnectorApp', { name: plain(1, string), displayName: plain(2, string) });

export const ConnectorMessagingBinding = message('ConnectorMessagingBinding', {
  id: plain(1, string),
  /** By which the user recognises the sender. */
  senderHint: plain(2, string),
});
/** What the user sends to be known to a messaging channel. */
export const ConnectorMessagingConnect = message('ConnectorMessagingConnect', {
  requestId: plain(1, string),
  message: plain(2, string),
  expiresAt: plain(3, int64),
  url: plain(4, string),
});
export const ConnectorMessaging = message('ConnectorMessaging', {
  platform: plain(1, string),
  recipient: plain(2, string),
  bindings: repeated(3, ConnectorMessagingBinding),
  connect: optional(4, ConnectorMessagingConnect),
});

/** An app that can be connected, or a bundle of several. Lists may leave out what only a page about it shows. */
export const ConnectorEntry = message('ConnectorEntry', {
  /** By which every method knows it. */
  name: plain(1, string),
  displayName: plain(2, string),
  description: plain(3, string),
  authType: plain(4, ConnectorAuthType),
  status: plain(5, ConnectorStatus),
  accountEmail: plain(6, string),
  logoUrl: plain(7, string),
  iconColor: plain(8, string),
  category: plain(9, string),
  configured: plain(10, bool),
  actionsCount: optional(11, int32),
  longDescription: plain(12, string),
  keyFeatures: repeated(13, ConnectorKeyFeature),
  tools: repeated(14, string),
  note: plain(15, string),
  author: optional(16, ConnectorAuthor),
  connectorUrl: plain(17, string),
  links: repeated(18, ConnectorLink),
  messaging: optional(19, ConnectorMessaging),
  connectedApps: repeated(20, ConnectorApp),
  shortDescription: plain(21, string),
});
export type ConnectorEntry = Of<typeof ConnectorEntry>;

/** How each answer begins. Success is 1; no outcome is a failure. */
const head = (error: ValueType<number>) => ({
  error: plain(1, error),
  message: plain(2, string),
});

export const RefreshConnectorsRequest = message('RefreshConnectorsRequest', {});
export const RefreshConnectorsResponse = message('RefreshConnectorsResponse', {
  ...head(RefreshConnectorsError),
  connectors: repeated(3, ConnectorEntry),
});
export type RefreshConnectorsResponse = Of<typeof RefreshConnectorsResponse>;

export const GetConnectorRequest = message('GetConnectorRequest', { name: plain(1, string) });
export const GetConnectorResponse = message('GetConnectorResponse', {
  ...head(GetConnectorError),
  connector: optional(3, ConnectorEntry),
});
export type GetConnectorResponse = Of<typeof GetConnectorResponse>;

/** What a card says that asks to connect an app. */
export const ConnectorCard = message('ConnectorCard', {
  headline: plain(1, string),
  toolkit: plain(2, string),
  displayName: plain(3, string),
  logoUrl: plain(4, string),
  message: plain(5, string),
  connectAction: plain(6, string),
  resumeText: plain(7, string),
  resumeHiddenText: plain(8, string),
});
export type ConnectorCard = Of<typeof ConnectorCard>;
export const FetchConnectorCardRequest = message('FetchConnectorCardRequest', { toolkit: plain(1, string) });
export const FetchConnectorCardResponse = message('FetchConnectorCardResponse', {
  ...head(FetchConnectorCardError),
  card: optional(3, ConnectorCard),
});
export type FetchConnectorCardResponse = Of<typeof FetchConnectorCardResponse>;

export const StartConnectorOAuthRequest = message('StartConnectorOAuthRequest', { name: plain(1, string) });
export const StartConnectorOAuthResponse = message('StartConnectorOAuthResponse', {
  ...head(StartConnectorOAuthError),
  /** Where the user allows it, in the browser. */
  url: plain(3, string),
  probeUrl: plain(4, string),
});
export type StartConnectorOAuthResponse = Of<typeof StartConnectorOAuthResponse>;

export const StartNativeAuthorizationRequest = message('StartNativeAuthorizationRequest', { name: plain(1, string) });
export const StartNativeAuthorizationResponse = message('StartNativeAuthorizationResponse', {
  ...head(StartNativeAuthorizationError),
  alreadyActive: plain(3, bool),
  step: plain(4, string),
  verificationUrl: plain(5, string),
  expiresInSeconds: optional(6, int32),
});
export type StartNativeAuthorizationResponse = Of<typeof StartNativeAuthorizationResponse>;

export const ConnectConnectorRequest = message('ConnectConnectorRequest', { name: plain(1, string), apiKey: plain(2, string) });
export const ConnectConnectorResponse = message('ConnectConnectorResponse', {
  ...head(ConnectConnectorError),
  status: plain(3, ConnectorStatus),
});
export type ConnectConnectorResponse = Of<typeof ConnectConnectorResponse>;

export const DisconnectConnectorRequest = message('DisconnectConnectorRequest', { name: plain(1, string) });
export const DisconnectConnectorResponse = message('DisconnectConnectorResponse', head(DisconnectConnectorError));
export type DisconnectConnectorResponse = Of<typeof DisconnectConnectorResponse>;

export const SubscribeConnectorsRequest = message('SubscribeConnectorsRequest', {});
export const ConnectorsSnapshot = message('ConnectorsSnapshot', {
  connectors: repeated(1, ConnectorEntry),
  /** Whether they were read in this session; before, there are none. */
  fromServer: plain(2, bool),
});
export type ConnectorsSnapshot = Of<typeof ConnectorsSnapshot>;

export const ListConnectorBundlesRequest = message('ListConnectorBundlesRequest', {});
export const ListConnectorBundlesResponse = message('ListConnectorBundlesResponse', {
  ...head(ListConnectorBundlesError),
  bundles: repeated(3, ConnectorEntry),
});
export type ListConnectorBundlesResponse = Of<typeof ListConnectorBundlesResponse>;

/** The apps that can be connected to the account. */
export const Connector = service(15, 'Connector', {
  refreshConnectors: call(1, RefreshConnectorsRequest, RefreshConnectorsResponse),
  getConnector: call(2, GetConnectorRequest, GetConnectorResponse),
  fetchConnectorCard: call(3, FetchConnectorCardRequest, FetchConnectorCardResponse),
  startConnectorOAuth: call(4, StartConnectorOAuthRequest, StartConnectorOAuthResponse),
  startNativeAuthorization: call(5, StartNativeAuthorizationRequest, StartNativeAuthorizationResponse),
  connectConnector: call(6, ConnectConnectorRequest, ConnectConnectorResponse),
  disconnectConnector: call(7, DisconnectConnectorRequest, DisconnectConnectorResponse),
  subscribeConnectors: stream(8, SubscribeConnectorsRequest, ConnectorsSnapshot),
  listConnectorBundles: call(9, ListConnectorBundlesRequest, ListConnectorBundlesResponse),
  getConnectorBundle: call(10, GetConnectorRequest, GetConnectorResponse),
});
