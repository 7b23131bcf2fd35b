import { failure } from '../../common/bridge-result.ts';
import { Generation } from '../../common/concurrency/generation.ts';
import { describeError } from '../../common/describe-error.ts';
import type { DictationProxy } from '../../common/services/dictation.ts';
import { sleep } from '../../common/time.ts';
import type { Desktop } from '../../platform/desktop/api.ts';
import { platform } from '../../platform/desktop/system.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import { nativeCaptureAvailable } from '../listening/capture-helper.ts';
import type { CaptureSupervisor } from '../listening/capture-supervisor.ts';
import type { AuthManager } from '../sign-in/manager.ts';
import { CANCELLED, type DictatingPage, DictationSession, type DictationStart } from './session.ts';

const START_DECISION_TIMEOUT_MS = 20_000;
const STOP_FLUSH_TIMEOUT_MS = 12_000;

export interface DictationOptions {
  readonly dictation: DictationProxy;
  readonly supervisor: Pick<CaptureSupervisor, 'liveWorkerCapturesMicrophone' | 'setDictationActive' | 'onAudioLevel'>;
  readonly auth: Pick<AuthManager, 'getAccessToken'>;
  readonly desktop: Pick<Desktop, 'askForMicrophone'>;
  /** False while a restart or a change of servers is under way. */
  readonly canStart?: () => boolean;
  readonly canCapture?: () => boolean;
}

const BUSY = failure('release-operation-busy', 'Zelu is changing release or server configuration.');

/** The one dictation that the whole application can have at a time. */
export class DictationRequests {
  readonly #options: DictationOptions;
  #session: DictationSession | undefined;
  readonly #starts = new Generation();
  #isStarting = false;

  constructor(options: DictationOptions) {
    this.#options = options;
  }

  async start(page: DictatingPage): Promise<DictationStart> {
    const { canStart = () => true } = this.#options;
    if (!canStart()) return BUSY;
    if (this.#isStarting || this.#open) return failure('already-active', 'dictation already active');
    const isCurrent = this.#starts.next();
    this.#isStarting = true;
    try {
      if (!(await this.#options.auth.getAccessToken())) return failure('auth-required', 'sign in to use voice input');
      return canStart() ? await this.#start(page, isCurrent) : BUSY;
    } finally {
      if (isCurrent()) this.#isStarting = false;
    }
  }

  /** Answers when the last words have come. The session is closed also when that fails. */
  async stop(): Promise<void> {
    const session = this.#open;
    if (!session) return;
    try {
      const { sessionId } = session;
      if (sessionId === undefined) return;
      await this.#options.dictation.stop({ sessionId });
      await Promise.race([session.ended, sleep(STOP_FLUSH_TIMEOUT_MS)]);
    } finally {
      session.abort();
    }
  }

  /** Also ends a dictation that is still starting, so that the next one can begin at once. */
  cancel(): void {
    this.#starts.next();
    this.#isStarting = false;
    this.#open?.abort();
  }

  get #open(): DictationSession | undefined {
    return this.#session?.hasEnded ? undefined : this.#session;
  }

  async #start(page: DictatingPage, isCurrent: () => boolean): Promise<DictationStart> {
    const { supervisor, dictation, desktop, canCapture = nativeCaptureAvailable } = this.#options;
    const audioSource = supervisor.liveWorkerCapturesMicrophone() ? 'listening-tap' : 'microphone';
    if (audioSource === 'microphone') {
      if (!canCapture()) return failure('capture-unavailable', 'No native microphone capture helper found');
      if (platform() === 'darwin' && !(await desktop.askForMicrophone()))
        return failure('microphone-permission-denied', 'microphone access denied');
    }
    // The page may have gone, or changed its mind, while the user was asked.
    if (page.ended || !isCurrent()) return CANCELLED;
    let session: DictationSession;
    try {
      session = new DictationSession({ page, audioSource, dictation, supervisor });
    } catch (error) {
      return failure('internal-error', `SDK dictation start failed: ${describeError(error)}`);
    }
    this.#session = session;
    const start = await Promise.race([
      session.decision,
      sleep(START_DECISION_TIMEOUT_MS).then(() => failure('internal-error', 'dictation did not start in time')),
    ]);
    if (!start.ok) session.abort();
    return start;
  }
}

export function registerDictationIpc(requests: RequestRegistry, options: DictationOptions): void {
  const dictation = new DictationRequests(options);
  requests.handle('dictation.start', (_, page) => dictation.start(page));
  requests.handle('dictation.stop', () => dictation.stop());
  requests.handle('dictation.cancel', () => dictation.cancel());
}
