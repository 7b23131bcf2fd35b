import type { ReadWord } from './reader.ts';
import { isDateWord } from './when.ts';

/** Finds out what "it" and "that" are in something to do, so that it can be read without what was said before it. */

/** Such words make verbs of what follows them. */
export const LEAD = 'i will ';
export const LEAD_WORDS = 2;

/** Nouns that say when, how or how much, and not what. */
const VAGUE = new Set(
  'today tomorrow tonight morning noon afternoon evening night day days week weeks weekend month months year time hour hours minute second moment end bit lot way thing things one ones care euro euros dollar dollars pounds cent cents percent'.split(
    ' ',
  ),
);
/** Whether a word tells what something is about. */
export const isTelling = ({ kind, text }: ReadWord) =>
  (kind === 'NOUN' || kind === 'PROPN') && !VAGUE.has(text.toLowerCase()) && !isDateWord(text);

/** What can stand for something that was named before, and what for somebody. */
const THING = /^(?:it|that|this|them|these|those|ones?)$/i;
const MANY = /^(?:them|these|those|ones)$/i;
const PERSON = /^(?:him|her|he|she|his|they|their|there)$/i;
const PARTS_OF_NAMES: ReadonlySet<ReadWord['kind']> = new Set<ReadWord['kind']>(['DET', 'ADJ', 'NUM', 'NOUN', 'PROPN']);

export interface PlacedWord extends ReadWord {
  readonly start: number;
  readonly end: number;
}

export function place(text: string, read: readonly ReadWord[]): PlacedWord[] {
  let end = 0;
  return read.map((word) => {
    const start = text.indexOf(word.text, end);
    end = start + word.text.length;
    return { ...word, start, end };
  });
}

interface Thing {
  /** "the payment page". */
  readonly name: string;
  /** "page". */
  readonly noun: string;
  readonly isMany: boolean;
}

/** The things that a sentence names. */
export function namesIn(text: string, read: readonly ReadWord[]): Thing[] {
  const words = place(text, read);
  const isPart = (word: ReadWord | undefined) => word !== undefined && PARTS_OF_NAMES.has(word.kind);
  const begins = words.flatMap((word, at) => (isPart(word) && !isPart(words[at - 1]) ? [at] : []));
  return begins.flatMap((begin) => {
    const length = words.slice(begin).findIndex((word) => !isPart(word));
    const phrase = words.slice(begin, length < 0 ? undefined : begin + length);
    const last = phrase.findLast(isTelling);
    const isMany = last !== undefined && last.text !== last.base && last.text.endsWith('s');
    // "of course" is no thing.
    if (!last || (last === phrase[0] && !isMany)) return [];
    return [{ name: text.slice(phrase[0]?.start, last.end), noun: last.text, isMany }];
  });
}

/** The task with the name of what it only points at; nothing where nobody could tell later what that was. */
export function withName(task: string, words: readonly PlacedWord[], things: readonly Thing[]): string | undefined {
  const isPointer = ({ text }: ReadWord, at: number) => {
    const next = words[at + 1];
    // "that report"
    const isBeside = next !== undefined && PARTS_OF_NAMES.has(next.kind) && !/^(?:it|them)$/i.test(text);
    return PERSON.test(text) || (THING.test(text) && !isBeside);
  };
  const at = words.findIndex(isPointer);
  const pointer = words[at];
  // "Talk to the company about that" says enough without the end.
  if (!pointer || words.slice(1, at).some(isTelling)) return task.replace(/ about (?:it|this|that|them)$/i, '');
  const alike = things.filter(({ isMany }) => /^that$/i.test(pointer.text) || isMany === MANY.test(pointer.text));
  // "It" and "them" are easily misheard.
  const [thing, ...others] = alike.length > 0 ? alike : things;
  if (!thing || others.length > 0 || PERSON.test(pointer.text)) return undefined;
  // "the serious ones"
  const isDescribed = /^ones?$/i.test(pointer.text) && words[at - 1]?.kind === 'ADJ';
  const [start, rest] = [task.slice(0, pointer.start), task.slice(pointer.end)];
  if (isDescribed) return start + thing.noun + rest;
  // "Fix the four serious ones" is heard as "fix it for serious ones".
  return start + thing.name + rest.replace(/^\sfor (\p{L}+) ones(?!\p{L})/iu, (all, which) => (thing.name.includes(which) ? '' : all));
}
