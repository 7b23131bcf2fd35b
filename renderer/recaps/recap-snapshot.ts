import { isRecord } from '../../common/server/answers.ts';
import { onAccountChange } from '../store.ts';
import { type ListeningRecapCardData, normalizeListeningRecapCardData } from './cards/recap-data.ts';
import { type FishboneGroup, normalizeFishboneGroups } from './fishbone-groups.ts';

/**
 * The last recaps, kept in local storage: they show at once when they are opened again, also while the service can't be
 * reached. Transcripts never get there.
 */

const STORAGE_KEY = 'zelu.recap.snapshot.v1';
const MAX_PERSISTED_RECAPS = 20;

export interface KeptRecap {
  readonly recapCard: ListeningRecapCardData | undefined;
  readonly fishboneGroups: readonly FishboneGroup[];
}

interface Snapshot {
  /** The version of the application that wrote it: another one may read the records differently. */
  readonly version: string;
  readonly account: number;
  /** By the chats of their sessions, those last written at the end. */
  readonly recaps: readonly (readonly [chatId: number, recap: KeptRecap])[];
}

export const restoreRecapSnapshot = (account: number, chatId: number, storage = pageStorage()): KeptRecap | undefined =>
  readSnapshot(account, storage)?.recaps.find(([id]) => id === chatId)?.[1];

/** Keeps the recap as the newest, or forgets it where there is nothing to show of it. */
export function persistRecapSnapshot(account: number, chatId: number, recap: KeptRecap, storage = pageStorage()): void {
  const others = (readSnapshot(account, storage)?.recaps ?? []).filter(([id]) => id !== chatId);
  const isEmpty = !recap.recapCard && recap.fishboneGroups.length === 0;
  const recaps = (isEmpty ? others : [...others, [chatId, recap] as const]).slice(-MAX_PERSISTED_RECAPS);
  if (recaps.length === 0) return clearAllRecapSnapshots(storage);
  try {
    storage?.setItem(STORAGE_KEY, JSON.stringify({ version: applicationVersion(), account, recaps } satisfies Snapshot));
  } catch {
    // There may be room the next time.
  }
}

export function clearAllRecapSnapshots(storage = pageStorage()): void {
  try {
    storage?.removeItem(STORAGE_KEY);
  } catch {
    // Without a storage that works, there is nothing to clear.
  }
}

onAccountChange(() => clearAllRecapSnapshots());

/** What can't be used goes, another account's recaps above all. */
function readSnapshot(account: number, storage: Storage | undefined): Snapshot | undefined {
  try {
    const text = storage?.getItem(STORAGE_KEY);
    if (!text) return undefined;
    const snapshot = normalizeSnapshot(JSON.parse(text), account);
    if (snapshot) {
      // Whatever else was stored with them leaves the storage too.
      const own = JSON.stringify(snapshot);
      if (own !== text) storage?.setItem(STORAGE_KEY, own);
      return snapshot;
    }
  } catch {
    // It is no JSON.
  }
  clearAllRecapSnapshots(storage);
  return undefined;
}

function normalizeSnapshot(value: unknown, account: number): Snapshot | undefined {
  if (!isRecord(value) || value.version !== applicationVersion() || value.account !== account) return undefined;
  if (!Array.isArray(value.recaps)) return undefined;
  return { version: value.version, account, recaps: value.recaps.flatMap((entry) => normalizeEntry(entry)) };
}

function normalizeEntry(entry: unknown): Snapshot['recaps'] {
  const [chatId, recap]: unknown[] = Array.isArray(entry) ? entry : [];
  if (!Number.isSafeInteger(chatId) || !isRecord(recap)) return [];
  const { recapCard: card, fishboneGroups } = recap;
  const recapCard = isRecord(card) ? normalizeListeningRecapCardData({ ...card, content_ref: card.contentRef }) : undefined;
  return [[chatId as number, { recapCard, fishboneGroups: normalizeFishboneGroups(fishboneGroups) }]];
}

const applicationVersion = () => window.zelu?.app.version ?? '';

function pageStorage(): Storage | undefined {
  try {
    return localStorage;
  } catch {
    return undefined;
  }
}
