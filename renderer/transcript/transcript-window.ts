import { isRecord } from '../../common/server/answers.ts';
import type { ListeningTarget } from '../../common/server/api/chat.ts';
import type { JsonRecord } from '../../common/server/area.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import { normalizeTranscriptPage, type TranscriptPage } from './transcript-page.ts';

/** How many paragraphs the user gets at once. */
export const TRANSCRIPT_PAGE_SIZE = 100;
/** The server gives no more in one answer. */
const LONGEST_ANSWER = 500;
const REQUEST_TIMEOUT_MS = 20_000;
const ATTEMPTS = 2;

/** From the paragraph `start` on, or else the newest ones; up to `end`, or else all there are. */
export interface TranscriptRange {
  readonly start?: number;
  readonly end?: number;
}

export interface ListeningArtifact {
  readonly page: TranscriptPage;
  /** The session's own record. */
  readonly chat: unknown;
  /** With the summary as a tree, where that was asked for. */
  readonly summary: unknown;
}

export interface TranscriptReading {
  readonly target: ListeningTarget;
  /** The stretch that is there already. What is still the same isn't sent again. */
  readonly held: TranscriptPage;
  readonly withSummary?: boolean;
  readonly signal?: AbortSignal;
}

interface Page extends JsonRecord {
  readonly revision?: unknown;
  readonly items: readonly unknown[];
  readonly offset: number;
  readonly total: number;
}

const isPage = (value: unknown): value is Page =>
  isRecord(value) && Array.isArray(value.items) && typeof value.offset === 'number' && typeof value.total === 'number';

const isSameTranscript = (a: { readonly revision?: unknown }, b: TranscriptPage) => a.revision !== undefined && a.revision === b.revision;

/**
 * Reads one stretch of a transcript, in pieces where it is long, and answers as if it had come at once.
 * It begins once more when the transcript changes meanwhile. Where it is still the one that is held, the first piece tells so.
 */
export async function fetchTranscriptWindow(
  { start, end = Infinity }: TranscriptRange,
  { target, held, withSummary = false, signal }: TranscriptReading,
): Promise<ListeningArtifact> {
  const parts = ['transcript', 'speaker_identity', 'chat', ...(withSummary ? ['summary'] : [])];
  const ask = (include: readonly string[], place: object, limit: number) => {
    const request = { include, transcript_format: 'paragraphs_v1', ...place, transcript_limit: Math.min(LONGEST_ANSWER, limit) };
    return zeluServerSdk.chat.listeningArtifactSelection(target, request, { signal, timeoutMs: REQUEST_TIMEOUT_MS });
  };

  /** All that follows the first page, or nothing when that is out of date. */
  const readOn = async (first: Page, stop: number): Promise<readonly unknown[] | undefined> => {
    const items = [...first.items];
    while (first.offset + items.length < stop) {
      const next = first.offset + items.length;
      const { transcript: page } = await ask(['transcript'], { transcript_offset: next }, stop - next);
      if (!isPage(page) || page.items.length === 0 || page.offset !== next) throw new Error('Incomplete transcript window');
      if (page.format !== first.format || page.revision !== first.revision || page.total !== first.total) return undefined;
      items.push(...page.items);
    }
    return items;
  };

  let from = start;
  for (let attempt = 0; attempt < ATTEMPTS; attempt++) {
    const [place, limit] =
      from === undefined ? [{ transcript_tail: true }, TRANSCRIPT_PAGE_SIZE] : [{ transcript_offset: from }, end - from];
    const { transcript: first, chat, summary } = await ask(parts, place, limit);
    if (!isPage(first)) throw new Error('Missing transcript page');
    if (first.format === 'paragraphs_v1' && typeof first.revision !== 'string') throw new Error('Missing transcript revision');
    if (from !== undefined && from > first.total) {
      // It has become shorter.
      from = Math.max(0, first.total - TRANSCRIPT_PAGE_SIZE);
      continue;
    }
    const stop = Math.min(first.total, end);
    const isHeld = isSameTranscript(first, held) && first.offset === held.offset && stop === held.offset + held.items.length;
    const items = isHeld ? [] : await readOn(first, stop);
    const page = items && normalizeTranscriptPage({ ...first, items });
    if (page) return { page: isHeld ? { ...page, items: held.items } : page, chat, summary };
  }
  throw new Error('Transcript changed during refresh');
}

/** Makes the held stretch longer, at one of its ends. All of it is read again only where the transcript has changed. */
export async function extendTranscriptWindow(range: TranscriptRange, reading: TranscriptReading): Promise<ListeningArtifact> {
  const { held } = reading;
  const heldEnd = held.offset + held.items.length;
  const { start = 0, end } = range;
  const isEarlier = start < held.offset;
  const artifact = await fetchTranscriptWindow(isEarlier ? { start, end: held.offset } : { start: heldEnd, end }, reading);
  const { page } = artifact;
  if (!isSameTranscript(page, held)) return fetchTranscriptWindow(range, reading);
  const items = isEarlier ? [...page.items, ...held.items] : [...held.items, ...page.items];
  return { ...artifact, page: { ...page, offset: Math.min(page.offset, held.offset), items } };
}
