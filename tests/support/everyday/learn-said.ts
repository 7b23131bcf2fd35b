import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { examplesIn, learnSaid, type MarkedSaying } from '../../../service/assistant/said-of-todos/learn-said.ts';
import { SAID_KINDS, type SaidKind } from '../../../service/assistant/said-of-todos/read-said.ts';
import type { Weights } from '../../../service/language/regression.ts';
import { ALL_SENTENCES } from './all-sentences.ts';
import type { Everyday } from './everyday.ts';
import { TODOS } from './world.ts';

/** What people said in the world of `world.ts`, and what that means for its to-dos. */

const CONTENTS = TODOS.filter(({ done }) => !done).map(({ content }) => content);

/** Under the name of what becomes of which to-do */
function readTable(table: string): MarkedSaying[] {
  let [kind, content]: [SaidKind, string | undefined] = ['nothing', undefined];
  return table.split('\n').flatMap((line) => {
    const heading = /^# (?<name>\w+)(?:: (?<todo>.+))?$/.exec(line)?.groups;
    if (heading) [kind, content] = [SAID_KINDS.find((each) => each === heading.name) ?? 'nothing', heading.todo];
    return heading || !line ? [] : { text: line, kind, content };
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
  return { text: sentence.say, kind: kindOf(sentence, content), content };
}

export async function learnFromAll(): Promise<Weights> {
  const table = readTable(readFileSync(join(import.meta.dirname, 'said-of-todos.txt'), 'utf8'));
  return learnSaid(await examplesIn([...table, ...ALL_SENTENCES.filter(({ after }) => !after).map(toSaying)], CONTENTS));
}
