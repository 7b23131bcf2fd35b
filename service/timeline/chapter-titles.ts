import { withCapitals } from '../../common/spoken-words.ts';
import { type Sentence, written } from '../language/spoken-sentences.ts';
import { stemOf } from '../language/stem.ts';
import { listed } from '../language/wording.ts';
import { asWritten } from '../language/written-words.ts';
import { rareWordsOf } from '../listening/everyday-words.ts';
import { isFirstName } from '../people/first-names.ts';
import { count } from './topics.ts';

/** Chapters are called after the things that are named in them again and again, best from their beginning on. */

export type TitledSentence = Pick<Sentence, 'words' | 'written' | 'end' | 'things'>;

/** So many things name a chapter. */
const MOST_THINGS = 2;
/** Who begins with something names it in one of so many sentences, the sooner the better, which counts for so many times more. */
const BEGINNING = 4;
const ANNOUNCED = 2;
/** How much less a thing weighs that is named in all other chapters, too. */
const EVERYWHERE = 0.3;
/** In the small talk with which people begin, nothing is named so often. */
const OPENING_TIMES = 3;

/** Whom people talk to: "Thank you, Linda." What stands there at the beginning of a sentence can be anything. */
const ADDRESSED = /(?<=, |^)\p{Lu}\p{L}+(?=[,.?!])/gu;
const addressedIn = (text: string) =>
  [...text.matchAll(ADDRESSED)].flatMap(({ 0: name, index }) => (index > 0 || isFirstName(name) ? [name] : []));
const FAMILY = /^(?:mum|mom|mummy|mommy|dad|daddy|grandma|grandpa|granny)$/;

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
    const announced = isOpening ? 0 : ANNOUNCED * Math.max(0, 1 - place / BEGINNING);
    for (const thing of said.things) {
      // The last word of "payment page" names the thing, and the one before it says which.
      const [last = ''] = rareWordsOf(thing.slice(thing.lastIndexOf(' ') + 1));
      if (!last || thing.split(' ').some((word) => people.has(word.toLowerCase()) || FAMILY.test(word))) continue;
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
  return asWritten(names[0]?.[0] ?? '', texts);
}

/**
 * The titles of a talk's chapters from that one on, `speakers` being those whose names are known. The first chapter has none
 * as long as people haven't begun with anything.
 */
export function chapterTitles(chapters: readonly (readonly TitledSentence[])[], speakers: readonly string[], from = 0): string[] {
  const addressed = chapters.flat().flatMap((said) => addressedIn(written(said)));
  const people = new Set([...addressed, ...speakers.flatMap((name) => name.split(' '))].map((name) => name.toLowerCase()));
  const named = chapters.map((chapter, at) => namedIn(chapter, at === 0, people));
  const chaptersWith = count(named.flatMap((kinds) => [...kinds.keys()]));
  const weightOf = ([kind, { weight }]: readonly [string, Named]) =>
    weight / (1 + (EVERYWHERE * ((chaptersWith.get(kind) ?? 1) - 1)) / Math.max(1, chapters.length - 1));
  return named.slice(from).map((kinds) => {
    const things = [...kinds].toSorted((one, other) => weightOf(other) - weightOf(one)).slice(0, MOST_THINGS);
    const isSmallTalk = kinds === named[0] && !things.some(([, { texts }]) => texts.length >= OPENING_TIMES);
    return isSmallTalk ? '' : withCapitals(listed(things.map(([, thing]) => nameOf(thing))));
  });
}
