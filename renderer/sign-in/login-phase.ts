import type { Provider } from './login-messages.ts';

/** Which screen the sign-in shows. */
export type LoginStep = 'landing' | 'email' | 'code' | 'provider';

/** What the sign-in is doing at the moment. */
export type LoginPhase =
  | { readonly status: 'idle' }
  | { readonly status: 'sending-code' }
  | { readonly status: 'verifying' }
  | { readonly status: 'provider'; readonly provider: Provider; readonly cancellationRequested: boolean }
  | { readonly status: 'failed'; readonly source: 'email' | Provider; readonly message: string };

export const IDLE_PHASE: LoginPhase = { status: 'idle' };

export const providerPhase = (provider: Provider, cancellationRequested: boolean): LoginPhase => ({
  status: 'provider',
  provider,
  cancellationRequested,
});
export const failedPhase = (source: 'email' | Provider, message: string): LoginPhase => ({ status: 'failed', source, message });
export const withoutFailure = (phase: LoginPhase): LoginPhase => (phase.status === 'failed' ? IDLE_PHASE : phase);

export interface LoginPhaseView {
  readonly emailError: string | null;
  readonly providerError: string | null;
  readonly emailBusy: boolean;
  readonly providerBusy: boolean;
  readonly providerCancelling: boolean;
}

export function loginPhaseView(phase: LoginPhase): LoginPhaseView {
  const failure = phase.status === 'failed' ? phase : undefined;
  return {
    emailError: failure?.source === 'email' ? failure.message : null,
    providerError: failure && failure.source !== 'email' ? failure.message : null,
    emailBusy: phase.status === 'sending-code' || phase.status === 'verifying',
    providerBusy: phase.status === 'provider',
    providerCancelling: phase.status === 'provider' && phase.cancellationRequested,
  };
}

/** `authIsLoading` is set while any sign-in runs, whoever has started it. */
export const isLoginBusy = ({ emailBusy, providerBusy }: LoginPhaseView, authIsLoading: boolean): boolean =>
  emailBusy || providerBusy || authIsLoading;
