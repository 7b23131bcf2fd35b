import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { Generation } from '../../../common/concurrency/generation.ts';
import type { ScreenshotSize } from '../../../common/services/resource/resource.ts';
import type { FileArtworkSource, FilePreviewKind } from './artwork-kind.ts';

/** The pictures of stored files that this page has fetched, each once for all who show it. */

/** Answers an object URL, which is the caller's to release. */
export type LoadScreenshotUrl = (resourceId: string, imageSize: ScreenshotSize) => Promise<string>;

export type ThumbnailState =
  { readonly status: 'loading' } | { readonly status: 'ready'; readonly url: string } | { readonly status: 'error' };

/** One object for all pictures, so that a repeated read gives the same snapshot. */
const LOADING: ThumbnailState = { status: 'loading' };

export interface ThumbnailPlan {
  readonly imageSize: ScreenshotSize;
  readonly shape: 'auto' | 'landscape' | 'portrait';
  readonly anchor: 'center' | 'top';
}

const PLAN_BY_KIND: ReadonlyMap<FilePreviewKind, ThumbnailPlan> = new Map([
  ['image', { imageSize: 'large', shape: 'auto', anchor: 'center' }],
  ['video', { imageSize: 'large', shape: 'auto', anchor: 'center' }],
  ['sheet', { imageSize: 'large', shape: 'landscape', anchor: 'top' }],
  ['slides', { imageSize: 'large', shape: 'landscape', anchor: 'center' }],
  ['pdf', { imageSize: 'original', shape: 'portrait', anchor: 'top' }],
  ['text', { imageSize: 'original', shape: 'portrait', anchor: 'top' }],
]);

/** How a picture is to be fetched, where there is one and the server has none ready. */
export function fileThumbnailPlan({ resourceId, thumbnailUrl, previewKind }: FileArtworkSource): ThumbnailPlan | undefined {
  return resourceId && !thumbnailUrl ? PLAN_BY_KIND.get(previewKind) : undefined;
}

export const screenshotKey = (resourceId: string, imageSize: ScreenshotSize): string => `${imageSize}:${resourceId}`;

/** The id itself may hold colons. */
function splitKey(key: string): [resourceId: string, imageSize: ScreenshotSize] {
  const end = key.indexOf(':');
  return [key.slice(end + 1), key.slice(0, end) as ScreenshotSize];
}

const FETCH_CONCURRENCY = 4;
const RELEASE_DELAY_MS = 60_000;

interface Entry {
  state: ThumbnailState;
  readonly watchers: Set<() => void>;
  release?: ReturnType<typeof setTimeout>;
}

export interface FileThumbnailStore {
  subscribe(key: string, onChange: () => void): Disposer;
  read(key: string): ThumbnailState;
  /** Loads failed pictures once more: at once if they are on the screen, else when they are next shown. */
  retryFailed(): void;
  /** Releases all pictures, also those on the screen. */
  clear(): void;
}

export function createFileThumbnailStore(load: LoadScreenshotUrl, releaseDelayMs = RELEASE_DELAY_MS): FileThumbnailStore {
  const entries = new Map<string, Entry>();
  const queue: string[] = [];
  let inFlight = 0;
  const clearings = new Generation();
  let isCurrent = clearings.next();

  const change = (entry: Entry, state: ThumbnailState) => {
    entry.state = state;
    for (const watcher of [...entry.watchers]) watcher();
  };

  /** Stores the outcome of a load, unless the load was begun for an earlier user, whose files the present one may not see. */
  const settle = (key: string, state: ThumbnailState, isForThisUser: () => boolean) => {
    const entry = isForThisUser() ? entries.get(key) : undefined;
    if (entry?.state === LOADING) change(entry, state);
    else if (state.status === 'ready') URL.revokeObjectURL(state.url);
  };

  const pump = () => {
    while (inFlight < FETCH_CONCURRENCY) {
      const key = queue.shift();
      if (key === undefined) return;
      if (entries.get(key)?.state !== LOADING) continue;
      inFlight++;
      const isForThisUser = isCurrent;
      load(...splitKey(key))
        .then(
          (url) => settle(key, { status: 'ready', url }, isForThisUser),
          () => settle(key, { status: 'error' }, isForThisUser),
        )
        .finally(() => {
          inFlight--;
          pump();
        });
    }
  };

  const enqueue = (key: string) => {
    queue.push(key);
    pump();
  };

  const release = (key: string, { state, release }: Entry) => {
    clearTimeout(release);
    entries.delete(key);
    if (state.status === 'ready') URL.revokeObjectURL(state.url);
  };

  return {
    subscribe(key, onChange) {
      const entry = entries.get(key) ?? { state: LOADING, watchers: new Set() };
      const isNew = !entries.has(key);
      clearTimeout(entry.release);
      // The same function may watch twice.
      const watcher = () => onChange();
      entry.watchers.add(watcher);
      if (isNew) {
        entries.set(key, entry);
        enqueue(key);
      }
      return () => {
        // It may be called again, and after another entry has taken the key.
        if (!entry.watchers.delete(watcher) || entry.watchers.size > 0 || entries.get(key) !== entry) return;
        entry.release = setTimeout(release, releaseDelayMs, key, entry);
      };
    },
    read: (key) => entries.get(key)?.state ?? LOADING,
    retryFailed() {
      for (const [key, entry] of [...entries]) {
        if (entry.state.status !== 'error') continue;
        if (entry.watchers.size === 0) {
          release(key, entry);
          continue;
        }
        change(entry, LOADING);
        enqueue(key);
      }
    },
    clear() {
      isCurrent = clearings.next();
      for (const [key, entry] of [...entries]) release(key, entry);
    },
  };
}
