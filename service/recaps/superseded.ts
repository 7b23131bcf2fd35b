import { dropsLast, unwantedIn } from '../language/talk/taken-back.ts';
import type { Candidate } from './outcome-lines.ts';
import type { Statement } from './statements.ts';

/** Which lines of a recap say nothing any more: something else was settled later, or another line has it all. */

/** They do it so soon. */
const CANCEL_SENTENCES = 25;

const isCancelled = ({ kind, place }: Candidate, all: readonly Statement[]) =>
  kind !== 'open' && all.slice(place + 1, place + 1 + CANCEL_SENTENCES).some(({ text, isQuestion }) => !isQuestion && dropsLast(text));

const NEGATIVE = /n['’]t\b|\b(?:not|no longer|instead|rather|never)\b|\b(?:leave|wait)\b.* (?:till|until)\b/iu;
/** So soon people tell each other. */
const GONE_SENTENCES = 150;
const sharesStem = (one: readonly Statement[], other: readonly Statement[]) =>
  one.some(({ stems }) => [...stems].some((stem) => other.some((said) => said.stems.has(stem))));

/** What somebody doesn't want any more, after each statement that says so. */
export interface Unwanted {
  readonly place: number;
  readonly words: string;
}

export const unwantedAmong = (all: readonly Statement[]): Unwanted[] =>
  all.flatMap(({ text, isQuestion }, place) => {
    const words = isQuestion ? undefined : unwantedIn(text);
    return words ? { place, words } : [];
  });

/** Whether people came to want nothing of it. */
function isUnwanted({ kind, place }: Candidate, all: readonly Statement[], unwanted: readonly Unwanted[]): boolean {
  const { things = [] } = all[place] ?? {};
  if (things.length === 0 || (kind !== 'decided' && kind !== 'promised')) return false;
  const nouns = things.map((thing) => ` ${thing.toLowerCase().split(' ').at(-1)} `);
  return unwanted.some((later) => later.place > place && nouns.some((noun) => later.words.includes(noun)));
}

/** Whether something else was decided later, because of what speaks against the first. */
function isReplaced(one: Candidate, other: Candidate): boolean {
  if (one.kind !== 'decided' || other.kind !== 'decided' || other.place <= one.place) return false;
  const own = one.from.slice(-1);
  const about = own.some(({ things }) => things.length > 0) ? own : one.from;
  return sharesStem(
    about,
    other.from.filter(({ text }) => NEGATIVE.test(text)),
  );
}

/** Whether a later statement gives another date or sum for the same thing. */
function isOutdated(one: Candidate, other: Candidate): boolean {
  if (other.place <= one.place || one.kind === 'promised' || one.kind === 'open' || other.kind === 'open') return false;
  const [own, later] = [one.from.at(-1)?.figures ?? [], other.from.at(-1)?.figures ?? []];
  const isOther = own.some(({ kind, value }) => {
    // Two things can be counted.
    const others = kind === 'count' || kind === 'length' ? [] : later.filter((figure) => figure.kind === kind);
    return others.length > 0 && others.every((figure) => figure.value !== value);
  });
  return isOther && sharesStem(one.from.slice(-2), other.from.slice(-1));
}

/** So people say that a train or a date is none any more. */
const GONE = /\b(?:full|gone|sold out|cancell?ed|taken)\b/iu;

const isGone = ({ kind, place, from }: Candidate, all: readonly Statement[]) =>
  (kind === 'decided' || kind === 'named') &&
  all
    .slice(place + 1, place + 1 + GONE_SENTENCES)
    .some(
      ({ text, figures }) => GONE.test(text) && figures.some(({ value }) => from.at(-1)?.figures.some((figure) => figure.value === value)),
    );

/** Whether the later line has all that is read in the other one. */
const isWithin = (one: Candidate, other: Candidate, all: readonly Statement[]) =>
  other !== one &&
  (one.kind === other.kind ? one.kind !== 'promised' || one.from.at(-1)?.speaker === other.from.at(-1)?.speaker : one.kind === 'named') &&
  other.from.includes(all[one.place] as Statement) &&
  (one.place < other.place || !one.from.includes(all[other.place] as Statement));

/** Whether it says nothing that the other one doesn't: people repeat themselves. */
function isRepeated(one: Candidate, other: Candidate): boolean {
  if (other === one || one.kind !== other.kind) return false;
  const [own, known] = [one.from.at(-1), other.from.at(-1)] as [Statement, Statement];
  if (one.text === other.text) return other.place < one.place;
  const isKnown =
    own.stems.size > 0 &&
    [...own.stems].every((stem) => known.stems.has(stem)) &&
    own.figures.every(({ value }) => known.figures.some((figure) => figure.value === value));
  return isKnown && (other.place < one.place || known.stems.size > own.stems.size);
}

/** Whether it doesn't hold any more, given all that came of the talk. */
export const isOver = (
  one: Candidate,
  all: readonly Candidate[],
  statements: readonly Statement[],
  unwanted: readonly Unwanted[],
): boolean =>
  isCancelled(one, statements) ||
  isGone(one, statements) ||
  isUnwanted(one, statements, unwanted) ||
  all.some((other) => isReplaced(one, other) || isOutdated(one, other));

/** Whether another line tells it as well. */
export const isTold = (one: Candidate, others: Iterable<Candidate>, statements: readonly Statement[]): boolean =>
  [...others].some((other) => isWithin(one, other, statements) || isRepeated(one, other));
