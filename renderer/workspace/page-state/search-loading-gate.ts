import { useEffect, useState } from 'react';

interface Search {
  /** What the user has typed so far. */
  readonly query: string;
  /** What the list is read for. */
  readonly debouncedQuery: string;
  readonly isValidating: boolean;
  readonly active: boolean;
}

/** Whether a searched list still has to show that it loads: from the first key on until the answer to the last one is there. */
export function useSearchLoadingGate({ query, debouncedQuery, isValidating, active }: Search): boolean {
  const text = query.trim();
  const [search, setSearch] = useState({ active, text, isPending: false });
  if (search.active !== active || search.text !== text) setSearch({ active, text, isPending: active });

  const isAnswered = search.isPending && text === debouncedQuery && !isValidating;
  useEffect(() => {
    if (!isAnswered) return;
    // The list begins to read for a new text only after it has been drawn with it.
    const timer = setTimeout(() => setSearch((last) => ({ ...last, isPending: false })));
    return () => clearTimeout(timer);
  }, [isAnswered]);

  return active && (text !== debouncedQuery || search.isPending);
}
