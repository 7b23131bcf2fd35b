import type { BridgeResult } from '../common/bridge-result.ts';

/** The rows of the contract table, and what a page sees of them. */

/** A method as a page calls it, except that a request answers by a promise. */
type Method = (...values: never[]) => unknown;

type Texts<T extends unknown[]> = { [P in keyof T]: string };

/** Methods of several arguments name them all. */
type Names<F extends Method> = number extends Parameters<F>['length']
  ? string[]
  : Required<Parameters<F>> extends infer P extends [unknown, unknown, ...unknown[]]
    ? Texts<P>
    : [name?: string];

/**
 * - "offered": pages find the method in `window.zelu`.
 * - "later": nothing answers it yet, so `window.zelu` leaves it out.
 * - "internal": only the bridge script itself uses it.
 */
export type Mark = 'offered' | 'later' | 'internal';

export interface Request<M extends Mark = Mark, F extends Method = Method> {
  readonly kind: 'request';
  readonly mark: M;
  readonly names: readonly string[];
  readonly method?: F;
}

export interface Notice<M extends Mark = Mark, F extends Method = Method> {
  readonly kind: 'notice';
  readonly mark: M;
  readonly method?: F;
}

export interface Push<M extends Mark = Mark, V = unknown> {
  readonly kind: 'push';
  readonly mark: M;
  readonly value?: (value: V) => void;
}

export type Row = Request | Notice | Push<Mark, never>;

const rows = <M extends Mark>(mark: M) => ({
  /**
   * Asks and gets an answer. The handler receives the one argument as it is;
   * arguments with names arrive together as one record of these names.
   */
  request: <F extends Method = Method>(...names: Names<F>): Request<M, F> => ({ kind: 'request', mark, names: names as string[] }),
  /** Tells the main process something and expects no answer. */
  notice: <F extends Method = Method>(): Notice<M, F> => ({ kind: 'notice', mark }),
  /** Calls a page's listener whenever the main process pushes a value. */
  push: <V = void>(): Push<M, V> => ({ kind: 'push', mark }),
});

export const { request, notice, push } = rows('offered');
export const later = rows('later');
export const internal = rows('internal');

/** How a page opens a stream under a name of its own. */
export type Subscribe = (stream: { subscriptionId: string }) => BridgeResult<{ subscriptionId: string }>;
/** How a page ends a stream that it has named. */
export type Unsubscribe = (subscriptionId: string) => BridgeResult;

export type PageMethod<R> =
  R extends Request<Mark, infer F>
    ? (...values: Parameters<F>) => Promise<Awaited<ReturnType<F>>>
    : R extends Notice<Mark, infer F>
      ? (...values: Parameters<F>) => void
      : R extends Push<Mark, infer V>
        ? (listener: (value: V) => void) => () => void
        : never;
