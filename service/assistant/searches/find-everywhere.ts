import { say } from '../../i18n/texts.ts';
import { countInWords } from '../../language/date-words.ts';
import { wordsIn, wordsOf } from '../../language/language.ts';
import { capitalized, listed } from '../../language/wording.ts';
import { plain, quoteWithSource } from '../../language/write-markdown.ts';
import { withStep } from '../show-step.ts';
import type { Skill, SkillSettings } from '../skills.ts';
import { inquiryOf } from './inquiry.ts';
import { type Finding, SEARCHES, type Search, searchesFor } from './searches.ts';

/** Of each kind. While more are read, the service would answer nobody. */
const MOST = 200;

/** "your messages, recaps and meetings" */
const placesOf = (searches: readonly Search[]): string => `your ${listed(searches.map(({ place }) => place.replace(/^your /, '')))}`;

const allowed = ({ places }: SkillSettings): readonly Search[] =>
  places.length === 0 ? SEARCHES : SEARCHES.filter(({ name }) => places.includes(name));

const newestFirst = (one: Finding, other: Finding): number => other.createdAt - one.createdAt;

/** Unlike a question, it lists all that there is, and not only what says most. */
export const findEverywhere: Skill = {
  id: 'find-everywhere',
  command: '/find',
  get title() {
    return say('skill.find.title');
  },
  get summary() {
    return say('skill.find.summary');
  },
  icon: 'search',
  searches: SEARCHES,
  examples: ['invoice', 'Lisbon hotel', 'budget'],
  describe: (settings) => [
    `Looks in ${placesOf(allowed(settings))}`,
    settings.most === null
      ? 'Shows every place'
      : `Shows at most ${countInWords(settings.most)} ${settings.most === 1 ? 'place' : 'places'}, the newest first`,
    'Links every quote to where it stands',
  ],
  carryOut: async (request, sources, reply, settings) => {
    const words = wordsOf(request.text);
    if (words.length === 0) return reply.write('Tell me behind the command what to look for, such as “Lisbon”.');
    const inquiry = { ...inquiryOf(request, words), limit: MOST };
    // A search may find a word's other forms too, which `wordsIn` doesn't know all.
    const isHit = ({ text, subject = '' }: Finding) =>
      text !== '' && (words.length === 1 || wordsIn(`${subject} ${text}`, words).length === words.length);

    const searches = settings.places.length === 0 ? searchesFor(request.account, sources) : allowed(settings);
    const found = new Map<Search, readonly Finding[]>();
    for (const search of searches) {
      const summarize = ({ length }: readonly Finding[]) => (length === 0 ? 'Nothing found' : `${length} found`);
      const step = { name: search.name, title: `Searching ${search.place}`, summarize };
      found.set(search, await withStep(reply, step, () => search.find(inquiry, sources).filter(isHit)));
    }
    const newest = [...found.values()].flat().toSorted(newestFirst);
    const { length: count } = newest;
    const subject = `“${plain(words.join(' '))}”`;
    if (count === 0) {
      const where = settings.places.length === 0 ? 'what you have' : placesOf(searches);
      return reply.write(`${subject} stands nowhere in ${where}.`);
    }
    const shown = new Set(newest.slice(0, settings.most ?? count));
    const parts = [...found].flatMap(([{ place }, all]) => {
      const own = all.filter((finding) => shown.has(finding)).toSorted(newestFirst);
      if (own.length === 0) return [];
      const rest = own.length < MOST ? [] : [`There is more. These ${MOST} fit best.`];
      return [`**${capitalized(place)}**`, ...own.map(quoteWithSource), ...rest];
    });
    const left = shown.size === 1 ? 'This is the newest' : `These are the ${countInWords(shown.size)} newest`;
    const lead = `${subject} stands in ${count === 1 ? 'one place' : `${count} places`}${shown.size < count ? `. ${left}` : ''}:`;
    await reply.write([lead, ...parts].join('\n\n'));
  },
};
