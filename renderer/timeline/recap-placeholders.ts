import { AccountStore } from '../store.ts';
import type { TimelineRow } from './timeline-rows.ts';

/** Recaps that the user has asked for, until the service has rows for them. All views of a listening show the same ones. */

export interface RecapPlaceholder {
  readonly id: string;
  /** In milliseconds. */
  readonly createdAt: number;
  /** The recap that it stands for, once the service has named it. */
  readonly recapId?: string;
}

type Placeholders = ReadonlyMap<number, readonly RecapPlaceholder[]>;

/** Above every place in a ledger. */
const LOCAL_ROW_SEQ_BASE = 2 ** 52;
const RECAP_SEQ_OFFSET = 50_000;
const NONE: readonly RecapPlaceholder[] = [];

export const recapPlaceholders = new AccountStore<Placeholders>(new Map());

export const recapPlaceholdersOf = (chatId: number | null, all: Placeholders = recapPlaceholders.getSnapshot()) =>
  (chatId === null ? undefined : all.get(chatId)) ?? NONE;

function change(chatId: number, list: readonly RecapPlaceholder[]): void {
  const next = new Map(recapPlaceholders.getSnapshot());
  if (list.length > 0) next.set(chatId, list);
  else next.delete(chatId);
  recapPlaceholders.set(next);
}

/** Call it when the recap is asked for. Answers the placeholder's id. */
export function addRecapPlaceholder(chatId: number): string {
  const id = `recap-placeholder:${crypto.randomUUID()}`;
  change(chatId, [...recapPlaceholdersOf(chatId), { id, createdAt: Date.now() }]);
  return id;
}

/** Says which recap the service is making: with that one's row, the placeholder goes. */
export function nameRecapPlaceholder(chatId: number, id: string, recapId: string): void {
  const list = recapPlaceholdersOf(chatId);
  if (list.some((each) => each.id === id))
    change(
      chatId,
      list.map((each) => (each.id === id ? { ...each, recapId } : each)),
    );
}

export function removeRecapPlaceholder(chatId: number, id: string): void {
  const list = recapPlaceholdersOf(chatId);
  const rest = list.filter((each) => each.id !== id);
  if (rest.length < list.length) change(chatId, rest);
}

export const recapPlaceholderRow = ({ id, createdAt }: RecapPlaceholder, index: number): TimelineRow => ({
  seq: LOCAL_ROW_SEQ_BASE + RECAP_SEQ_OFFSET + index,
  id,
  createdAt,
  objectType: 'recap',
  objectId: '',
  actorType: 'system',
  actorId: '',
  iconUrl: '',
  title: '',
  source: { kind: 'recap' },
  kind: 'recap',
  recap: {
    recapId: '',
    recapKind: 'episode',
    status: 'processing',
    contentState: '',
    title: '',
    summary: '',
    startedAt: 0,
    endAt: 0,
    placeholder: true,
  },
});
