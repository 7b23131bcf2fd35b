import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { Listeners } from '../../../common/concurrency/listeners.ts';
import { isEqual } from '../../../common/equal.ts';
import { type FollowListeningRequest, ListeningLine, OpenListening } from '../../../common/listening-line.ts';
import { createLogger } from '../../../common/logger.ts';
import { parseRecord, textOf } from '../../../common/loose-values.ts';
import { Status } from '../../../common/service.ts';
import type { Implementation } from '../../../common/service-host.ts';
import {
  type Listening,
  ListeningControlKind,
  type ListeningEffortStateEvent,
  ListeningError,
  ListeningIssueCode,
  ListeningLinkHealth,
  ListeningPhase,
  ListeningResponse,
  ListeningStateEvent,
  ListeningStatisticsEvent,
  type ListeningTranscriptEvent,
  type StartListeningRequest,
} from '../../../common/services/listening.ts';
import { AccountConnection } from '../account-connection.ts';
import type { AccountStream } from '../account-stream.ts';
import type { CaptureHost } from '../capture/host.ts';
import type { Session } from '../session.ts';
import type { SignedInLine } from '../signed-in-line.ts';
import { Backlog, type Recording, removeRecordings } from './backlog.ts';
import { Delivery } from './delivery.ts';
import { askThrough } from './line.ts';

const logger = createLogger('native');
const onFailure = (failure: unknown) => logger.error('A listener failed:', failure);

const {
  LISTENING_PHASE_IDLE: IDLE,
  LISTENING_PHASE_STARTING: STARTING,
  LISTENING_PHASE_RECORDING: RECORDING,
  LISTENING_PHASE_STOPPING: STOPPING,
  LISTENING_PHASE_ERROR: BROKEN,
} = ListeningPhase;
const {
  LISTENING_ISSUE_CODE_OK: NO_ISSUE,
  LISTENING_ISSUE_CODE_INTERNAL: INTERNAL_ISSUE,
  LISTENING_ISSUE_CODE_RECOGNIZER_UNAVAILABLE: NO_RECOGNISER,
} = ListeningIssueCode;
const {
  LISTENING_ERROR_OK: OK,
  LISTENING_ERROR_INVALID_ARGUMENTS: INVALID_ARGUMENTS,
  LISTENING_ERROR_NO_SESSION: NO_SESSION,
  LISTENING_ERROR_INVALID_STATE: INVALID_STATE,
  LISTENING_ERROR_UNAVAILABLE: UNAVAILABLE,
} = ListeningError;
const HEALTH = {
  live: ListeningLinkHealth.LISTENING_LINK_HEALTH_LIVE,
  unstable: ListeningLinkHealth.LISTENING_LINK_HEALTH_UNSTABLE,
  offline: ListeningLinkHealth.LISTENING_LINK_HEALTH_OFFLINE,
};

/** A start that takes longer has failed, whatever it waits for. */
const START_TIMEOUT_MS = 20_000;
/** How long a stop waits for what is still to go out; the rest follows by itself. */
const STOP_TIMEOUT_MS = 5000;

const answer = (error: number, message = '') => ListeningResponse.create({ error, message });

export interface ListeningOptions {
  readonly line: SignedInLine;
  readonly session: Session;
  /** Keeps a folder for each account. */
  readonly directory: string;
  readonly deviceId: () => string;
  readonly captureHost: () => CaptureHost | undefined;
}

/** The account's listening session as this device sees it, and the recording that this device makes for it. */
export class ListeningPipeline {
  readonly #options: ListeningOptions;
  readonly #states = new Listeners<[ListeningStateEvent]>(onFailure);
  readonly #statistics = new Listeners<[ListeningStatisticsEvent]>(onFailure);
  readonly #connection: AccountConnection<FollowListeningRequest, OpenListening>;
  /** Of the account that is signed in and followed. */
  #delivery: Delivery | undefined;
  #phase: number = IDLE;
  #issue: number = NO_ISSUE;
  #isMuted = false;
  /** Any sound has come, be it muted. */
  #hasHeard = false;
  #recording: Recording | undefined;
  /** The run that the service takes for recorded: from its begin until all of it has gone out. */
  #toldRun = '';
  #starting: Promise<ListeningResponse> | undefined;
  #attempt = new AbortController();
  /** What the session held before this device's present run. */
  #earlierMs = 0;
  #open = OpenListening.create();
  #lastState = ListeningStateEvent.create();
  #lastStatistics = ListeningStatisticsEvent.create();

