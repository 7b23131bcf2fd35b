import { Disposers } from '../../common/concurrency/disposers.ts';
import type { ZeluPreferences } from '../../common/preferences.ts';
import type { CaptureSupervisor } from '../listening/capture-supervisor.ts';
import type { PreferenceStore } from '../shell/preference-store.ts';
import type { AgentListeningState, MeetingReadingMessage } from './messages.ts';
import type { AgentProcess } from './process.ts';

/** Tells the listening session that nobody knows any more who speaks. */
const READINGS_UNAVAILABLE = '{"kind":"gap","reason":"observation_unavailable","alignment":"unaligned"}';

type ObservedState = Omit<AgentListeningState, 'revision' | 'effectiveAtMs'>;

const NOTHING_TO_OBSERVE: ObservedState = { listeningId: null, recording: false, isThisDevice: false, paused: false };

type Sink = Pick<AgentProcess, 'setListeningState'>;

type Capture = Pick<
  CaptureSupervisor,
  | 'getHostSnapshot'
  | 'getCaptureMute'
  | 'pushMeetingReading'
  | 'onHostStateChanged'
  | 'onCaptureStatusChanged'
  | 'onCaptureDiagnosticsChanged'
>;

export const meetingReadingsAllowed = ({ meetingDetectionEnabled, meetingSpeakerIdentificationEnabled }: ZeluPreferences): boolean =>
  meetingDetectionEnabled && meetingSpeakerIdentificationEnabled;

export function parseListeningId(text: string): number | null {
  const id = /^\d+$/.test(text) ? Number(text) : 0;
  return Number.isSafeInteger(id) && id > 0 ? id : null;
}

/** Stands between the listening session and the agent that observes the meeting's window, as far as the user allows it. */
export class AgentContextBridge {
  readonly #capture: Capture;
  readonly #disposers = new Disposers();
  #snapshot: AgentListeningState | undefined;
  #sink: Sink | undefined;
  #isAllowed: boolean;
  #allowedAgainAt: number | undefined;

  constructor(capture: Capture, preferences: Pick<PreferenceStore, 'get' | 'subscribe'>) {
    this.#capture = capture;
    this.#isAllowed = meetingReadingsAllowed(preferences.get());
    const publish = () => this.#publish();
    this.#disposers.add(capture.onHostStateChanged(publish));
    this.#disposers.add(capture.onCaptureStatusChanged(publish));
    this.#disposers.add(capture.onCaptureDiagnosticsChanged(publish));
    this.#disposers.add(preferences.subscribe((changed) => this.#setAllowed(meetingReadingsAllowed(changed))));
    publish();
  }

  /** The agent hears how the session stands, now and whenever that changes. */
  bind(sink: Sink): void {
    this.#sink = sink;
    this.#publish(true);
  }

  /** Nobody observes the meeting any more: else all that follows would be taken for the words of who spoke last. */
  unbind(sink: Sink): void {
    if (this.#sink !== sink) return;
    this.#sink = undefined;
    if (this.#isAllowed) this.#forgetSpeaker();
  }

  readonly forwardMeetingReading = ({ listeningId, reading }: Pick<MeetingReadingMessage, 'listeningId' | 'reading'>): void => {
    if (!this.#isAllowed) return;
    if (this.#allowedAgainAt !== undefined && reading.kind !== 'gap') {
      // It may have been observed before the user allowed it again.
      const observedAt = typeof reading.observed_at === 'string' ? Date.parse(reading.observed_at) : Number.NaN;
      if (!(observedAt > this.#allowedAgainAt)) return;
    }
    this.#capture.pushMeetingReading(String(listeningId), JSON.stringify(reading));
  };

  dispose(): void {
    this.#sink = undefined;
    this.#disposers.dispose();
  }

  #setAllowed(isAllowed: boolean): void {
    if (isAllowed === this.#isAllowed) return;
    this.#isAllowed = isAllowed;
    if (isAllowed) this.#allowedAgainAt = Date.now();
    else this.#forgetSpeaker();
    this.#publish();
  }

  #forgetSpeaker(): void {
    const { listeningId, phase, isThisDevice } = this.#capture.getHostSnapshot();
    if (parseListeningId(listeningId) !== null && phase === 'recording' && isThisDevice)
      this.#capture.pushMeetingReading(listeningId, READINGS_UNAVAILABLE);
  }

  /** Comes ten times a second while Zelu listens. */
  #publish(isForced = false): void {
    const before = this.#snapshot;
    const now = this.#isAllowed ? this.#observe() : NOTHING_TO_OBSERVE;
    const isSame =
      before?.listeningId === now.listeningId &&
      before.recording === now.recording &&
      before.isThisDevice === now.isThisDevice &&
      before.paused === now.paused;
    const snapshot = isSame ? before : { ...now, revision: before ? before.revision + 1 : 0, effectiveAtMs: Date.now() };
    this.#snapshot = snapshot;
    if (!isSame || isForced) this.#sink?.setListeningState(snapshot);
  }

  #observe(): ObservedState {
    const { listeningId, phase, isThisDevice } = this.#capture.getHostSnapshot();
    const { paused } = this.#capture.getCaptureMute();
    return { listeningId: parseListeningId(listeningId), recording: phase === 'recording', isThisDevice, paused };
  }
}
