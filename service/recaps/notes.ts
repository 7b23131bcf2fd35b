import { plain } from '../language/write-markdown.ts';
import { type Speech, sayingsIn } from '../listening/transcripts.ts';
import type { Outcome } from './outcome-lines.ts';
import type { SaidTask } from './recap-todos.ts';
import { type RecapText, toBody } from './text.ts';

/** What a language model has noted of a talk, and the recap that this makes. */

/** Beside what came of the talk: where it turned to something else, and what was said about that. */
export type NoteKind = Outcome | 'chapter' | 'point';

export interface Note {
  readonly kind: NoteKind;
  /** One line, in which speakers are called "Speaker 2". */
  readonly text: string;
  /** When the sentence was said that it is from. */
  readonly startMs: number;
  /** Who is to do it, where that is somebody who speaks. */
  readonly speaker?: number;
}

export interface Notes {
  /** Of how many sentences they were taken. */
  readonly sentences: number;
  readonly title: string;
  readonly summary: string;
  /** In the order of the talk. */
  readonly lines: readonly Note[];
}

/** What to call each speaker now. */
export type NamesOfSpeakers = ReadonlyMap<number, string>;

export const withNames = (text: string, names: NamesOfSpeakers): string =>
  text.replace(/\bSpeaker (\d+)\b/g, (label, speaker) => names.get(Number(speaker)) || label);

export interface ToldChapter {
  readonly title: string;
  readonly startMs: number;
  readonly points: readonly string[];
}

/** What was said before the first one begins belongs to it. */
export function chaptersOf({ lines }: Notes, names: NamesOfSpeakers): ToldChapter[] {
  const starts = lines.filter(({ kind }) => kind === 'chapter');
  const points = lines.filter(({ kind }) => kind === 'point');
  const told = starts.map(({ text, startMs }, at) => {
    const [from, to] = [at === 0 ? 0 : startMs, starts[at + 1]?.startMs ?? Infinity];
    const own = points.filter((point) => point.startMs >= from && point.startMs < to);
    return { title: withNames(text, names), startMs: from, points: own.map((point) => withNames(point.text, names)) };
  });
  if (told.length > 1) return told;
  return points.length > 0 ? [{ title: '', startMs: 0, points: points.map(({ text }) => withNames(text, names)) }] : [];
}

export function textOf(notes: Notes, names: NamesOfSpeakers): RecapText & { readonly next_steps: readonly string[] } {
  const lines = notes.lines.flatMap(({ kind, text }) =>
    kind === 'chapter' || kind === 'point' ? [] : { kind, text: withNames(text, names) },
  );
  return {
    content_state: 'substantive',
    title: withNames(notes.title, names),
    summary: plain(withNames(notes.summary, names)),
    body: toBody(lines),
    chapters: chaptersOf(notes, names).map(({ title, points }) => ({ title, points })),
    next_steps: lines.filter(({ kind }) => kind === 'open').map(({ text }) => text),
  };
}

const REASON = /, (?:because|so that) (.*)$/;
export const withoutReason = (text: string): string => text.replace(REASON, '');

/** What there is to be done. What somebody has said is theirs, and else they were asked for it. */
export function tasksOf({ lines }: Notes, speech: readonly Speech[]): SaidTask[] {
  const sayings = sayingsIn(speech);
  return lines.flatMap(({ kind, text, startMs, speaker }) => {
    const sentences = kind === 'promised' ? sayings.filter((said) => said.startMs === startMs) : [];
    const own = speaker ? sentences.find((said) => said.speaker === speaker) : undefined;
    const said = own ?? sentences[0];
    if (!said) return [];
    // Whoever does it knows why.
    const whole = withoutReason(text);
    // Like all that is said, it is in small letters but for names.
    const task = speaker ? whole.replace(/^.*?: /, '').replace(/^\p{Lu}(?=\p{Ll})/u, (letter) => letter.toLowerCase()) : whole;
    return { task, kind: own ? 'promise' : speaker ? 'request' : 'need', said };
  });
}
