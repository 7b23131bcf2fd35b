import { stemOf } from '../language/stem.ts';
import { featuresOf, readTalk, TALK_KINDS } from '../language/talk/read-talk.ts';
import type { Sentence } from '../language/talk/spoken-sentences.ts';
import { rareWordsOf } from '../listening/everyday-words.ts';
import { isFirstName } from '../people/first-names.ts';
import { type Clues, type ClueWeights, weigh } from './clues.ts';
import learned from './subject-weights.json' with { type: 'json' };

/**
 * Where talk turns to something else. A word that comes again ties together all that was said in between, so another subject
 * begins where few ties go across, with words that are new and come again, and as people begin something: "So, the rent."
 */

export interface Spoken extends Pick<Sentence, 'words' | 'things' | 'end'> {
  /** Whether somebody begins to speak with it. */
  readonly isFirst: boolean;
}

/** A word that names no thing ties less. Quarters add up to the same wherever one begins to count. */
const OTHER_WORD = 0.25;
/**
 * Distances are counted in steps: one for each sentence, and one for each thing that it names. "Yes." and "Fine." lead less far
 * than a sentence that tells something. A word that comes again after more steps ties nothing.
 */
const REACH = 60;
/** No subject is shorter. */
const SHORTEST = 25;
/** But for the small talk with which people begin. */
const OPENING = 12;
/** Few are longer. Each step that is missing to that speaks so much against the next one. */
const LONG = 100;
const SHORT_COSTS = 0.03;
/** A place is judged by what is so near. */
const AROUND = REACH + SHORTEST;
/** So many sentences before a new one can matter for the places that it lets judge. */
export const LOOKS_BACK = AROUND + LONG;
/** Who begins with "Okay. Um. Helen?" comes to the point in so many words. */
const BEGINNING = 12;
/** Most name what it is about in so many sentences. */
const NAMED_IN = 3;
/** A new word that comes again within so many steps speaks for its subject, and so many times at most. */
const SOON = REACH - 2 * BEGINNING;
const MOST_TIMES = 3;
/** Who names more things at once only tells more. */
const MOST_THINGS = 3;
/** How much has to speak for a place: a subject that is missed does less harm than one that nobody would see. */
const LEAST = -3.5;

type Words = ReadonlyMap<string, number>;

/** How much each word of a sentence can tie, by its stem. */
function wordsOf({ words, things }: Spoken): Words {
  const named = new Set(things.join(' ').toLowerCase().split(' '));
  return new Map(rareWordsOf(words).map((word) => [stemOf(word), named.has(word.toLowerCase()) ? 1 : OTHER_WORD]));
}

/** The steps up to each sentence, and to the end. */
function stepsOf(said: readonly Words[]): number[] {
  const steps = [0];
  for (const words of said) steps.push((steps.at(-1) ?? 0) + 1 + [...words.values()].reduce((sum, weight) => sum + weight, 0));
  return steps;
}

/** How many ties go across each place, and how much is new there that comes again. */
function tiesIn(said: readonly Words[], steps: readonly number[]): { readonly across: number[]; readonly begun: number[] } {
  const across = said.map(() => 0);
  const begun = said.map(() => 0);
  /** Where each word was said last, where it had been new before that, and how often it has come again since. */
  const latest = new Map<string, { at: number; begun: number; times: number }>();
  said.forEach((words, place) => {
    for (const [stem, weight] of words) {
      const before = latest.get(stem);
      if (!before || (steps[place] ?? 0) - (steps[before.at + 1] ?? 0) >= REACH) {
        latest.set(stem, { at: place, begun: place, times: 0 });
        continue;
      }
      const tie = weight * (said[before.at]?.get(stem) ?? 0);
      for (let between = before.at + 1; between <= place; between++) across[between] = (across[between] ?? 0) + tie;
      const isNear = (steps[place] ?? 0) - (steps[before.begun + 1] ?? 0) < SOON;
      if (isNear && before.times < MOST_TIMES) begun[before.begun] = (begun[before.begun] ?? 0) + (said[before.begun]?.get(stem) ?? 0);
      latest.set(stem, { at: place, begun: before.begun, times: before.times + 1 });
    }
  });
  return { across, begun };
}

/** How a sentence is built, whatever it is about: "how are we for *". */
function formOf({ words, end }: Spoken): string[] {
  const rare = new Set(rareWordsOf(words));
  const forms = words.split(' ').map((word) => (isFirstName(word) ? '@' : rare.has(word) ? '*' : word));
  return featuresOf(forms.filter((form, at) => form !== '*' || forms[at - 1] !== '*').join(' '), end === '?');
}

