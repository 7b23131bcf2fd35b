import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { fileListQuery } from '../../files/file-list.ts';
import { useServerRoute } from '../../server/auth-state.tsx';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { fileListRevalidation } from '../../server/revalidation-options.ts';
import { useDebouncedValue } from '../../ui/use-debounced-value.ts';
import { buildPaletteResults, normalizePaletteQuery, PALETTE_CONFIG } from './results.ts';

/** The text of the palette, and what the servers and the workspace have for it. */
export function usePaletteSearch() {
  const { t } = useTranslation();
  const [query, setQuery] = useState('');
  const debouncedQuery = useDebouncedValue(query.trim(), PALETTE_CONFIG.searchDebounceMs, '');
  const { enabled: serverEnabled } = useServerRoute();
  const request = {
    tab: 'recent',
    query: debouncedQuery,
    sort: 'updated_at_desc',
    cursor: null,
    limit: PALETTE_CONFIG.searchResultLimit,
  };
  const {
    data: files,
    error,
    isLoading,
  } = useZeluQuery(
    fileListQuery,
    request,
    zeluQueryOptions({
      enabled: serverEnabled,
      revalidate: fileListRevalidation,
      // The files of one text must never stand for those of another.
      cacheSettings: { keepPreviousData: false, revalidateOnFocus: false },
    }),
  );
  const results = useMemo(
    () => buildPaletteResults({ query, debouncedQuery, serverEnabled, data: { files }, t }),
    [query, debouncedQuery, serverEnabled, files, t],
  );
  const isWaiting = normalizePaletteQuery(query) !== normalizePaletteQuery(debouncedQuery);
  return {
    query,
    setQuery,
    results,
    /** The search goes on, so an empty list doesn't mean yet that nothing was found. */
    searching: serverEnabled && (isWaiting || isLoading),
    queriesFailed: error !== undefined,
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
