import { type BridgeResult, failure } from '../../common/bridge-result.ts';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { isEqual } from '../../common/equal.ts';
import {
  idleListeningState,
  type ListeningHostSnapshot,
  type ListeningSessionInfo,
  type ListeningState,
  type ListeningStateDiagnostics,
} from '../../common/listening.ts';
import { createLogger } from '../../common/logger.ts';
import { hasAuthSession } from '../../common/sign-in.ts';
import type { PageBroadcast } from '../bridge/requests.ts';
import type { AuthManager } from '../sign-in/manager.ts';
import type { CaptureSupervisor } from './capture-supervisor.ts';

const logger = createLogger('listening');

/** A longer id of a meeting is refused as invalid. */
const MAX_OCCURRENCE_ID_LENGTH = 1024;

/**
 * The native service ends a listening session before the sign-in manager reports the sign-out. A session that was lost
 * within this time before the sign-out has ended because of it.
 */
const SIGN_OUT_LAG_MS = 10_000;

export interface SessionCoordinatorOptions {
  readonly supervisor: Pick<CaptureSupervisor, 'start' | 'abandon' | 'getHostSnapshot' | 'getCaptureStatus' | 'onHostStateChanged'>;
  readonly auth: Pick<AuthManager, 'getState' | 'subscribe'>;
  readonly pages: PageBroadcast;
  readonly deviceId: string;
  /** A session that was recorded here has ended with the sign-in. */
  readonly onSignedOut: () => void;
}

/** Knows the one listening session of the account, whichever device records it, and is where every surface starts listening. */
export class ListeningSessionCoordinator {
  readonly #options: SessionCoordinatorOptions;
  readonly #listeners = new Listeners<[ListeningState]>((failure) => logger.error('A listener failed:', failure));
  #state = idleListeningState;
  /** When a session was last lost here that nobody had stopped. */
  #lostAt = Number.NEGATIVE_INFINITY;

  constructor(options: SessionCoordinatorOptions) {
    this.#options = options;
  }

  get state(): ListeningState {
    return this.#state;
  }

  follow(): Disposer {
    const { supervisor, auth } = this.#options;
    const stopHost = supervisor.onHostStateChanged(() => this.#recompute());
    const stopAuth = auth.subscribe(() => this.#followSignIn());
    this.#followSignIn();
    return () => {
      stopHost();
      stopAuth();
      this.#listeners.clear();
    };
  }

  onStateChanged(listener: (state: ListeningState) => void): Disposer {
    return this.#listeners.add(listener);
  }

  /**
   * Starts listening. A session that runs already is a success, but not to a caller that names a meeting: it isn't that
   * meeting's session.
   */
  async engage(trigger?: string, meetingOccurrenceId?: unknown): Promise<BridgeResult> {
    if (meetingOccurrenceId !== undefined && !isOccurrenceId(meetingOccurrenceId))
      return failure('session-start-failed', 'Invalid meeting occurrence');
    const { phase, controlKind } = this.#state;
    if (phase === 'recording' || phase === 'starting' || controlKind === 'stop' || controlKind === 'busy')
      return meetingOccurrenceId === undefined ? { ok: true } : failure('already-active', 'A recording is already active');
    const answer = await this.#options.supervisor.start(trigger, meetingOccurrenceId);
    // Another window has started listening meanwhile.
    const isUnderWay = !answer.ok && answer.reason === 'already-active';
    return isUnderWay && meetingOccurrenceId === undefined ? { ok: true } : answer;
  }

  /** The session broke off here and can be resumed, so it hasn't ended. */
  isRecoveringLocalSession(): boolean {
    return this.#state.phase === 'error' && this.#state.session !== null && this.#state.isThisDevice;
  }

  /** Another device of the account listens. */
  isRemoteSessionActive(): boolean {
    return this.#state.session !== null && !this.#state.isThisDevice;
  }

  getStateDiagnostics(): ListeningStateDiagnostics {
    const { deviceId, supervisor } = this.#options;
    return { deviceId, state: this.#state, captureStatus: supervisor.getCaptureStatus(), updatedAt: Date.now() };
  }

  #followSignIn(): void {
    const { auth, supervisor, onSignedOut } = this.#options;
    if (hasAuthSession(auth.getState())) return this.#recompute();
    supervisor.abandon('sign_out');
    this.#recompute();
    const hasEndedSession = Date.now() - this.#lostAt < SIGN_OUT_LAG_MS;
    this.#lostAt = Number.NEGATIVE_INFINITY;
    if (hasEndedSession) onSignedOut();
  }

  #recompute(): void {
    const { auth, supervisor, pages } = this.#options;
    const next = hasAuthSession(auth.getState()) ? stateOf(supervisor.getHostSnapshot()) : idleListeningState;
    if (isEqual(next, this.#state)) return;
    if (isHeldHere(this.#state) && !next.session && this.#state.phase !== 'stopping') this.#lostAt = Date.now();
    this.#state = next;
    pages.broadcast('listening.onState', next);
    this.#listeners.emit(next);
    pages.broadcast('listening.onStateDiagnostics', this.getStateDiagnostics());
  }
}

const isOccurrenceId = (value: unknown): value is string =>
  typeof value === 'string' && value.trim() !== '' && value.length <= MAX_OCCURRENCE_ID_LENGTH;

const isHeldHere = ({ session, isThisDevice }: ListeningState) => session !== null && isThisDevice;

const stateOf = (host: ListeningHostSnapshot): ListeningState => ({
  phase: host.phase,
  captureReady: host.captureReady,
  session: sessionOf(host),
  ownerDeviceId: host.ownerDeviceId || null,
  isThisDevice: host.isThisDevice,
  controlKind: host.controlKind,
  ownerLinkStage: host.ownerLinkStage,
  ownerLinkPreviousStage: null,
});

function sessionOf(host: ListeningHostSnapshot): ListeningSessionInfo | null {
  const { chatId, controlKind, phase, listeningId, ownerLinkStage } = host;
  if (chatId === null || controlKind === 'start') return null;
  const id = Number(listeningId);
  const isClosed = phase === 'error';
  return {
    chat_id: chatId,
    ...(listeningId !== '' && Number.isSafeInteger(id) && { listening_id: id }),
    status: isClosed ? 'closed' : 'recording',
    chat_status: isClosed ? 'closed' : 'active',
    // Only the servers know these.
    next_upload_seq: 0,
    started_at: 0,
    updated_at: 0,
    accumulated_ms: 0,
    last_seq: 0,
    owner_device_id: host.ownerDeviceId || null,
    owner_device_type: host.ownerDeviceType || null,
    owner_device_name: host.ownerDeviceName || null,
    link_stage: ownerLinkStage === 'ended' ? null : ownerLinkStage,
  };
}
