/** Where an agent that has signed in is waiting for the user's browser. The agent chose the address. */

const REFUSED_RETURN_PROTOCOLS: ReadonlySet<string> = new Set(['file:', 'javascript:', 'data:', 'vbscript:', 'blob:', 'about:', 'zelu:']);

/** A web address, or that of a program of its own. One letter before the colon is a drive. */
export function isOpenableReturnUrl(url: unknown): url is string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they hide what follows them.
  if (typeof url !== 'string' || /[\u0000-\u0020\u007f]/.test(url) || !/^[a-z][a-z\d+.-]+:/i.test(url)) return false;
  const { protocol, hostname } = URL.canParse(url) ? new URL(url) : { protocol: 'about:', hostname: '' };
  return !REFUSED_RETURN_PROTOCOLS.has(protocol) && (!/^https?:$/.test(protocol) || hostname !== '');
}
