import { asRecord, isRecord, listOf } from '../../common/loose-values.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';

/** Lists have recaps without their times, which only the recaps themselves know. All that a page needs are asked for together. */

export interface RecapRef {
  readonly listening_chat_id: number;
  /** Null for the recap of the whole listening. */
  readonly recap_id: string | null;
}

interface Caller {
  resolve(recap: unknown): void;
  reject(failure: unknown): void;
}

interface Wanted {
  readonly ref: RecapRef;
  readonly callers: Caller[];
}

export const FLUSH_DELAY_MS = 50;
export const MAX_REFS_PER_REQUEST = 50;

let pending: Map<string, Wanted> | undefined;

const recapRefKey = ({ listening_chat_id, recap_id }: RecapRef) => JSON.stringify([listening_chat_id, recap_id]);

/** Null when the server has no such recap. */
export function loadListeningRecapRef(ref: RecapRef): Promise<unknown> {
  if (!pending) {
    pending = new Map();
    setTimeout(flushPendingFetches, FLUSH_DELAY_MS);
  }
  const key = recapRefKey(ref);
  const wanted = pending.get(key) ?? { ref, callers: [] };
  pending.set(key, wanted);
  return new Promise((resolve, reject) => wanted.callers.push({ resolve, reject }));
}

async function flushPendingFetches(): Promise<void> {
  const entries = [...(pending?.values() ?? [])];
  pending = undefined;
  for (let start = 0; start < entries.length; start += MAX_REFS_PER_REQUEST) await load(entries.slice(start, start + MAX_REFS_PER_REQUEST));
}

async function load(entries: readonly Wanted[]): Promise<void> {
  try {
    const answer: unknown = await zeluServerSdk.chat.listeningRecapRefs(entries.map(({ ref }) => ref));
    const items = listOf(asRecord(answer)?.items);
    for (const [index, { callers }] of entries.entries()) for (const { resolve } of callers) resolve(items[index] ?? null);
  } catch (failure) {
    for (const { callers } of entries) for (const { reject } of callers) reject(failure);
  }
}

const isRecapCard = (card: unknown): card is Readonly<Record<string, unknown>> => isRecord(card) && card.file_type === 'listening_recap';

/** A page of the file list, in which recaps say when they were and whether they are still being written. */
export async function loadFileRecapTimes<Page>(page: Page): Promise<Page> {
  if (!isRecord(page) || !listOf(page.files).some(isRecapCard)) return page;
  return { ...page, files: await Promise.all(listOf(page.files).map(withRecapTimes)) };
}

async function withRecapTimes(card: unknown): Promise<unknown> {
  if (!isRecapCard(card) || !card.listening_chat_id) return card;
  const recap_id = typeof card.recap_id === 'string' ? card.recap_id : null;
  // One recap that can't be read must not hide all the files around it.
  const recap = await loadListeningRecapRef({ listening_chat_id: Number(card.listening_chat_id), recap_id }).catch(() => null);
  const { recap: _old, ...others } = card;
  if (!isRecord(recap) || !isRecord(recap.shell)) return others;
  const { started_at, end_at, status } = recap.shell;
  return { ...others, recap: { started_at, end_at, status } };
}
