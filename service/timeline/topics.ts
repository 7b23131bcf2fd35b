import { withCapitals } from '../../common/spoken-words.ts';
import { ORDINALS } from '../language/date-words.ts';
import { wordsOf } from '../language/language.ts';
import { listed } from '../language/wording.ts';
import { namesIn, withNames } from '../language/written-words.ts';

/** What texts are about. */

/** What people say about everything. */
const FILLERS = new Set(
  `okay yeah yes well right really actually maybe think know mean want need good great nice sure course guess kind sort lot little bit
  big new first last next really still even back yet both else then there here only way day week time people everybody everyone everything already always never enough sorry sounds
  make made makes take takes took come comes came work works tell told talk talking keep put see saw seen use used let's i'll we'll`.split(
    /\s+/,
  ),
);
const BEGINNING_LENGTH = 5;

/** Forms of one word mostly begin alike. */
export const beginningOf = (word: string): string => word.toLowerCase().slice(0, BEGINNING_LENGTH);
/** The words of a text that can tell what it is about. */
export const tellingWords = (text: string): string[] => wordsOf(text).filter((word) => word.length > 2 && !FILLERS.has(word.toLowerCase()));

export function count(words: readonly string[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const word of words) counts.set(word, (counts.get(word) ?? 0) + 1);
  return counts;
}

/** The last word of "payment page" names the thing, and the one before it says which. */
const kindOf = (thing: string) => beginningOf(thing.slice(thing.lastIndexOf(' ') + 1));

/** What some sentences are about: the things that they name often, and the others seldom. The most telling one comes first. */
export function topicsOf(named: readonly string[], others: readonly string[], most: number): string[] {
  // "Tenth" says nothing without its month.
  const things = named.filter((thing) => !ORDINALS.includes(thing.toLowerCase()));
  const here = count(things.map(kindOf));
  const elsewhere = count(others.map(kindOf));
  // What is named nowhere else, and only once, was often misheard.
  const weight = ([kind, times]: [string, number]) =>
    (times ** 2 / (times + (elsewhere.get(kind) ?? 0))) * (times > 1 || elsewhere.has(kind) ? 1 : 0.1);
  const names = [...count(things)].toSorted(([one, times], [other, otherTimes]) => otherTimes - times || wordsIn(other) - wordsIn(one));
  const topics: string[] = [];
  for (const [kind, times] of [...here].toSorted((a, b) => weight(b) - weight(a))) {
    const name = names.find(([thing]) => kindOf(thing) === kind)?.[0] ?? '';
    const isNew = !topics.some((topic) => topic.split(' ').some((word) => name.split(' ').map(beginningOf).includes(beginningOf(word))));
    // What was named once hardly counts beside what was named again and again.
    if (isNew && (times > 1 || topics.length === 0)) topics.push(name);
    if (topics.length === most) break;
  }
  return topics;
}

const wordsIn = (thing: string) => thing.split(' ').length;

/** `said` is the written text that they are from: names keep their capitals. */
export const titleOfTopics = (topics: readonly string[], said: readonly string[]): string =>
  withCapitals(withNames(listed(topics), namesIn(said)));
