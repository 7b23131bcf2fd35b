import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { markOf } from '../../../service/assistant/new-todos/learn-new-todos.ts';
import { learnSaid, type MarkedSaying, type SaidLife } from '../../../service/assistant/said-of-todos/learn-said.ts';
import { joinLearnt } from '../../../service/assistant/said-of-todos/learnt.ts';
import { SAID_KINDS, type SaidKind } from '../../../service/assistant/said-of-todos/read-said.ts';
import type { Weights } from '../../../service/language/regression.ts';
import { ALL_SENTENCES } from './all-sentences.ts';
import type { Everyday } from './everyday.ts';
import { SENTENCES as BEYOND } from './sentences/beyond-zelu.ts';
import { readLives, type TypedKind, type TypedLife } from './typed.ts';
import { TODOS } from './world.ts';

/** What people said with a list of their own or in the world of `world.ts`, and what that means for its to-dos. */

const CONTENTS = TODOS.filter(({ done }) => !done).map(({ content }) => content);

const kindNamed = (name: string | undefined): SaidKind => SAID_KINDS.find((each) => each === name) ?? 'nothing';

/** What the clock on the wall shows when these things are said. */
const WALL_NOW = Date.parse('2027-01-13T10:00Z') / 1000;

/** "cat food <tomorrow> not today", "it should say [text Maria]": what is new of the to-do. */
const MARKED = /<([^<>]+)>|\[([^[\]]+)\]/g;

/** Under the name of what becomes of which to-do */
function readTable(table: string): MarkedSaying[] {
  let heading: Pick<MarkedSaying, 'kind' | 'about'> = { kind: 'nothing', about: [] };
  return table.split('\n').flatMap((line) => {
    const { name, todo } = /^# (?<name>\w+)(?:: (?<todo>.+))?$/.exec(line)?.groups ?? {};
    if (name) heading = { kind: kindNamed(name), about: todo ? [todo] : [] };
    const text = line.replace(MARKED, '$1$2');
    return name || !line ? [] : { text, ...heading, ...(text !== line && { marked: line }) };
  });
}

function kindOf({ todo, asks }: Everyday, content: string | undefined): SaidKind {
  if (!todo || !content || asks) return 'nothing';
  if (todo.done) return 'finish';
  if (todo.gone) return 'remove';
  return todo.due || todo.repeats ? 'change' : 'nothing';
}

function toSaying(sentence: Everyday): MarkedSaying {
  const wordings = [sentence.todo?.content ?? []].flat().map((wording) => wording.toLowerCase());
  const content = CONTENTS.find((each) => wordings.includes(each.toLowerCase()));
  const kind = kindOf(sentence, content);
  const saying = { text: sentence.say, kind, about: content && kind !== 'nothing' ? [content] : [] };
  const { due } = sentence.todo ?? {};
  if (kind !== 'change' || !due) return saying;
  return { ...saying, due: { at: Date.parse(`${due.replace(' ', 'T')}Z`) / 1000, now: WALL_NOW, hasClock: due.includes(' ') } };
}

/** What is new may well be called like something that is to change. */
const OTHERS: readonly TypedKind[] = ['cannot', 'ask', 'tell'];

const toLife = ({ todos, messages }: TypedLife): SaidLife => ({
  todos,
  sayings: messages.map(({ text, marked, kind, about }) => ({
    text,
    marked,
    about,
    kind: kindNamed(kind),
    isOther: OTHERS.includes(kind),
  })),
});

/** All lives, where that of the world comes first. */
export function readSaidLives(): readonly SaidLife[] {
  const table = readTable(readFileSync(join(import.meta.dirname, 'said-of-todos.txt'), 'utf8'));
  const sentences = [...ALL_SENTENCES, ...BEYOND].filter(({ after }) => !after).map(toSaying);
  return [{ todos: CONTENTS, sayings: [...table, ...sentences] }, ...readLives().map(toLife)];
}

/** Stands among the weights, and tells from what they were learned. */
export const saidMark = (): string => markOf([JSON.stringify(readSaidLives())]);

export const learnFromAll = async (): Promise<Weights> => ({ [saidMark()]: [0], ...joinLearnt(await learnSaid(readSaidLives())) });
