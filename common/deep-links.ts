/** What the pages and the main process both know of application links ("zelu://…"). */

export const DEEP_LINK_PREFIX = 'zelu://';

/** A malformed escape leaves the whole text as it was. */
export function decodeWord(value: string): string {
  try {
    return decodeURIComponent(value.replaceAll('+', ' '));
  } catch {
    return value;
  }
}

/** Names of pages, modules and actions: "For_You" and "for-you" are the same. */
export function toKey(segment = ''): string {
  return decodeWord(segment).trim().toLowerCase().replaceAll('_', '-');
}

const SECRET_KINDS = ['routine-share', 'agent-connect'];

/** What a log may hold of a link: its path, but of two kinds the name alone, as the rest may be a token. */
export function safeDeepLinkPath(url: string): string {
  const secretKind = SECRET_KINDS.find((kind) => toKey(url).includes(kind));
  if (secretKind) return secretKind;
  try {
    return new URL(url).pathname || '/';
  } catch {
    return '<unparseable>';
  }
}
