import { type MarkdownLine, markdownLines } from '../markdown.ts';
import type { Recap } from '../recaps/recaps.ts';
import type { Search } from './abilities.ts';
import { withRelated, wordsIn } from './language.ts';
import { recapLink } from './markdown.ts';
import { passageOf } from './passage.ts';
import { describeDay } from './wall-clock.ts';

const LIMIT = 30;

/** The line that says most about the words, together with what it stands under. */
function bestLine({ title, summary, body }: Recap, words: readonly string[]): MarkdownLine {
  const lines = markdownLines(`${body}\n\n## ${title}\n\n${summary}`);
  const counts = lines.map(({ heading, text }) => wordsIn(`${heading} ${text}`, words).length);
  return lines[counts.indexOf(Math.max(...counts))] ?? { heading: '', text: '' };
}

export const searchRecaps: Search = {
  name: 'search_recaps',
  place: 'your recaps',
  find: ({ account, words, now, timeZone, limit = LIMIT }, { recaps }) =>
    recaps.search(account, withRelated(words), limit).map((recap) => {
      const { heading, text } = bestLine(recap, words);
      return {
        text: passageOf([text], words),
        subject: `${recap.title} ${heading}`,
        source: `From ${recapLink(recap)}, the recap of ${describeDay(recap.started_at, now, timeZone)}.`,
        createdAt: recap.end_at,
      };
    }),
};
