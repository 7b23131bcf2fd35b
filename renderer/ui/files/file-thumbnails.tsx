import { createContext, type ReactNode, useCallback, useContext, useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { onAccountChange } from '../../store.ts';
import type { FileArtworkSource } from './artwork-kind.ts';
import {
  createFileThumbnailStore,
  type FileThumbnailStore,
  fileThumbnailPlan,
  type LoadScreenshotUrl,
  screenshotKey,
  type ThumbnailPlan,
} from './thumbnail-store.ts';

const FileThumbnailContext = createContext<FileThumbnailStore | null>(null);

export interface FileThumbnailProviderProps {
  loadScreenshotUrl: LoadScreenshotUrl;
  /** Calls its listener when the service can be reached again. */
  onReconnected?: (listener: () => void) => Disposer;
  children: ReactNode;
}

/** Keeps the pictures of stored files for everything in it, and forgets them with their user. */
export function FileThumbnailProvider({ loadScreenshotUrl, onReconnected, children }: FileThumbnailProviderProps) {
  const [store] = useState(() => createFileThumbnailStore(loadScreenshotUrl));
  useEffect(() => onAccountChange(store.clear), [store]);
  useEffect(() => onReconnected?.(store.retryFailed), [store, onReconnected]);
  return <FileThumbnailContext value={store}>{children}</FileThumbnailContext>;
}

export type FileThumbnail =
  { readonly status: 'loading' } | ({ readonly status: 'ready'; readonly url: string } & Pick<ThumbnailPlan, 'shape' | 'anchor'>);

const watchNothing = () => () => {};

/** The fetched picture of a file; nothing when the file has none, when it can't be fetched, or outside a provider. */
export function useFileThumbnail(source: FileArtworkSource | undefined): FileThumbnail | undefined {
  const store = useContext(FileThumbnailContext);
  const plan = source && fileThumbnailPlan(source);
  const key = store && plan && source.resourceId ? screenshotKey(source.resourceId, plan.imageSize) : '';
  const subscribe = useCallback((onChange: () => void) => (store && key ? store.subscribe(key, onChange) : watchNothing()), [store, key]);
  const state = useSyncExternalStore(subscribe, () => (store && key ? store.read(key) : undefined));
  const { shape, anchor } = plan ?? {};
  return useMemo(() => {
    if (!state || !shape || !anchor || state.status === 'error') return undefined;
    return state.status === 'ready' ? { ...state, shape, anchor } : state;
  }, [state, shape, anchor]);
}
