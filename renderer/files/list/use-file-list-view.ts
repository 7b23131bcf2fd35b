import { useLayoutEffect, useMemo, useRef } from 'react';
import { correctFileListItems, useCorrectionOverlay } from '../../content/correction/overlay.ts';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import type { RevalidationOptions } from '../../server/revalidation.ts';
import { fileListRevalidation } from '../../server/revalidation-options.ts';
import { useStore } from '../../store.ts';
import { useMinute } from '../../ui/use-minute.ts';
import { type LoadStatus, resolveLoadStatus } from '../../workspace/page-state/load-status.ts';
import { dedupeRows, usePageAppend } from '../../workspace/page-state/page-append.ts';
import { deletedFiles } from '../deleted-files.ts';
import { type FileListItem, mapFileList } from '../file-list.ts';
import { fileListQuery } from '../memory-files.ts';
import { rowsBehind } from './rows-behind.ts';

/** A list of files, and further pages as they are asked for. */

/** Some changes of files come without an event. */
export const FILE_REFRESH_INTERVAL_MS = 2 * 60 * 1000;

const FILE_PAGE_LIMIT = 50;

export interface FileListView {
  readonly activeTab: string;
  readonly status: LoadStatus | 'unavailable';
  readonly files: readonly FileListItem[];
  readonly hasMore: boolean;
  readonly loadingMore: boolean;
}

export interface FileListOptions {
  readonly enabled: boolean;
  readonly locale: string;
  readonly activeTab: string;
  readonly activeSort: string;
  readonly revalidate?: RevalidationOptions;
}

const fileListCursor = ({ next_cursor }: { readonly next_cursor: string | null }) => next_cursor;
const fileRowKey = ({ id }: FileListItem) => id;

export function useFileListView({ enabled, locale, activeTab, activeSort, revalidate = fileListRevalidation }: FileListOptions) {
  const request = { tab: activeTab, query: '', sort: activeSort, limit: FILE_PAGE_LIMIT };
  const cacheSettings = { keepPreviousData: false, revalidateOnFocus: false, refreshInterval: FILE_REFRESH_INTERVAL_MS };
  const query = useZeluQuery(fileListQuery, { ...request, cursor: null }, zeluQueryOptions({ enabled, revalidate, cacheSettings }));
  const { data, mutate } = query;
  const minute = useMinute();
  // biome-ignore lint/correctness/useExhaustiveDependencies: it says how long ago things were, which is another text each minute
  const first = useMemo(() => mapFileList(data, locale), [data, locale, minute]);
  const further = usePageAppend({
    resetKey: `${activeTab}|${activeSort}`,
    baseCursor: data && fileListCursor(data),
    fetchPage: (cursor) => fileListQuery({ ...request, cursor }),
    rowsOf: (page) => mapFileList(page, locale),
    cursorOf: fileListCursor,
    rowKey: fileRowKey,
  });
  const { rows, hasMore, loadingMore, loadMore, reset, updateRows } = further;

  const lastFirst = useRef(first);
  useLayoutEffect(() => {
    const before = lastFirst.current;
    lastFirst.current = first;
    if (before === first || rows.length === 0) return;
    const behind = data?.next_cursor ? rowsBehind(first, before, rows) : undefined;
    if (!behind) reset();
    else if (behind !== rows) updateRows(() => behind);
  }, [first, data, rows, reset, updateRows]);

  const corrections = useCorrectionOverlay();
  const deleted = useStore(deletedFiles);
  // biome-ignore lint/correctness/useExhaustiveDependencies: corrections are dropped as time goes on
  const files = useMemo(() => {
    const listed = dedupeRows([...first, ...rows], fileRowKey).filter(({ id }) => !deleted.has(id));
    return correctFileListItems(listed, corrections, Date.now());
  }, [first, rows, deleted, corrections, minute]);

  const status = resolveLoadStatus(enabled, query, { whenDisabled: 'unavailable' });
  const view: FileListView = { activeTab, status, files, hasMore, loadingMore };
  return {
    view,
    loadMore: () => void loadMore(),
    retry() {
      reset();
      // The query itself tells of a failure.
      mutate().catch(() => {});
    },
  };
}
