import { wordsIn, wordsOf } from '../language/language.ts';
import { capitalized } from '../language/wording.ts';
import { plain, quoteWithSource } from '../language/write-markdown.ts';
import { type Finding, SEARCHES } from './abilities.ts';
import { inquiryOf } from './inquiry.ts';
import type { Skill } from './skills.ts';
import { withStep } from './steps.ts';

/** Of each kind. While more are read, the service would answer nobody. */
const MOST = 200;

/** Unlike a question, it lists all that there is, and not only what says most. */
export const findEverywhere: Skill = {
  id: 'find-everywhere',
  command: '/find',
  title: 'Find everywhere',
  summary: 'Lists every place where your words stand',
  icon: 'search',
  carryOut: async (request, sources, reply) => {
    const words = wordsOf(request.text);
    if (words.length === 0) return reply.write('Tell me behind the command what to look for, such as “Lisbon”.');
    const inquiry = { ...inquiryOf(request, words), limit: MOST };
    // A search may find a word's other forms too, which `wordsIn` doesn't know all.
    const isHit = ({ text, subject = '' }: Finding) =>
      text !== '' && (words.length === 1 || wordsIn(`${subject} ${text}`, words).length === words.length);

    const parts: string[] = [];
    let count = 0;
    for (const { name, place, find } of SEARCHES) {
      const summarize = ({ length }: readonly Finding[]) => (length === 0 ? 'Nothing found' : `${length} found`);
      const step = { name, title: `Searching ${place}`, summarize };
      const found = await withStep(reply, step, () => find(inquiry, sources).filter(isHit));
      if (found.length === 0) continue;
      count += found.length;
      const newestFirst = found.toSorted((a, b) => b.createdAt - a.createdAt);
      const rest = found.length < MOST ? [] : [`There is more. These ${MOST} fit best.`];
      parts.push(`**${capitalized(place)}**`, ...newestFirst.map(quoteWithSource), ...rest);
    }
    const subject = `“${plain(words.join(' '))}”`;
    if (count === 0) return reply.write(`${subject} stands nowhere in what you have.`);
    await reply.write([`${subject} stands in ${count === 1 ? 'one place' : `${count} places`}:`, ...parts].join('\n\n'));
  },
};
