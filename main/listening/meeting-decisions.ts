import type { CapturePhase } from '../../common/capture.ts';
import { type Disposer, Disposers } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { createLogger } from '../../common/logger.ts';
import type { DetectedMeeting, MeetingDecisionState } from '../../common/meetings.ts';
import type { Desktop } from '../../platform/desktop/api.ts';
import { ANALYTICS_EVENTS, captureMainEvent } from '../analytics/analytics.ts';
import type { PageBroadcast, RequestRegistry } from '../bridge/requests.ts';
import type { PreferenceStore } from '../shell/preference-store.ts';
import type { AuthManager } from '../sign-in/manager.ts';
import type { CaptureSupervisor } from './capture-supervisor.ts';
import { MeetingDetector } from './meeting-detector.ts';
import type { ListeningSessionCoordinator } from './session-coordinator.ts';

const logger = createLogger('meeting-detection');

/** Detection starts late enough not to slow the start of Zelu down. */
const DETECTION_START_DELAY_MS = 3000;

export interface MeetingDecisionOptions {
  readonly auth: Pick<AuthManager, 'getState' | 'subscribe'>;
  readonly capture: Pick<CaptureSupervisor, 'getCaptureStatus' | 'onCaptureStatusChanged'>;
  readonly listening: Pick<ListeningSessionCoordinator, 'engage' | 'isRecoveringLocalSession' | 'isRemoteSessionActive' | 'onStateChanged'>;
  readonly preferences: Pick<PreferenceStore, 'get' | 'subscribe'>;
  readonly desktop: Pick<Desktop, 'notify'> & PageBroadcast;
  readonly focusMainWindow: () => void;
  readonly startDetector?: typeof MeetingDetector.start;
}

/** The running meeting, and what was decided about it. The decisions stay when the meeting moves to another program. */
interface CurrentMeeting {
  meeting: DetectedMeeting;
  /** The user isn't asked about it any more. */
  isDismissed: boolean;
  /** There is one attempt for each meeting. */
  autoStart: 'idle' | 'pending' | 'settled';
}

const isListening = (phase: CapturePhase) => phase === 'starting' || phase === 'recording' || phase === 'stopping';

/** Decides what comes of a meeting: whether the user is asked to listen, whether listening starts by itself, and what happens at the end. */
export class MeetingDecisions {
  readonly #options: MeetingDecisionOptions;
  readonly #disposers = new Disposers();
  readonly #promptListeners = new Listeners<[]>((failure) => logger.error('A listener failed:', failure));
  readonly #meetingListeners = new Listeners<[appName: string | null]>((failure) => logger.error('A listener failed:', failure));
  #detector: MeetingDetector | undefined;
  #detectorStart: NodeJS.Timeout | undefined;
  #isMainWindowReady = false;
  #isDisposed = false;
  #hasToldDisabled = false;
  #current: CurrentMeeting | undefined;
  #toldAppName: string | null = null;
  /** Whether the present or last run of the capture has recorded anything: one that then fails may be resumed. */
  #hasRecorded: boolean;
  #endedMeeting: DetectedMeeting | null = null;
  #published: MeetingDecisionState = { meeting: null, endedMeeting: null };
  #lastLine = '';
  #lastLineRepeats = 0;

