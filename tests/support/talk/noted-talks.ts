import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { plainWords } from '../../../common/plain-words.ts';

/** Meetings as people really talk, with what a good colleague noted of them, and what a line tells of that. */

/** Of each list of words, one has to stand in a line that tells it. */
type Says = readonly (readonly string[])[];

export interface Noted {
  readonly text: string;
  /** The turns in which it is said, from 1 on. */
  readonly turns: readonly number[];
  readonly says: Says;
}

interface Notes {
  readonly chapters: readonly { readonly from: number; readonly title: string; readonly names: Says }[];
  readonly decisions: readonly Noted[];
  readonly tasks: readonly (Noted & { readonly who: string; readonly by?: string })[];
  readonly questions: readonly Noted[];
  readonly figures: readonly Noted[];
  readonly corrected: readonly { readonly about: readonly string[]; readonly old: readonly string[]; readonly now: readonly string[] }[];
  /** Turns that nobody needs in a recap, and that do no harm there. */
  readonly fine: readonly number[];
}

export interface Talk {
  readonly title: string;
  /** The first one is the user. */
  readonly names: readonly string[];
  readonly turns: readonly { readonly speaker: number; readonly text: string }[];
  readonly notes: Notes;
}

/** Whoever writes rules for recaps reads only what is "noted". The others tell how good the rules are with people whom they don't know. */
export type TalkFolder = 'noted' | 'unseen';

function readTalkFile(path: string): Talk {
  const [title = '', people = '', , ...lines] = readFileSync(`${path}.txt`, 'utf8').trimEnd().split('\n');
  const names = people.split(',').map((name) => name.trim());
  const turns = lines.filter(Boolean).map((line) => {
    const [, name = '', text = ''] = /^([^:]+): (.+)$/.exec(line) ?? [];
    return { speaker: names.indexOf(name) + 1, text };
  });
  return { title, names, turns, notes: JSON.parse(readFileSync(`${path}.json`, 'utf8')) };
}

/** Which talks to learn from, by their names. */
export type IsAsked = (name: string) => boolean;

export function allTalks(folder: TalkFolder = 'noted'): [name: string, talk: Talk][] {
  const path = join(import.meta.dirname, folder);
  const names = readdirSync(path).flatMap((file) => /^(.+)\.txt$/.exec(file)?.[1] ?? []);
  return names.map((name) => [name, readTalkFile(join(path, name))]);
}

export const plain = (text: string) => ` ${plainWords(text)} `.replaceAll('’', "'");
/** "25" is also the 25th, and "2.80" a price. */
const formsOf = (word: string) =>
  /^\d+$/.test(word) ? [word, `${word}th`] : /^\d+\.\d\d$/.test(word) ? [word, `$${word}`, `£${word}`] : [word];
/** The notes are in small letters, in which "may 3" is no date. */
const withMonth = (word: string) => word.replace(/^\p{Ll}(?=\p{L}+ \d)|(?<=\d )\p{Ll}/u, (letter) => letter.toUpperCase());
/** How a word can stand in a line. Thousands of lines are asked for the same words. */
const beginnings = new Map<string, readonly string[]>();
function beginningsOf(word: string): readonly string[] {
  const known = beginnings.get(word) ?? formsOf(word).map((form) => ` ${plain(withMonth(form)).trim()}`);
  beginnings.set(word, known);
  return known;
}
const holds = (line: string, words: readonly string[]) => words.some((word) => beginningsOf(word).some((begin) => line.includes(begin)));
export const tells = (line: string, says: Says) => says.every((words) => holds(line, words));

/** So much of a line has to be from a turn that does no harm. */
const MOSTLY = 0.6;

export interface LineJudgement {
  readonly tells: readonly Noted[];
  /** Another line may tell the rest of these. */
  readonly tellsMost: readonly Noted[];
  readonly isOutdated: boolean;
  /** Whether it tells something of worth, or does at least no harm. */
  readonly isGood: boolean;
}

/** Judges lines of a recap, in plain words. */
export function lineJudge({ turns, notes }: Talk): (line: string) => LineJudgement {
  const all = [...notes.decisions, ...notes.tasks, ...notes.questions, ...notes.figures];
  const wordsIn = (places: readonly number[]) => new Set(places.flatMap((turn) => plain(turns[turn - 1]?.text ?? '').split(' ')));
  const sources = new Map(all.map((noted) => [noted, wordsIn(noted.turns)]));
  const harmless = notes.fine.map((turn) => wordsIn([turn]));
  const isFrom = (line: string, said: ReadonlySet<string> = new Set()) => {
    const words = line.split(' ').filter(Boolean);
    return words.filter((word) => said.has(word)).length >= words.length * MOSTLY;
  };
  return (line) => {
    const isOutdated = notes.corrected.some(({ about, old, now }) => holds(line, about) && holds(line, old) && !holds(line, now));
    const told = all.filter(({ says }) => tells(line, says));
    const tellsMost = all.filter(
      (noted) => noted.says.filter((words) => holds(line, words)).length * 2 > noted.says.length && isFrom(line, sources.get(noted)),
    );
    const isGood = !isOutdated && (told.length > 0 || tellsMost.length > 0 || harmless.some((said) => isFrom(line, said)));
    return { tells: told, tellsMost, isOutdated, isGood };
  };
}
