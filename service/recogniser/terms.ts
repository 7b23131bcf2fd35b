import { tokensOf } from './tokens.ts';

/** What remains of words that are misheard: their consonants, without the difference between "b" and "p", and where vowels were. */
export const soundOf = (text: string): string =>
  text
    .toLowerCase()
    .normalize('NFD')
    .replace(/[^a-z]/g, '')
    .replace(/x/g, 'ks')
    .replace(/ph/g, 'f')
    .replace(/sch|sh|ch|j/g, 'x')
    .replace(/ck|q|c(?![eiy])|g/g, 'k')
    .replace(/c|z/g, 's')
    .replace(/th|d/g, 't')
    .replace(/b/g, 'p')
    .replace(/v/g, 'f')
    .replace(/[hw]/g, '')
    .replace(/[aeiouy]+/g, 'a')
    .replace(/(.)\1+/g, '$1');

/** From 0 to 1: how much of the longer sound needs no change to become the other. */
export function likeness(one: string, other: string): number {
  // How much the beginnings of one and the whole other differ, for each length of the other.
  const row = new Uint8Array(other.length + 1);
  for (let to = 0; to <= other.length; to++) row[to] = to;
  for (let at = 0; at < one.length; at++) {
    let before = at;
    row[0] = at + 1;
    for (let to = 0; to < other.length; to++) {
      const change = before + (one.charCodeAt(at) === other.charCodeAt(to) ? 0 : 1);
      before = row[to + 1] as number;
      row[to + 1] = Math.min(before + 1, (row[to] as number) + 1, change);
    }
  }
  return 1 - (row[other.length] as number) / Math.max(1, one.length, other.length);
}

interface Term {
  /** As the recogniser writes it. */
  readonly tokens: readonly number[];
  /** Where its first token stands among those of all terms. */
  readonly first: number;
  readonly sound: string;
  readonly bonus: number;
}

/** A term that is worth a trial. */
export interface Candidate {
  readonly tokens: readonly number[];
  /** How much less likely than without it the text may be. */
  readonly bonus: number;
  /** How much less likely its first token is than what was written there. */
  readonly behind: number;
}

/** Each token of a name that the recogniser doesn't know makes a text so much less likely. */
const PER_TOKEN = 3.5;
/** A word that it knows is one token, and needs hardly any help: "Anna" would take the place of "and a". */
const OF_KNOWN = 0.5;
/** It hardly ever writes unknown words in capitals. */
const PER_ABBREVIATION = 6;
const ABBREVIATION = /^\p{Lu}{3,}$/u;

/** So much of the bonus may be lost with the first token: the others cost something, too. */
const FIRST_SHARE = 0.7;
/** Hardly a term that was said was heard as something less alike. */
const LEAST_ALIKE = 0.6;
/** Each takes a while, and in a large dictionary many sound alike. */
const MOST_TRIALS = 2;
/** A term may have been heard as so many words. */
const MOST_WORDS = 3;

/** The user's own terms, which a recogniser tries where they could have been said. */
export class Terms {
  readonly #firsts: readonly number[];
  readonly #all: readonly Term[];

  constructor(texts: readonly string[]) {
    const firsts = new Map<number, number>();
    this.#all = texts.map((text) => {
      const tokens = tokensOf(text);
      const [token = 0] = tokens;
      const first = firsts.get(token) ?? firsts.size;
      firsts.set(token, first);
      const bonus = (tokens.length > 1 ? PER_TOKEN * tokens.length : OF_KNOWN) + (ABBREVIATION.test(text) ? PER_ABBREVIATION : 0);
      return { tokens, first, sound: soundOf(text), bonus };
    });
    this.#firsts = [...firsts.keys()];
  }

  /** How far the terms' first tokens are behind the likeliest one, where a word begins. For `candidates`. */
  near(logits: Float32Array, best: number): Float32Array {
    return Float32Array.from(this.#firsts, (first) => (logits[best] as number) - (logits[first] as number));
  }

  /** The terms that are worth a trial in place of these words, those that sound most like them first. */
  candidates(near: Float32Array, words: readonly string[]): Candidate[] {
    const heard = Array.from({ length: MOST_WORDS }, (_, count) => soundOf(words.slice(0, count + 1).join('')));
    const found: (Candidate & { readonly alike: number })[] = [];
    for (const { tokens, first, sound, bonus } of this.#all) {
      const behind = near[first] as number;
      if (behind > bonus * FIRST_SHARE) continue;
      let alike = 0;
      for (const each of heard) {
        // The difference in length alone may be too much.
        const [short, long] = each.length < sound.length ? [each, sound] : [sound, each];
        if (short.length >= long.length * LEAST_ALIKE) alike = Math.max(alike, likeness(each, sound));
      }
      if (alike >= LEAST_ALIKE) found.push({ tokens, bonus, behind, alike });
    }
    return found.sort((one, other) => other.alike - one.alike || one.behind - other.behind).slice(0, MOST_TRIALS);
  }
}
