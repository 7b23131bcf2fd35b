import { wordsIn } from '../../language/language.ts';
import { sourceLine } from '../../language/source-line.ts';
import { plain } from '../../language/write-markdown.ts';
import { HANDWRITTEN } from '../../memory/documents.ts';
import type { Search, Sources } from './searches.ts';

const LIMIT = 30;
const PAGE = '[About you](zelu://memory/about-you)';

/** "What do you know about me?" */
export const asksAboutUser = (text: string): boolean =>
  /\b(?:know|remember|learn(?:ed|t)?|have|stored?) (?:\p{L}+ )?about me(?: (?:so far|already|now|yet|by now))?[\s?.!]*$/iu.test(text);

export function tellAboutUser(account: number, { aboutYou }: Pick<Sources, 'aboutYou'>): string {
  const { text } = aboutYou.read(account).head.summary;
  const all = `All that I know about you is in ${PAGE}, where you can correct it.`;
  return text ? `${plain(text)}\n\n${all}` : all;
}

/** What is known about the user themselves. */
export const searchAboutYou: Search = {
  name: 'search_about_you',
  place: '“About you”',
  find: ({ account, message, words, now, timeZone, limit = LIMIT, since = 0 }, { aboutYou }) =>
    aboutYou
      .facts(account)
      .filter(({ text, date, message: told }) => date >= since && (!told || told !== message) && wordsIn(text, words).length > 0)
      .slice(0, limit)
      .map(({ id, text, section, date, confirmed, source, source_label }) => {
        const by = source === HANDWRITTEN ? 'You' : plain(source_label ?? '');
        return {
          text,
          subject: section,
          source: sourceLine({ by, place: PAGE, at: date }, now, timeZone),
          createdAt: confirmed,
          record: `fact/${id}`,
          isTold: !source_label,
        };
      }),
};
