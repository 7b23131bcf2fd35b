import { type AudioSegmentState, idleAudioSegmentState } from '../../common/capture.ts';
import { Generation } from '../../common/concurrency/generation.ts';
import { isEqual } from '../../common/equal.ts';
import type { TimelineProxy } from '../../common/services/timeline.ts';
import { withTimeLimit } from '../../common/time.ts';
import { WAV_HEADER_BYTES } from '../../common/wav.ts';
import { captureMainException } from '../analytics/analytics.ts';
import type { CaptureRecords } from './capture-records.ts';
import type { LocalCapture } from './local-capture.ts';

const AUDIO_CAPTURE_FILE_NAME = 'Audio recording.wav';
/** So long the application waits for a clip before it quits. */
const QUIT_PATIENCE_MS = 5000;

interface AudioSegment {
  readonly chatId: number;
  readonly content: Uint8Array;
}

export interface AudioSegmentsOptions {
  readonly records: CaptureRecords;
  readonly capture: LocalCapture;
  readonly timeline: Pick<TimelineProxy, 'uploadQuickCapture'>;
}

/**
 * The clips that the user takes out of a running session, one at a time. What couldn't be saved is kept
 * in memory, also beyond the session, until it is saved, the next clip begins, or the user signs out or quits.
 */
export class AudioSegments {
  readonly #options: AudioSegmentsOptions;
  readonly #uploads = new Generation();
  /** Of the clip that is being recorded. */
  #chatId = 0;
  #failed: AudioSegment | undefined;
  #saving: Promise<unknown> = Promise.resolve();

  constructor(options: AudioSegmentsOptions) {
    this.#options = options;
  }

  start(): void {
    const { records, capture } = this.#options;
    const { isSessionActive, sessionChatId } = records;
    if (!isSessionActive || sessionChatId === null || this.#phase !== 'idle' || !capture.startAudioSegment()) return;
    this.#failed = undefined;
    this.#chatId = sessionChatId;
    this.#publish({ phase: 'recording', startedAt: Date.now(), saveFailed: false });
  }

  /** Saves what there is of the clip. */
  stop(): void {
    if (this.#phase !== 'recording') return;
    const content = this.#options.capture.stopAudioSegment();
    if (content && content.length > WAV_HEADER_BYTES) this.#upload({ chatId: this.#chatId, content });
    else this.#publish(idleAudioSegmentState);
  }

  retry(): void {
    if (this.#failed) this.#upload(this.#failed);
  }

  /** After a sign-out: forgets the clip, and ignores the outcome when it is just being saved. */
  discard(): void {
    this.#uploads.next();
    this.#saving = Promise.resolve();
    this.#failed = undefined;
    if (this.#phase === 'recording') this.#options.capture.stopAudioSegment();
    this.#publish(idleAudioSegmentState);
  }

  /** Resolves when nothing is being saved any more; rejects when that takes too long for someone who quits. */
  settled(): Promise<unknown> {
    return withTimeLimit(this.#saving, QUIT_PATIENCE_MS, () => new Error('The audio clip could not be saved in time'));
  }

  get #phase(): AudioSegmentState['phase'] {
    return this.#options.records.audioSegment.value.phase;
  }

  #publish(state: AudioSegmentState): void {
    const { audioSegment } = this.#options.records;
    if (!isEqual(state, audioSegment.value)) audioSegment.set(state);
  }

  #upload(segment: AudioSegment): void {
    const isCurrent = this.#uploads.next();
    this.#failed = undefined;
    this.#publish({ phase: 'saving', startedAt: null, saveFailed: false });
    this.#saving = this.#save(segment).then(
      () => isCurrent() && this.#publish(idleAudioSegmentState),
      (failure) => {
        if (!isCurrent()) return;
        this.#failed = segment;
        captureMainException(failure, { error_origin: 'quick-capture-audio-upload' });
        this.#publish({ phase: 'idle', startedAt: null, saveFailed: true });
      },
    );
  }

  async #save({ chatId, content }: AudioSegment): Promise<void> {
    const { error, capture } = await this.#options.timeline.uploadQuickCapture({
      listeningId: '',
      chatId: String(chatId),
      captureType: 'recording',
      fileName: AUDIO_CAPTURE_FILE_NAME,
      content,
    });
    if (error || !capture) throw new Error('the SDK did not save the audio capture');
  }
}
