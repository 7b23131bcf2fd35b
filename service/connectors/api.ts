import { array, object } from 'valibot';
import { CONNECT_HOST } from '../../common/addresses.ts';
import {
  ConnectConnectorError,
  ConnectorStatus,
  DisconnectConnectorError,
  FetchConnectorCardError,
  GetConnectorError,
  ListConnectorBundlesError,
  RefreshConnectorsError,
  StartConnectorOAuthError,
  StartNativeAuthorizationError,
} from '../../common/native-enumerations.ts';
import {
  ConnectConnectorResponse,
  Connector,
  DisconnectConnectorResponse,
  FetchConnectorCardResponse,
  GetConnectorResponse,
  ListConnectorBundlesResponse,
  RefreshConnectorsResponse,
  StartConnectorOAuthResponse,
  StartNativeAuthorizationResponse,
} from '../../common/services/connector.ts';
import type { ServiceContext } from '../context.ts';
import type { Caller } from '../gateway.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { boolean, integer, requiredText, text } from '../input.ts';
import type { App } from './apps.ts';
import { type Attempt, Connectors } from './connectors.ts';
import { consentPage } from './consent-page.ts';

const Decision = object({ attempt: requiredText, step: integer, allow: boolean });
const Offer = object({ account: integer, names: array(text) });
const Message = object({ sender: requiredText, text: requiredText });

const NO_APP = 'There is no such app.';

const pageOf = ({ id }: Attempt) => `https://${CONNECT_HOST}/authorize?attempt=${id}`;

/** Why the app can't be connected with that key, if so. */
function keyRefusal({ displayName, key, steps, messaging }: App, apiKey: string): string {
  if (messaging) return `${displayName} is connected by a message.`;
  if (steps) return `${displayName} is connected in the browser.`;
  return !key || key.form.test(apiKey.trim()) ? '' : `This is no key for ${displayName}. ${key.description}`;
}

