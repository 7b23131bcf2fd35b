import { openExternalUrl } from '../ui/links/external-links.ts';

/** The page on which the user allows an app, or sends the message that connects it. */

const WEB_PROTOCOLS = ['https:', 'http:'];

function validateAuthorizationUrl(url: string): void {
  if (!URL.canParse(url) || !WEB_PROTOCOLS.includes(new URL(url).protocol)) throw new Error('Unable to open connector authorization');
}

export function requireAuthorizationUrl(url = ''): string {
  const trimmed = url.trim();
  if (!trimmed) throw new Error('Missing connector authorization URL');
  return trimmed;
}

/** A prepared message opens in whatever program the system has for it, hence `systemOnly`; everything else is a page of the web. */
export async function openAuthorizationUrl(address: string, systemOnly = false): Promise<void> {
  const url = requireAuthorizationUrl(address);
  if (!systemOnly) validateAuthorizationUrl(url);
  if (!window.zelu?.external) throw new Error('System URL service is unavailable');
  if ((await openExternalUrl(url)) === 'failed') throw new Error('Unable to open connector authorization');
}
