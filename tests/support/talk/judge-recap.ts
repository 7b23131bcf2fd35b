import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { plainWords } from '../../../common/plain-words.ts';
import type { ServiceContext } from '../../../service/context.ts';
import { meet } from '../everyday/load-world.ts';

/** Meetings as people really talk, with what a good colleague noted of them: how much of that does a recap tell, and how much else? */

/** Of each list of words, one has to stand in a line that tells it. */
type Says = readonly (readonly string[])[];

interface Noted {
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

const STARTED_AT = '2027-01-11T09:30:00+01:00';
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

export function allTalks(folder: TalkFolder = 'noted'): [name: string, talk: Talk][] {
  const path = join(import.meta.dirname, folder);
  const names = readdirSync(path).flatMap((file) => /^(.+)\.txt$/.exec(file)?.[1] ?? []);
  return names.map((name) => [name, readTalkFile(join(path, name))]);
}

const plain = (text: string) => ` ${plainWords(text)} `.replaceAll('’', "'");
/** "25" is also the 25th, and "2.80" a price. */
const formsOf = (word: string) =>
  /^\d+$/.test(word) ? [word, `${word}th`] : /^\d+\.\d\d$/.test(word) ? [word, `$${word}`, `£${word}`] : [word];
/** The notes are in small letters, in which "may 3" is no date. */
const withMonth = (word: string) => word.replace(/^\p{Ll}(?=\p{L}+ \d)|(?<=\d )\p{Ll}/u, (letter) => letter.toUpperCase());
const holds = (line: string, words: readonly string[]) =>
  words.flatMap(formsOf).some((word) => line.includes(` ${plain(withMonth(word)).trim()}`));
const tells = (line: string, says: Says) => says.every((words) => holds(line, words));

export interface Judgement {
  /** Of each kind: how many of those that were noted it tells, and which it doesn't. */
  readonly told: Readonly<Record<string, { readonly told: number; readonly all: number; readonly missing: readonly string[] }>>;
  /** All that somebody reads line by line: the text, the points of its chapters, and the suggested to-dos. */
  readonly lines: number;
  /** Those that tell nothing of worth, or what was corrected later. */
  readonly bad: readonly string[];
  readonly outdated: readonly string[];
}

/** So much of a line has to be from a turn that does no harm. */
const MOSTLY = 0.6;
/** A chapter may begin so many turns sooner or later. */
const NEAR = 4;

export async function judgeRecap(context: ServiceContext, account: number, { title, names, turns, notes }: Talk): Promise<Judgement> {
  const others = Object.fromEntries(names.slice(1).map((name, at) => [at + 2, name]));
  const session = await meet(context, account, { title, startedAt: STARTED_AT, lines: turns }, others);
  const recap = context.recaps.find(account, { chat: session.chat });
  const speech = context.transcripts.of(account, session.id);
  const body = (recap?.body ?? '').split('\n');
  const lines = body.filter((line) => line.startsWith('- ')).map((line) => line.slice(2));
  const points = (recap?.chapters ?? []).flatMap((chapter) => chapter.points);
  const todos = context.todos.list(account, { limit: 200, offset: 0, order: 'created' }).map(({ content }) => content);
  const text = [...lines, ...points, recap?.summary ?? ''].map(plain);
  const under = (heading: string) => body.slice(body.indexOf(`## ${heading}`) + 1).slice(0, 40);

  const turnAt = (startMs: number) => speech.findIndex((said) => said.startMs >= startMs) + 1;
  const chapters = context.timelines
    .rows(session, { objectType: 'chapter' })
    .flatMap(({ detail }) =>
      detail?.$case === 'chapter' ? { title: plain(detail.chapter.title), from: turnAt(detail.chapter.startMs) } : [],
    );

  const count = <Each extends { readonly text?: string; readonly title?: string }>(
    all: readonly Each[],
    isTold: (each: Each) => boolean,
  ) => {
    const missing = all.filter((each) => !isTold(each)).map((each) => each.text ?? each.title ?? '');
    return { told: all.length - missing.length, all: all.length, missing };
  };
  const inText = ({ says }: Noted) => text.some((line) => tells(line, says));
  const who = under('Who does what').map(plain);
  const told = {
    chapters: count(notes.chapters, ({ from, names: words }) =>
      chapters.some((chapter) => Math.abs(chapter.from - from) <= NEAR && tells(chapter.title, words)),
    ),
    decisions: count(notes.decisions, inText),
    tasks: count(notes.tasks, ({ who: name, says }) => who.some((line) => tells(line, says) && line.includes(plain(name).trimEnd()))),
    todos: count(notes.tasks, ({ says }) => todos.some((todo) => tells(plain(todo), says))),
    questions: count(notes.questions, inText),
    figures: count(notes.figures, inText),
  };

  const all = Object.values({ ...notes, chapters: [], corrected: [], fine: [], questionsForTheAbsent: [] }).flat() as Noted[];
  const wordsIn = (places: readonly number[]) => new Set(places.flatMap((turn) => plain(turns[turn - 1]?.text ?? '').split(' ')));
  const harmless = notes.fine.map((turn) => wordsIn([turn]));
  const isOutdated = (line: string) =>
    notes.corrected.some(({ about, old, now }) => holds(line, about) && holds(line, old) && !holds(line, now));
  const isFrom = (line: string, said: ReadonlySet<string>) => {
    const words = line.split(' ').filter(Boolean);
    return words.filter((word) => said.has(word)).length >= words.length * MOSTLY;
  };
  const isHarmless = (line: string) => harmless.some((said) => isFrom(line, said));
  /** Another line may tell the rest. */
  const tellsMost = (line: string, { says, turns }: Noted) =>
    says.filter((words) => holds(line, words)).length * 2 > says.length && isFrom(line, wordsIn(turns));
  const isGood = (line: string) =>
    !isOutdated(line) && (all.some((noted) => tells(line, noted.says) || tellsMost(line, noted)) || isHarmless(line));
  const shown = [...lines, ...points];
  return {
    told,
    lines: shown.length + todos.length,
    bad: [
      ...shown.filter((line) => !isGood(plain(line))),
      ...todos
        .filter((todo) => isOutdated(plain(todo)) || !notes.tasks.some(({ says }) => tells(plain(todo), says)))
        .map((todo) => `to-do: ${todo}`),
    ],
    outdated: [...shown, ...todos].filter((line) => isOutdated(plain(line))),
  };
}
