/** Settles after so many milliseconds. */
export const sleep = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms));

/** The promise's outcome, or the failure once it takes longer than `ms`. What the promise does then is left alone. */
export function withTimeLimit<T>(promise: PromiseLike<T> | T, ms: number, createFailure: () => Error): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(createFailure()), ms);
    Promise.resolve(promise)
      .then(resolve, reject)
      .finally(() => clearTimeout(timer));
  });
}

/** The promise's outcome, or the failure once the signal aborts. What the promise does then is left alone. */
export function abortable<T>(promise: PromiseLike<T> | T, signal: AbortSignal, createFailure: () => Error): Promise<T> {
  return new Promise((resolve, reject) => {
    const abort = () => reject(createFailure());
    if (signal.aborted) abort();
    signal.addEventListener('abort', abort, { once: true });
    Promise.resolve(promise)
      .then(resolve, reject)
      .finally(() => signal.removeEventListener('abort', abort));
  });
}
