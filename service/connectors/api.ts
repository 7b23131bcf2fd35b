import { object } from 'valibot';
import { CONNECT_HOST } from '../../common/addresses.ts';
import {
  GetConnectorError,
  ListConnectorBundlesError,
  RefreshConnectorsError,
  StartConnectorOAuthError,
} from '../../common/native-enumerations.ts';
import {
  Connector,
  GetConnectorResponse,
  ListConnectorBundlesResponse,
  RefreshConnectorsResponse,
  StartConnectorOAuthResponse,
} from '../../common/services/connector.ts';
import type { ServiceContext } from '../context.ts';
import type { Caller } from '../gateway.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { boolean, requiredText } from '../input.ts';
import { Connectors } from './connectors.ts';
import { consentPage } from './consent-page.ts';

const Decision = object({ attempt: requiredText, allow: boolean });

/** The apps that users connect, and the page on which they allow it. */
export function connectors({ store, broker, api, native, identity, accountOf }: ServiceContext): void {
  const { accounts, sessions } = identity;
  const connectors = new Connectors(store, broker, accounts);
  /** The sign-ins that have read the list. The others know of no apps yet. */
  const readers = new Set<string>();
  const sessionOf = ({ accessToken }: Caller) => sessions.check(accessToken).session;

  native.add(Connector, {
    refreshConnectors(_, caller) {
      const account = accountOf(caller.accessToken);
      readers.add(sessionOf(caller));
      connectors.announce(account);
      const list = connectors.list(account);
      return RefreshConnectorsResponse.create({ error: RefreshConnectorsError.REFRESH_CONNECTORS_ERROR_OK, connectors: list });
    },
    getConnector({ name }, { accessToken }) {
      const { GET_CONNECTOR_ERROR_OK, GET_CONNECTOR_ERROR_INVALID_INPUT, GET_CONNECTOR_ERROR_REJECTED } = GetConnectorError;
      if (!name) return GetConnectorResponse.create({ error: GET_CONNECTOR_ERROR_INVALID_INPUT });
      const connector = connectors.list(accountOf(accessToken)).find((entry) => entry.name === name);
      return GetConnectorResponse.create(
        connector
          ? { error: GET_CONNECTOR_ERROR_OK, connector }
          : { error: GET_CONNECTOR_ERROR_REJECTED, message: 'There is no such app.' },
      );
    },
    startConnectorOAuth({ name }, { accessToken }) {
      const { START_CONNECTOR_O_AUTH_ERROR_OK: OK, START_CONNECTOR_O_AUTH_ERROR_REJECTED: REJECTED } = StartConnectorOAuthError;
      if (!name) return StartConnectorOAuthResponse.create({ error: StartConnectorOAuthError.START_CONNECTOR_O_AUTH_ERROR_INVALID_INPUT });
      const attempt = connectors.begin(accountOf(accessToken), name);
      const url = `https://${CONNECT_HOST}/authorize?attempt=${attempt}`;
      return StartConnectorOAuthResponse.create(attempt ? { error: OK, url } : { error: REJECTED, message: 'There is no such app.' });
    },
    subscribeConnectors(_, emit, caller, end) {
      const account = accountOf(caller.accessToken);
      const session = sessionOf(caller);
      const tellIfOpen = sessions.whileOpen(caller.accessToken, emit, end);
      const tell = () => {
        const fromServer = readers.has(session);
        tellIfOpen({ connectors: fromServer ? connectors.list(account) : [], fromServer });
      };
      tell();
      return connectors.onChange((changed) => {
        if (changed === account) tell();
      });
    },
    listConnectorBundles: () => ListConnectorBundlesResponse.create({ error: ListConnectorBundlesError.LIST_CONNECTOR_BUNDLES_ERROR_OK }),
  });

  api
    .onSite(`GET ${CONNECT_HOST}/authorize`, ({ query }) => consentPage(connectors.waiting(query.get('attempt') ?? '')))
    .onSite(`POST ${CONNECT_HOST}/decide`, Decision, ({ body: { attempt, allow } }) => {
      if (!connectors.decide(attempt, allow)) throw new ApiFailure(NOT_FOUND, 'this request has ended', { status: 410 });
    });
}
