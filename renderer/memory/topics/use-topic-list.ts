import { useMemo } from 'react';
import { asRecord, listOf, textOf } from '../../../common/loose-values.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { topicListRevalidation } from '../../server/revalidation-options.ts';
import { AccountStore, useStore } from '../../store.ts';
import { useMinute } from '../../ui/use-minute.ts';
import { type LoadStatus, resolveLoadStatus } from '../../workspace/page-state/load-status.ts';
import { dedupeRows, usePageAppend } from '../../workspace/page-state/page-append.ts';
import { mapTopicList, type TopicListRow } from './topic-views.ts';

/** The user's topics, the newest first, and further pages as they are asked for. */

const FIRST_PAGE = { status: 'active', query: '', sort: 'last_active_desc', include_counts: true, cursor: null, limit: 30 };

export interface TopicListView {
  readonly status: LoadStatus;
  readonly topics: readonly TopicListRow[];
  readonly hasMore: boolean;
  readonly loadingMore: boolean;
}

const cursorOf = (page: unknown) => textOf(asRecord(page)?.next_cursor) || null;
const idOf = ({ id }: TopicListRow) => id;

/**
 * What the user has renamed, or forgotten where there is no title. Lists on hidden pages show it as well: the first page of each
 * is read again, but not those behind it.
 */
const changedTitles = new AccountStore<ReadonlyMap<string, string | undefined>>(new Map());
const changeTitle = (id: string, title?: string) => changedTitles.set(new Map(changedTitles.getSnapshot()).set(id, title));

const withChanges = (rows: readonly TopicListRow[], changes: ReadonlyMap<string, string | undefined>): TopicListRow[] =>
  rows.flatMap((row) => {
    const title = changes.has(row.id) ? changes.get(row.id) : row.title;
    return title === undefined ? [] : [{ ...row, title }];
  });

export function useTopicList({ enabled, locale }: { readonly enabled: boolean; readonly locale: string }) {
  const options = zeluQueryOptions({
    enabled,
    revalidate: topicListRevalidation,
    cacheSettings: { keepPreviousData: false, refreshInterval: 120_000, revalidateOnFocus: false },
  });
  const query = useZeluQuery(zeluServerSdk.topic.list, FIRST_PAGE, options);
  const { data, mutate } = query;
  const minute = useMinute();
  // biome-ignore lint/correctness/useExhaustiveDependencies: it says how long ago things were, which is another text each minute
  const first = useMemo(() => mapTopicList(data, locale), [data, locale, minute]);
  const appended = usePageAppend({
    resetKey: enabled,
    baseCursor: cursorOf(data),
    // News push topics out of the first page, to where this one has already begun: so those are kept that stand there now.
    fetchPage: async (cursor) => ({ cursor, before: first, page: await zeluServerSdk.topic.list({ ...FIRST_PAGE, cursor }) }),
    rowsOf: ({ cursor, before, page }) => [...before, ...mapTopicList(page, locale, cursor)],
    cursorOf: ({ page }) => cursorOf(page),
    rowKey: idOf,
  });
  const { rows, hasMore, loadingMore, loadMore } = appended;
  const changes = useStore(changedTitles);
  const topics = useMemo(() => dedupeRows([...first, ...withChanges(rows, changes)], idOf), [first, rows, changes]);
  const view: TopicListView = { status: resolveLoadStatus(enabled, query), topics, hasMore, loadingMore };
  return {
    view,
    loadMore: () => void loadMore(),
    // The query itself tells of a failure.
    retry: () => void mutate().catch(() => {}),
    /** Reads the first page again, and answers what came. */
    refresh: (): Promise<unknown> => mutate(),
    removeTopic: (id: string) => changeTitle(id),
    renameTopic: changeTitle,
  };
}

/** What a topic is called in an answer of the service, if it is among its topics. */
export function listedTopicTitle(page: unknown, id: string): string | undefined {
  const topic = listOf(asRecord(page)?.topics)
    .map(asRecord)
    .find((topic) => textOf(topic?.topic_id) === id);
  return topic && textOf(topic.title);
}
