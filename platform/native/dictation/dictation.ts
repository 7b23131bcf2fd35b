import { randomUUID } from 'node:crypto';
import { Disposers } from '../../../common/concurrency/disposers.ts';
import { DictationLine, RecognisedDictation } from '../../../common/dictation-line.ts';
import { TOKEN_REFUSED } from '../../../common/gateway.ts';
import { type RuntimeEvent, Status } from '../../../common/service.ts';
import type { Implementation } from '../../../common/service-host.ts';
import {
  type Dictation,
  DictationEnded,
  DictationEvent,
  DictationIssueCode,
  DictationPhase,
  DictationStarted,
} from '../../../common/services/dictation.ts';
import type { CaptureHost } from '../capture/host.ts';
import type { Session } from '../session.ts';
import type { SignedInLine } from '../signed-in-line.ts';

const {
  DICTATION_ISSUE_CODE_AUTH_REQUIRED: AUTH_REQUIRED,
  DICTATION_ISSUE_CODE_RECOGNIZER_UNAVAILABLE: RECOGNISER_UNAVAILABLE,
  DICTATION_ISSUE_CODE_RECOGNITION_FAILED: RECOGNITION_FAILED,
  DICTATION_ISSUE_CODE_CAPTURE_INTERRUPTED: CAPTURE_INTERRUPTED,
} = DictationIssueCode;

/** How long the last words may take. The main process waits for 12 s, and has to hear before that if they don't come. */
const FINISH_TIMEOUT_MS = 11_500;

const NO_SESSION = 1;

const { recognise, hear } = DictationLine.methods;

type Event = NonNullable<DictationEvent['event']>;

export interface DictationOptions {
  readonly line: Pick<SignedInLine, 'call' | 'subscribe'>;
  readonly session: Pick<Session, 'id' | 'onChange'>;
  /** Missing where this device can't record. */
  readonly captureHost: () => Pick<CaptureHost, 'hearMicrophone'> | undefined;
}

/** One dictation: brings what is spoken to the service, and its words back. The sound is kept nowhere. */
class DictationRun {
  readonly id = randomUUID();
  readonly #options: DictationOptions;
  readonly #tell: (event: Event) => void;
  readonly #end: () => void;
  readonly #disposers = new Disposers();
  /** What the service doesn't have yet. */
  #sound: Uint8Array[] = [];
  #closeMicrophone = () => {};
  #isTaken = false;
  #isSending = false;
  #isStopped = false;
  #hasEnded = false;
  #phase: number = DictationPhase.DICTATION_PHASE_UNSPECIFIED;

  constructor(options: DictationOptions, tell: (event: Event) => void, end: () => void) {
    this.#options = options;
    this.#tell = tell;
    this.#end = end;
  }

  start(): void {
    const { line, session, captureHost } = this.#options;
    this.#tell({ $case: 'started', started: DictationStarted.create({ sessionId: this.id }) });
    const { id } = session;
    if (!id) return this.#finish(AUTH_REQUIRED, 'nobody is signed in');
    const host = captureHost();
    if (!host) return this.#finish(CAPTURE_INTERRUPTED, 'there is no capture helper');
    this.#disposers.add(session.onChange(() => session.id !== id && this.#finish(AUTH_REQUIRED, 'the user has signed out')));
    this.#closeMicrophone = this.#disposers.add(
      host.hearMicrophone({
        pcm: (samples) => {
          this.#sound.push(samples);
          this.#advance();
        },
        failed: () => this.#finish(CAPTURE_INTERRUPTED, 'the microphone delivers nothing more'),
      }),
    );
    const request = recognise.request.encode({ session: this.id }).finish();
    this.#disposers.add(line.subscribe(DictationLine.serviceId, recognise.id, request, (event) => this.#receive(event)));
  }

  /** Takes no more sound, and ends when all of it is recognised. */
  stop(): void {
    if (this.#isStopped) return;
    this.#isStopped = true;
    this.#closeMicrophone();
    this.#setPhase(DictationPhase.DICTATION_PHASE_STOPPING);
    const late = setTimeout(() => this.#finish(RECOGNITION_FAILED, 'the last words took too long'), FINISH_TIMEOUT_MS);
    this.#disposers.add(() => clearTimeout(late));
    this.#advance();
  }

  /** Nothing more is told. */
  cancel(): void {
    this.#hasEnded = true;
    this.#disposers.dispose();
  }

  #receive({ event, payload, status }: RuntimeEvent): void {
    if (event !== 0 || !payload) {
      if (status === TOKEN_REFUSED) this.#finish(AUTH_REQUIRED, 'the service knows no such session');
      else this.#finish(RECOGNISER_UNAVAILABLE, 'the line to the recogniser was lost');
      return;
    }
    const { committedText, partialText, issueCode, message } = RecognisedDictation.decode(payload);
    if (this.#isTaken && (committedText || partialText)) this.#tell({ $case: 'transcript', transcript: { committedText, partialText } });
    if (issueCode) return this.#finish(issueCode, message);
    this.#isTaken = true;
    this.#advance();
  }

  #advance(): void {
    if (!this.#isTaken) return;
    if (this.#sound.length > 0 && !this.#isStopped) this.#setPhase(DictationPhase.DICTATION_PHASE_RECORDING);
    if (!this.#isSending) void this.#send();
  }

  async #send(): Promise<void> {
    this.#isSending = true;
    for (let isLast = false; !isLast && (this.#sound.length > 0 || this.#isStopped); ) {
      isLast = this.#isStopped;
      const pcm = Buffer.concat(this.#sound.splice(0));
      const request = hear.request.encode({ session: this.id, pcm, isLast }).finish();
      const { status } = await this.#options.line.call(DictationLine.serviceId, hear.id, request);
      if (status !== Status.OK) return this.#finish(RECOGNISER_UNAVAILABLE, `the service answered the status ${status}`);
      if (isLast) return;
    }
    this.#isSending = false;
  }

  #setPhase(phase: number): void {
    if (phase === this.#phase) return;
    this.#phase = phase;
    this.#tell({ $case: 'phaseChanged', phaseChanged: { phase } });
  }

  #finish(issueCode: number, message: string): void {
    if (this.#hasEnded) return;
    this.cancel();
    this.#tell({ $case: 'ended', ended: DictationEnded.create({ issueCode, message }) });
    this.#end();
  }
}

export function dictationMethods(options: DictationOptions): Implementation<typeof Dictation, void> {
  const runs = new Map<string, DictationRun>();
  return {
    start(_, emit, _context, end) {
      const run = new DictationRun(options, (event) => emit(DictationEvent.create({ event })), end);
      runs.set(run.id, run);
      run.start();
      return () => {
        runs.delete(run.id);
        run.cancel();
      };
    },
    stop({ sessionId }) {
      const run = runs.get(sessionId);
      run?.stop();
      return run ? { error: 0, message: '' } : { error: NO_SESSION, message: 'this session has ended' };
    },
  };
}
