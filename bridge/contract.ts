/**
 * What pages can ask of the main process: one row per method of `window.zelu`, by namespace.
 * The bridge script builds its methods from this table, the main process registers its handlers
 * by it, and the pages' types come from it. The channel of a row is its namespace, a dot and its name.
 */

export interface Request<Q, A> {
  readonly kind: 'request';
  readonly types?: (payload: Q) => A;
}

export interface Notice<Q> {
  readonly kind: 'notice';
  readonly types?: (payload: Q) => void;
}

export interface Push<T> {
  readonly kind: 'push';
  readonly types?: (value: T) => void;
}

/** Asks and gets an answer. */
const request = <Q = void, A = void>(): Request<Q, A> => ({ kind: 'request' });

export const contract = {
  window: {
    /** Answers when the application's start-up has ended. */
    whenReady: request(),
  },
};

type Method<R> =
  R extends Request<infer Q, infer A>
    ? (payload: Q) => Promise<A>
    : R extends Notice<infer Q>
      ? (payload: Q) => void
      : R extends Push<infer T>
        ? (listener: (value: T) => void) => () => void
        : never;

export type Contract = typeof contract;
export type ZeluMethods = { readonly [N in keyof Contract]: { readonly [M in keyof Contract[N]]: Method<Contract[N][M]> } };
