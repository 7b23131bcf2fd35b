import { languageReader } from '../../../service/language/reader.ts';
import { type Example, learn, type Weights } from '../../../service/language/regression.ts';
import { explanationsOf } from '../../../service/language/talk/explained-by.ts';
import { ReadSentences } from '../../../service/language/talk/read-sentences.ts';
import { newTasks } from '../../../service/language/talk/same-tasks.ts';
import { readTasks, tasksIn } from '../../../service/language/talk/spoken-requests.ts';
import { readWhole } from '../../../service/language/talk/spoken-sentences.ts';
import { takenOnIn } from '../../../service/language/talk/taken-on.ts';
import { allTalks, type IsAsked, plain, type Talk, tells } from './noted-talks.ts';

/** Learns from talks with a colleague's notes which tasks are worth a to-do, and judges that by talks that were left out. */

const LEARNING = { fewestTimes: 8, rounds: 40, decay: 0.1, batch: 500, step: 0.1 };

const TURN_MS = 10_000;

/** Each with the turn in which it was said. */
async function sentencesOf({ turns }: Talk) {
  const texts = turns.map(({ text }, at) => ({ words: text, startMs: at * TURN_MS, endMs: (at + 1) * TURN_MS }));
  const speech = await readWhole(texts, languageReader);
  return speech.flatMap(({ sentences }, at) => sentences.map((said) => ({ ...said, speaker: turns[at]?.speaker, turn: at + 1 })));
}

/** Learns which sentence explains a task: one that its note names, or that has the words which the task lacks. */
export async function learnExplanations(): Promise<Weights> {
  const examples: Example[] = [];
  for (const [, talk] of allTalks()) {
    const sentences = await sentencesOf(talk);
    const all = new ReadSentences(sentences, languageReader);
    for (const [place, { turn }] of sentences.entries()) {
      const noted = talk.notes.tasks.filter(({ turns }) => turns.includes(turn));
      for (const taken of noted.length > 0 ? await takenOnIn(place, all) : []) {
        const missing = noted.flatMap(({ says }) => says.filter((words) => !tells(plain(taken.task), [words])));
        for (const { said, text, features } of await explanationsOf(taken, all)) {
          const explains = noted.some(({ turns }) => turns.includes(said.turn)) || missing.some((words) => tells(plain(text), [words]));
          examples.push({ kind: Number(explains), features });
        }
      }
    }
  }
  return learn(examples, 2, { ...LEARNING, fewestTimes: 15, decay: 0.02 });
}

interface ReadTalk {
  readonly talk: Talk;
  readonly sentences: Awaited<ReturnType<typeof sentencesOf>>;
  readonly examples: readonly Example[];
}

async function readTalk(talk: Talk): Promise<ReadTalk> {
  const sentences = await sentencesOf(talk);
  const all = new ReadSentences(sentences, languageReader);
  const examples: Example[] = [];
  for (const place of sentences.keys()) {
    for (const { task, features } of await readTasks(place, all, languageReader)) {
      const line = plain(task);
      examples.push({ kind: Number(talk.notes.tasks.some(({ says }) => tells(line, says))), features });
    }
  }
  return { talk, sentences, examples };
}

const learnFrom = (talks: readonly ReadTalk[]): Weights =>
  learn(
    talks.flatMap(({ examples }) => examples),
    2,
    LEARNING,
  );

const readAll = (isAsked: IsAsked = () => true) => Promise.all(allTalks().flatMap(([name, talk]) => (isAsked(name) ? readTalk(talk) : [])));

export const learnTasks = async (isAsked?: IsAsked): Promise<Weights> => learnFrom(await readAll(isAsked));

const PARTS = 13;

/** How many of the noted tasks are found in talks from which nothing was learned, and how many of those that are found aren't noted. */
export async function judgeLeftOut(): Promise<Readonly<Record<string, string>>> {
  const talks = await readAll();
  const sums = { noted: 0, told: 0, found: 0, bad: 0 };
  for (let part = 0; part < PARTS; part++) {
    const weights = learnFrom(talks.filter((_, at) => at % PARTS !== part));
    for (const { talk, sentences } of talks.filter((_, at) => at % PARTS === part)) {
      const found = await newTasks(await tasksIn(sentences, languageReader, 0, weights), [], languageReader);
      const lines = found.map(({ task }) => plain(task));
      const { tasks } = talk.notes;
      sums.noted += tasks.length;
      sums.told += tasks.filter(({ says }) => lines.some((line) => tells(line, says))).length;
      sums.found += lines.length;
      sums.bad += lines.filter((line) => !tasks.some(({ says }) => tells(line, says))).length;
    }
  }
  return { told: `${sums.told} of ${sums.noted}`, bad: `${sums.bad} of ${sums.found}` };
}
