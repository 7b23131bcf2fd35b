import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { examplesIn, learnSaid, type MarkedSaying } from '../../../service/assistant/said-of-todos/learn-said.ts';
import { bestNamed, featuresOf, SAID_KINDS, type SaidKind } from '../../../service/assistant/said-of-todos/read-said.ts';
import { languageReader } from '../../../service/language/reader.ts';
import type { Example, Weights } from '../../../service/language/regression.ts';
import marked from '../oneself/marked.json' with { type: 'json' };
import { ALL_SENTENCES } from './all-sentences.ts';
import type { Everyday } from './everyday.ts';
import { SENTENCES as BEYOND } from './sentences/beyond-zelu.ts';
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

const DEEDS = ['Buy', 'Call', 'Repair', 'Order', 'Write to', 'Bring', 'Clean', 'Ask'];

/**
 * Who only tells of their life changes no to-do that happens to be about the same thing: "The landlord has a new dog", with
 * "Write to the landlord" on the list.
 */
async function examplesOfLives(): Promise<Example[]> {
  const messages = (marked as { text: string; facts: string[] }[]).filter(({ facts }) => facts.length > 0);
  const read = await languageReader.read(messages.map(({ text }) => text));
  return messages.flatMap(({ text }, at) => {
    const things = [...new Set((read[at] ?? []).filter(({ kind }) => kind === 'NOUN').map((word) => word.text))];
    const thing = things[at % things.length];
    const named = thing && bestNamed(text, [`${DEEDS[at % DEEDS.length]} the ${thing}`]);
    return named ? { kind: 0, features: featuresOf(text, named, read[at] ?? []) } : [];
  });
}

export async function learnFromAll(): Promise<Weights> {
  const table = readTable(readFileSync(join(import.meta.dirname, 'said-of-todos.txt'), 'utf8'));
  const sayings = [...table, ...[...ALL_SENTENCES, ...BEYOND].filter(({ after }) => !after).map(toSaying)];
  return learnSaid([...(await examplesIn(sayings, CONTENTS)), ...(await examplesOfLives())]);
}
