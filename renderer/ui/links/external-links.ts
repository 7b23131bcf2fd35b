import { PRODUCT_WEB_HOST } from '../../../common/addresses.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import { notify } from '../notices/notify.ts';

/** What a click on a link in a page may do outside of it. */
export type ExternalLinkDecision =
  | { readonly kind: 'block' }
  /** The page's other handlers have their say. */
  | { readonly kind: 'ignore' }
  | { readonly kind: 'open'; readonly url: string }
  | { readonly kind: 'confirm'; readonly url: string; readonly display: DisplayedAddress };

/** An address as the user gets to see it, in parts, so that where it leads can stand out. */
export interface DisplayedAddress {
  readonly scheme: string;
  /** The host, the mail address or the number. */
  readonly destination: string;
  readonly rest: string;
}

const OPENABLE_EXTERNAL_PROTOCOLS = ['https:', 'http:', 'mailto:', 'tel:'];
const BLOCKED_EXTERNAL_PROTOCOLS = ['javascript:', 'data:', 'vbscript:', 'file:'];
const TRUSTED_EXTERNAL_HOSTS = [PRODUCT_WEB_HOST, PRODUCT_WEB_HOST.replace(/^www\./, '')];
/** Links that begin with two slashes become https links; the base itself is never contacted. */
const SCHEME_RELATIVE_URL_BASE = `https://${PRODUCT_WEB_HOST}`;

export const FIRST_PARTY_LINK_ATTRIBUTE = 'data-zelu-first-party-link';
/** For links that the application itself puts into a page. Text from outside never gets them. */
export const FIRST_PARTY_LINK_PROPS = { [FIRST_PARTY_LINK_ATTRIBUTE]: '' };

function parseExternalHref(href: string): URL | undefined {
  const text = href.trim();
  try {
    return text.startsWith('//') ? new URL(text, SCHEME_RELATIVE_URL_BASE) : new URL(text);
  } catch {
    return undefined;
  }
}

export function classifyExternalLinkHref(href: string, { firstParty = false } = {}): ExternalLinkDecision {
  const parsed = parseExternalHref(href);
  if (parsed && BLOCKED_EXTERNAL_PROTOCOLS.includes(parsed.protocol)) return { kind: 'block' };
  if (!parsed || !OPENABLE_EXTERNAL_PROTOCOLS.includes(parsed.protocol)) return { kind: 'ignore' };
  const url = parsed.href;
  if (firstParty && parsed.protocol === 'https:' && TRUSTED_EXTERNAL_HOSTS.includes(parsed.hostname)) return { kind: 'open', url };
  return { kind: 'confirm', url, display: displayAddress(parsed) };
}

/** Leaves out a name and password before the host: they could pass for the host. */
function displayAddress({ protocol, host, pathname, search, hash, href }: URL): DisplayedAddress {
  const rest = search + hash;
  if (protocol === 'https:' || protocol === 'http:') return { scheme: `${protocol}//`, destination: host, rest: pathname + rest };
  return { scheme: protocol, destination: href.slice(protocol.length, href.length - rest.length), rest };
}

/** Hands an address to the system's own program for it. */
export async function openExternalUrl(url: string): Promise<'opened' | 'failed'> {
  try {
    const answer = await window.zelu?.external?.openUrl(url);
    return answer?.ok ? 'opened' : 'failed';
  } catch {
    return 'failed';
  }
}

/** Opens an address that the user has pressed, and tells them when that fails. Answers whether it was opened. */
export async function followExternalUrl(url: string): Promise<boolean> {
  const isOpened = (await openExternalUrl(url)) === 'opened';
  if (!isOpened) notify.error(i18n.t('forYou.error.action'));
  return isOpened;
}

/** Opens a page's share link in the browser. Rejects when that fails. */
export async function openShareLinkExternally(url: string): Promise<void> {
  if (window.zelu?.external) {
    if ((await openExternalUrl(url)) === 'failed') throw new Error('The system browser refused the share link.');
    return;
  }
  const opened = window.open(url, '_blank');
  if (!opened) throw new Error('The browser blocked opening the share link.');
  opened.opener = null;
}
