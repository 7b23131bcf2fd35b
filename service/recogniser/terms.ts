import tokenizer from 'llama-tokenizer-js';

/** What remains of words that are misheard: their consonants, without the difference between "b" and "p". */
export const soundOf = (text: string): string =>
  text
    .toLowerCase()
    .normalize('NFD')
    .replace(/[^a-z]/g, '')
    .replace(/^[aeiou]+/, '0')
    .replace(/ph/g, 'f')
    .replace(/sch|sh|ch|ti(?=o)|j/g, 'x')
    .replace(/ck|q|c(?![eiy])|g/g, 'k')
    .replace(/c|z/g, 's')
    .replace(/th|d/g, 't')
    .replace(/b/g, 'p')
    .replace(/v/g, 'f')
    .replace(/[aeiouyhw]/g, '')
    .replace(/(.)\1+/g, '$1');

/** From 0 to 1: how much of the longer one needs no change to become the other. */
export function likeness(one: string, other: string): number {
  let row = Array.from({ length: other.length + 1 }, (_, at) => at);
  for (let at = 1; at <= one.length; at++) {
    const next = [at];
    for (let to = 1; to <= other.length; to++) {
      const change = (row[to - 1] as number) + (one[at - 1] === other[to - 1] ? 0 : 1);
      next.push(Math.min((row[to] as number) + 1, (next[to - 1] as number) + 1, change));
    }
    row = next;
  }
  return 1 - (row.at(-1) as number) / Math.max(1, one.length, other.length);
}

interface Term {
  /** As the recogniser writes it. */
  readonly tokens: readonly number[];
  readonly sound: string;
  /** How much less likely than others the text may be with it. */
  readonly bonus: number;
}

/** A term that is worth a trial. */
export interface Candidate {
  readonly tokens: readonly number[];
  readonly bonus: number;
  /** How much less likely its first token is than what was written there. */
  readonly behind: number;
}

const PER_TERM = 1;
const PER_TOKEN = 2.5;
const PER_SOUND = 5;
/** Terms that begin likely enough are tried whatever they sound like. */
const NEAR = 8;
const FAR = 16;
const ALIKE = 0.7;
const MOST_TRIALS = 12;
/** A term may have been heard as so many words. */
const MOST_WORDS = 3;

/** The user's own terms, which a recogniser tries where they could have been said. */
export class Terms {
  readonly #all: readonly Term[];

  constructor(texts: readonly string[]) {
    this.#all = texts.map((text) => {
      const tokens = tokenizer.encode(text, false, true);
      return { tokens, sound: soundOf(text), bonus: PER_TERM + PER_TOKEN * tokens.length };
    });
  }

  /** How far the terms' first tokens are behind the likeliest one, where a word begins. For `candidates`. */
  near(logits: Float32Array, best: number): Float32Array {
    return Float32Array.from(this.#all, ({ tokens: [first = 0] }) => (logits[best] as number) - (logits[first] as number));
  }

  /** The terms that are worth a trial in place of these words, the most promising first. */
  candidates(near: Float32Array, words: readonly string[]): Candidate[] {
    const heard = Array.from({ length: MOST_WORDS }, (_, count) => soundOf(words.slice(0, count + 1).join('')));
    return this.#all
      .flatMap(({ tokens, sound, bonus }, at) => {
        const behind = near[at] as number;
        if (behind > FAR) return [];
        const alike = Math.max(...heard.map((each) => likeness(each, sound)));
        return alike >= ALIKE || behind <= NEAR ? [{ tokens, bonus: bonus + PER_SOUND * (2 * alike - 1), behind }] : [];
      })
      .filter(({ bonus }) => bonus > 0)
      .sort((a, b) => b.bonus - b.behind - (a.bonus - a.behind))
      .slice(0, MOST_TRIALS);
  }
}
