import { withTimeLimit } from '../../common/time.ts';

/** The rules of signing in by a code that comes by e-mail. */

export const CODE_LENGTH = 6;
export const DEFAULT_COOLDOWN_S = 60;
const MAX_COOLDOWN_S = 600;
const AUTH_REQUEST_TIMEOUT_MS = 15_000;

/** The first digits of a text, at most as many as a code has. */
export const normalizeCode = (text: string): string => text.replace(/[^0-9]/g, '').slice(0, CODE_LENGTH);

export const isValidEmail = (text: string): boolean => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text.trim());

export const clampCooldownSeconds = (seconds: number): number => Math.min(Math.max(Math.floor(seconds), 0), MAX_COOLDOWN_S);

/** The waiting time that a refusal names in its message, such as "try again in 45 seconds". */
export function cooldownFromMessage(message: string): number | undefined {
  const match = /(\d+)\s*(?:s|secs?|seconds?)\b|(\d+)\s*秒/i.exec(message);
  return match ? Number(match[1] ?? match[2]) : undefined;
}

class AuthRequestTimeoutError extends Error {
  constructor() {
    super('Auth request timed out');
    this.name = 'AuthRequestTimeoutError';
  }
}

/** The request's own outcome, or a failure when it takes too long. The request itself goes on. */
export function withAuthRequestTimeout<T>(request: Promise<T>, timeoutMs = AUTH_REQUEST_TIMEOUT_MS): Promise<T> {
  return withTimeLimit(request, timeoutMs, () => new AuthRequestTimeoutError());
}
