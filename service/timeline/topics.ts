import { withCapitals } from '../../common/spoken-words.ts';
import { wordsOf } from '../language/language.ts';

/** A conversation turns to something else where its words change: the texts before a place are compared with those after it. */

/** How many texts are compared on each side. */
const SIDE = 6;
/** Two such places are at least so far apart. */
const SHORTEST = 8;
/** How much less the two sides have in common than those of the places around. */
const DEPTH = 0.3;
/** How far the places around reach. */
const AROUND = 5;

/** What people say about everything. */
const FILLERS = new Set(
  `okay yeah yes well right really actually maybe think know mean want need good great nice sure course guess kind sort lot little bit
  big new first last next really still even back way day week time people everybody everyone everything already always never enough sorry sounds
  make made makes take takes took come comes came work works tell told talk talking keep put see saw seen use used let's i'll we'll`.split(
    /\s+/,
  ),
);
/** They say little of what something is about. */
const NUMBERS = new Set(
  `one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen eighteen nineteen twenty thirty
  forty fifty sixty seventy eighty ninety hundred hundreds thousand thousands million millions billion billions first second third half quarter dozen percent
  zwei drei vier fünf sechs sieben acht neun zehn elf zwölf zwanzig dreißig vierzig fünfzig hundert tausend million millionen prozent`.split(
    /\s+/,
  ),
);
const STEM_LENGTH = 5;
const TITLE_WORDS = 3;

type Counts = ReadonlyMap<string, number>;

/** Forms of one word mostly begin alike. */
export const stemOf = (word: string): string => word.toLowerCase().slice(0, STEM_LENGTH);
/** The words of a text that can tell what it is about. */
export const tellingWords = (text: string): string[] => wordsOf(text).filter((word) => word.length > 2 && !FILLERS.has(word.toLowerCase()));

const isNumber = (word: string) => /^\d/.test(word) || NUMBERS.has(word.toLowerCase());

export function count(words: readonly string[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const word of words) counts.set(word, (counts.get(word) ?? 0) + 1);
  return counts;
}

const lengthOf = (counts: Counts) => Math.hypot(...counts.values());

/** From 0 for nothing in common to 1. */
function likeness(one: Counts, other: Counts): number {
  const shared = [...one].reduce((sum, [stem, times]) => sum + times * (other.get(stem) ?? 0), 0);
  return shared / (lengthOf(one) * lengthOf(other) || 1);
}

/** The first text with which another topic begins, or nothing while there is none. Later texts don't change it. */
export function nextTopic(texts: readonly string[]): number | undefined {
  const stems = texts.map((text) => tellingWords(text).map(stemOf));
  const likenesses = stems.map((_, place) =>
    likeness(count(stems.slice(Math.max(0, place - SIDE), place).flat()), count(stems.slice(place, place + SIDE).flat())),
  );
  for (let place = SHORTEST; place <= texts.length - SIDE - AROUND; place++) {
    const at = likenesses[place] ?? 0;
    const before = likenesses.slice(Math.max(1, place - AROUND), place);
    const after = likenesses.slice(place + 1, place + AROUND + 1);
    const isLowest = before.every((each) => each > at) && after.every((each) => each >= at);
    if (isLowest && Math.max(...before) + Math.max(...after) - 2 * at > DEPTH) return place;
  }
  return undefined;
}

/** The words that tell the most of some texts: said often in them, and seldom in the others. */
export const topicOf = (texts: readonly string[], others: readonly string[]): string =>
  topicOfWords(texts.map(tellingWords), others.map(tellingWords));

/** The same for who has the telling words of each text already. */
export function topicOfWords(texts: readonly (readonly string[])[], others: readonly (readonly string[])[]): string {
  const words = texts.flat().filter((word) => !isNumber(word));
  const here = count(words.map(stemOf));
  const elsewhere = count(others.flat().map(stemOf));
  const weight = ([stem, times]: [string, number]) => times ** 2 / (times + (elsewhere.get(stem) ?? 0));
  const best = [...here].toSorted((a, b) => weight(b) - weight(a)).slice(0, TITLE_WORDS);
  return withCapitals(best.map(([stem]) => words.find((word) => stemOf(word) === stem)).join(', '));
}
