import { createHash } from 'node:crypto';
import { DRAWING_HOST, PDF_HOST, PREVIEW_HOST } from '../../common/addresses.ts';
import { writePolicy } from '../../common/content-security-policy.ts';
import { DOCUMENT_PREVIEW_SIZING_SCRIPT } from '../../common/document-preview.ts';
import { isPackaged } from './identity.ts';
import { shouldForceProductionCsp } from './launch-settings.ts';
import type { ServerRuntimeConfig } from './server-config.ts';

/** What the application's pages may load and reach. */

const documentSizingHash = `'sha256-${createHash('sha256').update(DOCUMENT_PREVIEW_SIZING_SCRIPT).digest('base64')}'`;

/** The servers' origins, each followed by its WebSocket twin. A text that isn't an address stays as it is. */
function connectSources(addresses: readonly string[]): string[] {
  return addresses
    .map((address) => address.trim())
    .filter(Boolean)
    .map((address) => (URL.canParse(address) ? new URL(address).origin : address))
    .flatMap((source) => (/^https?:\/\//.test(source) ? [source, source.replace('http', 'ws')] : source));
}

/** The policy of the application's pages. `connectSrc` names the servers that they may reach. */
export function getContentSecurityPolicy(isDevelopment: boolean, connectSrc: readonly string[] = []): string {
  const development = (...sources: string[]) => (isDevelopment ? sources : []);
  const connect = ["'self'", ...development('ws:', 'http://127.0.0.1:*', 'http://localhost:*'), ...connectSources(connectSrc)];
  return writePolicy({
    'default-src': ["'self'"],
    'script-src': ["'self'", documentSizingHash, ...development('chrome-extension:')],
    'style-src': ["'self'", "'unsafe-inline'"],
    'font-src': ["'self'", 'data:'],
    'img-src': ["'self'", '*', 'data:', 'blob:'],
    'media-src': ["'self'", 'blob:'],
    'frame-src': ["'self'", 'blob:', ...[PREVIEW_HOST, DRAWING_HOST, PDF_HOST].map((host) => `http://${host}`)],
    'connect-src': [...new Set(connect)],
    'object-src': ["'none'"],
    'base-uri': ["'none'"],
    'frame-ancestors': ["'none'"],
  });
}

/** What every answer of the application's own page server carries. */
export function pageHeaders({ apiBaseUrl, agentApiBaseUrl, asrBaseUrl }: ServerRuntimeConfig): Readonly<Record<string, string>> {
  const isDevelopment = !isPackaged && !shouldForceProductionCsp();
  return {
    'Content-Security-Policy': getContentSecurityPolicy(isDevelopment, [apiBaseUrl, agentApiBaseUrl, asrBaseUrl]),
    // Decks go full screen. Their frames have no origin that a list could name.
    'Permissions-Policy': 'fullscreen=*',
  };
}
