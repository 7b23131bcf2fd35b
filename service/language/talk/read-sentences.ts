import type { CaptureChannel } from '../../../common/capture.ts';
import { piecesOf } from '../../../common/plain-words.ts';
import { isFirstName } from '../../people/first-names.ts';
import { asCorrected } from '../corrections.ts';
import type { LanguageReader } from '../reader.ts';
import type { SaidBefore } from '../what-is-meant.ts';
import { namesIn, withNames } from '../written-words.ts';
import { readTalk, type TalkReading } from './read-talk.ts';
import { isUnderstood, type Sentence, written } from './spoken-sentences.ts';
import { type TaskClause, taskClausesIn } from './task-clauses.ts';

/** Sentences that followed each other, with all that is to be read in them before one knows what somebody has to do. */

export type Said = Sentence & { readonly source?: CaptureChannel; readonly speaker?: number | string | undefined };

/** Whether somebody else has said it; nothing where voices can't be told apart. */
export const isOther = (one: Said, other: Said): boolean | undefined =>
  one.speaker && other.speaker ? one.speaker !== other.speaker : one.source !== other.source ? true : undefined;

/** Plain words, with a comma where the speaker paused, and names as they are written. */
function withPauses(said: Sentence, names: ReadonlyMap<string, string>): string {
  const pieces = piecesOf(asCorrected(written(said)));
  const words = pieces.map(({ written: text, words: own }) => own.join(' ') + (/[,;:–—][”"’']?$/u.test(text) ? ',' : ''));
  return withNames(words.join(' ').replace(/,$/, ''), names);
}

/** How names are written there, also where they only begin sentences: "Jonah could paint it". */
function namesOf(sentences: readonly Sentence[]): ReadonlyMap<string, string> {
  const texts = sentences.map(written);
  const small = new Set(texts.flatMap((text) => text.match(/(?<![\p{L}'’])\p{Ll}+/gu) ?? []));
  const first = texts.flatMap((text) => /^\p{Lu}\p{Ll}+(?!\p{L})/u.exec(text)?.[0] ?? []);
  // The mark of "Mrs." ends no sentence.
  const titled = texts.flatMap((text) => [...text.matchAll(/(?<!\p{L})(?:Mrs?|Ms|Dr)\. (\p{Lu}\p{L}+)/gu)].map(([, name = '']) => name));
  const names = [...first.filter((word) => isFirstName(word) && !small.has(word.toLowerCase())), ...titled];
  return new Map([...names.map((name): [string, string] => [name.toLowerCase(), name]), ...namesIn(texts)]);
}

const GREETING = '(?:(?:oh|hi|hello|hey|thanks|thank you|okay|and|so|sorry|morning|bye|well|right|no|yes),? )*';
/** "Faisal, you went there?", "Thanks, Pete." */
const CALLED = new RegExp(
  `^(?:${GREETING}(?<first>\\p{L}+), (?<asked>(?:you|can|could|would|will|are|do|did|have) )?|.*, (?<last>\\p{L}+)[.?!]$|(?:hi|hello|thanks|bye|morning),? (?<met>\\p{L}+)[.,!?])`,
  'iu',
);

/** Those who are there: others call them by name. */
const calledIn = (sentences: readonly Sentence[]): ReadonlySet<string> =>
  new Set(
    sentences.flatMap((said) => {
      const { first, last, met, asked } = CALLED.exec(written(said))?.groups ?? {};
      const name = first ?? last ?? met ?? '';
      return /^\p{Lu}/u.test(name) && (asked || isFirstName(name)) ? [name] : [];
    }),
  );

export interface ReadSentence<T> extends Omit<SaidBefore, 'isOwn'> {
  readonly said: T;
  readonly reading: TalkReading;
  readonly clauses: readonly TaskClause[];
}

/** So many sentences share what is known of their names. */
const PART = 50;

/** Reads each sentence once, when it is first asked for. */
export class ReadSentences<T extends Said> {
  readonly #sentences: readonly T[];
  readonly #reader: Pick<LanguageReader, 'read'>;
  readonly #read = new Map<number, Promise<ReadSentence<T>>>();
  readonly #names = new Map<number, ReadonlyMap<string, string>>();
  readonly #called = new Map<number, ReadonlySet<string>>();

  constructor(sentences: readonly T[], reader: Pick<LanguageReader, 'read'>) {
    this.#sentences = sentences;
    this.#reader = reader;
  }

  at(place: number): Promise<ReadSentence<T>> | undefined {
    const said = this.#sentences[place];
    if (!said) return undefined;
    const known = this.#read.get(place) ?? this.#readOne(said, place);
    this.#read.set(place, known);
    return known;
  }

  /** How names are written around there. */
  namesNear(place: number): ReadonlyMap<string, string> {
    return this.#near(place, this.#names, namesOf);
  }

  /** Who is there. */
  calledNear(place: number): ReadonlySet<string> {
    return this.#near(place, this.#called, calledIn);
  }

  #near<Found>(place: number, found: Map<number, Found>, find: (sentences: readonly T[]) => Found): Found {
    const part = Math.floor(place / PART);
    const known = found.get(part) ?? find(this.#sentences.slice(Math.max(0, part - 2) * PART, (part + 2) * PART));
    found.set(part, known);
    return known;
  }

  /** The latest last. */
  async between(first: number, end: number): Promise<ReadSentence<T>[]> {
    const all = await Promise.all(
      Array.from({ length: Math.max(0, end - Math.max(0, first)) }, (_, at) => this.at(Math.max(0, first) + at)),
    );
    return all.flatMap((each) => each ?? []);
  }

  async #readOne(said: T, place: number): Promise<ReadSentence<T>> {
    const text = withPauses(said, this.namesNear(place));
    const [read = []] = await this.#reader.read([text]);
    const reading = readTalk(said);
    const clauses = isUnderstood(said) ? taskClausesIn(text, read, said.end) : [];
    return { said, text, read, reading, clauses };
  }
}
