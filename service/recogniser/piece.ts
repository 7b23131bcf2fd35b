import { type HeardWord, LEAST_CERTAINTY } from './heard.ts';
import { mergeHearings } from './merged-hearings.ts';
import type { Model } from './model.ts';
import { tryTerms } from './term-trials.ts';
import type { Terms } from './terms.ts';
import { END, isMark, STOPS } from './tokens.ts';
import type { Turn } from './turns.ts';
import { type Word, wordsIn } from './word-times.ts';
import { type Token, Writer } from './writer.ts';
import { inWrittenForm } from './written-form.ts';

const SAMPLES_PER_MS = 16;
/** Nobody says more in a second, and who comes near it speaks no English: the model then repeats itself. */
const MOST_TOKENS_PER_SECOND = 6.5;
const MOST_UNDERSTOOD_PER_SECOND = 6;

/** English has -0.1 to -0.5 for each token, also with noise, and single words less. Other languages and what is played backwards have less. */
const LEAST = -0.7;
const LEAST_OF_SHORT = -1.2;
const SHORT_MS = 1500;

/** What is said in a piece of sound. */
export interface Piece {
  readonly words: readonly Word[];
  /** Whether it is likely to be what was said: the model writes English whatever it hears. */
  readonly isUnderstood: boolean;
}

export interface Known {
  /** What is probably written. */
  readonly guess?: readonly number[];
  readonly terms?: Terms | undefined;
  /** It is written again soon. */
  readonly isDraft?: boolean;
}

/** Whoever is less sure of a text hears the sound again. */
const SURE = -0.2;
/** It then has silence around it, and first is a little slower: each time, the model mishears other words. */
const PACES = [0.96, 1];
const AROUND_MS = [100, 200] as const;

/** Writes down samples between -1 and 1. */
export async function write(samples: Float32Array, model: Model, turn: Turn, { guess, terms, isDraft = false }: Known): Promise<Piece> {
  const lengthMs = samples.length / SAMPLES_PER_MS;
  const most = Math.trunc((lengthMs / 1000) * MOST_TOKENS_PER_SECOND) + 4;
  const hear = async (sound: Float32Array, guess: readonly number[] | undefined, [before, behind]: readonly [number, number] = [0, 0]) => {
    const writer = new Writer(model, turn, await model.hear(sound, turn), { most, terms, isDraft });
    const text = await writer.goOn({ guess });
    const { tokens } = terms ? await tryTerms(text, writer, terms) : text;
    const timeOf = (ms: number) => Math.min(Math.max(0, ms - before), lengthMs);
    const words = wordsIn(tokens, before + lengthMs + behind);
    return words.map((word) => ({ ...word, startMs: timeOf(word.startMs), endMs: timeOf(word.endMs) }));
  };
  let words = await hear(samples, guess);
  let isUnderstood = isLikely(words, lengthMs);
  for (const pace of PACES) {
    const tokens = tokensOf(words);
    if (isDraft || likelihood(tokens) >= SURE) break;
    const written = tokens.map(({ token }) => token);
    const again = await hear(asIfSaidAgain(samples, pace), written, AROUND_MS);
    if (again.length === 1 || !hasEnd(again)) continue;
    words = hasEnd(words) ? mergeHearings(again, words) : again;
    isUnderstood ||= isLikely(again, lengthMs);
  }
  return { words: inWrittenForm(hasEnd(words) ? words.slice(0, -1) : words), isUnderstood };
}

const tokensOf = (words: readonly Word[]) => words.flatMap(({ tokens }) => tokens);
const hasEnd = (words: readonly Word[]) => words.at(-1)?.tokens[0]?.token === END;

function asIfSaidAgain(samples: Float32Array, pace: number): Float32Array {
  const [before, behind] = AROUND_MS;
  const whole = new Float32Array(samples.length + (before + behind) * SAMPLES_PER_MS);
  whole.set(samples, before * SAMPLES_PER_MS);
  return new Float32Array(Math.floor(whole.length / pace)).map((_, at) => {
    const place = Math.floor(at * pace);
    const [one, next] = [whole[place] ?? 0, whole[place + 1] ?? 0];
    return one + (next - one) * (at * pace - place);
  });
}

const likelihood = (tokens: readonly Token[]) => tokens.reduce((sum, { likelihood }) => sum + likelihood, 0) / tokens.length;

function isLikely(words: readonly Word[], lengthMs: number): boolean {
  const spoken = tokensOf(words.slice(0, -1));
  const isShort = spoken.length <= 2 + (lengthMs / 1000) * MOST_UNDERSTOOD_PER_SECOND;
  return hasEnd(words) && isShort && likelihood(spoken) >= (lengthMs < SHORT_MS ? LEAST_OF_SHORT : LEAST);
}

/** People answer each other so fast that the model writes commas, or now and then no marks at all: then it holds all ends for unlikely. */
const [LEAST_OF_END, LEAST_WITHOUT_MARKS] = [-3, -6.5];
const FEWEST_WITHOUT_MARKS = 12;

/** Whether a sentence may have ended behind each word: in place of its comma, else before the next one. */
function mayEnd(words: readonly Word[]): boolean[] {
  const marks = words.map(({ tokens }) => tokens.findLast(({ token }, at) => at === tokens.length - 1 && isMark(token)));
  const isUnmarked = words.length >= FEWEST_WITHOUT_MARKS && !marks.slice(0, -1).some(Boolean);
  const least = isUnmarked ? LEAST_WITHOUT_MARKS : LEAST_OF_END;
  return marks.map((mark, at) => !STOPS.includes(mark?.token ?? END) && ((mark ?? words[at + 1]?.tokens[0])?.end ?? -Infinity) >= least);
}

/** The words for everybody else, who can't tell from one alone whether all of it was understood. */
export function heardWords({ words, isUnderstood }: Piece, sinceMs: number): HeardWord[] {
  const ends = mayEnd(words);
  return words.map(({ text, startMs, endMs, tokens }, at) => {
    const certainty = Math.round((likelihood(tokens) / LEAST) * LEAST_CERTAINTY);
    return {
      text,
      startMs: Math.round(sinceMs + startMs),
      endMs: Math.round(sinceMs + endMs),
      certainty: isUnderstood ? Math.max(certainty, LEAST_CERTAINTY) : Math.min(certainty, LEAST_CERTAINTY - 1),
      ...(ends[at] && { mayEnd: true }),
      ...(tokens.some(({ isTerm }) => isTerm) && { isTerm: true }),
    };
  });
}
