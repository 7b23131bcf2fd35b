import { withCapitals } from '../../common/spoken-words.ts';
import { ORDINALS } from '../language/date-words.ts';
import { stemOf } from '../language/stem.ts';
import { type Sentence, written } from '../language/talk/spoken-sentences.ts';
import { listed } from '../language/wording.ts';
import { asWritten, namesIn, withNames } from '../language/written-words.ts';
import { rareWordsOf } from '../listening/everyday-words.ts';
import { isFirstName } from '../people/first-names.ts';
import { namedAloneIn } from './subjects.ts';
import { count } from './topics.ts';

/** Chapters are called after the things that are named in them again and again, best from their beginning on. */

export type TitledSentence = Pick<Sentence, 'words' | 'written' | 'end' | 'things'>;

/** So many things name a chapter. */
const MOST_THINGS = 2;
/**
 * Who begins with something names it in one of so many sentences, the sooner the better, which counts for so many times more.
 * "Okay, the spare key." counts for one more.
 */
const BEGINNING = 4;
const ANNOUNCED = 2;
/** In the small talk with which people begin, nothing is named so often. */
const OPENING_TIMES = 3;

/** Whom people talk to: "Thank you, Linda." What stands there at the beginning of a sentence can be anything. */
const ADDRESSED = /(?<=, |^)\p{Lu}\p{L}+(?=[,.?!])/gu;
const addressedIn = (text: string) =>
  [...text.matchAll(ADDRESSED)].flatMap(({ 0: name, index }) => (index > 0 || isFirstName(name) ? [name] : []));
/** They come up in talk about anything. */
const FAMILY =
  /^(?:mum|mom|mummy|mommy|mother|dad|daddy|father|grandma|grandpa|granny|grand(?:mother|father|son|daughter)|son|daughter|sister|brother|wife|husband|aunt|uncle|cousin|niece|nephew)$/;

/** Something that is named under one name or several. */
interface Named {
  weight: number;
  readonly things: string[];
  /** The sentences that name it. */
  readonly texts: string[];
}

function namedIn(chapter: readonly TitledSentence[], isOpening: boolean, people: ReadonlySet<string>): Map<string, Named> {
  const kinds = new Map<string, Named>();
  chapter.forEach((said, place) => {
    const alone = namedAloneIn(said);
    const announced = isOpening ? 0 : ANNOUNCED * Math.max(0, 1 - place / BEGINNING) + Number(alone !== undefined);
    // The model takes some names that stand alone for verbs.
    for (const thing of said.things.length === 0 && alone ? [alone] : said.things) {
      // The last word of "payment page" names the thing, and the one before it says which.
      const [last = ''] = rareWordsOf(thing.slice(thing.lastIndexOf(' ') + 1));
      const isNone = (word: string) => people.has(word) || FAMILY.test(word) || ORDINALS.includes(word);
      if (!last || thing.toLowerCase().split(' ').some(isNone)) continue;
      const kind = stemOf(last);
      const named = kinds.get(kind) ?? { weight: 0, things: [], texts: [] };
      named.weight += 1 + announced;
      named.things.push(thing);
      named.texts.push(written(said));
      kinds.set(kind, named);
    }
  });
  return kinds;
}

/** How it is called most often; the longer one of two such names tells more. */
function nameOf({ things, texts }: Named): string {
  const names = [...count(things)].toSorted(([one, times], [other, otherTimes]) => otherTimes - times || other.length - one.length);
  return withNames(asWritten(names[0]?.[0] ?? '', texts), namesIn(texts));
}

/**
 * The titles of a talk's chapters from that one on, `speakers` being those whose names are known. The first chapter has none
 * as long as people haven't begun with anything.
 */
export function chapterTitles(chapters: readonly (readonly TitledSentence[])[], speakers: readonly string[], from = 0): string[] {
  const addressed = chapters.flat().flatMap((said) => addressedIn(written(said)));
  const people = new Set([...addressed, ...speakers.flatMap((name) => name.split(' '))].map((name) => name.toLowerCase()));
  return chapters.slice(from).map((chapter, at) => {
    const isOpening = from + at === 0;
    const things = [...namedIn(chapter, isOpening, people).values()]
      .toSorted((one, other) => other.weight - one.weight)
      // What was named once, and later on, isn't what the others talked about.
      .filter(({ weight }, place) => place === 0 || weight > 1)
      .slice(0, MOST_THINGS);
    const isSmallTalk = isOpening && !things.some(({ texts }) => texts.length >= OPENING_TIMES);
    return isSmallTalk ? '' : withCapitals(listed(things.map(nameOf)));
  });
}
