export type Query = Readonly<Record<string, unknown>>;

const isAbsolute = (path: string) => /^[a-z][a-z\d+.-]*:\/\//i.test(path);

/** The URL of a path on a server; a URL stays as it is. */
export function urlOf(baseUrl: string, path: string): string {
  if (isAbsolute(path)) return path;
  return `${baseUrl.replace(/\/+$/, '')}/${path.replace(/^\//, '')}`;
}

/** Adds a query: lists repeat their key, what is null or absent is left out. */
export function withQuery(address: string, query: Query): string {
  const url = new URL(address);
  for (const [key, value] of Object.entries(query)) {
    if (value === null || value === undefined) continue;
    if (Array.isArray(value)) {
      for (const element of value) if (element !== null && element !== undefined) url.searchParams.append(key, String(element));
    } else url.searchParams.set(key, String(value));
  }
  return url.href;
}

/** The path of a request, whether it was given as a path or as a URL. */
export function pathOf(address: string): string {
  return isAbsolute(address) ? new URL(address).pathname : new URL(`/${address.replace(/^\/+/, '')}`, 'http://server').pathname;
}

/**
 * An id as one segment of a path. An id may come from a link or from a model's text, and "." and ".." would climb to another
 * path, also written as "%2E". So their dots are encoded twice: no server finds such an id.
 */
export const pathSegment = (id: string): string => (/^\.{1,2}$/.test(id) ? id.replaceAll('.', '%252E') : encodeURIComponent(id));
