import { withCapitals } from '../../common/spoken-words.ts';
import { wordsOf } from '../language/language.ts';
import { listed } from '../language/wording.ts';
import { namesIn, withNames } from '../language/written-words.ts';

/** A conversation turns to something else where its words change: the texts before a place are compared with those after it. */

/** Shorter texts count as one with those after them: "Good. Then we take the train." */
const FEWEST_STEMS = 2;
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
  big new first last next really still even back yet both else then there here only way day week time people everybody everyone everything already always never enough sorry sounds
  make made makes take takes took come comes came work works tell told talk talking keep put see saw seen use used let's i'll we'll`.split(
    /\s+/,
  ),
);
const BEGINNING_LENGTH = 5;

type Counts = ReadonlyMap<string, number>;

/** Forms of one word mostly begin alike. */
export const beginningOf = (word: string): string => word.toLowerCase().slice(0, BEGINNING_LENGTH);
/** The words of a text that can tell what it is about. */
export const tellingWords = (text: string): string[] => wordsOf(text).filter((word) => word.length > 2 && !FILLERS.has(word.toLowerCase()));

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

/** What each text is about, and which one it was. The last one is left out while it is too short. */
function topicWords(texts: readonly string[]): { readonly place: number; readonly stems: readonly string[] }[] {
  let open: { readonly place: number; readonly stems: readonly string[] } | undefined;
  return texts.flatMap((text, place) => {
    const found = { place: open?.place ?? place, stems: [...(open?.stems ?? []), ...tellingWords(text).map(beginningOf)] };
    open = found.stems.length < FEWEST_STEMS ? found : undefined;
    return open ? [] : [found];
  });
}

/** The first text with which another topic begins, or nothing while there is none. Later texts don't change it. */
export function nextTopic(texts: readonly string[]): number | undefined {
  const all = topicWords(texts);
  const stems = all.map((text) => text.stems);
  const likenesses = stems.map((_, place) =>
    likeness(count(stems.slice(Math.max(0, place - SIDE), place).flat()), count(stems.slice(place, place + SIDE).flat())),
  );
  for (let place = SHORTEST; place <= all.length - SIDE - AROUND; place++) {
    const at = likenesses[place] ?? 0;
    const before = likenesses.slice(Math.max(1, place - AROUND), place);
    const after = likenesses.slice(place + 1, place + AROUND + 1);
    const isLowest = before.every((each) => each > at) && after.every((each) => each >= at);
    if (isLowest && Math.max(...before) + Math.max(...after) - 2 * at > DEPTH) return all[place]?.place;
  }
  return undefined;
}

/** The last word of "payment page" names the thing, and the one before it says which. */
const kindOf = (thing: string) => beginningOf(thing.slice(thing.lastIndexOf(' ') + 1));

/** What some sentences are about: the things that they name often, and the others seldom. The most telling one comes first. */
export function topicsOf(things: readonly string[], others: readonly string[], most: number): string[] {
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

/** So many topics name a chapter. */
const TITLE_TOPICS = 2;

/** `said` is the written text that they are from: names keep their capitals. */
export const titleOfTopics = (topics: readonly string[], said: readonly string[]): string =>
  withCapitals(withNames(listed(topics), namesIn(said)));

/** The heading of a chapter. */
export const chapterTitle = (things: readonly string[], others: readonly string[], said: readonly string[]): string =>
  titleOfTopics(topicsOf(things, others, TITLE_TOPICS), said);
