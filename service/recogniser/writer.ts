import { Memory, type Model, type Sound, type Step } from './model.ts';
import type { Terms } from './terms.ts';
import { BEGIN, canFollowWord, END, STOPS, startsWord } from './tokens.ts';
import type { Turn } from './turns.ts';

/** So many tokens of a guess are checked at once, and so many passed over where it goes on a little later. */
const AHEAD = 10;
const PASSED_OVER = 6;

export interface Token {
  readonly token: number;
  /** The logarithm of its probability. Drafts don't need it. */
  readonly likelihood: number;
  /** How likely the end of a sentence was in its place, compared with it; the logarithm of that. */
  readonly end?: number;
  /** How much the model looked at each moment of the sound. */
  readonly looks: Float32Array;
  /** For the terms that could begin here. */
  readonly near?: ReturnType<Terms['near']>;
  readonly isTerm?: true;
}

/** What was written, with its end if it has one, and what the model knows there. */
export interface Writing {
  readonly tokens: readonly Token[];
  readonly memory: Memory;
}

export interface Begun {
  /** Behind which token the text goes on, and what the model knew before it. */
  readonly last?: number;
  readonly memory?: Memory;
  /** What is probably written there. */
  readonly guess?: readonly number[];
  readonly most?: number;
  /** The last word is whole, whatever the model would make of it. */
  readonly isWhole?: boolean;
}

export interface WriterOptions {
  /** How many tokens there can be. */
  readonly most: number;
  readonly terms?: Terms | undefined;
  readonly isDraft?: boolean;
}

/** Writes down a piece of sound. */
export class Writer {
  readonly most: number;
  readonly #model: Model;
  readonly #turn: Turn;
  readonly #sound: Sound;
  readonly #options: WriterOptions;

  constructor(model: Model, turn: Turn, sound: Sound, options: WriterOptions) {
    this.#model = model;
    this.#turn = turn;
    this.#sound = sound;
    this.most = options.most;
    this.#options = options;
  }

  read(tokens: readonly number[], memory: Memory): Promise<Step> {
    return this.#model.read(tokens, this.#sound, memory, this.#turn);
  }

  /**
   * Writes on until the text ends. A guess, such as what was written when less of the sound was known, changes nothing of the
   * answer: the model checks many tokens at once, which costs little more than to write one.
   */
  async goOn({ last = BEGIN, memory = new Memory(), guess = [], most = this.most, isWhole = false }: Begun): Promise<Writing> {
    const tokens: Token[] = [];
    let at = 0;
    let isAsGuessed = true;
    for (;;) {
      const ahead = isAsGuessed ? guess.slice(at, at + (tokens.length > 0 ? AHEAD : most)) : [];
      const step = await this.read([last, ...ahead], memory);
      let count = 0;
      do {
        const isFirst = tokens.length === 0;
        const token = this.#tokenAt(step, count++, isFirst, isFirst && isWhole ? canFollowWord : undefined);
        tokens.push(token);
        last = token.token;
      } while (last !== END && tokens.length < most && count <= ahead.length && last === ahead[count - 1]);
      memory = step.memory.upTo(memory.length + count);
      if (last === END || tokens.length >= most) return { tokens, memory };
      if (isAsGuessed) at += count - 1;
      const found = guess.slice(at, at + PASSED_OVER).indexOf(last);
      isAsGuessed = found >= 0;
      at += Math.max(0, found) + 1;
    }
  }

  #tokenAt(step: Step, place: number, isFirst: boolean, isAllowed?: (token: number) => boolean): Token {
    const logits = step.logits(place);
    const token = mostLikely(logits, isAllowed);
    const { terms, isDraft } = this.#options;
    return {
      token,
      likelihood: isDraft ? 0 : likelihoodOf(logits, token),
      end: Math.max(...STOPS.map((stop) => logits[stop] as number)) - (logits[token] as number),
      looks: step.looks(place),
      ...(terms && (isFirst || token === END || startsWord(token)) && { near: terms.near(logits, token) }),
    };
  }
}

function mostLikely(logits: Float32Array, isAllowed: (token: number) => boolean = () => true): number {
  let best = END;
  for (let token = 0; token < logits.length; token++)
    if ((logits[token] as number) > (logits[best] as number) && isAllowed(token)) best = token;
  return best;
}

export function likelihoodOf(logits: Float32Array, token: number): number {
  const own = logits[token] as number;
  let sum = 0;
  for (const each of logits) sum += Math.exp(each - own);
  return -Math.log(sum);
}
