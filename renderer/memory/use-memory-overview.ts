import { useMemo } from 'react';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import { correctFileListItems, useCorrectionOverlay } from '../content/correction/overlay.ts';
import { mapFileList } from '../files/file-list.ts';
import { fileListQuery } from '../files/memory-files.ts';
import { useZeluQuery, zeluQueryOptions } from '../server/query.ts';
import { listeningRecapListRevalidation, memoryCountsRevalidation } from '../server/revalidation-options.ts';
import { useOfflineNotice } from '../workspace/page-state/offline-notice.ts';
import { useAboutYouNews } from './about-you/about-you-query.ts';
import { useMemoryImporting } from './import/import-status.ts';
import { mapMemoryHomeToData } from './memory-home.ts';
import type { RecentRecaps } from './section-context.ts';

const cacheSettings = { refreshInterval: 120_000, revalidateOnFocus: true };

const RECENT_RECAP_REQUEST = { tab: 'listening_recaps', query: '', sort: 'updated_at_desc', cursor: null, limit: 5 };

export interface MemoryOverviewOptions {
  readonly enabled: boolean;
  readonly locale: string;
  readonly timezone: string;
}

export function useMemoryOverviewViewModel({ enabled, locale, timezone }: MemoryOverviewOptions) {
  const request = useMemo(() => ({ timezone }), [timezone]);
  const options = zeluQueryOptions({ enabled, cacheSettings, revalidate: memoryCountsRevalidation });
  const home = useZeluQuery(zeluServerSdk.memory.home, request, options);
  useOfflineNotice('memory.notice.offline', 'memory-offline', home);
  const news = useAboutYouNews(enabled);
  const importing = useMemoryImporting();
  const data = useMemo(() => {
    const aboutYou = news || importing ? { updatedAt: null, unseen: false, ...news, importing } : undefined;
    return mapMemoryHomeToData(home.data, { locale, aboutYou });
  }, [home.data, locale, news, importing]);
  return {
    data,
    home: home.data,
    loading: home.isLoading && home.data === undefined && !importing,
    recentRecaps: useRecentRecaps(enabled, locale),
  };
}

function useRecentRecaps(enabled: boolean, locale: string): Omit<RecentRecaps, 'onOpen'> {
  const options = zeluQueryOptions({ enabled, cacheSettings, revalidate: listeningRecapListRevalidation });
  const { data, error, isLoading, mutate } = useZeluQuery(fileListQuery, RECENT_RECAP_REQUEST, options);
  const corrections = useCorrectionOverlay();
  const files = useMemo(() => {
    const now = Date.now();
    return correctFileListItems(mapFileList(data, locale, now).slice(0, RECENT_RECAP_REQUEST.limit), corrections, now);
  }, [data, locale, corrections]);
  const isMissing = data === undefined;
  return useMemo(
    () => ({
      files,
      loading: isMissing && isLoading,
      error: isMissing && error !== undefined,
      // The query itself tells of a failure.
      onRetry: () => void mutate().catch(() => {}),
    }),
    [files, isMissing, isLoading, error, mutate],
  );
}
