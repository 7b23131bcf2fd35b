import { isEqual } from '../../common/equal.ts';
import { createLogger } from '../../common/logger.ts';
import type { DetectedMeeting } from '../../common/meetings.ts';
import { systemLocale } from '../../platform/desktop/locale.ts';
import * as meetings from '../../platform/meetings/sdk.ts';
import { captureMainException } from '../analytics/analytics.ts';
import { isMeetingAppName, resolveDisplayName, resolveMeetingPromptName } from './meeting-apps.ts';

const logger = createLogger('meeting-detection');

const POLL_INTERVAL_MS = 5000;
/** Changes that come together are looked at once. */
const REFRESH_COALESCE_MS = 250;
/** A microphone that is only tried out, or let go for a moment, makes no meeting and ends none. */
const MEETING_TRANSITION_STABILITY_MS = 2000;
const REFRESH_ERROR_REPORT_INTERVAL_MS = 60_000;

export type MeetingSdk = typeof meetings;
type OnChange = (meeting: DetectedMeeting | null) => void;

let usableSdk: MeetingSdk | null | undefined;

/** Answers nothing where programs or their use of the microphone can't be seen. That is found out once. */
function loadSdk(): MeetingSdk | null {
  if (usableSdk === undefined) usableSdk = isUsable(meetings) ? meetings : null;
  return usableSdk;
}

function isUsable(sdk: MeetingSdk): boolean {
  try {
    const { applicationListing, microphoneState } = sdk.getPlatformCapabilities();
    return applicationListing && microphoneState;
  } catch {
    return false;
  }
}

/** Notices when another program on this device holds a meeting: when one of those in which people meet uses the microphone. */
export class MeetingDetector {
  readonly #sdk: MeetingSdk;
  readonly #onChange: OnChange;
  readonly #subscriptions: meetings.Subscription[] = [];
  #appSubscriptions: meetings.Subscription[] = [];
  #watchedPids = '';
  /** What was told last. */
  #current: DetectedMeeting | null = null;
  /** When a beginning or an end was first seen that has yet to hold. */
  #changingSince: number | undefined;
  #poll: NodeJS.Timeout | undefined;
  #refreshing: NodeJS.Timeout | undefined;
  #confirming: NodeJS.Timeout | undefined;
  #isStopped = false;
  #errorReportedAt: number | undefined;

  /** Answers nothing when no meeting can be noticed here. The first change is told later. */
  static start(onChange: OnChange, sdk = loadSdk()): MeetingDetector | undefined {
    if (!sdk) return undefined;
    const detector = new MeetingDetector(sdk, onChange);
    detector.#refreshSafely();
    try {
      detector.#subscriptions.push(sdk.ShareableContent.onApplicationListChanged(() => detector.#refreshSoon()));
    } catch (failure) {
      logger.warn('native probe failed, disabled:', failure);
      captureMainException(failure, { error_origin: 'meeting-detection' });
      detector.stop();
      return undefined;
    }
    detector.#poll = setInterval(() => detector.#refreshSafely(), POLL_INTERVAL_MS);
    return detector;
  }

  private constructor(sdk: MeetingSdk, onChange: OnChange) {
    this.#sdk = sdk;
    this.#onChange = onChange;
  }

  /** For good, and without telling that a meeting has ended. */
  stop(): void {
    this.#isStopped = true;
    clearInterval(this.#poll);
    clearTimeout(this.#refreshing);
    this.#dropTransition();
    for (const subscription of [...this.#subscriptions.splice(0), ...this.#appSubscriptions.splice(0)]) subscription.unsubscribe();
  }

  #refreshSoon(): void {
    if (this.#isStopped) return;
    this.#refreshing ??= setTimeout(() => {
      this.#refreshing = undefined;
      this.#refreshSafely();
    }, REFRESH_COALESCE_MS);
  }

  #refreshSafely(): void {
    if (this.#isStopped) return;
    try {
      this.#refresh();
      this.#errorReportedAt = undefined;
    } catch (failure) {
      const now = Date.now();
      if (this.#errorReportedAt !== undefined && now - this.#errorReportedAt < REFRESH_ERROR_REPORT_INTERVAL_MS) return;
      this.#errorReportedAt = now;
      logger.warn('refresh failed:', failure);
      captureMainException(failure, { error_origin: 'meeting-detection' });
    }
  }

  #refresh(): void {
    const { ShareableContent } = this.#sdk;
    const applications = ShareableContent.applications();
    const candidates = applications.filter(({ name, bundleIdentifier }) => isMeetingAppName(name) || isMeetingAppName(bundleIdentifier));
    this.#watch(candidates);
    const running = candidates.find(({ processId }) => ShareableContent.isUsingMicrophone(processId));
    if (!running) return this.#observe(null);
    const language = systemLocale();
    const meetingApp = resolveMeetingPromptName(applications, running, language);
    this.#observe({ appName: resolveDisplayName(applications, running, language), ...(meetingApp !== undefined && { meetingApp }) });
  }

  /** A beginning and an end must hold for a while. Another program within the same meeting is told at once. */
  #observe(meeting: DetectedMeeting | null): void {
    if ((meeting === null) === (this.#current === null)) {
      this.#dropTransition();
      if (!isEqual(meeting, this.#current)) this.#accept(meeting);
      return;
    }
    this.#changingSince ??= Date.now();
    const remainder = this.#changingSince + MEETING_TRANSITION_STABILITY_MS - Date.now();
    if (remainder > 0) return this.#confirmIn(remainder);
    this.#dropTransition();
    this.#accept(meeting);
  }

  #accept(meeting: DetectedMeeting | null): void {
    this.#current = meeting;
    this.#onChange(meeting);
  }

  /** Plans another look: when a change is taken back, the system may report nothing. */
  #confirmIn(ms: number): void {
    this.#confirming ??= setTimeout(() => {
      this.#confirming = undefined;
      this.#refreshSafely();
    }, ms);
  }

  #dropTransition(): void {
    this.#changingSince = undefined;
    clearTimeout(this.#confirming);
    this.#confirming = undefined;
  }

  #watch(candidates: readonly meetings.ApplicationEntry[]): void {
    const pids = candidates.map(({ processId }) => processId).join(',');
    if (pids === this.#watchedPids) return;
    this.#watchedPids = pids;
    for (const subscription of this.#appSubscriptions.splice(0)) subscription.unsubscribe();
    this.#appSubscriptions = candidates.flatMap((candidate) => {
      try {
        return this.#sdk.ShareableContent.onAppStateChanged(candidate, () => this.#refreshSoon());
      } catch {
        return []; // The regular look still sees it.
      }
    });
  }
}