/** The sentences with which somebody comes to the point from there on. */
function beginningAt(sentences: readonly Spoken[], place: number): number[] {
  const places: number[] = [];
  for (let at = place, words = 0; words < BEGINNING && at < sentences.length && (at === place || !sentences[at]?.isFirst); at++) {
    places.push(at);
    words += sentences[at]?.words.split(' ').length ?? 0;
  }
  return places;
}

const lengthOf = (said: Spoken | undefined) => Math.min(1, (said?.words.split(' ').length ?? 0) / BEGINNING);

/** What speaks for another subject at each place. */
function cluesIn(sentences: readonly Spoken[], said: readonly Words[], steps: readonly number[]): Clues[] {
  const { across, begun } = tiesIn(said, steps);
  const forms = sentences.map(formOf);
  const readings = sentences.map(readTalk);
  return sentences.map((sentence, place) => {
    const beginning = beginningAt(sentences, place);
    const about = new Set(said.slice(place, place + NAMED_IN).flatMap((words) => [...words.keys()]));
    const form = new Set(beginning.flatMap((at) => forms[at] ?? []));
    return [
      ['ties across', Math.log1p(across[place] ?? 0)],
      ['new words', Math.log1p(beginning.reduce((sum, at) => sum + (begun[at] ?? 0), 0))],
      ['first sentence', Number(sentence.isFirst)],
      ['goes on to something else', Math.max(...beginning.map((at) => readings[at]?.turn ?? 0))],
      [
        'things',
        Math.min(
          MOST_THINGS,
          beginning.reduce((sum, at) => sum + (sentences[at]?.things.length ?? 0), 0),
        ),
      ],
      ['things before', Number((sentences[place - 1]?.things.length ?? 0) > 0)],
      ['asked before', Number(sentences[place - 1]?.end === '?')],
      ['length', lengthOf(sentence)],
      ['length before', lengthOf(sentences[place - 1])],
      ...TALK_KINDS.flatMap(
        (kind): Clues => [
          [`a ${kind}`, readings[place]?.[kind] ?? 0],
          [`a ${kind} before`, readings[place - 1]?.[kind] ?? 0],
        ],
      ),
      ...[...about].map((stem): [string, number] => [`about ${stem}`, 1]),
      ...[...form].map((feature): [string, number] => [`says ${feature}`, 1]),
      ...(forms[place - 1] ?? []).map((feature): [string, number] => [`after ${feature}`, 0.5]),
    ];
  });
}

export function subjectClues(sentences: readonly Spoken[]): Clues[] {
  const said = sentences.map(wordsOf);
  return cluesIn(sentences, said, stepsOf(said));
}

/**
 * The places of the sentences that begin another subject, after the `last` one that is known. While the talk goes on, a place is
 * judged only when nothing that is still to come can change that, and never again. Whoever has asked before names the first
 * sentence that is new `since` then.
 */
export function newSubjects(
  all: readonly Spoken[],
  isOver: boolean,
  { since = 0, last = 0 }: { readonly since?: number; readonly last?: number } = {},
  weights: ClueWeights = learned,
): number[] {
  const start = Math.max(0, since - LOOKS_BACK);
  const sentences = all.slice(start);
  const said = sentences.map(wordsOf);
  const steps = stepsOf(said);
  const distance = (from: number, to: number) => (steps[to] ?? 0) - (steps[from] ?? 0);
  const fitness = cluesIn(sentences, said, steps).map((clues) => weigh(weights, clues));

  const end = sentences.length;
  /** Where the subject before began. What is further back than these sentences is so far away that it doesn't matter how far. */
  let begun = Math.max(0, last - start);
  const worthOf = (place: number) => {
    const length = distance(begun, place);
    if (begun === 0) return length < OPENING ? -Infinity : (fitness[place] ?? 0);
    return length < SHORTEST ? -Infinity : (fitness[place] ?? 0) - SHORT_COSTS * Math.max(0, LONG - length);
  };
  const isBeginning = (place: number) => {
    const worth = worthOf(place);
    if (worth < LEAST) return false;
    for (let after = place + 1; after < end && distance(place, after) < SHORTEST; after++) if (worthOf(after) >= worth) return false;
    return true;
  };
  const places: number[] = [];
  for (let place = begun + 1; place < end && distance(place, end) >= (isOver ? SHORTEST : AROUND); place++) {
    const isJudged = distance(place, since - start) >= AROUND;
    if (isJudged || !isBeginning(place)) continue;
    places.push(start + place);
    begun = place;
  }
  return places;
}
