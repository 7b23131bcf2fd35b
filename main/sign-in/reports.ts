import { isApiError } from '../../common/server/errors.ts';
import type { SignInFailure } from '../../common/sign-in.ts';
import { ANALYTICS_EVENTS, captureMainEvent, captureMainException } from '../analytics/analytics.ts';

type ConnectivityErrorKind = 'aborted' | 'timeout' | 'fetch_failed' | 'terminated';

function connectivityErrorKind(error: unknown): ConnectivityErrorKind | undefined {
  if (!(error instanceof Error)) return undefined;
  if (error.name === 'AbortError') return 'aborted';
  if (error.name === 'TimeoutError') return 'timeout';
  if (error.message.includes('fetch failed')) return 'fetch_failed';
  return error.message.includes('terminated') ? 'terminated' : undefined;
}

/** A failure whose cause has been reported where it happened. */
export class ReportedFailure extends Error {}

export interface WarningWriter {
  warn(message: string, ...details: unknown[]): void;
}

/** Reports what goes wrong with the sign-in. A whole outage gives two events, however many requests fail in it. */
export class AuthReports {
  readonly #logger: WarningWriter;
  readonly #now: () => number;
  #outage: { readonly startedAt: number; failureCount: number; lastErrorKind: ConnectivityErrorKind } | undefined;

  constructor(logger: WarningWriter, now: () => number) {
    this.#logger = logger;
    this.#now = now;
  }

  /** A call to a server has failed. */
  server(message: string, error: unknown): void {
    this.#logger.warn(message, error);
    if (error instanceof ReportedFailure) return;
    const kind = isApiError(error) ? undefined : connectivityErrorKind(error);
    if (kind) this.lost(kind);
    else captureMainException(error, { error_origin: 'auth' });
  }

  /** The native service has refused something. Most refusals are expected. */
  refusal(message: string, { reason }: SignInFailure): void {
    this.#logger.warn(message, reason);
    if (reason === 'network') this.lost('fetch_failed');
    if (reason === 'credential-storage-unavailable') captureMainException(new Error(message), { error_origin: 'auth' });
  }

  /** A file or the native service itself has failed. */
  local(message: string, error: unknown): void {
    this.#logger.warn(message, error);
    captureMainException(error, { error_origin: 'auth' });
  }

  lost(kind: ConnectivityErrorKind): void {
    if (this.#outage) {
      this.#outage.failureCount++;
      this.#outage.lastErrorKind = kind;
      return;
    }
    this.#outage = { startedAt: this.#now(), failureCount: 1, lastErrorKind: kind };
    captureMainEvent(ANALYTICS_EVENTS.AUTH_CONNECTIVITY_LOST, {});
  }

  /** A server has answered. */
  restored(): void {
    if (!this.#outage) return;
    const { startedAt, failureCount, lastErrorKind } = this.#outage;
    this.#outage = undefined;
    captureMainEvent(ANALYTICS_EVENTS.AUTH_CONNECTIVITY_RESTORED, {
      duration_ms: this.#now() - startedAt,
      failure_count: failureCount,
      last_error_kind: lastErrorKind,
    });
  }

  /** The session has ended: an outage isn't counted beyond it. */
  forget(): void {
    this.#outage = undefined;
  }
}