  constructor(options: ListeningOptions) {
    this.#options = options;
    this.#connection = new AccountConnection({
      ...options,
      service: ListeningLine,
      method: ListeningLine.methods.follow,
      request: (account) => ({ account, run: this.#toldRun }),
      isWanted: () => this.#states.size + this.#statistics.size > 0,
      onAccount: (account) => this.#changeAccount(account),
      onMessage: (open, isFirst) => {
        this.#learn(open);
        if (isFirst) this.#delivery?.setOnline(true);
      },
      onLost: () => this.#delivery?.setOnline(false),
    });
  }

  subscribeState(emit: (state: ListeningStateEvent) => void): Disposer {
    return this.#join(this.#states, emit, () => this.#state());
  }

  subscribeStatistics(emit: (statistics: ListeningStatisticsEvent) => void): Disposer {
    return this.#join(this.#statistics, emit, () => this.#measure());
  }

  start(request: StartListeningRequest): Promise<ListeningResponse> {
    if (this.#starting) return this.#starting;
    if (this.#phase === RECORDING) return Promise.resolve(answer(OK));
    if (this.#phase === STOPPING) return Promise.resolve(answer(INVALID_STATE, 'the last session is still ending'));
    const late = setTimeout(() => this.#giveUp(), START_TIMEOUT_MS);
    this.#starting = this.#start(request).finally(() => {
      clearTimeout(late);
      this.#starting = undefined;
    });
    return this.#starting;
  }

  async stop(): Promise<ListeningResponse> {
    if (this.#starting) {
      this.#setPhase(STOPPING);
      this.#giveUp();
      await this.#starting;
      return answer(OK);
    }
    if (this.#phase === STOPPING) return answer(OK);
    if (this.#recording) return this.#finish(this.#recording);
    if (!this.#session()) return answer(NO_SESSION);
    const { status } = await askThrough(this.#options.line)(ListeningLine.methods.end, { account: this.#connection.account });
    return status === Status.OK ? answer(OK) : answer(UNAVAILABLE, `the service answered the status ${status}`);
  }

  /** Nothing is kept of what is said meanwhile. */
  setMute(isMuted: boolean): ListeningResponse {
    if (!this.#recording) return answer(INVALID_STATE, 'this device records nothing');
    this.#isMuted = isMuted;
    if (isMuted) this.#guard(() => this.#recording?.cut());
    this.#tell();
    return answer(OK);
  }

  /** Takes what the meeting's window says. What isn't said any more is unknown from then on. */
  pushMeetingReading(readingJson: string): ListeningResponse {
    const reading = parseRecord(readingJson);
    if (!reading) return answer(INVALID_ARGUMENTS, 'a reading is a record');
    const now = Date.now();
    const at = Math.min(Date.parse(textOf(reading.observed_at)) || now, now);
    this.#recording?.noteSpeaker({ at, speaker: textOf(reading.speaker), self: textOf(reading.self) });
    return answer(OK);
  }

  /** The account is deleted, and with it what it has recorded here. */
  forget(account: number): void {
    if (account === this.#connection.account) this.#giveUp();
    removeRecordings(this.#directoryOf(account));
  }

  close(): void {
    this.#states.clear();
    this.#statistics.clear();
    this.#giveUp();
    this.#connection.update();
  }

  // The line to the service

  #join<T>(listeners: Listeners<[T]>, emit: (value: T) => void, current: () => T): Disposer {
    emit(current());
    const leave = listeners.add(emit);
    this.#connection.update();
    return () => {
      leave();
      this.#connection.update();
    };
  }

  /** Another user has signed in, or nobody listens any more: what was known and recorded belongs to the former account. */
  #changeAccount(account: number): void {
    this.#giveUp();
    this.#delivery?.close();
    const open = () => new Delivery(account, new Backlog(this.#directoryOf(account)), askThrough(this.#options.line), () => this.#tell());
    this.#delivery = account === 0 ? undefined : open();
    this.#open = OpenListening.create();
    this.#phase = IDLE;
    this.#issue = NO_ISSUE;
    this.#tell();
  }

  #directoryOf(account: number): string {
    return join(this.#options.directory, String(account));
  }

  /** The session isn't as it was: ended elsewhere, taken over, or in other hands again. */
  #learn(open: OpenListening): void {
    if (open.isAccountDeleted) return this.forget(this.#connection.account);
    this.#open = open;
    if (this.#phase === RECORDING && open.run !== this.#recording?.run) this.#giveUp();
    else if (this.#phase === BROKEN && !this.#isOwn(this.#session())) this.#setPhase(IDLE);
    this.#tell();
  }

  // The recording

  async #start({ listeningProactiveVariant: proactiveVariant, meetingOccurrenceId }: StartListeningRequest): Promise<ListeningResponse> {
    const host = this.#options.captureHost();
    const delivery = this.#delivery;
    const { account } = this.#connection;
    if (!delivery) return answer(UNAVAILABLE, 'nobody is signed in');
    if (!host) return answer(UNAVAILABLE, 'there is no capture helper');
    this.#attempt = new AbortController();
    const { signal } = this.#attempt;
    const recording = delivery.backlog.record(`${Date.now()}-${randomUUID()}`, (isWhole) => {
      delivery.wake();
      if (isWhole) this.#tell();
    });
    const { run } = recording;
    const giveBack = (drop: () => void, message: string) => {
      if (this.#recording === recording) host.end();
      this.#guard(drop);
      this.#leave(recording, IDLE);
      return signal.aborted ? answer(INVALID_STATE, 'the start was cancelled') : answer(UNAVAILABLE, message);
    };
    const discard = () => {
      recording.cut();
      delivery.backlog.discard(run);
    };
    this.#recording = recording;
    this.#isMuted = false;
    this.#hasHeard = false;
    this.#earlierMs = 0;
    this.#setPhase(STARTING);
    try {
      await host.record({
        pcm: (pcm, capturedAt, loudness) => {
          this.#hasHeard = true;
          if (!this.#isMuted) this.#guard(() => recording.write(pcm, capturedAt, loudness));
        },
        paused: () => this.#guard(() => recording.cut()),
        failed: () => this.#break(recording),
        interrupted: () => this.#giveUp(),
      });
    } catch (failure) {
      return giveBack(discard, (failure as Error).message);
    }
    if (signal.aborted) return giveBack(discard, '');
    const { endedRuns } = delivery.backlog;
    const begin = { account, run, endedRuns, proactiveVariant, meetingOccurrenceId };
    const { status, answer: open } = await askThrough(this.#options.line)(ListeningLine.methods.begin, begin, signal);
    // The service may have begun all the same, and hears as soon as it can that nothing came of it.
    if (signal.aborted || !open) return giveBack(() => recording.cancel(), `the service answered the status ${status}`);
    recording.release();
    this.#open = open;
    this.#earlierMs = open.storedMilliseconds;
    this.#setPhase(RECORDING);
    return answer(OK);
  }

  async #finish(recording: Recording): Promise<ListeningResponse> {
    const delivery = this.#delivery;
    this.#setPhase(STOPPING);
    await this.#options.captureHost()?.finish();
    this.#conclude(recording);
    await delivery?.settled(recording.run, STOP_TIMEOUT_MS);
    this.#leave(recording, IDLE);
    return answer(OK);
  }

  #conclude(recording: Recording): void {
    if (recording.isOver) return;
    this.#guard(() => {
      // Without any sound, the user has only seen it start: the session is taken back, as if that had been cancelled.
      if (!this.#hasHeard) recording.cancel();
      recording.end();
    });
  }

  /** The capture helper is gone. The session stays open, so that the user can go on. */
  #break(recording: Recording): void {
    // A start finds out by itself, and gives everything back.
    if (this.#phase === STARTING) this.#attempt.abort();
    if (this.#phase !== RECORDING) return;
    this.#guard(() => recording.cut());
    this.#leave(recording, BROKEN);
  }

  /** Stops to record here. The session itself stays open, for this device or another. */
  #giveUp(): void {
    this.#attempt.abort();
    const recording = this.#recording;
    if (!recording) return;
    if (this.#phase === RECORDING) {
      this.#guard(() => recording.cut());
      this.#leave(recording, IDLE);
    }
    // Whoever ends it may be gone before its last sound has come.
    if (this.#phase === STOPPING && !this.#starting) this.#conclude(recording);
    this.#options.captureHost()?.end();
  }

  #leave(recording: Recording, phase: number): void {
    if (this.#recording !== recording) return;
    this.#recording = undefined;
    this.#isMuted = false;
    this.#setPhase(phase);
  }

  /** Writes to the recording. Where that fails, as on a full disk, the recording ends. */
  #guard(write: () => void): void {
    try {
      write();
    } catch (failure) {
      logger.error('The recording could not be written:', failure);
      const recording = this.#recording;
      if (!recording || this.#phase !== RECORDING) return;
      this.#options.captureHost()?.end();
      this.#issue = INTERNAL_ISSUE;
      this.#leave(recording, BROKEN);
      this.#guard(() => recording.cut());
    }
  }

  // What the streams tell

  /** The account's session, unless the user has ended it here and the service doesn't know yet. */
  #session(): OpenListening | undefined {
    const { listeningId, run } = this.#open;
    return listeningId && !this.#delivery?.backlog.isOver(run) ? this.#open : undefined;
  }

  #isOwn(session: OpenListening | undefined): boolean {
    return session !== undefined && session.ownerDeviceId === this.#options.deviceId();
  }

  #setPhase(phase: number): void {
    this.#phase = phase;
    this.#tellRun();
    if (phase !== BROKEN) this.#issue = NO_ISSUE;
    this.#tell();
  }

  /** As long as the service knows of a recording, it keeps the session open, also while no sound comes. */
  #tellRun(): void {
    const run = (this.#phase === RECORDING || this.#phase === STOPPING) && this.#recording ? this.#recording.run : '';
    if (run === this.#toldRun) return;
    this.#toldRun = run;
    this.#connection.renew();
  }

  #state(): ListeningStateEvent {
    const phase = this.#phase;
    const isStarting = phase === STARTING;
    const session = isStarting ? undefined : phase === STOPPING ? this.#open : this.#session();
    const isThisDevice = isStarting || phase === STOPPING || this.#isOwn(session);
    return ListeningStateEvent.create({
      phase,
      isThisDevice,
      muted: this.#isMuted,
      controlKind: controlOf(phase, session, isThisDevice),
      chatId: session?.chatId,
      listeningId: session?.listeningId,
      ownerDeviceId: session?.ownerDeviceId,
      ownerDeviceType: session?.ownerDeviceType,
      ownerDeviceName: session?.ownerDeviceName,
      ownerLinkStage: session?.linkStage,
    });
  }

  #measure(): ListeningStatisticsEvent {
    const { health = 'live', backlog } = this.#delivery ?? {};
    const committed = this.#session()?.storedMilliseconds ?? 0;
    const recorded = this.#recording ? this.#earlierMs + this.#recording.milliseconds : committed;
    return {
      audioMilliseconds: Math.max(recorded, committed),
      committedAudioMilliseconds: committed,
      pendingSegmentCount: backlog?.segmentCount ?? 0,
      linkHealth: HEALTH[health],
      issueCode: this.#phase === RECORDING && this.#open.lacksRecogniser ? NO_RECOGNISER : this.#issue,
    };
  }

  /** Tells what has changed, the state first. */
  #tell(): void {
    const state = this.#state();
    if (!isEqual(state, this.#lastState)) {
      this.#lastState = state;
      this.#states.emit(state);
    }
    const statistics = this.#measure();
    if (isEqual(statistics, this.#lastStatistics)) return;
    this.#lastStatistics = statistics;
    this.#statistics.emit(statistics);
  }
}

function controlOf(phase: number, session: OpenListening | undefined, isThisDevice: boolean): number {
  if (phase === STARTING || phase === STOPPING) return ListeningControlKind.LISTENING_CONTROL_KIND_BUSY;
  if (phase === RECORDING) return ListeningControlKind.LISTENING_CONTROL_KIND_STOP;
  if (!session) return ListeningControlKind.LISTENING_CONTROL_KIND_START;
  return isThisDevice ? ListeningControlKind.LISTENING_CONTROL_KIND_RECOVER : ListeningControlKind.LISTENING_CONTROL_KIND_SWITCH_HERE;
}

/** Requests about the effort go to the service. */
export function listeningMethods(
  pipeline: ListeningPipeline,
  transcript: AccountStream<ListeningTranscriptEvent>,
  effort: AccountStream<ListeningEffortStateEvent>,
): Implementation<typeof Listening, void> {
  return {
    start: (request) => pipeline.start(request),
    stop: () => pipeline.stop(),
    setMute: ({ muted }) => pipeline.setMute(muted),
    subscribeState: (_, emit) => pipeline.subscribeState(emit),
    subscribeStatistics: (_, emit) => pipeline.subscribeStatistics(emit),
    subscribeTranscript: (_, emit) => transcript.subscribe(emit),
    pushMeetingReading: ({ readingJson }) => pipeline.pushMeetingReading(readingJson),
    subscribeEffort: (_, emit) => effort.subscribe(emit),
  };
}
