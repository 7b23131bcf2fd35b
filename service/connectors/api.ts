import { array, literal, object, optional } from 'valibot';
import { CONNECT_HOST } from '../../common/addresses.ts';
import { NoCalendar } from '../../common/calendar/no-calendar.ts';
import type { Message } from '../../common/messages.ts';
import { ConnectorStatus, GetConnectorError } from '../../common/native-enumerations.ts';
import * as messages from '../../common/services/connector.ts';
import { MAX_CALENDAR_BYTES } from '../../platform/calendars/reader.ts';
import { collect } from '../body.ts';
import type { ServiceContext } from '../context.ts';
import { NoArchive } from '../correspondence/message.ts';
import type { Caller } from '../gateway.ts';
import { ApiFailure, NOT_FOUND } from '../http.ts';
import { say } from '../i18n/texts.ts';
import { integer, requiredText, text } from '../input.ts';
import { contentsOf, filesOf } from './app-files.ts';
import { type App, archivedOf, calendarOf, findApp } from './apps.ts';
import { pageOf } from './connectors.ts';
import { consentPage } from './consent-page.ts';

/** Comes from a form, whose fields are texts. */
const Decision = object({ attempt: requiredText, step: requiredText, allow: optional(literal('on')) });
const Offer = object({ account: integer, names: array(text) });
const SentMessage = object({ sender: requiredText, text: requiredText });

/** Success has the same number in all methods, and a refusal in all that take a name. */
const { GET_CONNECTOR_ERROR_OK: OK, GET_CONNECTOR_ERROR_REJECTED: REJECTED } = GetConnectorError;

interface Answer {
  readonly error: number;
  readonly message: string;
}

const NO_CALENDAR = 40001;
const NO_ARCHIVE = 40002;
const NO_ROOM = 50700;

const refusal = (message: string): Answer => ({ error: REJECTED, message });
const NO_APP = refusal('There is no such app.');
const otherWay = ({ displayName }: App) => refusal(`${displayName} isn't connected in this way.`);

function cardOf(app: App) {
  const { name, displayName } = app;
  const contents = contentsOf(filesOf(app));
  return messages.ConnectorCard.create({
    headline: say('app.card.headline', { name: displayName }),
    toolkit: name,
    displayName,
    message: contents ? say('app.card.answers', { name: displayName, contents }) : say('app.card.goOn', { name: displayName }),
    connectAction: `zelu://action/connect?toolkit=${encodeURIComponent(name)}`,
    resumeText: `${displayName} is connected`,
  });
}

/** Says what keeps a file that the user has chosen from being taken. */
function refuseFile(failure: unknown): never {
  if (failure instanceof NoCalendar) throw new ApiFailure(NO_CALENDAR, 'this is no calendar', { status: 422 });
  if (failure instanceof NoArchive) throw new ApiFailure(NO_ARCHIVE, failure.message, { status: failure.isTooLarge ? 413 : 422 });
  if (!/^(?:ENOSPC|SQLITE_FULL)$/.test(String((failure as { code?: unknown }).code))) throw failure;
  throw new ApiFailure(NO_ROOM, 'the disk is full', { status: 507 });
}

const ended = () => new ApiFailure(NOT_FOUND, 'this request has ended', { status: 410 });

