import type { SignInFailureReason } from '../../common/sign-in.ts';

/** What the sign-ins with Apple and Google in the user's own browser have in common. */

export type BrowserSignInCode = Extract<SignInFailureReason, 'not-configured' | 'provider' | 'network' | 'cancelled'>;

/** A browser sign-in that has ended without an identity, with the reason that the page is told. */
export class BrowserSignInError extends Error {
  readonly code: BrowserSignInCode;

  constructor(name: string, code: BrowserSignInCode, message: string) {
    super(message);
    this.name = name;
    this.code = code;
  }
}

export type OpenPage = (url: string) => Promise<void>;
/** Waits, and fails when the signal aborts. */
export type Delay = (milliseconds: number, signal: AbortSignal) => Promise<unknown>;

export const POLL_INTERVAL_MS = 1500;
/** The longest life of an attempt, whatever the provider says. */
export const MAX_ATTEMPT_MS = 600_000;
