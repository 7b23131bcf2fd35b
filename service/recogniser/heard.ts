/** What a recogniser answers. Times are milliseconds since the first sound that was heard. */

/** What is less certain is no English, or could only be guessed. */
export const LEAST_CERTAINTY = -12_000;

export interface HeardWord {
  /** As people write it, with what stands around it: "Brightwater’s", "$4,000.", "okay,". `plainWords` makes words of it. */
  readonly text: string;
  readonly startMs: number;
  readonly endMs: number;
  /** How sure the recogniser is that it was this word: 0 at most. */
  readonly certainty: number;
  /** A sentence may have ended behind it, although a comma stands there, or nothing. */
  readonly mayEnd?: true;
  /** It is, or belongs to, a term of the user's dictionary, which keeps its spelling also among plain words. */
  readonly isTerm?: true;
}

/** What was said without a long pause: at least one word. */
export type Utterance = readonly HeardWord[];

export const textOf = (words: Utterance): string => words.map(({ text }) => text).join(' ');

export interface Heard {
  /** What became final. */
  readonly utterances: readonly Utterance[];
  /** What is being said, and may still change. */
  readonly draft: string;
  /** All before this is done with: whoever has to begin anew can begin here. */
  readonly settledMs: number;
}
