import { i18n } from '../../common/i18n/i18n.ts';
import { UNKNOWN_SPEAKER } from '../../common/speakers.ts';
import { formatClock } from '../ui/dates.ts';
import type { TranscriptPage } from './transcript-page.ts';

/** A paragraph of a transcript, as pages show it. */
export interface RecapTranscriptRow {
  /** Stays the same when other paragraphs are loaded before or after it. */
  readonly key: string;
  readonly text: string;
  /** When it was said: a time of day, or the time since the session began where that moment isn't known. */
  readonly timeLabel: string;
  /** "local" was heard by the microphone. */
  readonly side: 'local' | 'remote';
  /** Counted from 1; 0 for somebody unknown. */
  readonly speakerIndex: number;
  readonly speakerLabel: string;
  readonly speakerId?: string;
  /** The person that the speaker was found to be. */
  readonly speakerLabelId?: string;
  /** It is the user, though nobody has said so. */
  readonly isUser?: boolean;
  /** What the meeting's program calls the speaker, as long as no person is known. */
  readonly meetingName?: string;
  readonly segmentId?: string;
  /** Whether the user can say who that was. */
  readonly canAssign: boolean;
}

/** `sessionStartAt` is in seconds; 0 when it isn't known. */
export function buildTranscriptRows({ items, speakers, speakerBindings }: TranscriptPage, sessionStartAt: number): RecapTranscriptRow[] {
  // Thousands of paragraphs share a few names and minutes, which take longer to write than all the rest.
  const clockAt = remembering((minute: number) => formatClock(new Date(minute * MINUTE_MS)));
  const unnamed = remembering((index: number) => (index > 0 ? i18n.t('recap.speaker', { index }) : i18n.t('recap.speakerFallback')));
  return items.map((item) => {
    const speakerId = item.speaker?.trim() || undefined;
    const isUnknown = item.speaker_is_unknown === true || speakerId === undefined || speakerId === UNKNOWN_SPEAKER;
    const known = isUnknown ? undefined : speakerId;
    const index = item.speaker_index;
    const speakerIndex = known && Number.isInteger(index) && Number(index) > 0 ? Number(index) : 0;
    const speakerLabelId = item.speaker_label_id || (known && speakerBindings.get(known)) || undefined;
    const { absolute_start_ms: start } = item;
    return {
      key: item.segment_id ?? item.segment_ids?.[0] ?? `row-${start}-${item.source_seq ?? ''}`,
      text: item.text,
      timeLabel: sessionStartAt > 0 ? clockAt(Math.floor((sessionStartAt * 1000 + start) / MINUTE_MS)) : formatTranscriptTime(start),
      side: item.lane === 'microphone' ? 'local' : 'remote',
      speakerIndex,
      speakerLabel: (item.speaker_name ?? (known && speakers.get(known))) || unnamed(speakerIndex),
      speakerId,
      speakerLabelId,
      // Nobody else has a name without being a known person.
      isUser: !speakerLabelId && !item.speaker_name && known !== undefined && speakers.has(known),
      meetingName: speakerLabelId ? undefined : item.speaker_name || undefined,
      segmentId: item.segment_id,
      canAssign: speakerId !== undefined && (!isUnknown || item.segment_id !== undefined),
    };
  });
}

const MINUTE_MS = 60_000;

function remembering<K, T>(make: (key: K) => T): (key: K) => T {
  const made = new Map<K, T>();
  return (key) => {
    const known = made.get(key) ?? make(key);
    made.set(key, known);
    return known;
  };
}

/** A time since the session began, such as "1h2m3s". */
export function formatTranscriptTime(milliseconds: number): string {
  const total = Math.max(0, Math.floor(milliseconds / 1000));
  const hours = Math.floor(total / 3600);
  const minutes = Math.floor((total % 3600) / 60);
  const seconds = `${total % 60}s`;
  if (hours > 0) return `${hours}h${minutes}m${seconds}`;
  return minutes > 0 ? `${minutes}m${seconds}` : seconds;
}
