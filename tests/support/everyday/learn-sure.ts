import { asRead, learnNewTodos, type Marked, markOf, partsOfUnits } from '../../../service/assistant/new-todos/learn-new-todos.ts';
import { readNewTodos, tasksFrom } from '../../../service/assistant/new-todos/read-new-todo.ts';
import { unitsOf } from '../../../service/assistant/new-todos/units.ts';
import { wishesIn } from '../../../service/assistant/new-todos/wishes-in.ts';
import { withNamedThing } from '../../../service/assistant/orders/name-things.ts';
import type { Task } from '../../../service/assistant/orders/read-wishes.ts';
import { featuresOf } from '../../../service/assistant/sure-of-orders/how-sure.ts';
import { readMoment } from '../../../service/language/moments.ts';
import { languageReader } from '../../../service/language/reader.ts';
import { type Example, learn, type Weights } from '../../../service/language/regression.ts';
import { newIn, readOrders, readPlainOrders } from './new-todos.ts';
import { readLives } from './typed.ts';

/** Reads each order as if its author were unknown, and learns what tells those that are read wrongly. */

const PARTS = 2;

const POINTING = /\b(?:it|them|him|her|his|their|one|some|she|he|they|its|that)\b/i;
const lettersOf = (name: string) => name.toLowerCase().replace(/\b(?:the|an?|my|our|some|to)\b|[^\p{L}\p{N}]/gu, '');
/** In letters. */
const MOST_MORE = 45;

/** Whether a name says what was marked. A few more words do no harm, and what it points at may be named. */
function isSameName(name: string, marked: string): boolean {
  const [own, right] = [lettersOf(name), lettersOf(marked)];
  return own === right || POINTING.test(marked) || (own.includes(right) && own.length < right.length + MOST_MORE);
}

/** Any will do, as two readings are compared. */
const NOW = Date.UTC(2027, 0, 13, 9) / 1000;

const momentOf = ({ time = '', repeat }: Task) => `${readMoment(time, NOW, 'UTC', repeat !== undefined)?.at} ${repeat?.recurrence}`;

/** An order, what was made of it by a reader that didn't know its author, and whether that was right. */
export interface ReadOrder extends Example {
  readonly text: string;
  readonly tasks: readonly Task[];
}

async function readOrder(line: Marked, weights: Weights): Promise<ReadOrder> {
  const { text, parts } = line;
  const [read = []] = await languageReader.read([text]);
  const units = unitsOf(text, read);
  const marked = tasksFrom(text, units, partsOfUnits(units, parts));
  const wishes = await wishesIn(text, languageReader, weights);
  const tasks = await Promise.all(wishes.map((wish) => withNamedThing(wish, { reader: languageReader })));
  const isRight =
    tasks.length === marked.length &&
    marked.every((each, at) => {
      const task = tasks[at];
      return task && momentOf(task) === momentOf(each) && isSameName(task.thing, each.thing);
    });
  return { text, tasks, kind: isRight ? 0 : 1, features: featuresOf(tasks, text, readNewTodos(text, read, weights), read) };
}

/** What the people of one part typed, read by a reader that knows only the others. */
export async function readPart(part: number): Promise<ReadOrder[]> {
  const isOwn = (_: unknown, at: number) => at % PARTS === part;
  const lives = readLives();
  const weights = await learnNewTodos([...readPlainOrders(), ...newIn(lives.filter((life, at) => !isOwn(life, at)))]);
  const orders: ReadOrder[] = [];
  for (const line of await asRead(newIn(lives.filter(isOwn)))) orders.push(await readOrder(line, weights));
  return orders;
}

const LEARNING = { fewestTimes: 10, rounds: 40, decay: 0.0003, batch: 200, step: 0.1 };

export const learnFrom = (orders: readonly ReadOrder[]): Weights => ({
  [markOf(readOrders())]: [0, 0],
  ...learn(orders, 2, LEARNING),
});

export async function learnSure(): Promise<Weights> {
  const parts: ReadOrder[][] = [];
  for (let part = 0; part < PARTS; part++) parts.push(await readPart(part));
  return learnFrom(parts.flat());
}
