import { useEffect, useState } from 'react';
import { useDebouncedValue } from '../ui/use-debounced-value.ts';
import { useLatest } from '../use-latest.ts';
import type { AssignPersonPanelProps } from './assign-person-panel.tsx';
import type { AssignMatch } from './speaker-targets.ts';

const SEARCH_DEBOUNCE_MS = 250;

interface Answer {
  /** The text that it answers, and the attempt. */
  readonly asked?: string;
  readonly matches: readonly AssignMatch[];
  readonly hasFailed: boolean;
}

/** Finds people for the typed name: at once for the first one, later when the user pauses. The last answer stays until the next. */
export function usePersonSearch(firstName: string, onSearch: AssignPersonPanelProps['onSearch']) {
  const [text, setText] = useState(firstName);
  const [answer, setAnswer] = useState<Answer>({ matches: [], hasFailed: false });
  /** Rises when the user types on after a failure, so that the same text is searched again as well. */
  const [attempt, setAttempt] = useState(0);
  const query = useDebouncedValue(text.trim(), SEARCH_DEBOUNCE_MS);
  const latestSearch = useLatest(onSearch);

  const asked = `${attempt} ${query}`;
  useEffect(() => {
    const search = new AbortController();
    const finish = (matches: readonly AssignMatch[], hasFailed: boolean) => {
      if (!search.signal.aborted) setAnswer({ asked, matches, hasFailed });
    };
    latestSearch.current(query, search.signal).then(
      (matches) => finish(matches, false),
      () => finish([], true),
    );
    return () => search.abort();
  }, [query, asked, latestSearch]);

  return {
    text,
    setText: (next: string) => {
      setText(next);
      if (!answer.hasFailed) return;
      setAnswer({ matches: [], hasFailed: false });
      setAttempt((attempt) => attempt + 1);
    },
    matches: answer.matches,
    /** Whether the matches are those of the typed text. */
    isAnswered: answer.asked === `${attempt} ${text.trim()}`,
    hasFailed: answer.hasFailed,
  };
}
