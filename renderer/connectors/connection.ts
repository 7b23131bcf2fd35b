import { openAuthorizationUrl, requireAuthorizationUrl } from './authorization-page.ts';
import { AUTH_STEP, type AuthorizationOutcome, waitForConnectedEvent, waitForNativeAuthorization } from './authorization-watch.ts';
import { connectorSdk } from './connectors.ts';

/** The one way in which pages connect an app, whatever it asks for: a page in the browser, several, a message, a key or nothing. */

type AuthorizationKind = 'oauth' | 'native' | 'api-key' | 'no-auth' | 'messaging';

const KINDS: Readonly<Record<string, AuthorizationKind>> = {
  oauth: 'oauth',
  oauth1: 'oauth',
  oauth2: 'oauth',
  native: 'native',
  api_key: 'api-key',
  apikey: 'api-key',
  no_auth: 'no-auth',
  messaging: 'messaging',
};

export function authorizationKind(authType: string): AuthorizationKind {
  const word = authType.trim().toLowerCase();
  const kind = Object.hasOwn(KINDS, word) ? KINDS[word] : undefined;
  if (!kind) throw new Error(`Unsupported connector auth_type: ${authType}`);
  return kind;
}

export interface ConnectionRequest {
  /** The name of the app. */
  readonly toolkit: string;
  /** Without it, it is read first. */
  readonly authType?: string | undefined;
  /** Opens the prepared message. Without it, it is read first. */
  readonly messagingConnectUrl?: string | undefined;
  /** Only for apps that are connected by a key. An empty one is a mistake, none asks for it. */
  readonly apiKey?: string | undefined;
  readonly bundle?: boolean | undefined;
  readonly signal?: AbortSignal | undefined;
  /** Whether somebody wants to know how it ends. */
  readonly monitorConnection?: boolean;
}

export type ConnectionResult =
  | { readonly kind: 'connected' }
  | { readonly kind: 'api-key-required'; readonly authType: string }
  | { readonly kind: 'authorizing'; readonly completion: Promise<AuthorizationOutcome> };

const CONNECTED: ConnectionResult = { kind: 'connected' };
const OPENED: ConnectionResult = { kind: 'authorizing', completion: Promise.resolve('authorization-opened') };

export async function startConnectorConnection(request: ConnectionRequest): Promise<ConnectionResult> {
  const { authType = '', apiKey, bundle = false, signal, monitorConnection = true } = request;
  const toolkit = request.toolkit.trim();
  if (!toolkit) throw new Error('Missing connector toolkit');
  signal?.throwIfAborted();
  const detail = authType.trim() ? undefined : await connectorSdk.get(toolkit, bundle);
  signal?.throwIfAborted();
  const type = authType.trim() || detail?.auth_type;
  if (!type) throw new Error(`Missing auth_type for connector: ${toolkit}`);
  const kind = authorizationKind(type);

  if (kind === 'api-key') {
    if (apiKey === undefined) return { kind: 'api-key-required', authType: type };
    if (!apiKey.trim()) throw new Error('Missing connector API key');
    return connectAtOnce(toolkit, apiKey.trim());
  }
  if (apiKey !== undefined) throw new Error(`Connector ${toolkit} does not use an API key`);
  if (kind === 'no-auth') return connectAtOnce(toolkit, '');
  if (kind === 'native') return startSteps(toolkit, bundle, monitorConnection, signal);

  const isMessage = kind === 'messaging';
  const findMessage = async () =>
    request.messagingConnectUrl?.trim() || (detail ?? (await connectorSdk.get(toolkit, bundle))).messaging?.connect?.url;
  const url = isMessage ? await findMessage() : await connectorSdk.startOAuth(toolkit);
  signal?.throwIfAborted();
  requireAuthorizationUrl(url);
  // The user may be quicker than the answer that the page is open.
  const watch = monitorConnection ? waitForConnectedEvent(toolkit, bundle, signal) : undefined;
  await openAuthorizationUrl(url ?? '', isMessage).catch((failure) => {
    watch?.cancel();
    throw failure;
  });
  return watch ? { kind: 'authorizing', completion: watch.completion } : OPENED;
}

/** An app that answers with one of these has taken the request, but not the user. */
const REFUSING_STATUSES: readonly string[] = ['error', 'expired', 'disconnected'];

async function connectAtOnce(toolkit: string, apiKey: string): Promise<ConnectionResult> {
  const status = await connectorSdk.connect(toolkit, apiKey);
  if (REFUSING_STATUSES.includes(status)) throw new Error('The app didn’t accept the connection.');
  return CONNECTED;
}

async function startSteps(
  toolkit: string,
  bundle: boolean,
  monitorConnection: boolean,
  signal: AbortSignal | undefined,
): Promise<ConnectionResult> {
  const started = await connectorSdk.startNative(toolkit);
  signal?.throwIfAborted();
  if (started.alreadyActive) return CONNECTED;
  requireAuthorizationUrl(started.verificationUrl);
  // Somebody has to open the pages of the later steps.
  const isWatched = monitorConnection || started.step !== AUTH_STEP;
  const watch = isWatched ? waitForNativeAuthorization(toolkit, started, bundle, monitorConnection, signal) : undefined;
  await openAuthorizationUrl(started.verificationUrl).catch((failure) => {
    watch?.cancel();
    throw failure;
  });
  return watch ? { kind: 'authorizing', completion: watch.completion } : OPENED;
}
