import type { ReadWord } from './reader.ts';

/** Where the recogniser has misheard something, words mostly stand together as nobody says them. */
const MISHEARD = [
  // "In front of a i don't care".
  /\b(?:an?|the|my|your|our|their) (?:and|or|but|is|are|was|were|has|of|for|with)\b/u,
  /\b(?:an?|the|my|your|our|their|to|of|from|with) (?:i|he|she|we|they)\b/u,
  // "You would for a restaurant".
  /\b(?:would|could|should) for\b/u,
  // "It's and ten minutes".
  /['’](?:s|m|re|ve|ll) (?:and|or|but|is|are|was|were)\b/u,
  // "You to buy haven't had the coffee".
  /\bto \p{L}+ (?:is|are|was|were|has|have|had)n['’]t\b/u,
  // "I have the friday was me to my boss".
  /\b(?:is|was) (?:me|him|us|them) (?!who|that)/u,
];

/** The model takes some for nouns. */
const isVerb = ({ kind, text }: ReadWord) => kind === 'VERB' || kind === 'AUX' || /^(?:i['’]m|costs|leaves)$/i.test(text);

export const hasVerb = (read: readonly ReadWord[]): boolean => read.some(isVerb);

/** "And then takes care of the problems" doesn't say who. */
function lacksSubject(read: readonly ReadWord[]): boolean {
  const first = read.find(({ kind }) => kind !== 'CCONJ' && kind !== 'ADV');
  return first?.kind === 'VERB' && first.text.endsWith('s') && first.text !== first.base;
}

/** "Ten minutes on fed", "at the bakery aisle be the one". */
function isOutOfPlace({ kind, text }: ReadWord, at: number, all: readonly ReadWord[]): boolean {
  const before = all[at - 1]?.kind;
  if (text === 'be') return before === 'NOUN' && !all.slice(0, at).some((word) => word.kind === 'AUX');
  return kind === 'VERB' && before === 'ADP' && !text.endsWith('ing');
}

/** Whether it reads like a sentence: it has a verb, and nothing in it was plainly misheard. */
export function isWellFormed(read: readonly ReadWord[]): boolean {
  const words = read
    .map(({ text }) => text.toLowerCase())
    .join(' ')
    .replace(/ (?=n?['’])/gu, '');
  return hasVerb(read) && !lacksSubject(read) && !read.some(isOutOfPlace) && !MISHEARD.some((pattern) => pattern.test(words));
}
