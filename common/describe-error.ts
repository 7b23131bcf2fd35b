/** The text of a failure for people and logs: its message, else the fallback, else whatever it says as text. */
export function describeError(error: unknown, fallback?: string): string {
  const message = typeof error === 'object' && error !== null && 'message' in error ? String(error.message).trim() : '';
  return message || (fallback ?? String(error));
}

/** Whatever was thrown, as an error. */
export const toError = (failure: unknown): Error => (failure instanceof Error ? failure : new Error(String(failure)));
