/**
 * Aborts after so many milliseconds, or as soon as the signal does. Within `AbortSignal.any`, Node forgets a signal of
 * `AbortSignal.timeout` when it collects garbage, and what hangs would then hang for good.
 */
export function withDeadline(signal: AbortSignal, ms: number): AbortSignal {
  const deadline = new AbortController();
  setTimeout(() => deadline.abort(new DOMException('It has taken too long', 'TimeoutError')), ms).unref();
  return AbortSignal.any([signal, deadline.signal]);
}
