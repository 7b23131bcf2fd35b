import { ORDINALS } from '../language/date-words.ts';
import { stemOf } from '../language/stem.ts';
import { readTalk } from '../language/talk/read-talk.ts';
import type { Sentence } from '../language/talk/spoken-sentences.ts';
import { rareWordsOf } from '../listening/everyday-words.ts';

/**
 * Where talk turns to something else. A word that comes again ties together all that was said in between, so another subject
 * begins where few ties go across, and best with a sentence with which people begin something.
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
/** A place is judged by what is so near. */
const AROUND = REACH + SHORTEST;
/** So many sentences before a new one can matter for the places that it lets judge. */
export const LOOKS_BACK = 2 * AROUND;
/** How much more ties go across the places before and after it, together. */
const LEAST_DEPTH = 3;
/** How many ties a sentence may break that announces something, that only names it, or that follows the end of something else. */
const ANNOUNCES = 1.5;
const NAMES = 2;
const FOLLOWS = 2;
/** The same for one that is sure to lead on, as far as a single sentence can tell. */
const LEADS_ON = 0.5;

/** The steps from one place to another. */
type Distance = (from: number, to: number) => number;

const ANNOUNCEMENT = new RegExp(
  `^(?:(?:oh|and|um|uh|ok|okay|right|well|good|great|yes|yeah|sorry|all right|hey|so|now|then) )*(?:${[
    "by the way|speaking of|(?:what|how) about|let['’]s|while we['’]re",
    'the (?:next|last|other) (?:thing|point|one)|one (?:more|last|other) thing|another thing|something else|first thing|last one',
    '(?:can|could|may) i (?:just |also |quickly )?(?:say|ask|mention|bring)|(?:can|could|shall|should) we (?:talk|do|go|move|start)',
    "i (?:wanted|want|have|need|had|['’]d like) to (?:ask|tell|talk|say|mention|bring)",
    "there['’]s (?:also|something|one|another)",
  ].join('|')})(?!\\p{L})`,
  'iu',
);
/** Who points back goes on with what was said. */
const GOES_ON =
  /^(?:(?:oh|well|so|but|and|yeah|no|yes|okay) )*(?:he|she|it|they|him|her|them|that|this|those|these|because|or|yes|yeah|no|nope|not|exactly|sure|fine|thanks?|me too|same|neither|either|which|who)(?!\p{L})/iu;

/** "What else?", "Is that everything?": whatever comes next is something else. */
const ENDS =
  /(?:(?:what|anything|something) else|is that (?:everything|all)|that['’]s (?:everything|all|that)|where were we|^(?:(?:right|okay|ok|so) )*next)$/iu;

/** Without an article, it needs a word that leads on, else it may be an answer: "Food." */
const NAMES_ALONE =
  /^((?:(?:oh|and|um|uh|er|ok|okay|right|well|good|so|now|all right|anyway) )*)((?:the|my|your|our) )?(\p{L}+(?: \p{L}+)?)$/iu;

/** What a sentence names without saying anything about it: "So, the rent.", "Right, food." */
export function namedAloneIn({ words, things }: Pick<Spoken, 'words' | 'things'>): string | undefined {
  const [, lead, article, name = ''] = NAMES_ALONE.exec(words) ?? [];
  const all = name.split(' ');
  const isTelling = rareWordsOf(name).length === all.length && !all.some((word) => ORDINALS.includes(word));
  return isTelling && (article || (lead && things.length > 0)) ? name : undefined;
}

function signsOf(said: Spoken, place: number, all: readonly Spoken[]): number {
  const { words, isFirst } = said;
  const follows = all.slice(Math.max(0, place - 2), place).some((before) => ENDS.test(before.words));
  return (
    Number(isFirst) +
    ANNOUNCES * Number(ANNOUNCEMENT.test(words)) +
    NAMES * Number(namedAloneIn(said) !== undefined) +
    FOLLOWS * Number(follows) +
    LEADS_ON * readTalk(said).turn -
    Number(GOES_ON.test(words))
  );
}

/** How much each word of a sentence can tie, by its stem. */
function weightsOf({ words, things }: Spoken): Map<string, number> {
  const named = new Set(things.join(' ').toLowerCase().split(' '));
  return new Map(rareWordsOf(words).map((word) => [stemOf(word), named.has(word.toLowerCase()) ? 1 : OTHER_WORD]));
}

/** How well a subject could begin with each sentence. */
function fitnessOf(sentences: readonly Spoken[], weights: readonly ReadonlyMap<string, number>[], distance: Distance): number[] {
  const fitness = sentences.map(signsOf);
  const latest = new Map<string, number>();
  weights.forEach((words, place) => {
    for (const [stem, weight] of words) {
      const before = latest.get(stem);
      latest.set(stem, place);
      if (before === undefined || distance(before + 1, place) >= REACH) continue;
      const tie = weight * (weights[before]?.get(stem) ?? 0);
      for (let between = before + 1; between <= place; between++) fitness[between] = (fitness[between] ?? 0) - tie;
    }
  });
  return fitness;
}

/**
 * The places of the sentences that begin another subject. While the talk goes on, a place is judged only when nothing that is
 * still to come can change that. Whoever has asked before names the first sentence that is new `since` then.
 */
export function newSubjects(all: readonly Spoken[], isOver: boolean, since = 0): number[] {
  const start = Math.max(0, since - LOOKS_BACK);
  const sentences = all.slice(start);
  const weights = sentences.map(weightsOf);
  const steps = [0];
  for (const words of weights) steps.push((steps.at(-1) ?? 0) + 1 + [...words.values()].reduce((sum, weight) => sum + weight, 0));
  const distance: Distance = (from, to) => (steps[to] ?? 0) - (steps[from] ?? 0);
  const fitness = fitnessOf(sentences, weights, distance);

  const end = sentences.length;
  const isBeginning = (own: number, place: number) => {
    if (distance(0, place) < (start > 0 ? AROUND : OPENING) || distance(place, end) < (isOver ? SHORTEST : AROUND)) return false;
    // The beginning of all is no rival: nothing goes across it.
    let first = place;
    while (first > 1 && distance(first - 1, place) < SHORTEST) first--;
    let last = place + 1;
    while (last < end && distance(place, last) < SHORTEST) last++;
    const before = fitness.slice(first, place);
    const after = fitness.slice(place + 1, last);
    const isBest = before.every((other) => other <= own) && after.every((other) => other < own);
    return isBest && 2 * own - Math.min(own, ...before) - Math.min(own, ...after) >= LEAST_DEPTH;
  };
  return fitness.flatMap((own, place) => (isBeginning(own, place) ? [start + place] : []));
}
