/** Finds plain words and phrases in a text, whatever its capitals and marks are. So they can be listed as people say them. */

const WORD = /[\p{L}\p{N}'-]+/gu;

/** All words of a text, in small letters. */
export const saidWords = (text: string): string[] => text.toLowerCase().replaceAll('’', "'").match(WORD) ?? [];

const POLITE_END = /(?<=\S)(?: (?:please|thanks|thank you))+ $/;

/** More than the longest phrase needs. */
const NEAR = 100;

const between = (words: readonly string[]): string => ` ${words.join(' ')} `;

export class Phrases {
  readonly #all: readonly string[];

  /** With a comma after each. */
  constructor(list: string) {
    const phrases = list.split(',').map(saidWords);
    this.#all = phrases.filter(({ length }) => length > 0).map(between);
  }

  /** Whether a text holds one of them. */
  isIn(text: string): boolean {
    const words = between(saidWords(text));
    return this.#all.some((phrase) => words.includes(phrase));
  }

  /** Whether a text begins with one of them. */
  begin(text: string): boolean {
    const words = between(saidWords(text.slice(0, NEAR)));
    return this.#all.some((phrase) => words.startsWith(phrase));
  }

  /** Whether a text is one of them, and nothing else but polite. */
  are(text: string): boolean {
    return this.#all.includes(between(saidWords(text)).replace(POLITE_END, ' '));
  }

  /** Whether a text ends with one of them. */
  end(text: string): boolean {
    const words = between(saidWords(text.slice(-NEAR)));
    return this.#all.some((phrase) => words.endsWith(phrase));
  }
}
