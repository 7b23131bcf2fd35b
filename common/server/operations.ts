/**
 * An operation is any function that fetches something. The pages' data cache keeps its answers under the operation's key:
 * the one it was defined with, or one made for the function object.
 */

const OPERATION_KEY = Symbol('zelu.query.operationKey');

// biome-ignore lint/suspicious/noExplicitAny: stands for any arguments; every use recovers them by inference
export type Operation = (...args: any[]) => unknown;

/** Gives an operation a key that stays the same over page loads. The answer is called like `run`. */
export function defineZeluQueryOperation<A extends unknown[], R>(key: string, run: (...args: A) => R): (...args: A) => R {
  return Object.assign((...args: A) => run(...args), { [OPERATION_KEY]: key });
}

const anonymousKeys = new WeakMap<Operation, string>();
let anonymousCount = 0;

export function getZeluQueryOperationKey(operation: Operation): string {
  const defined = (operation as { [OPERATION_KEY]?: unknown })[OPERATION_KEY];
  if (typeof defined === 'string' && defined) return defined;
  let key = anonymousKeys.get(operation);
  if (key === undefined) {
    key = `anonymous.${operation.name || 'operation'}.${anonymousCount++}`;
    anonymousKeys.set(operation, key);
  }
  return key;
}
