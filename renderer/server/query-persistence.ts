import { useEffect, useRef } from 'react';
import { isRecord } from '../../common/server/answers.ts';
import { nextIdleTime } from '../idle.ts';
import { useLatest } from '../use-latest.ts';
import { type QueryCache, queryCache } from './query-cache.ts';
import { isLastingKey } from './query-keys.ts';

/** Keeps what the main window has read, so that its next start shows it at once while everything is read again. */

const STORAGE_KEY = 'zelu-query-cache.v1';
/** In characters. */
const MAX_ENTRY_LENGTH = 256 * 1024;
const MAX_TOTAL_LENGTH = 2 * 1024 * 1024;
const INTERVAL_MS = 30_000;

export interface PersistenceOptions {
  readonly storage: Storage;
  /** Whose data it is. */
  readonly scope: string;
  /** Of the application. Another one may understand the data differently. */
  readonly version: string;
}

export function restoreIntoCache(cache: QueryCache, { storage, scope, version }: PersistenceOptions): void {
  const text = readStorage(storage);
  if (text === null) return;
  const snapshot = parseSnapshot(text);
  if (snapshot?.scope !== scope || snapshot.version !== version || !Array.isArray(snapshot.entries)) return forget(storage);
  for (const entry of snapshot.entries) {
    if (!Array.isArray(entry)) continue;
    const [id, data] = entry;
    if (typeof id === 'string' && isLastingKey(id) && data !== undefined) cache.restore(id, data);
  }
}

/** The texts of data that was saved before: it is never changed in place. */
const texts = new WeakMap<object, string>();

/** What was read last, as much as there is room for. */
export function snapshotCache(cache: QueryCache, { scope, version }: Pick<PersistenceOptions, 'scope' | 'version'>): string {
  const start = `{"scope":${JSON.stringify(scope)},"version":${JSON.stringify(version)},"entries":[`;
  const entries: string[] = [];
  let length = start.length + 2;
  for (const { id, data } of cache.dataByAge()) {
    const text = isLastingKey(id) ? toText(data) : undefined;
    if (text === undefined || text.length > MAX_ENTRY_LENGTH) continue;
    const entry = `[${JSON.stringify(id)},${text}]`;
    if (length + entry.length + 1 > MAX_TOTAL_LENGTH) break;
    length += entry.length + 1;
    entries.push(entry);
  }
  return `${start}${entries.join(',')}]}`;
}

function toText(data: unknown): string | undefined {
  const known = isObject(data) ? texts.get(data) : undefined;
  if (known !== undefined) return known;
  try {
    const text: string | undefined = JSON.stringify(data);
    if (text !== undefined && isObject(data)) texts.set(data, text);
    return text;
  } catch {
    // Data that can't be written as text isn't stored, and is read again after the next start.
    return undefined;
  }
}

/** Writes the texts that are still missing, one after another while nothing else is to do, so that saving finds them. */
async function prepareTexts(cache: QueryCache, mayGoOn: () => boolean): Promise<void> {
  for (const { id, data } of cache.dataByAge()) {
    if (!isLastingKey(id) || (isObject(data) && texts.has(data))) continue;
    await nextIdleTime();
    if (!mayGoOn()) return;
    toText(data);
  }
}

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

/** Saves the data of that user, null for nobody; undefined while it isn't known who is signed in. */
export function useQueryCachePersistence(userId: number | null | undefined): void {
  const scope = typeof userId === 'number' ? String(userId) : undefined;
  const restored = useRef<string>(undefined);
  // While drawing, so that all that is drawn below shows the data at once.
  if (restored.current !== scope) {
    restored.current = scope;
    if (scope !== undefined) restoreIntoCache(queryCache, optionsOf(scope));
  }

  const latestScope = useLatest(scope);
  useEffect(() => {
    if (scope === undefined) return;
    let written: string | undefined;
    const save = () => {
      // By then the cache may hold another user's data.
      if (latestScope.current !== scope) return;
      const options = optionsOf(scope);
      const text = snapshotCache(queryCache, options);
      if (text === written) return;
      try {
        options.storage.setItem(STORAGE_KEY, text);
        written = text;
      } catch {
        // The storage is full or can't be used. The next save tries again.
      }
    };
    let isLeft = false;
    const prepare = () => prepareTexts(queryCache, () => !isLeft);
    void prepare();
    const timer = setInterval(() => void prepare().then(() => isLeft || save()), INTERVAL_MS);
    // The last event that a page gets before the application quits or the page is loaded anew.
    window.addEventListener('pagehide', save);
    return () => {
      isLeft = true;
      clearInterval(timer);
      window.removeEventListener('pagehide', save);
      save();
    };
  }, [scope, latestScope]);

  useEffect(() => {
    if (userId === null) forget(localStorage);
  }, [userId]);
}

const optionsOf = (scope: string): PersistenceOptions => ({ storage: localStorage, scope, version: window.zelu?.app.version ?? '' });

function readStorage(storage: Storage): string | null {
  try {
    return storage.getItem(STORAGE_KEY);
  } catch {
    return null;
  }
}

function parseSnapshot(text: string): Readonly<Record<string, unknown>> | undefined {
  try {
    const snapshot: unknown = JSON.parse(text);
    return isRecord(snapshot) ? snapshot : undefined;
  } catch {
    return undefined;
  }
}

function forget(storage: Storage): void {
  try {
    storage.removeItem(STORAGE_KEY);
  } catch {
    // A storage that can't be written holds nothing.
  }
}