/** The apps that users connect, and the page on which they allow it. Each runtime keeps what it knows of them. */
export function connectors({ broker, connectors, calendarFiles, correspondence, api, native, control, accountOf }: ServiceContext): void {
  /** Answers a request for an app that the account is offered. */
  const answerFor =
    <Q extends { readonly name: string }, A extends Answer>(
      answer: Message<A>,
      run: (account: number, app: App, request: Q) => Partial<A> | Answer,
    ) =>
    (request: Q, { accessToken }: Caller): A => {
      const account = accountOf(accessToken);
      const app = connectors.find(account, request.name);
      return answer.create({ error: OK, ...(app ? run(account, app, request) : NO_APP) } as Partial<A>);
    };
  const detail = (ofBundle: boolean) =>
    answerFor(messages.GetConnectorResponse, (account, app) =>
      ofBundle === Boolean(app.connects)
        ? { connector: connectors.detail(account, app, control.get<number>('connectMessageSeconds') ?? undefined) }
        : NO_APP,
    );
  const card = answerFor(messages.FetchConnectorCardResponse, (_, app) => ({ card: cardOf(app) }));

  native.add(messages.Connector, {
    refreshConnectors: (_, { accessToken }) =>
      messages.RefreshConnectorsResponse.create({
        error: OK,
        connectors: connectors.list(accountOf(accessToken), control.get<number>('moreConnectors')),
      }),
    listConnectorBundles: (_, { accessToken }) =>
      messages.ListConnectorBundlesResponse.create({ error: OK, bundles: connectors.bundles(accountOf(accessToken)) }),
    getConnector: detail(false),
    getConnectorBundle: detail(true),
    fetchConnectorCard: ({ toolkit }, caller) => card({ name: toolkit }, caller),
    startConnectorOAuth: answerFor(messages.StartConnectorOAuthResponse, (account, app) =>
      app.steps?.length === 1 ? { url: pageOf(connectors.begin(account, app.name).id) } : otherWay(app),
    ),
    startNativeAuthorization: answerFor(messages.StartNativeAuthorizationResponse, (account, app) => {
      const { steps = [], name } = app;
      if (steps.length < 2) return otherWay(app);
      if (connectors.isConnected(account, app)) return { alreadyActive: true };
      const attempt = connectors.continue(account, name);
      const expiresInSeconds = attempt.expires_at - Math.floor(Date.now() / 1000);
      return { step: steps[attempt.step], verificationUrl: pageOf(attempt.id), expiresInSeconds };
    }),
    connectConnector: answerFor(messages.ConnectConnectorResponse, (account, app, { apiKey }: { name: string; apiKey: string }) => {
      const { displayName, key, steps, messaging } = app;
      if (messaging || steps?.length === 1) return otherWay(app);
      if (key && !key.form.test(apiKey.trim())) return refusal(`This is no key for ${displayName}. ${key.description}`);
      // Of an app with steps, this only asks how far it is.
      if (!steps) connectors.connect(account, app);
      const { CONNECTOR_STATUS_ACTIVE, CONNECTOR_STATUS_DISCONNECTED } = ConnectorStatus;
      return { status: connectors.isConnected(account, app) ? CONNECTOR_STATUS_ACTIVE : CONNECTOR_STATUS_DISCONNECTED };
    }),
    disconnectConnector: answerFor(messages.DisconnectConnectorResponse, (account, app) => {
      connectors.disconnect(account, app);
      return {};
    }),
  });

  /** Whether the user could still decide. */
  const decide = (attempt: string, step: number, isAllowed: boolean) =>
    broker.commit(() => {
      const isDone = connectors.decide(attempt, step, isAllowed);
      if (isDone && isAllowed) correspondence.keep(attempt);
      return isDone;
    });

  api
    .onSite(`GET ${CONNECT_HOST}/authorize`, ({ query }) => consentPage(connectors.waiting(query.get('attempt') ?? '')))
    .onSite(`POST ${CONNECT_HOST}/decide`, Decision, ({ body: { attempt, step, allow } }) => {
      if (!decide(attempt, Number(step), allow !== undefined)) throw ended();
    })
    // Choosing a calendar allows the app.
    .onSiteFile(`POST ${CONNECT_HOST}/calendar`, async ({ query, content }) => {
      const attempt = query.get('attempt') ?? '';
      const bytes = await collect(content, MAX_CALENDAR_BYTES);
      const waiting = connectors.waiting(attempt);
      const app = waiting && calendarOf(findApp(waiting.name) as App);
      if (!app) throw ended();
      const allow = () => decide(attempt, Number(query.get('step')), true);
      if (!(await calendarFiles.take(waiting.account, app.name, bytes, allow).catch(refuseFile))) throw ended();
    })
    // It counts once the user's decision follows.
    .onSiteFile(`POST ${CONNECT_HOST}/archive`, async ({ query, content, signal }) => {
      const { id, account, name } = connectors.holdOpen(query.get('attempt') ?? '') ?? {};
      const app = name ? archivedOf(findApp(name) as App) : undefined;
      if (!id || !account || !app?.archive) throw ended();
      await correspondence.read({ account, app: app.name, attempt: id, kind: app.archive, content, signal }).catch(refuseFile);
    })
    .onPrivate('POST /control/offer-connectors', Offer, ({ body: { account, names } }) => connectors.offer(account, names))
    // Nothing here receives messages. Operators say what was sent to the number of an app.
    .onPrivate('POST /control/connector-message', SentMessage, ({ body: { sender, text } }) => connectors.receive(sender, text));
}
