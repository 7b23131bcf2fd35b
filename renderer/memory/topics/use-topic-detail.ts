import { useMemo, useState } from 'react';
import { asRecord, textOf } from '../../../common/loose-values.ts';
import { isGoneError } from '../../../common/server/errors.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { topicListRevalidation } from '../../server/revalidation-options.ts';
import { useMinute } from '../../ui/use-minute.ts';
import { resolveLoadStatus } from '../../workspace/page-state/load-status.ts';
import { usePageAppend } from '../../workspace/page-state/page-append.ts';
import {
  injectTopicSectionItems,
  mapTopicDetail,
  type TopicDetailView,
  type TopicTab,
  topicSectionCursor,
  topicSectionItems,
} from './topic-views.ts';

/** One topic as its page shows it, and further pages of the open tab as they are asked for. */

const PAGE_SIZE = 20;
const INCLUDE: Readonly<Record<TopicTab, readonly string[]>> = {
  summary: ['summary'],
  chronicle: ['summary'],
  task: ['tasks'],
  files: ['files'],
};

export interface TopicDetailPage extends TopicDetailView {
  readonly loadMore: { readonly hasMore: boolean; readonly loadingMore: boolean };
}

interface TopicDetailQuery {
  readonly enabled: boolean;
  readonly locale: string;
  readonly timezone: string;
  readonly topicId: string | undefined;
  readonly activeTab: TopicTab;
  readonly fallbackTitle: string;
}

export function useTopicDetail({ enabled, locale, timezone, topicId = '', activeTab, fallbackTitle }: TopicDetailQuery) {
  const isAsked = enabled && topicId !== '';
  const request = {
    topic_id: topicId,
    tab: activeTab === 'chronicle' ? 'summary' : activeTab,
    include: INCLUDE[activeTab],
    timezone,
    anchor_id: null,
    cursor: null,
    limit: PAGE_SIZE,
  };
  const options = zeluQueryOptions({
    enabled: isAsked,
    revalidate: topicListRevalidation,
    cacheSettings: { keepPreviousData: false, revalidateOnFocus: false },
  });
  const query = useZeluQuery(zeluServerSdk.topic.detail, request, options);
  const { data, mutate } = query;
  const known = useRetained(topicId, data);
  const appended = usePageAppend({
    resetKey: `${topicId}:${activeTab}`,
    baseCursor: topicSectionCursor(data, activeTab),
    // News push items out of the first page, to where this one has already begun: so those are kept that stand there now.
    fetchPage: async (cursor) => ({ before: data, page: await zeluServerSdk.topic.detail({ ...request, cursor }) }),
    rowsOf: ({ before, page }: { before: unknown; page: unknown }) => [
      ...topicSectionItems(before, activeTab).filter(keyOf),
      ...topicSectionItems(page, activeTab),
    ],
    cursorOf: ({ page }) => topicSectionCursor(page, activeTab),
    rowKey: keyOf,
  });
  const { rows, hasMore, loadingMore, loadMore } = appended;
  const status = isGoneError(query.error) ? 'error' : resolveLoadStatus(isAsked, query);
  const minute = useMinute();
  // biome-ignore lint/correctness/useExhaustiveDependencies: it says how long ago things were, which is another text each minute
  const view = useMemo(() => {
    const listed = new Set(topicSectionItems(known, activeTab).map(keyOf));
    const further = rows.filter((row) => !keyOf(row) || !listed.has(keyOf(row)));
    return mapTopicDetail(injectTopicSectionItems(known, activeTab, further), { activeTab, fallbackTitle, status, locale });
  }, [known, rows, activeTab, fallbackTitle, status, locale, minute]);
  const page: TopicDetailPage = { ...view, loadMore: { hasMore, loadingMore } };
  return {
    view: topicId ? page : undefined,
    loadMore: () => void loadMore(),
    // The query itself tells of a failure.
    retry: () => void mutate().catch(() => {}),
    refresh: (): Promise<unknown> => mutate(),
  };
}

const keyOf = (item: unknown): string => textOf(asRecord(item)?.id);

/** What was last read of this topic, so that its heading and its tabs stay while another tab loads. */
function useRetained(topicId: string, data: unknown): unknown {
  const [retained, setRetained] = useState({ topicId, data });
  if (data !== undefined && (retained.data !== data || retained.topicId !== topicId)) setRetained({ topicId, data });
  return data ?? (retained.topicId === topicId ? retained.data : undefined);
}