/** The apps that users connect, and the page on which they allow it. Each runtime keeps what it knows of them. */
export function connectors({ store, broker, api, native, identity, accountOf }: ServiceContext): void {
  const connectors = new Connectors(store, broker, identity.accounts);
  /** Runs with the app of that name, if the account is offered it. */
  const withApp =
    <Q extends { readonly name: string }, A>(refuse: (message: string) => A, run: (account: number, app: App, request: Q) => A) =>
    (request: Q, { accessToken }: Caller): A => {
      const account = accountOf(accessToken);
      const app = connectors.find(account, request.name);
      return app ? run(account, app, request) : refuse(NO_APP);
    };
  const refuseDetail = (message: string) => GetConnectorResponse.create({ error: GetConnectorError.GET_CONNECTOR_ERROR_REJECTED, message });
  const detail = (ofBundle: boolean) =>
    withApp(refuseDetail, (account, app) =>
      ofBundle === Boolean(app.connects)
        ? GetConnectorResponse.create({ error: GetConnectorError.GET_CONNECTOR_ERROR_OK, connector: connectors.detail(account, app) })
        : refuseDetail(NO_APP),
    );
  const refuseOAuth = (message: string) =>
    StartConnectorOAuthResponse.create({ error: StartConnectorOAuthError.START_CONNECTOR_O_AUTH_ERROR_REJECTED, message });
  const refuseNative = (message: string) =>
    StartNativeAuthorizationResponse.create({ error: StartNativeAuthorizationError.START_NATIVE_AUTHORIZATION_ERROR_REJECTED, message });
  const refuseConnect = (message: string) =>
    ConnectConnectorResponse.create({ error: ConnectConnectorError.CONNECT_CONNECTOR_ERROR_REJECTED, message });

  native.add(Connector, {
    refreshConnectors: (_, { accessToken }) =>
      RefreshConnectorsResponse.create({
        error: RefreshConnectorsError.REFRESH_CONNECTORS_ERROR_OK,
        connectors: connectors.list(accountOf(accessToken)),
      }),
    listConnectorBundles: (_, { accessToken }) =>
      ListConnectorBundlesResponse.create({
        error: ListConnectorBundlesError.LIST_CONNECTOR_BUNDLES_ERROR_OK,
        bundles: connectors.bundles(accountOf(accessToken)),
      }),
    getConnector: detail(false),
    getConnectorBundle: detail(true),
    fetchConnectorCard: ({ toolkit }, { accessToken }) => {
      const app = connectors.find(accountOf(accessToken), toolkit);
      if (!app)
        return FetchConnectorCardResponse.create({ error: FetchConnectorCardError.FETCH_CONNECTOR_CARD_ERROR_REJECTED, message: NO_APP });
      const { displayName } = app;
      const card = {
        headline: `Connect ${displayName}`,
        toolkit,
        displayName,
        logoUrl: '',
        message: `Connect ${displayName} to go on.`,
        connectAction: `zelu://action/connect?toolkit=${encodeURIComponent(toolkit)}`,
        resumeText: `${displayName} is connected`,
        resumeHiddenText: '',
      };
      return FetchConnectorCardResponse.create({ error: FetchConnectorCardError.FETCH_CONNECTOR_CARD_ERROR_OK, card });
    },
    startConnectorOAuth: withApp(refuseOAuth, (account, app) => {
      if (app.steps?.length !== 1) return refuseOAuth(`${app.displayName} isn't connected in this way.`);
      const url = pageOf(connectors.begin(account, app.name));
      return StartConnectorOAuthResponse.create({ error: StartConnectorOAuthError.START_CONNECTOR_O_AUTH_ERROR_OK, url });
    }),
    startNativeAuthorization: withApp(refuseNative, (account, app) => {
      const { steps = [], displayName, name } = app;
      const error = StartNativeAuthorizationError.START_NATIVE_AUTHORIZATION_ERROR_OK;
      if (steps.length < 2) return refuseNative(`${displayName} isn't connected in this way.`);
      if (connectors.isConnected(account, app)) return StartNativeAuthorizationResponse.create({ error, alreadyActive: true });
      const attempt = connectors.continue(account, name);
      const expiresInSeconds = attempt.expires_at - Math.floor(Date.now() / 1000);
      return StartNativeAuthorizationResponse.create({
        error,
        step: steps[attempt.step],
        verificationUrl: pageOf(attempt),
        expiresInSeconds,
      });
    }),
    connectConnector: withApp(refuseConnect, (account, app, { apiKey }: { name: string; apiKey: string }) => {
      const isProbe = (app.steps?.length ?? 0) > 1;
      const refusal = isProbe ? '' : keyRefusal(app, apiKey);
      if (refusal) return refuseConnect(refusal);
      if (!isProbe) connectors.connect(account, app);
      const { CONNECTOR_STATUS_ACTIVE, CONNECTOR_STATUS_DISCONNECTED } = ConnectorStatus;
      const status = connectors.isConnected(account, app) ? CONNECTOR_STATUS_ACTIVE : CONNECTOR_STATUS_DISCONNECTED;
      return ConnectConnectorResponse.create({ error: ConnectConnectorError.CONNECT_CONNECTOR_ERROR_OK, status });
    }),
    disconnectConnector: withApp(
      (message) => DisconnectConnectorResponse.create({ error: DisconnectConnectorError.DISCONNECT_CONNECTOR_ERROR_REJECTED, message }),
      (account, app) => {
        connectors.disconnect(account, app);
        return DisconnectConnectorResponse.create({ error: DisconnectConnectorError.DISCONNECT_CONNECTOR_ERROR_OK });
      },
    ),
  });

  api
    .onSite(`GET ${CONNECT_HOST}/authorize`, ({ query }) => consentPage(connectors.waiting(query.get('attempt') ?? '')))
    .onSite(`POST ${CONNECT_HOST}/decide`, Decision, ({ body: { attempt, step, allow } }) => {
      if (!connectors.decide(attempt, step, allow)) throw new ApiFailure(NOT_FOUND, 'this request has ended', { status: 410 });
    })
    .onPrivate('POST /control/offer-connectors', Offer, ({ body: { account, names } }) => connectors.offer(account, names))
    // Nothing here receives messages, so operators say what was sent to the number of an app.
    .onPrivate('POST /control/connector-message', Message, ({ body: { sender, text } }) => connectors.receive(sender, text));
}
