import type { HttpClient, RequestOptions } from './http-client.ts';

/**
 * An area of a server is a table with one row for each operation: its path, what of the arguments is sent, and what of the
 * answer is taken. Fields that are `undefined` aren't sent. The request options are always the last argument.
 */

/** The type of answers that no code reads yet. */
export type JsonRecord = Readonly<Record<string, unknown>>;

// What is sent

interface Sent<A extends unknown[]> {
  /** The options come after so many arguments. */
  readonly count: number;
  readonly toBody: (...args: A) => object;
}

/** Sends each argument under its name on the wire. */
export const fields = <A extends unknown[]>(...names: { [Index in keyof Required<A>]: string }): Sent<A> => ({
  count: names.length,
  toBody: (...values) => Object.fromEntries(names.map((name, index) => [name, values[index]])),
});

/** Sends what this makes of so many arguments. */
export const args = <A extends unknown[]>(count: Required<A>['length'], toBody: (...args: A) => object): Sent<A> => ({ count, toBody });

export const nothing = fields<[]>();

/** Sends the caller's record, over the defaults. */
export const request = <Request extends object>(defaults: object = {}) => args(1, (fields: Request) => ({ ...defaults, ...fields }));

/** The same for an operation that can also be called without a record. */
export const optionalRequest = <Request extends object>(defaults: object = {}) =>
  args(1, (fields?: Request) => ({ ...defaults, ...fields }));

// What is taken

/** All of it. */
export const answer = <T>(data: unknown): T => data as T;

/** One member, or what stands in for a missing one. */
export const member =
  <T>(name: string, fallback?: T) =>
  (data: unknown): T =>
    ((data as JsonRecord | null)?.[name] ?? fallback) as T;

// The rows

type Method<A extends unknown[], T> = (...args: [...A, options?: RequestOptions]) => Promise<T>;

type Call = (http: HttpClient, ...sent: [path: string, body: never, options?: RequestOptions]) => Promise<unknown>;

const row =
  (call: Call) =>
  <A extends unknown[], T = JsonRecord>(path: string, { count, toBody }: Sent<A>, take: (data: never) => T = answer) =>
  (http: HttpClient): Method<A, T> =>
  async (...given) => {
    const body = toBody(...(given.slice(0, count) as A));
    return take((await call(http, path, body as never, given[count] as RequestOptions | undefined)) as never);
  };

export const post = row((http, ...sent) => http.post(...sent));
/** Sends the fields as the query of the address, like `remove`. */
export const get = row((http, ...sent) => http.get(...sent));
export const remove = row((http, ...sent) => http.delete(...sent));
/** Sends what `formOf` makes. */
export const postForm = row((http, ...sent) => http.postMultipart(...sent));
/** Answers a file. */
export const postForFile = row((http, ...sent) => http.postBinary(...sent));

type Table = Readonly<Record<string, (http: HttpClient) => unknown>>;
type Area<T extends Table> = { readonly http: HttpClient } & { readonly [Name in keyof T]: ReturnType<T[Name]> };

/** The class of an area. What fits no row is written as a method of a class that extends it. */
export function area<T extends Table>(table: T): new (http: HttpClient) => Area<T> {
  return class {
    readonly http: HttpClient;

    constructor(http: HttpClient) {
      this.http = http;
      for (const [name, operation] of Object.entries(table)) Object.assign(this, { [name]: operation(http) });
    }
  } as never;
}
