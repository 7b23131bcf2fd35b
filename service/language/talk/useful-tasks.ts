import { plainWords } from '../../../common/plain-words.ts';
import { beginningOf, count, tellingWords } from '../../timeline/topics.ts';
import type { Weights } from '../regression.ts';
import { readWhen } from '../when.ts';
import { likely, rangeOf } from './likely.ts';
import { isOther, type ReadSentence, type ReadSentences, type Said } from './read-sentences.ts';
import { featuresOf, TALK_KINDS, type TalkKind } from './read-talk.ts';
import type { TakenOn } from './taken-on.ts';
import learnt from './useful-tasks.json' with { type: 'json' };

/** Whether a colleague would have noted down what somebody takes on, learned from talks with such notes. */

const lengthOf = (text: string) => text.split(' ').length;

const BEFORE: readonly TalkKind[] = ['request', 'chat', 'promise', 'open', 'decision'];

/** What was said just before: what comes later isn't known while people talk. */
const marksBefore = ({ said, reading }: ReadSentence<Said>, own: Said, away: number): string[] =>
  [
    isOther(own, said) ? 'other speaker' : 'same speaker',
    said.end === '?' ? 'asks' : 'tells',
    ...BEFORE.map((kind) => `${kind}${rangeOf(reading[kind], [0.15, 0.5])}`),
  ].map((mark) => `(-${away}) ${mark}`);

/** So many sentences back people still talk about the same thing. */
const NEAR = 30;

/** How its words read alone, and whether people spoke of its things before. */
async function marksOfTask<T extends Said>(task: string, place: number, all: ReadSentences<T>): Promise<string[]> {
  const words = plainWords(task);
  const stems = new Set(tellingWords(words).map(beginningOf));
  const before = await all.between(place - NEAR, place);
  const said = count(before.flatMap(({ said }) => [...new Set(tellingWords(said.words).map(beginningOf))]));
  const known = [...stems].filter((stem) => said.has(stem)).length;
  const most = Math.max(0, ...[...stems].map((stem) => said.get(stem) ?? 0));
  return [
    ...featuresOf(words, false).map((word) => `"${word}"`),
    `stems${Math.min(5, stems.size)}`,
    // Where a talk begins, nobody has spoken of anything.
    ...(place < NEAR ? [] : [`known${Math.min(3, known)}`, `said${rangeOf(most, [1, 2, 3, 5, 8])}`]),
    /\p{L} \p{Lu}/u.test(task) ? 'names somebody' : 'names nobody',
  ];
}

/** What counts of a task that was taken on in the sentence at that place. `named` is the task as people write it. */
export async function featuresOfTask<T extends Said>(
  { kind, task, from, isOffered, isPointing }: TakenOn<T>,
  named: string,
  place: number,
  all: ReadSentences<T>,
): Promise<string[]> {
  const [own, ...before] = (await all.between(place - 2, place + 1)).toReversed();
  if (!own) return [];
  // "I can do that" takes on what stands in another sentence.
  const isOwn = from.place === place && own.clauses.length > 0;
  const lead = isOwn ? own.text.slice(0, from.start).toLowerCase().trim().split(' ') : ['(agrees)'];
  const features = [
    ...(await marksOfTask(named, place, all)),
    ...[isOffered ? 'offer' : kind, isPointing ? 'points' : 'names', `task words${rangeOf(lengthOf(task), [3, 4, 5, 7, 10])}`],
    readWhen(own.text, 0, '') ? 'has a time' : 'has no time',
    ...[`after "${lead.at(-1)}"`, `after "${lead.slice(-2).join(' ')}"`, lead.length <= 2 ? 'begins' : 'goes on'],
    ...TALK_KINDS.map((other) => `${other}${rangeOf(own.reading[other], [0.1, 0.3, 0.6])}`),
    `words${rangeOf(lengthOf(own.text), [4, 7, 11, 16])}`,
    ...before.flatMap((said, at) => marksBefore(said, own.said, at + 1)),
  ];
  return [...new Set(features)];
}

/** With a higher share, more is lost than foolish to-dos are saved. */
const LEAST = 0.4;

/** Whether a task with these features is worth a to-do. */
export const isUseful = (features: readonly string[], weights: Weights = learnt): boolean => likely(features, weights) >= LEAST;
