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