  constructor(options: MeetingDecisionOptions) {
    this.#options = options;
    const { auth, capture, listening, preferences } = options;
    this.#hasRecorded = capture.getCaptureStatus().phase === 'recording';
    const synchronise = () => this.#synchronise();
    for (const disposer of [
      capture.onCaptureStatusChanged(({ phase }) => this.#followCapture(phase)),
      listening.onStateChanged(() => {
        if (capture.getCaptureStatus().phase === 'error' && !listening.isRecoveringLocalSession()) this.#hasRecorded = false;
        this.#synchronise();
      }),
      auth.subscribe(synchronise),
      preferences.subscribe(synchronise),
    ])
      this.#disposers.add(disposer);
    this.#decide();
  }

  get state(): MeetingDecisionState {
    return this.#published;
  }

  /** Meetings are looked for from a while after this. */
  notifyMainWindowReady(): void {
    this.#isMainWindowReady = true;
    this.#followDetection();
  }

  hasPendingPrompt(): boolean {
    return this.#published.meeting !== null;
  }

  /** The user is to be asked about a meeting, or not any more. */
  onPromptChanged(listener: () => void): Disposer {
    return this.#promptListeners.add(listener);
  }

  /** Tells the name of the program that holds the meeting; null when it is over. */
  onMeetingChanged(listener: (appName: string | null) => void): Disposer {
    return this.#meetingListeners.add(listener);
  }

  /** The user doesn't want to listen to this meeting. */
  dismiss(): void {
    if (this.#current) this.#current.isDismissed = true;
    this.#decide();
  }

  /** The user wants to go on listening after the meeting. */
  keepListening(): void {
    this.#endedMeeting = null;
    this.#decide();
  }

  dispose(): void {
    this.#isDisposed = true;
    clearTimeout(this.#detectorStart);
    this.#stopDetector();
    this.#disposers.dispose();
    this.#promptListeners.clear();
    this.#meetingListeners.clear();
  }

  // The detector

  #isDetectionAllowed(): boolean {
    const { auth, preferences } = this.#options;
    return !this.#isDisposed && preferences.get().meetingDetectionEnabled && auth.getState().userinfo !== null;
  }

  #followDetection(): void {
    if (!this.#isDetectionAllowed()) {
      clearTimeout(this.#detectorStart);
      this.#detectorStart = undefined;
      this.#stopDetector();
    } else if (this.#isMainWindowReady && !this.#detector) {
      this.#detectorStart ??= setTimeout(() => {
        this.#detectorStart = undefined;
        if (this.#isDetectionAllowed()) this.#startDetector();
      }, DETECTION_START_DELAY_MS);
    }
  }

  #startDetector(): void {
    const { startDetector = MeetingDetector.start } = this.#options;
    this.#detector = startDetector((meeting) => {
      if (meeting) this.#setMeeting(meeting);
      else this.#endMeeting();
      this.#decide();
    });
    if (this.#detector) logger.info('active');
    else if (!this.#hasToldDisabled) logger.info('disabled: no native detection on this platform');
    this.#hasToldDisabled ||= !this.#detector;
  }

  #stopDetector(): void {
    this.#detector?.stop();
    this.#detector = undefined;
    this.#setMeeting(null);
    this.#decide();
  }

  // The meeting

  #setMeeting(meeting: DetectedMeeting | null): void {
    if (!meeting) this.#current = undefined;
    else if (this.#current) this.#current.meeting = meeting;
    else this.#current = { meeting, isDismissed: false, autoStart: 'idle' };
    const appName = meeting?.appName ?? null;
    if (appName === this.#toldAppName) return;
    this.#toldAppName = appName;
    this.#meetingListeners.emit(appName);
  }

  #endMeeting(): void {
    const { phase } = this.#options.capture.getCaptureStatus();
    if (this.#current && (phase === 'starting' || phase === 'recording')) {
      this.#endedMeeting = this.#current.meeting;
      this.#notifyOfEnd(this.#current.meeting);
    }
    this.#setMeeting(null);
  }

  #notifyOfEnd({ appName }: DetectedMeeting): void {
    const { desktop, focusMainWindow } = this.#options;
    const notification = {
      title: i18n.t('meeting.ended.title'),
      body: i18n.t('meeting.ended.description', { appName }),
      onClick() {
        captureMainEvent(ANALYTICS_EVENTS.NOTIFICATION_OPENED, { landing_outcome: 'landed' });
        focusMainWindow();
      },
    };
    // Some desktops show no notifications.
    desktop.notify(notification).catch(() => {});
  }

  // What comes of it

  #synchronise(): void {
    this.#followDetection();
    this.#decide();
  }

  #followCapture(phase: CapturePhase): void {
    if (phase === 'recording') this.#hasRecorded = true;
    const hasEnded = phase === 'idle';
    const hasFailed = phase === 'error';
    // After listening was stopped or couldn't start, the user isn't asked about the same meeting again.
    if (this.#current && (hasEnded || (hasFailed && !this.#hasRecorded))) this.#current.isDismissed = true;
    if (hasEnded || (hasFailed && !this.#options.listening.isRecoveringLocalSession())) this.#hasRecorded = false;
    this.#synchronise();
  }

  /** Settles whether the user is asked now, and tells all who show it when that has changed. */
  #decide(): void {
    if (this.#isDisposed) return;
    const { capture, listening, preferences, desktop } = this.#options;
    const { phase } = capture.getCaptureStatus();
    const isRecovering = listening.isRecoveringLocalSession();
    if (!isListening(phase) && !isRecovering) this.#endedMeeting = null;

    const current = this.#current;
    const isFree = !isListening(phase) && !isRecovering && !listening.isRemoteSessionActive();
    const isDue = current !== undefined && !current.isDismissed && isFree && this.#isDetectionAllowed();
    const startsByItself = isDue && preferences.get().meetingAutoStartEnabled && current.autoStart !== 'settled';
    if (startsByItself && current.autoStart === 'idle') {
      current.autoStart = 'pending';
      queueMicrotask(() => void this.#autoStart());
    }
    const meeting = isDue && !startsByItself ? current.meeting : null;
    this.#logDecision(phase, meeting);

    const { meeting: shown, endedMeeting } = this.#published;
    if (meeting === shown && this.#endedMeeting === endedMeeting) return;
    this.#published = { meeting, endedMeeting: this.#endedMeeting };
    desktop.broadcast('meeting.onStateChanged', this.#published);
    if ((meeting === null) !== (shown === null)) this.#promptListeners.emit();
  }

  /** Runs in a later turn than the decision to start, so the meeting may be over by now. */
  async #autoStart(): Promise<void> {
    const current = this.#current;
    if (this.#isDisposed || current?.autoStart !== 'pending') return;
    logger.info(`auto-starting listening for ${current.meeting.appName}`);
    try {
      const answer = await this.#options.listening.engage('meeting_auto');
      if (!answer.ok) logger.warn(`auto-start listening failed: ${answer.reason}`);
    } catch (failure) {
      logger.warn('auto-start listening failed', failure);
    }
    current.autoStart = 'settled';
    this.#decide();
  }

  /** The same decision is made many times over, and stands in the log once. */
  #logDecision(phase: CapturePhase, prompt: DetectedMeeting | null): void {
    const { auth, listening, preferences } = this.#options;
    const { meetingDetectionEnabled, meetingAutoStartEnabled } = preferences.get();
    const words = {
      meeting: this.#current?.meeting.appName ?? 'none',
      dismissed: this.#current?.isDismissed ?? false,
      listening: phase,
      remote: listening.isRemoteSessionActive(),
      ended: this.#endedMeeting?.appName ?? 'none',
      signedIn: auth.getState().userinfo !== null,
      enabled: meetingDetectionEnabled,
      auto: meetingAutoStartEnabled,
      prompt: prompt?.appName ?? 'none',
    };
    const line = `sync: ${Object.entries(words)
      .map(([name, value]) => `${name}=${value}`)
      .join(' ')}`;
    if (line === this.#lastLine) {
      this.#lastLineRepeats++;
      return;
    }
    if (this.#lastLineRepeats > 0) logger.info(`(last sync line repeated ${this.#lastLineRepeats}x)`);
    this.#lastLineRepeats = 0;
    this.#lastLine = line;
    logger.info(line);
  }
}

/** Lets the pages show what was decided, and decide with it. */
export function registerMeetingIpc(requests: RequestRegistry, decisions: MeetingDecisions): void {
  requests.handle('meeting.getState', () => decisions.state);
  requests.handle('meeting.dismiss', () => decisions.dismiss());
  requests.handle('meeting.keepListening', () => decisions.keepListening());
}
