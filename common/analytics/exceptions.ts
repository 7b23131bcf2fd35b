import type { Properties } from './properties.ts';

/** Keeps a failure that comes again and again from being reported each time. */

const WINDOW_MS = 30 * 60 * 1000;
const MAX_CAPTURES_PER_WINDOW = 5;

interface Window {
  readonly startedAt: number;
  captured: number;
  suppressed: number;
}

const windowByFingerprint = new Map<string, Window>();

export interface ExceptionAdmission {
  /** How many reports of the same failure were held back before this one. */
  readonly suppressedCount: number;
}

/** Whether this failure may be reported: null when there have been enough reports of it. */
export function admitAnalyticsException(error: unknown, context: Properties = {}): ExceptionAdmission | null {
  const now = Date.now();
  pruneExpiredWindows(now);
  const fingerprint = fingerprintOf(error, context);
  const window = windowByFingerprint.get(fingerprint);
  if (!window || isExpired(window, now)) {
    windowByFingerprint.set(fingerprint, { startedAt: now, captured: 1, suppressed: 0 });
    return { suppressedCount: window?.suppressed ?? 0 };
  }
  if (window.captured < MAX_CAPTURES_PER_WINDOW) {
    window.captured++;
    return { suppressedCount: 0 };
  }
  window.suppressed++;
  return null;
}

/** The properties of a report on that failure, or nothing when it is held back. */
export function exceptionProperties(error: unknown, context: Properties): Properties | undefined {
  const admission = admitAnalyticsException(error, context);
  if (!admission) return undefined;
  const { suppressedCount } = admission;
  return {
    ...context,
    ...(error instanceof Error && { error_message: error.message }),
    ...(suppressedCount > 0 && { suppressed_count: suppressedCount }),
  };
}

const isExpired = ({ startedAt }: Window, now: number) => now - startedAt >= WINDOW_MS;

/** One that has held reports back stays, so that the next report can say how many. */
function pruneExpiredWindows(now: number): void {
  for (const [fingerprint, window] of windowByFingerprint) {
    if (isExpired(window, now) && window.suppressed === 0) windowByFingerprint.delete(fingerprint);
  }
}

function fingerprintOf(error: unknown, context: Properties): string {
  const origin = context.error_origin ?? context.error_boundary;
  const isError = error instanceof Error;
  const name = isError ? error.name : error === null ? 'null' : typeof error;
  const message = isError ? error.message : typeof error === 'string' ? error : '';
  return [typeof origin === 'string' ? origin : 'unknown', name, message].join('|');
}
