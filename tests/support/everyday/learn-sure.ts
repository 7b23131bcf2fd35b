import { learnNewTodos, markOf, readMarks } from '../../../service/assistant/new-todos/learn-new-todos.ts';
import { readNewTodos, taskFrom, withLikelyParts } from '../../../service/assistant/new-todos/read-new-todo.ts';
import { unitsOf } from '../../../service/assistant/new-todos/units.ts';
import { wishesIn } from '../../../service/assistant/new-todos/wishes-in.ts';
import { withNamedThing } from '../../../service/assistant/orders/name-things.ts';
import type { Task } from '../../../service/assistant/orders/read-wishes.ts';
import { featuresOf } from '../../../service/assistant/sure-of-orders/how-sure.ts';
import { readWanted } from '../../../service/assistant/wanted.ts';
import { readMoment } from '../../../service/language/moments.ts';
import { saidWords } from '../../../service/language/phrases.ts';
import { languageReader } from '../../../service/language/reader.ts';
import { type Example, learn, type Weights } from '../../../service/language/regression.ts';
import { asMeant } from '../../../service/language/typing.ts';
import { readOrders } from './new-todos.ts';

/** Reads each order as if its author were unknown, and learns what tells those that are read wrongly. */

/** People's orders stand together, so that each part holds other people's. */
const PARTS = 3;

const POINTING = /\b(?:it|them|him|her|his|their|one|some|she|he|they|its|that)\b/i;
const lettersOf = (name: string) => name.toLowerCase().replace(/\b(?:the|an?|my|our|some|to)\b|[^\p{L}\p{N}]/gu, '');
const MOST_MORE = 8;

/** Whether a name says what was marked. A few more words do no harm, and what it points at may be named. */
function isSameName(name: string, marked: string): boolean {
  if (lettersOf(name) === lettersOf(marked) || POINTING.test(marked)) return true;
  const more = name.slice(marked.length - 1);
  return lettersOf(name).startsWith(lettersOf(marked)) && !/[,.;:!?]/.test(more) && saidWords(more).length <= MOST_MORE;
}

/** Any will do, as two readings are compared. */
const NOW = Date.UTC(2027, 0, 13, 9) / 1000;

const momentOf = ({ time = '', repeat }: Task) => `${readMoment(time, NOW, 'UTC', repeat !== undefined)?.at} ${repeat?.recurrence}`;

/** An order, what was made of it by a reader that didn't know its author, and whether that was right. */
export interface ReadOrder extends Example {
  readonly text: string;
  readonly task: Task;
}

async function readOrder(line: string, weights: Weights): Promise<ReadOrder[]> {
  const { text: message, parts } = readMarks(line);
  const text = await asMeant(message, languageReader);
  const [written = [], read = []] = await languageReader.read([message, text]);
  const units = unitsOf(message, written);
  const marked = taskFrom(
    message,
    units,
    units.map(({ start }) => parts[start] ?? 'beside'),
  );
  const { wishes: ordered = [] } = await readWanted(text, languageReader);
  const [known] = ordered.length > 0 ? ordered : await wishesIn(text, languageReader, weights);
  if (!known || ordered.length > 1) return [];
  const task = await withNamedThing(await withLikelyParts(known, text, languageReader, weights), { reader: languageReader });
  const isRight = momentOf(task) === momentOf(marked) && isSameName(task.thing, marked.thing);
  return [{ text, task, kind: isRight ? 0 : 1, features: featuresOf({ known, task }, text, readNewTodos(text, read, weights), read) }];
}

export async function readAsUnknown(lines: readonly string[]): Promise<ReadOrder[]> {
  const orders: ReadOrder[] = [];
  for (let part = 0; part < PARTS; part++) {
    const isOwn = (_: string, at: number) => Math.floor((at * PARTS) / lines.length) === part;
    const weights = await learnNewTodos(lines.filter((line, at) => !isOwn(line, at)));
    for (const line of lines.filter(isOwn)) orders.push(...(await readOrder(line, weights)));
  }
  return orders;
}

const LEARNING = { fewestTimes: 10, rounds: 40, decay: 0.0003, batch: 200, step: 0.1 };

export async function learnSure(): Promise<Weights> {
  const lines = readOrders();
  return { [markOf(lines)]: [0, 0], ...learn(await readAsUnknown(lines), 2, LEARNING) };
}
