import { setTimeout as sleep } from 'node:timers/promises';
import type { ServiceContext } from '../../../service/context.ts';
import { meet } from '../everyday/load-world.ts';
import { lineJudge, type Noted, plain, type Talk, tells } from './noted-talks.ts';

/** How much of what a good colleague noted of a meeting does its recap tell, and how much else? */

const STARTED_AT = '2027-01-11T09:30:00+01:00';

export interface Judgement {
  /** Of each kind: how many of those that were noted it tells, and which it doesn't. */
  readonly told: Readonly<Record<string, { readonly told: number; readonly all: number; readonly missing: readonly string[] }>>;
  /** All that somebody reads line by line: the text, the points of its chapters, and the suggested to-dos. */
  readonly lines: number;
  /** Those that tell nothing of worth, or what was corrected later. */
  readonly bad: readonly string[];
  readonly outdated: readonly string[];
}

/** A chapter may begin so many turns sooner or later. */
const NEAR = 4;

export async function judgeRecap(context: ServiceContext, account: number, talk: Talk): Promise<Judgement> {
  const { title, names, turns, notes } = talk;
  const others = Object.fromEntries(names.slice(1).map((name, at) => [at + 2, name]));
  const session = await meet(context, account, { title, startedAt: STARTED_AT, lines: turns }, others);
  const recapNow = () => context.recaps.find(account, { chat: session.chat });
  // A language model writes it anew.
  while (context.model && recapNow()?.content_version === 1) await sleep(50);
  const recap = recapNow();
  const speech = context.transcripts.of(account, session.id);
  const body = (recap?.body ?? '').replaceAll('**', '').split('\n');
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

  const judge = lineJudge(talk);
  const shown = [...lines, ...points];
  return {
    told,
    lines: shown.length + todos.length,
    bad: [
      ...shown.filter((line) => !judge(plain(line)).isGood),
      ...todos
        .filter((todo) => judge(plain(todo)).isOutdated || !notes.tasks.some(({ says }) => tells(plain(todo), says)))
        .map((todo) => `to-do: ${todo}`),
    ],
    outdated: [...shown, ...todos].filter((line) => judge(plain(line)).isOutdated),
  };
}
