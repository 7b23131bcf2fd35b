import { withRelated } from '../../language/language.ts';
import { sourceLine } from '../../language/source-line.ts';
import type { Search } from './searches.ts';

const LIMIT = 10;

export const searchInsights: Search = {
  name: 'search_insights',
  place: 'your insights',
  find: ({ account, words, now, timeZone, limit = LIMIT, since }, { insights }) =>
    insights.search(account, withRelated(words), limit, since).map(({ id, title, name, written_at }) => ({
      text: title,
      subject: name,
      source: sourceLine({ by: 'Zelu', at: written_at }, now, timeZone),
      createdAt: written_at,
      record: `insight/${id}`,
    })),
};
