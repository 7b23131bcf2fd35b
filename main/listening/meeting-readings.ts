import { createLogger } from '../../common/logger.ts';
import type { ListeningProxy } from '../../common/services/listening.ts';
import type { CaptureRecords } from './capture-records.ts';
import { listeningSucceeded } from './listening-words.ts';

const logger = createLogger('listening');

const MEETING_READING_WARNING_INTERVAL_MS = 60_000;

/** Hands on who speaks in a meeting. Readings come often, so not every failure is told. */
export class MeetingReadings {
  readonly #records: CaptureRecords;
  readonly #listening: Pick<ListeningProxy, 'pushMeetingReading'>;
  #warnedAt = Number.NEGATIVE_INFINITY;

  constructor(records: CaptureRecords, listening: Pick<ListeningProxy, 'pushMeetingReading'>) {
    this.#records = records;
    this.#listening = listening;
  }

  /** A reading of another session is out of date. */
  push(listeningId: string, readingJson: string): void {
    const { listeningId: current, isThisDevice } = this.#records.host.value;
    if (listeningId !== current || !isThisDevice) return;
    this.#listening.pushMeetingReading({ readingJson }).then(
      (answer) => listeningSucceeded(answer) || this.#warn(answer.error),
      () => this.#warn('rejected'),
    );
  }

  #warn(error: number | string): void {
    const now = Date.now();
    if (now - this.#warnedAt < MEETING_READING_WARNING_INTERVAL_MS) return;
    this.#warnedAt = now;
    logger.warn('meeting reading push failed', { error });
  }
}
