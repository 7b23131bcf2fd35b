import { lengthOf, type Statement } from './statements.ts';

/** What of a long talk is read in one go: statements that follow each other, without what tells nobody anything between them. */

export interface Passage {
  readonly from: readonly Statement[];
  /** How much more it tells than it costs to read. */
  readonly value: number;
}

/** Nobody reads on in a longer one. */
const MOST_WORDS = 60;
/** What is worth less is left out, and so are long sentences that tell little for their length. */
const LEAST_WORTH = 0.1;
const LEAST_WORTH_OF_WORD = 0.015;
/** What leads from one to the next may be worth less. */
const LEAST_BETWEEN = 0.05;
/** With more left out between them, two statements have nothing to do with each other. */
const MOST_LEFT_OUT = 8;
/** What a word costs whoever reads it, and a passage of its own, beside what they are worth. */
const COST_OF_WORD = 0.022;
const COST_OF_PASSAGE = 0.5;
/** A question belongs to its answer, what somebody says at once belongs together, and what only points at something to what is said before. */
const COST_OF_CUT = 0.3;
const COST_OF_POINTING = 0.15;
/** So soon people answer, and so much an answer has to be worth to be read with its question. */
const ANSWERED = 2;
const LEAST_OF_ANSWER = 0.2;

const isVague = ({ points, things, stems }: Statement) => points !== undefined || (things.length === 0 && stems.size < 2);

/** "If they get here on Monday, then I —" */
const BROKEN_OFF = /(?:[—–-] ?[.?!]?|\.\.|…|\s\.)$/u;
/** What is said in passing: "Ten! Please, ten." */
const FILLER = /^(?:yes|no|okay|yeah|sorry|please|then|oh|ah|the|a|wait|it['’]s)$/iu;
const LONGEST_ECHO = 8;

/** "Six euros?", "When?": whether another statement has all the words of a question. Who says again what was settled settles it. */
function isEcho(said: Statement, place: number, all: readonly Statement[]): boolean {
  const words = said.words.toLowerCase().split(' ');
  return (
    said.isQuestion &&
    words.length <= LONGEST_ECHO &&
    all.some((other, at) => {
      const known = other.words.toLowerCase().split(' ');
      const isLonger = known.length > words.length || (known.length === words.length && at < place);
      return isLonger && words.every((word) => FILLER.test(word) || known.includes(word));
    })
  );
}

interface Kept {
  readonly said: Statement;
  readonly place: number;
  readonly worth: number;
}

/** What is worth reading, with the questions that it answers and what stands between. */
function keptOf(all: readonly Statement[], worth: readonly number[]): Kept[] {
  const worthAt = (place: number) => worth[place] ?? 0;
  const isAnswered = (place: number) =>
    all
      .slice(place + 1, place + 1 + ANSWERED)
      .some((said, at) => said.speaker !== all[place]?.speaker && worthAt(place + 1 + at) >= LEAST_OF_ANSWER);
  const isWorth = all.map(
    (said, place) =>
      worthAt(place) >= Math.max(LEAST_WORTH, LEAST_WORTH_OF_WORD * lengthOf(said)) || (said.isQuestion && isAnswered(place)),
  );
  const isBetween = (place: number) => isWorth[place - 1] && isWorth[place + 1] && worthAt(place) >= LEAST_BETWEEN;
  return all.flatMap((said, place) =>
    !BROKEN_OFF.test(said.text) && (isWorth[place] || isBetween(place)) ? { said, place, worth: worthAt(place) } : [],
  );
}

/**
 * The passages that together tell the most for what they cost to read, in their order. `worth` is that of each statement, and
 * `subjects` tells which belong together, for no passage goes on from one subject to the next.
 */
export function passagesIn(all: readonly Statement[], worth: readonly number[], subjects: readonly number[] = []): Passage[] {
  const kept = keptOf(all, worth);
  const isApart = (one: Kept, next: Kept | undefined) =>
    next !== undefined && (next.place - one.place > MOST_LEFT_OUT + 1 || subjects[next.place] !== subjects[one.place]);
  const costOfCut = (at: number) => {
    const [last, next] = [kept[at - 1], kept[at]];
    if (!last || !next) return 0;
    const isAsked = last.said.isQuestion && next.place - last.place <= ANSWERED;
    const goesOn = last.said.speaker === next.said.speaker && next.place - last.place === 1;
    return isAsked || goesOn ? COST_OF_CUT : 0;
  };
  /** The most that all before each place are worth, and where the last passage begins that ends there. */
  const best = [0];
  const begins: (number | undefined)[] = [undefined];
  for (let end = 1; end <= kept.length; end++) {
    let most = best[end - 1] ?? 0;
    let from: number | undefined;
    let [words, value] = [0, 0];
    for (let at = end - 1; at >= 0; at--) {
      const one = kept[at] as Kept;
      words += lengthOf(one.said);
      value += one.worth;
      if (at < end - 1 && (words > MOST_WORDS || isApart(one, kept[at + 1]))) break;
      const cost = COST_OF_WORD * words + COST_OF_PASSAGE + costOfCut(at) + costOfCut(end) + COST_OF_POINTING * Number(isVague(one.said));
      const sum = (best[at] ?? 0) + value - cost;
      if (sum > most) [most, from] = [sum, at];
    }
    best.push(most);
    begins.push(from);
  }
  const passages: Passage[] = [];
  for (let end = kept.length; end > 0; ) {
    const from = begins[end];
    if (from !== undefined) {
      const said = kept.slice(from, end).map((one) => one.said);
      passages.unshift({ from: said.filter((each, at) => !isEcho(each, at, said)), value: (best[end] ?? 0) - (best[from] ?? 0) });
    }
    end = from ?? end - 1;
  }
  return passages;
}
