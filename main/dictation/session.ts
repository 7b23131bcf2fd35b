import { type BridgeResult, failure } from '../../common/bridge-result.ts';
import { Disposers } from '../../common/concurrency/disposers.ts';
import { describeError } from '../../common/describe-error.ts';
import type { DictationAudioSource, DictationDiagnostics } from '../../common/dictation.ts';
import type { StreamEvent } from '../../common/service.ts';
import { type DictationEvent, DictationIssueCode, DictationPhase, type DictationProxy } from '../../common/services/dictation.ts';
import type { DesktopWindow, PageDocument } from '../../platform/desktop/api.ts';
import type { CaptureSupervisor } from '../listening/capture-supervisor.ts';

const DIAGNOSTICS_INTERVAL_MS = 300;
const ENDPOINT = 'soniox-websocket (sdk)';

export type DictationStart = BridgeResult<{ audioSource: DictationAudioSource }>;

export const CANCELLED = failure('internal-error', 'dictation was cancelled before recording started');

/** The document that dictates, and gets all pushes. */
export type DictatingPage = Pick<PageDocument, 'ended' | 'onEnd'> & { readonly window: Pick<DesktopWindow, 'push'> };

export interface DictationSessionOptions {
  readonly page: DictatingPage;
  readonly audioSource: DictationAudioSource;
  readonly dictation: Pick<DictationProxy, 'start'>;
  readonly supervisor: Pick<CaptureSupervisor, 'setDictationActive' | 'onAudioLevel'>;
}

const {
  DICTATION_ISSUE_CODE_UNSPECIFIED: NO_CODE,
  DICTATION_ISSUE_CODE_OK: OK,
  DICTATION_ISSUE_CODE_AUTH_REQUIRED: AUTH_REQUIRED,
  DICTATION_ISSUE_CODE_CAPTURE_INTERRUPTED: CAPTURE_INTERRUPTED,
  DICTATION_ISSUE_CODE_INTERNAL: INTERNAL,
} = DictationIssueCode;

/** Why a session didn't come to record, as the start request answers it. */
const START_FAILURES: Readonly<Record<number, string>> = { [AUTH_REQUIRED]: 'auth-required', [CAPTURE_INTERRUPTED]: 'capture-unavailable' };
/** Why a session ended, as it is pushed. */
const ERRORS: Readonly<Record<number, string>> = { [CAPTURE_INTERRUPTED]: 'capture-failed' };

const CONNECTIONS: Readonly<Record<number, DictationDiagnostics['connection']>> = {
  [DictationPhase.DICTATION_PHASE_RECORDING]: 'open',
  [DictationPhase.DICTATION_PHASE_STOPPING]: 'stopping',
};

/** One dictation of one page, from the opening of the native session to its end, which comes once. */
export class DictationSession {
  readonly #options: DictationSessionOptions;
  readonly #disposers = new Disposers();
  #connection: DictationDiagnostics['connection'] = 'connecting';
  #decide: (start: DictationStart) => void = () => {};
  #settleEnded = () => {};
  /** What the start request answers. */
  readonly decision = new Promise<DictationStart>((resolve) => {
    this.#decide = resolve;
  });
  readonly ended = new Promise<void>((resolve) => {
    this.#settleEnded = resolve;
  });
  /** Of the native session, once it has begun. */
  sessionId: string | undefined;
  hasEnded = false;

  /** Fails where the native session can't be opened. It may also have ended when this returns. */
  constructor(options: DictationSessionOptions) {
    this.#options = options;
    const { page, dictation, supervisor } = options;
    supervisor.setDictationActive(true);
    this.#disposers.add(() => supervisor.setDictationActive(false));
    this.#disposers.add(supervisor.onAudioLevel((peak) => this.#push('dictation.onLevel', peak)));
    const diagnostics = setInterval(() => this.#push('dictation.onDiagnostics', this.#diagnostics), DIAGNOSTICS_INTERVAL_MS);
    this.#disposers.add(() => clearInterval(diagnostics));
    try {
      this.#disposers.add(dictation.start({}, (event) => this.#receive(event)));
    } catch (error) {
      this.#disposers.dispose();
      throw error;
    }
    this.#disposers.add(page.onEnd(() => this.abort()));
  }

  /** Ends the session without recognising what is left, and without telling the page. */
  abort(): void {
    this.#end(CANCELLED);
  }

  #receive(event: StreamEvent<DictationEvent>): void {
    if (this.hasEnded) return;
    if (event.type === 'failed') return this.#finish(INTERNAL, describeError(event.error));
    if (event.type === 'completed') return this.#finish(INTERNAL, 'the dictation stream ended without a terminal event');
    const { event: native } = event.value;
    switch (native?.$case) {
      case 'started':
        this.sessionId = native.started.sessionId;
        return;
      case 'phaseChanged': {
        const { phase } = native.phaseChanged;
        this.#connection = CONNECTIONS[phase] ?? 'connecting';
        if (phase === DictationPhase.DICTATION_PHASE_RECORDING) this.#decide({ ok: true, audioSource: this.#options.audioSource });
        return;
      }
      case 'transcript': {
        const { committedText, partialText } = native.transcript;
        return this.#push('dictation.onTranscript', { committedText, partialText });
      }
      case 'ended':
        return this.#finish(native.ended.issueCode, native.ended.message);
    }
  }

  #finish(code: number, message: string): void {
    const start = failure(START_FAILURES[code] ?? 'internal-error', message || 'dictation ended before recording');
    this.#end(start, () => {
      if (code !== OK && code !== NO_CODE) this.#push('dictation.onError', { reason: ERRORS[code] ?? 'recognition-failed', message });
      this.#push('dictation.onStopped');
    });
  }

  #end(start: DictationStart, tell = () => {}): void {
    if (this.hasEnded) return;
    this.hasEnded = true;
    this.#disposers.dispose();
    tell();
    // Without effect once recording has begun.
    this.#decide(start);
    this.#settleEnded();
  }

  get #diagnostics(): DictationDiagnostics {
    return {
      endpoint: ENDPOINT,
      audioSource: this.#options.audioSource,
      connection: this.#connection,
      framesSent: 0,
      bytesSent: 0,
      streamedMs: 0,
      finalizedMs: 0,
      lastError: null,
    };
  }

  #push(channel: `dictation.on${string}`, value?: unknown): void {
    const { page } = this.#options;
    if (page.ended) return;
    try {
      page.window.push(channel, value);
    } catch {
      // The page has gone with its window.
    }
  }
}
