/** The hosts of this computer, to which nothing has to be encrypted. */
const LOOPBACK = ['127.0.0.1', '[::1]', 'localhost'];

/** The address of a server with a language model, with one slash at its end; undefined where it isn't a safe one. */
export function modelAddress(text: string): string | undefined {
  const url = URL.canParse(text) ? new URL(text) : undefined;
  const isSafe = url?.protocol === 'https:' || (url?.protocol === 'http:' && LOOPBACK.includes(url.hostname));
  if (!url || !isSafe || url.username || url.password || /[?#]/.test(text)) return undefined;
  url.pathname = `${url.pathname.replace(/\/+$/, '')}/`;
  return url.href;
}
