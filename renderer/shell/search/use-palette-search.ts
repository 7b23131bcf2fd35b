import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { fileListQuery } from '../../files/memory-files.ts';
import { useAboutYouDocumentQuery } from '../../memory/about-you/about-you-query.ts';
import { mapTopicList } from '../../memory/topics/topic-views.ts';
import { usePeopleListQuery } from '../../people/documents/use-people.ts';
import { useServerRoute } from '../../server/auth-state.tsx';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { fileListRevalidation, topicListRevalidation } from '../../server/revalidation-options.ts';
import { useDebouncedValue } from '../../ui/use-debounced-value.ts';
import { buildPaletteResults, normalizePaletteQuery, PALETTE_CONFIG } from './results.ts';

/** The text of the palette, and what the servers and the workspace have for it. */
export function usePaletteSearch() {
  const { t } = useTranslation();
  const [query, setQuery] = useState('');
  const debouncedQuery = useDebouncedValue(query.trim(), PALETTE_CONFIG.searchDebounceMs, '');
  const { enabled: serverEnabled, locale } = useServerRoute();
  const page = { query: debouncedQuery, cursor: null, limit: PALETTE_CONFIG.searchResultLimit };
  // What was found for one text must never stand for what another finds.
  const options = { enabled: serverEnabled, cacheSettings: { keepPreviousData: false, revalidateOnFocus: false } };
  const found = useZeluQuery(
    zeluServerSdk.memory.search,
    { query: debouncedQuery },
    zeluQueryOptions({ ...options, enabled: serverEnabled && debouncedQuery !== '' }),
  );
  const files = useZeluQuery(
    fileListQuery,
    { tab: 'recent', sort: 'updated_at_desc', ...page },
    zeluQueryOptions({ ...options, revalidate: fileListRevalidation }),
  );
  const topics = useZeluQuery(
    zeluServerSdk.topic.list,
    { status: 'active', sort: 'last_active_desc', include_counts: true, ...page },
    zeluQueryOptions({ ...options, revalidate: topicListRevalidation }),
  );
  const aboutYou = useAboutYouDocumentQuery(serverEnabled);
  const people = usePeopleListQuery(serverEnabled);
  const queries = [found, files, topics, people, aboutYou];
  const data = useMemo(
    () => ({
      memorySearch: found.data,
      files: files.data,
      topics: topics.data && mapTopicList(topics.data, locale),
      ...(people.data && { people: people.data.people }),
      ...(aboutYou.data && { aboutYou: aboutYou.data }),
    }),
    [found.data, files.data, topics.data, people.data, aboutYou.data, locale],
  );
  const results = useMemo(
    () => buildPaletteResults({ query, debouncedQuery, serverEnabled, data, t }),
    [query, debouncedQuery, serverEnabled, data, t],
  );
  const isWaiting = normalizePaletteQuery(query) !== normalizePaletteQuery(debouncedQuery);
  return {
    query,
    setQuery,
    results,
    /** The search goes on, so an empty list doesn't mean yet that nothing was found. */
    searching: serverEnabled && (isWaiting || queries.some(({ isLoading }) => isLoading)),
    queriesFailed: queries.some(({ error }) => error !== undefined),
  };
}

/** Which row is selected: the one that was chosen for this text while it is listed, or else the first. */
export function usePaletteSelection(query: string, results: readonly { readonly key: string }[]) {
  const [chosen, setChosen] = useState<{ readonly query: string; readonly key?: string }>({ query });
  const index = chosen.query === query && chosen.key !== undefined ? results.findIndex(({ key }) => key === chosen.key) : -1;
  // A row that has gone is forgotten, and isn't selected when it comes back.
  if (index < 0 && (chosen.query !== query || chosen.key !== undefined)) setChosen({ query });
  return {
    selectedIndex: Math.max(index, 0),
    selectItemAt: (next: number) => setChosen({ query, key: results[next]?.key }),
  };
}
