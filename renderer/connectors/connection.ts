import { sleep } from '../../common/time.ts';
import { isConnectedConnectorStatus } from '../ui/brands/connector-order.ts';
import { openExternalUrl } from '../ui/links/external-links.ts';
import { type ConnectorView, connectorSdk } from './connectors.ts';

/** Connecting an app: the user allows it on a page in the browser, and this page sees that it is done. */

const BROWSER_AUTH_TYPES: readonly string[] = ['oauth', 'oauth1', 'oauth2'];

const POLL_INTERVAL_MS = 2000;
const POLL_TIMEOUT_MS = 5 * 60_000;

export interface ConnectionOptions {
  /** Without it, it is read first. */
  readonly authType?: string;
  readonly signal?: AbortSignal;
}

/** Opens the page on which the user allows it. */
export async function startConnectorConnection(toolkit: string, { authType = '', signal }: ConnectionOptions = {}): Promise<void> {
  const name = toolkit.trim();
  if (!name) throw new Error('Missing connector toolkit');
  signal?.throwIfAborted();
  const type = authType.trim() || (await connectorSdk.get(name)).auth_type;
  if (!BROWSER_AUTH_TYPES.includes(type.trim().toLowerCase())) throw new Error(`Unsupported connector auth_type: ${type}`);
  const url = await connectorSdk.startOAuth(name);
  signal?.throwIfAborted();
  if (!url.trim()) throw new Error('Missing connector authorization URL');
  if (!isWebPage(url) || (await openExternalUrl(url)) === 'failed') throw new Error('Unable to open connector authorization');
}

const isWebPage = (url: string) => URL.canParse(url) && ['https:', 'http:'].includes(new URL(url).protocol);

/** Looks again and again. A page that the user has closed or refused looks like one on which nothing was done yet. */
export async function waitUntilConnected(
  { name, bundle }: Pick<ConnectorView, 'name' | 'bundle'>,
  signal: AbortSignal,
): Promise<'connected' | 'timed-out' | 'cancelled'> {
  const end = performance.now() + POLL_TIMEOUT_MS;
  while (performance.now() < end) {
    const status = await connectorSdk.get(name, bundle).then(
      (connector) => connector.status,
      () => '',
    );
    if (signal.aborted) return 'cancelled';
    if (isConnectedConnectorStatus(status)) return 'connected';
    await sleep(POLL_INTERVAL_MS);
    if (signal.aborted) return 'cancelled';
  }
  return 'timed-out';
}
