import { Disposers } from '../../common/concurrency/disposers.ts';
import { describeError } from '../../common/describe-error.ts';
import type { DictationDiagnostics, DictationTranscript } from '../../common/dictation.ts';
import { captureRendererException } from '../analytics/analytics.ts';

/** A dictation that failed, with the reason as a short hyphenated word. */
export class RealtimeAsrError extends Error {
  readonly reason: string;

  constructor(message: string, reason: string) {
    super(message);
    this.name = 'RealtimeAsrError';
    this.reason = reason;
  }
}

type SessionState = 'connecting' | 'recording' | 'stopping' | 'closed';

export interface RealtimeAsrOptions {
  readonly onStateChange?: (state: SessionState) => void;
  readonly onTranscript?: (transcript: DictationTranscript) => void;
  /** From 0 to 1. */
  readonly onLevel?: (level: number) => void;
  /** The dictation broke off while it was recording, or before its last words came. */
  readonly onError?: (error: RealtimeAsrError) => void;
}

export interface RealtimeAsrSession {
  readonly diagnostics: Readonly<DictationDiagnostics>;
  /** Settles when the last words have come. */
  readonly stop: () => Promise<void>;
  readonly cancel: () => void;
}

const idleDiagnostics: DictationDiagnostics = {
  endpoint: '',
  audioSource: 'microphone',
  connection: 'connecting',
  framesSent: 0,
  bytesSent: 0,
  streamedMs: 0,
  finalizedMs: 0,
  lastError: null,
};

const report = (error: unknown) => captureRendererException(error, { error_origin: 'realtime-asr' });

/** Frees the microphone while a dictation is still starting; its start then fails. */
export const cancelStart = (): void => void window.zelu?.dictation?.cancel().catch(() => {});

/** Starts the application's one dictation; resolves once it records. */
export async function startRealtimeAsr(options: RealtimeAsrOptions = {}): Promise<RealtimeAsrSession> {
  const dictation = window.zelu?.dictation;
  if (!dictation) throw new RealtimeAsrError('Voice input needs the desktop bridge.', 'auth-unavailable');

  const diagnostics = { ...idleDiagnostics };
  const subscriptions = new Disposers();
  let state: SessionState | undefined;
  const is = (...states: SessionState[]) => state !== undefined && states.includes(state);
  const enter = (next: SessionState) => {
    if (is(next, 'closed')) return;
    state = next;
    if (next === 'closed') subscriptions.dispose();
    options.onStateChange?.(next);
  };
  const breakOff = (error: RealtimeAsrError) => {
    // Before, the start request answers it.
    if (!is('recording', 'stopping')) return;
    enter('closed');
    options.onError?.(error);
  };

  enter('connecting');
  // The first pushes can come before the start is answered.
  for (const unsubscribe of [
    dictation.onTranscript((transcript) => is('recording', 'stopping') && options.onTranscript?.(transcript)),
    dictation.onLevel((level) => is('recording') && options.onLevel?.(Math.min(1, level))),
    dictation.onDiagnostics((news) => Object.assign(diagnostics, news)),
    dictation.onError(({ reason, message }) => {
      const error = new RealtimeAsrError(message, reason);
      report(error);
      breakOff(error);
    }),
    dictation.onStopped(() => is('recording') && breakOff(new RealtimeAsrError('Voice capture stopped.', 'capture-failed'))),
  ])
    subscriptions.add(unsubscribe);

  try {
    const start = await dictation.start();
    if (!start.ok) throw new RealtimeAsrError(start.message, start.reason);
    diagnostics.audioSource = start.audioSource;
  } catch (error) {
    enter('closed');
    report(error);
    throw error;
  }
  enter('recording');

  return {
    diagnostics,
    async stop() {
      if (is('closed')) return;
      enter('stopping');
      // Without its end, the last words are missing.
      await dictation.stop().catch((error) => breakOff(new RealtimeAsrError(describeError(error), 'recognition-failed')));
      enter('closed');
    },
    cancel() {
      enter('closed');
      dictation.cancel().catch(() => {});
    },
  };
}
