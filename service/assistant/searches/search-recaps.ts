import { withRelated, wordsIn } from '../../language/language.ts';
import { passageOf } from '../../language/passage.ts';
import { type MarkdownLine, markdownLines } from '../../language/read-markdown.ts';
import { sourceLine } from '../../language/source-line.ts';
import type { Recap } from '../../recaps/recaps.ts';
import { recapLink } from '../links.ts';
import type { Search } from './searches.ts';

const LIMIT = 30;

/** The line that says most about the words; among equal ones, that whose heading does. */
function bestLine({ title, summary, body }: Recap, words: readonly string[]): MarkdownLine {
  const count = (text: string) => wordsIn(text, words).length;
  const lines = markdownLines(`${body}\n\n## ${title}\n\n${summary}`);
  const ranked = lines.toSorted((a, b) => count(b.text) - count(a.text) || count(b.heading) - count(a.heading));
  return ranked[0] ?? { heading: '', text: '' };
}

export const searchRecaps: Search = {
  name: 'search_recaps',
  place: 'your recaps',
  find: ({ account, words, now, timeZone, limit = LIMIT, since }, { recaps }) =>
    recaps.search(account, withRelated(words), limit, since).map((recap) => {
      const { heading, text } = bestLine(recap, words);
      return {
        text: passageOf([text], words),
        subject: heading,
        source: sourceLine({ place: recapLink(recap), at: recap.started_at }, now, timeZone),
        createdAt: recap.end_at,
        record: `recap/${recap.chat}/${recap.id}`,
      };
    }),
};
