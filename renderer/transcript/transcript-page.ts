import { isRecord } from '../../common/server/answers.ts';

/** Transcripts as the server sends them, read so that a record of another version never fails a page. */

/** A paragraph. What the server says beyond these fields is kept. */
export interface TranscriptItem {
  readonly text: string;
  /** Since the session began. */
  readonly absolute_start_ms: number;
  readonly absolute_end_ms: number;
  readonly speaker: string | null;
  readonly speaker_is_unknown?: boolean;
  readonly speaker_index?: number;
  readonly speaker_name?: string;
  readonly speaker_label_id?: string;
  readonly segment_id?: string;
  readonly segment_ids?: readonly string[];
  readonly source_seq?: number;
  /** The source that it was heard from. */
  readonly lane?: string;
}

export interface TranscriptPage {
  /** The place of the first item in the whole transcript. */
  readonly offset: number;
  readonly items: readonly TranscriptItem[];
  readonly total: number;
  /** Another one whenever the transcript has changed. */
  readonly revision: unknown;
  /** The names of speakers, by the labels that the recogniser gives them. */
  readonly speakers: ReadonlyMap<string, string>;
  /** The persons that speakers were found to be, by the same labels. */
  readonly speakerBindings: ReadonlyMap<string, string>;
}

/** Nothing when there are no items at all. */
export function normalizeTranscriptPage(value: unknown): TranscriptPage | undefined {
  if (!isRecord(value) || !Array.isArray(value.items)) return undefined;
  const offset = finiteNumber(value.offset) ?? 0;
  const items = value.items.flatMap((item) => normalizeTranscriptSegment(item) ?? []);
  const end = offset + items.length;
  return {
    offset,
    items,
    total: Math.max(end, finiteNumber(value.total) ?? 0),
    revision: value.revision,
    speakers: normalizeSpeakerNames(value.speakers),
    speakerBindings: normalizeSpeakerBindings(value.speaker_bindings),
  };
}

export function normalizeTranscriptSegment(value: unknown): TranscriptItem | undefined {
  if (!isRecord(value) || typeof value.text !== 'string') return undefined;
  const { segment_id, ...fields } = value;
  const start = finiteNumber(value.absolute_start_ms);
  const end = finiteNumber(value.absolute_end_ms);
  if (start === undefined || end === undefined) return undefined;
  const sequence = finiteNumber(value.source_seq);
  const segmentId = trimmed(segment_id);
  return {
    ...fields,
    text: value.text,
    absolute_start_ms: start,
    absolute_end_ms: end,
    speaker: typeof value.speaker === 'string' ? value.speaker : null,
    ...(sequence !== undefined && { source_seq: sequence }),
    ...(segmentId && { segment_id: segmentId }),
  };
}

export function normalizeSpeakerNames(value: unknown): Map<string, string> {
  const names = Object.entries(isRecord(value) ? value : {}).map(([label, name]) => [label.trim(), trimmed(name)] as const);
  return new Map(names.filter(([label, name]) => label && name));
}

export function normalizeSpeakerBindings(value: unknown): Map<string, string> {
  const bindings = (Array.isArray(value) ? value : []).filter(isRecord);
  const pairs = bindings.map(({ asr_label, label_id }) => [trimmed(asr_label), trimmed(label_id)] as const);
  return new Map(pairs.filter(([speaker, person]) => speaker && person));
}

const trimmed = (value: unknown): string => (typeof value === 'string' ? value.trim() : '');

/** Also of a text: some servers send large numbers so. */
function finiteNumber(value: unknown): number | undefined {
  if (typeof value !== 'number' && !trimmed(value)) return undefined;
  const number = Number(value);
  return Number.isFinite(number) ? number : undefined;
}
