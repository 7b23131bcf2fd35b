import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { featuresOf, MESSAGE_KINDS, type MessageKind } from '../../../service/assistant/message-kinds/read-kind.ts';
import { languageReader } from '../../../service/language/reader.ts';
import { type Example, learn, type Weights } from '../../../service/language/regression.ts';
import { ALL_SENTENCES } from './all-sentences.ts';
import type { Everyday } from './everyday.ts';
import { readRoutineWork } from './learn-routine-work.ts';
import { SENTENCES as BEYOND } from './sentences/beyond-zelu.ts';
import { readLives } from './typed.ts';
import { TODOS } from './world.ts';

/** What each message of many people wants: of those who typed for a year, and of those who lived in the world of `world.ts`. */

interface Message {
  readonly text: string;
  readonly kind: MessageKind;
}

interface Person {
  readonly name: string;
  readonly todos: readonly string[];
  readonly messages: readonly Message[];
}

const LISTED = new Set(TODOS.map(({ content }) => content.toLowerCase()));

/** Nothing where it depends on what was said before, or nobody can know it. */
function kindOf({ todo, after, asks, cannot, isNote, says }: Everyday): MessageKind | undefined {
  if (after || asks) return undefined;
  if (cannot) return 'cannot';
  if (!todo) return says && !isNote ? 'ask' : 'tell';
  if (todo.gone) return 'remove';
  if (todo.done) return 'finish';
  return [todo.content].flat().some((content) => LISTED.has(content.toLowerCase())) ? 'change' : 'new';
}

/** Under the name of what becomes of which to-do. "Nothing" may be anything else. */
function readTable(table: string): Message[] {
  let kind: MessageKind | undefined;
  return table.split('\n').flatMap((text) => {
    const heading = /^# (?<name>\w+)/.exec(text)?.groups?.name;
    if (heading) kind = MESSAGE_KINDS.find((each) => each === heading);
    return heading || !text || !kind ? [] : { text, kind };
  });
}

function worldOfAda(): Person {
  const sentences = [...ALL_SENTENCES, ...BEYOND].flatMap((sentence) => {
    const kind = kindOf(sentence);
    return kind ? { text: sentence.say, kind } : [];
  });
  const table = readTable(readFileSync(join(import.meta.dirname, 'said-of-todos.txt'), 'utf8'));
  const todos = TODOS.filter(({ done }) => !done).map(({ content }) => content);
  return { name: ADA, todos, messages: [...new Map([...table, ...sentences].map((message) => [message.text, message])).values()] };
}
const ADA = 'Ada';

const TIMES = ['every weekday at 9', 'every friday', 'each morning', 'on the first of every month', 'before every meeting', 'mondays at 8'];

/** What Zelu is to tell again and again goes on nobody's list, though it sounds like that. */
function ordersOfRoutines(): Person {
  const work = readRoutineWork().filter(({ kind }) => kind > 0);
  const messages = work.map(({ text }, at) => {
    const time = TIMES[at % TIMES.length] ?? '';
    return { text: at % 2 ? `${text} ${time}` : `${time}, ${text}`, kind: 'ask' as const };
  });
  return { name: ROUTINES, todos: [], messages };
}
const ROUTINES = 'routines';

export interface Life {
  readonly name: string;
  readonly examples: readonly (Example & { readonly text: string })[];
}

/** There, other things are said more often than in a year of real life. */
const BESIDE = 'beside a life';

export async function examplesOfLives(): Promise<Life[]> {
  return Promise.all(
    [...readLives(), worldOfAda(), ordersOfRoutines()].map(async ({ name, todos, messages }) => {
      const read = await languageReader.read(messages.map(({ text }) => text));
      const examples = messages.map(({ text, kind }, at) => ({
        text,
        kind: MESSAGE_KINDS.indexOf(kind),
        features: [...featuresOf(text, todos, read[at] ?? []), ...(name === ADA || name === ROUTINES ? [BESIDE] : [])],
      }));
      return { name, examples };
    }),
  );
}

const LEARNING = { fewestTimes: 5, rounds: 20, decay: 0.0001, batch: 200, step: 0.1 };

export const learnFromLives = (lives: readonly Life[]): Weights =>
  learn(
    lives.flatMap(({ examples }) => examples),
    MESSAGE_KINDS.length,
    LEARNING,
  );

export const learnKinds = async (): Promise<Weights> => learnFromLives(await examplesOfLives());
