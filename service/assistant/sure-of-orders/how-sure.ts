import { saidWords, setOf } from '../../language/phrases.ts';
import type { LanguageReader, ReadWord } from '../../language/reader.ts';
import type { Weights } from '../../language/regression.ts';
import { likely, rangeOf } from '../../language/talk/likely.ts';
import { isDateWord } from '../../language/when.ts';
import { nameShare } from '../new-todos/in-own-words.ts';
import { bestOf, isEnglish, isSettled, momentOf, type ReadTodo, readNewTodos } from '../new-todos/read-new-todo.ts';
import { readWishes, type Task, type Wish } from '../orders/read-wishes.ts';
import learnt from './weights.json' with { type: 'json' };

/**
 * Tells how sure it is that a new to-do was understood. Patterns and a learned reader read each order by themselves: where what comes
 * of it is none of the likely readings, or its name looks like no name, the user is asked first. How much each of these counts is
 * learned from orders of people whom the learned reader didn't know.
 */

const lettersOf = (text: string) => text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '');

/** What orders something, and is no part of it. */
const ORDERING =
  setOf(`remind reminder me my list to-do to-dos add put note write down please can could would will you i we have need want must set
  make sure forget let not do tell ping zelu hey hi thanks ok that it this on at in by for of to the a an and so am is are kindly`);
/** Behind these, something else is told. */
const BORDER = /[.!?;,]\s|\s(?:because|cause|so|but|as|they|he|she|it)\s/;

/** What an order that tells nothing else holds besides the name and the time: "thursday 630pm", "every yr". */
function leftOver(tasks: readonly Task[], text: string): string[] {
  if (BORDER.test(text)) return [];
  const used = new Set(tasks.flatMap(({ thing, time = '', repeat }) => saidWords(`${thing} ${time} ${repeat?.words ?? ''}`)));
  return saidWords(text).filter((word) => !used.has(word) && !ORDERING.has(word) && !isDateWord(word.replace(/s$/, '')));
}

const SHARES = [0.02, 0.1, 0.3, 0.5, 0.7, 0.85, 0.95];

const isAlike = (one: readonly Task[], other: readonly Task[], tell: (task: Task) => string) =>
  one.map(tell).join(';') === other.map(tell).join(';');
const nameOf = ({ thing }: Task) => lettersOf(thing);

export function featuresOf(tasks: readonly Task[], text: string, readings: readonly ReadTodo[], read: readonly ReadWord[]): string[] {
  const named = new Set(readings.filter((each) => isAlike(each.tasks, tasks, nameOf)));
  const timed = new Set(readings.filter((each) => isAlike(each.tasks, tasks, momentOf)));
  const share = (some: Iterable<ReadTodo>) =>
    rangeOf(
      [...some].reduce((sum, reading) => sum + reading.likely, 0),
      SHARES,
    );
  const agrees = (other: readonly Task[] = []) => [isAlike(other, tasks, nameOf), isAlike(other, tasks, momentOf)];
  const words = saidWords(tasks[0]?.thing ?? '');
  const left = leftOver(tasks, text);
  const isUnknown = (word: string) =>
    read.some(({ text: own, kind, isKnown }) => own.toLowerCase() === word && !isKnown && kind !== 'PROPN');
  const kindOf = (word: string | undefined) => read.find(({ text }) => text.toLowerCase() === word)?.kind;
  const names = tasks.map(({ thing }) => thing).join(' ');
  return [
    `name ${share(named)}`,
    `time ${share(timed)}`,
    `both ${share([...named].filter((reading) => timed.has(reading)))}`,
    `nearly ${rangeOf(bestOf(readings)?.likely ?? 0, SHARES)}`,
    `same name and time: ${agrees(readWishes(text).wishes)}, ${agrees(readings[0]?.tasks)}`,
    `so many: ${Math.min(tasks.length, 3)}`,
    `begins with ${kindOf(words[0])}`,
    // "Answer the letter of"
    `ends with ${kindOf(words.at(-1))}`,
    `words ${rangeOf(words.length, [2, 3, 6, 10, 16])}`,
    ...(/[,;:]/.test(names) ? ['has parts'] : []),
    ...(/\p{L}[.!?]/u.test(names) ? ['has sentences'] : []),
    ...(left.some((word) => /\d/.test(word)) ? ['leaves a number'] : []),
    ...(left.some((word) => /^\p{L}+$/u.test(word) && isUnknown(word)) ? ['leaves an unknown word'] : []),
  ];
}

/** Above, the user is asked: so, one right order in 29 is asked about, and four of seven wrong ones are. */
const DOUBTFUL = 0.25;

/** Whether these to-dos are surely what a text orders. */
export async function isSure(tasks: readonly Wish[], text: string, reader: Pick<LanguageReader, 'read'>): Promise<boolean> {
  const [read = []] = await reader.read([text]);
  if (tasks.every((task) => isSettled(task, text)) || !isEnglish(read)) return true;
  const readings = readNewTodos(text, read);
  const [task, ...others] = tasks;
  // "Creaking", for "The gate is creaking, oil it on Monday"
  if (task && others.length === 0 && readings.length > 0 && nameShare(task, readings) === 0) return false;
  return likely(featuresOf(tasks, text, readings, read), learnt as Weights) < DOUBTFUL;
}
