import { languageReader } from '../../../service/language/reader.ts';
import { readWhole, type Sentence } from '../../../service/language/talk/spoken-sentences.ts';
import { chapterTitles, nameOf, peopleIn, titleChoices } from '../../../service/timeline/chapter-titles.ts';
import type { Clues, ClueWeights } from '../../../service/timeline/clues.ts';
import { newSubjects, type Spoken, subjectClues } from '../../../service/timeline/subjects.ts';
import { allTalks, type IsAsked, plain, type Talk, tells } from './noted-talks.ts';

/** Learns where chapters begin, and what names them, from talks that people have divided. */

interface DividedTalk extends Pick<Talk, 'names'> {
  readonly sentences: readonly (Spoken & Sentence & { readonly turn: number })[];
  /** The turns with which they begin, and the words of which one has to stand in their titles. */
  readonly chapters: Talk['notes']['chapters'];
}

export const readDivided = (isAsked: IsAsked = () => true): Promise<DividedTalk[]> =>
  Promise.all(
    allTalks()
      .filter(([name]) => isAsked(name))
      .map(async ([, { names, turns, notes }]) => {
        const speech = await readWhole(
          turns.map(({ text }) => ({ words: text, startMs: 0, endMs: 0 })),
          languageReader,
        );
        const sentences = speech.flatMap((said, at) =>
          said.sentences.map((each, place) => ({ ...each, isFirst: place === 0, turn: at + 1 })),
        );
        return { names, sentences, chapters: notes.chapters };
      }),
  );

interface Example {
  readonly clues: Clues;
  readonly isRight: boolean;
}

/** What stands in fewer examples only explains just these. */
const FEWEST_TIMES = 20;
const ROUNDS = 150;
const STEP = 0.4;
/** How far a weight is drawn back to 0 in each round. */
const DECAY = 0.0005;

/** A regression whose steps get smaller where they were large before. */
function learnClues(examples: readonly Example[]): ClueWeights {
  const times = new Map<string, number>();
  for (const [name] of examples.flatMap(({ clues }) => clues)) times.set(name, (times.get(name) ?? 0) + 1);
  const known = ['', ...[...times].flatMap(([name, count]) => (count < FEWEST_TIMES ? [] : name)).toSorted()];
  const places = new Map(known.map((name, place) => [name, place]));
  const rows = examples.map(({ clues, isRight }) => ({
    isRight,
    clues: [['', 1] as const, ...clues].flatMap(([name, amount]) => {
      const place = places.get(name);
      return place === undefined || amount === 0 ? [] : { place, amount };
    }),
  }));
  const weights = new Float64Array(known.length);
  const squares = new Float64Array(known.length).fill(1e-6);
  for (let round = 0; round < ROUNDS; round++) {
    const slopes = weights.map((weight, at) => (at === 0 ? 0 : weight * DECAY * rows.length));
    for (const { clues, isRight } of rows) {
      const sum = clues.reduce((all, { place, amount }) => all + (weights[place] ?? 0) * amount, 0);
      const slope = 1 / (1 + Math.exp(-sum)) - Number(isRight);
      for (const { place, amount } of clues) slopes[place] = (slopes[place] ?? 0) + slope * amount;
    }
    for (const [at, slope] of slopes.entries()) {
      squares[at] = (squares[at] ?? 0) + slope ** 2;
      weights[at] = (weights[at] ?? 0) - (STEP * slope) / Math.sqrt(squares[at] ?? 1);
    }
  }
  return Object.fromEntries(known.map((name, place) => [name, Math.round((weights[place] ?? 0) * 100)]));
}

/** Whoever divides a talk may do so some turns sooner or later. */
const NEAR = 4;

const subjectExamples = ({ sentences, chapters }: DividedTalk): Example[] =>
  subjectClues(sentences).flatMap((clues, place) => {
    const { turn = 0, isFirst = false } = sentences[place] ?? {};
    const isRight = isFirst && chapters.some(({ from }) => from === turn);
    // What stands beside a border is no example of either.
    return isRight || !chapters.some(({ from }) => Math.abs(from - turn) <= NEAR) ? { clues, isRight } : [];
  });

export const learnSubjects = (talks: readonly DividedTalk[]): ClueWeights => learnClues(talks.flatMap(subjectExamples));

const partsOf = <Sentence>(sentences: readonly Sentence[], starts: readonly number[]): (readonly Sentence[])[] =>
  starts.map((start, at) => sentences.slice(start, starts[at + 1]));

const isNamedIn = (title: string, names: Parameters<typeof tells>[1]) => tells(plain(title).toLowerCase(), names);

const bordersOf = ({ sentences, chapters }: DividedTalk) => chapters.map(({ from }) => sentences.findIndex(({ turn }) => turn >= from));

function titleExamples(talk: DividedTalk): Example[] {
  const people = peopleIn(talk.sentences, talk.names);
  return partsOf(talk.sentences, bordersOf(talk)).flatMap((chapter, at) => {
    const names = talk.chapters[at]?.names ?? [];
    const examples = titleChoices(chapter, people).map((choice) => ({ clues: choice.clues, isRight: isNamedIn(nameOf(choice), names) }));
    return examples.some(({ isRight }) => isRight) ? examples : [];
  });
}

export const learnTitles = (talks: readonly DividedTalk[]): ClueWeights => learnClues(talks.flatMap(titleExamples));

/** So many times, a part of the talks is left out and judged by what the others teach. */
const PARTS = 5;

/** How many chapters are found in talks that nothing was learned from, and how many of them are right. */
export function judgeLearning(talks: readonly DividedTalk[], onTitle: (title: string, isRight: boolean) => void = () => {}) {
  const sums = { noted: 0, found: 0, 'in the right place': 0, 'with the right title, too': 0, 'right titles if all places were right': 0 };
  for (let part = 0; part < PARTS; part++) {
    const isOut = (_: unknown, at: number) => at % PARTS === part;
    const learned = talks.filter((talk, at) => !isOut(talk, at));
    const [subjects, titles] = [learnSubjects(learned), learnTitles(learned)];
    for (const talk of talks.filter(isOut)) {
      const { names: speakers, sentences, chapters } = talk;
      const starts = [0, ...newSubjects(sentences, true, {}, subjects)];
      const named = chapterTitles(partsOf(sentences, starts), speakers, 0, titles);
      const found = starts.flatMap((start, at) => (named[at] ? { turn: sentences[start]?.turn ?? 0, title: named[at] } : []));
      const near = chapters.map(({ from }) => found.filter(({ turn }) => Math.abs(turn - from) <= NEAR));
      const noted = chapterTitles(partsOf(sentences, [0, ...bordersOf(talk)]), speakers, 1, titles);
      sums.noted += chapters.length;
      sums.found += found.length;
      sums['in the right place'] += near.filter((all) => all.length > 0).length;
      sums['with the right title, too'] += chapters.filter(({ names }, at) =>
        near[at]?.some(({ title }) => isNamedIn(title, names)),
      ).length;
      sums['right titles if all places were right'] += chapters.filter(({ names }, at) => isNamedIn(noted[at] ?? '', names)).length;
      for (const { title, turn } of found)
        onTitle(
          title,
          chapters.some(({ from, names }) => Math.abs(turn - from) <= NEAR && isNamedIn(title, names)),
        );
    }
  }
  return sums;
}

/** A line for each clue, so that a change can be read. */
export const writeWeights = (weights: ClueWeights): string =>
  `{\n${Object.entries(weights)
    .map(([clue, weight]) => `  ${JSON.stringify(clue)}: ${weight}`)
    .join(',\n')}\n}\n`;
