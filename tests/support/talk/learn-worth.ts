import { languageReader } from '../../../service/language/reader.ts';
import { type Example, learn, type Weights } from '../../../service/language/regression.ts';
import { spokenSentences } from '../../../service/language/talk/spoken-sentences.ts';
import { outcomesIn } from '../../../service/recaps/outcomes.ts';
import { type SpokenSentence, type Statement, statementsIn } from '../../../service/recaps/statements.ts';
import { WORTH_KINDS, WorthReader } from '../../../service/recaps/worth.ts';
import { allTalks, type IsAsked, lineJudge, type Noted, plain, type Talk, tells } from './noted-talks.ts';

/** Learns from talks with a colleague's notes which lines are worth telling, and judges that by talks that were left out. */

const WORD_MS = 350;
const TURN_MS = 400;

interface ReadTalk {
  readonly name: string;
  readonly talk: Talk;
  readonly statements: readonly Statement[];
  readonly examples: readonly Example[];
}

/** As the recogniser would hear it, with everybody's name, and the turn in which each sentence begins. */
async function sentencesOf({ names, turns }: Talk): Promise<(SpokenSentence & { readonly turn: number })[]> {
  const sentences: (SpokenSentence & { readonly turn: number })[] = [];
  let time = 0;
  for (const [at, { speaker, text }] of turns.entries()) {
    const startOf = (word: number) => time + word * WORD_MS;
    const words = text
      .split(' ')
      .map((word, place) => ({ text: word, startMs: startOf(place), endMs: startOf(place + 1), certainty: -900 }));
    time = startOf(words.length) + TURN_MS;
    const own = await spokenSentences(words, languageReader);
    sentences.push(...own.map((each) => ({ ...each, speaker: names[speaker - 1] ?? '', turn: at + 1 })));
  }
  return sentences;
}

/** So much of a note has to be in one statement, and others around it may tell the rest. */
const LEAST_TOLD = 0.5;

/** Of which kind the note is that it tells; nothing where it is only beside what was noted, or does no harm. */
function kindOf({ notes }: Talk, { text }: Statement, turn: number): number | undefined {
  const line = plain(text);
  const kinds: readonly (readonly Noted[])[] = [notes.decisions, notes.tasks, notes.questions, notes.figures];
  const near = kinds.flatMap((all, kind) =>
    all.flatMap(({ turns, says }) =>
      turns.includes(turn) ? { kind: kind + 1, told: says.filter((words) => tells(line, [words])).length / says.length } : [],
    ),
  );
  const [best] = near.toSorted((a, b) => b.told - a.told);
  if (best && best.told >= LEAST_TOLD) return best.kind;
  return best || notes.fine.includes(turn) ? undefined : 0;
}

async function readTalk(name: string, talk: Talk): Promise<ReadTalk> {
  const sentences = await sentencesOf(talk);
  const turns = new Map(sentences.map(({ startMs, turn }) => [startMs, turn]));
  const statements = await statementsIn(sentences);
  const reader = new WorthReader(statements, {});
  const examples = statements.flatMap((said, place) => {
    const kind = kindOf(talk, said, turns.get(said.startMs) ?? 0);
    return kind === undefined ? [] : { kind, features: reader.featuresAt(place) };
  });
  return { name, talk, statements, examples };
}

const LEARNING = { fewestTimes: 15, rounds: 10, decay: 0.0005, batch: 200, step: 0.05 };

const learnFrom = (talks: readonly ReadTalk[]): Weights =>
  learn(
    talks.flatMap(({ examples }) => examples),
    WORTH_KINDS.length,
    LEARNING,
  );

async function readAll(isAsked: IsAsked = () => true): Promise<ReadTalk[]> {
  const talks: ReadTalk[] = [];
  for (const [name, talk] of allTalks().filter(([name]) => isAsked(name))) talks.push(await readTalk(name, talk));
  return talks;
}

export const learnWorth = async (isAsked?: IsAsked): Promise<Weights> => learnFrom(await readAll(isAsked));

const PARTS = 5;
const MOST_LINES = 15;

/** What the lines tell of talks from which nothing was learned: of each kind of note, how many, and how many lines are bad. */
export async function judgeLeftOut(names: readonly string[]): Promise<Readonly<Record<string, string>>> {
  const talks = await readAll();
  const isAsked = ({ name }: ReadTalk) => names.length === 0 || names.includes(name);
  const sums = new Map<string, [part: number, all: number]>();
  const add = (name: string, all: readonly boolean[]) => {
    const [part, whole] = sums.get(name) ?? [0, 0];
    sums.set(name, [part + all.filter(Boolean).length, whole + all.length]);
  };
  for (let part = 0; part < PARTS; part++) {
    const weights = learnFrom(talks.filter((_, at) => at % PARTS !== part));
    for (const { talk, statements } of talks.filter((each, at) => at % PARTS === part && isAsked(each))) {
      const lines = await outcomesIn(statements, MOST_LINES, undefined, new WorthReader(statements, weights));
      const judge = lineJudge(talk);
      const judged = lines.map(({ kind, text }) => ({ kind, line: plain(text), ...judge(plain(text)) }));
      const { decisions, tasks, questions, figures } = talk.notes;
      for (const [kind, all] of Object.entries({ decisions, questions, figures })) {
        add(
          kind,
          all.map((noted) => judged.some(({ tells }) => tells.includes(noted))),
        );
      }
      const isTold = (task: (typeof tasks)[number]) =>
        judged.some(({ kind, line, tells }) => kind === 'promised' && tells.includes(task) && line.includes(plain(task.who).trimEnd()));
      add('tasks', tasks.map(isTold));
      add(
        'bad lines',
        judged.map(({ isGood }) => !isGood),
      );
    }
  }
  return Object.fromEntries([...sums].map(([name, [part, all]]) => [name, `${part} of ${all}, ${Math.round((100 * part) / all)} %`]));
}
