import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { readMarks } from '../../../service/assistant/new-todos/learn-new-todos.ts';
import { bestNamed } from '../../../service/assistant/said-of-todos/read-said.ts';
import { featuresOf, NEW_KINDS } from '../../../service/assistant/wants-todo/read-new.ts';
import { languageReader } from '../../../service/language/reader.ts';
import { learn, type Weights } from '../../../service/language/regression.ts';
import marked from '../oneself/marked.json' with { type: 'json' };
import { ALL_SENTENCES } from './all-sentences.ts';
import type { Everyday } from './everyday.ts';
import { readOrders } from './new-todos.ts';
import { SENTENCES as BEYOND } from './sentences/beyond-zelu.ts';
import judged from './wants-todo.json' with { type: 'json' };
import { TODOS } from './world.ts';

/** What people said in the world of `world.ts` and in lives of their own, and whether it puts something new on their list. */

const LISTED = new Set(TODOS.map(({ content }) => content.toLowerCase()));
const OPEN = TODOS.filter(({ done }) => !done).map(({ content }) => content);

const isNew = ({ todo }: Everyday): boolean =>
  todo !== undefined && !todo.done && !todo.gone && ![todo.content].flat().some((content) => LISTED.has(content.toLowerCase()));

/** Each text once. What was judged by itself counts more than what is known by where it stands. */
function allMessages(): Map<string, boolean> {
  const unclear = new Set(judged.unclear);
  const said = readFileSync(join(import.meta.dirname, 'said-of-todos.txt'), 'utf8').split('\n');
  const others = [...judged.other, ...said.filter((line) => line && !line.startsWith('# ')), ...marked.map(({ text }) => text)];
  const sentences = [...ALL_SENTENCES, ...BEYOND].filter((sentence) => !sentence.asks && !(sentence.after && isNew(sentence)));
  const messages = [
    ...others.map((text) => [text, false] as const),
    ...sentences.map((sentence) => [sentence.say, isNew(sentence)] as const),
    ...[...readOrders().map((line) => readMarks(line).text), ...judged.new].map((text) => [text, true] as const),
  ];
  return new Map(messages.filter(([text]) => !unclear.has(text)));
}

const LEARNING = { fewestTimes: 3, rounds: 20, decay: 0.0001, batch: 200, step: 0.1 };

export async function learnNew(): Promise<Weights> {
  const messages = [...allMessages()];
  const read = await languageReader.read(messages.map(([text]) => text));
  const examples = messages.map(([text, isNew], at) => ({
    kind: NEW_KINDS.indexOf(isNew ? 'new' : 'other'),
    features: featuresOf(text, bestNamed(text, OPEN)?.content, read[at] ?? []),
  }));
  return learn(examples, NEW_KINDS.length, LEARNING);
}
