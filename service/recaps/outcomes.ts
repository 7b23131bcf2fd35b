import { setImmediate as nextTurn } from 'node:timers/promises';
import { WEEKDAY } from '../language/date-words.ts';
import { Contexts, needsContext, saysWhat } from './context.ts';
import { withoutFigures } from './figures.ts';
import type { Statement } from './statements.ts';

/** What came of a talk: what was decided, who promised what, what stayed open, and what dates and numbers were named. */

const KINDS = ['decided', 'promised', 'open', 'answered', 'named'] as const;
export type Outcome = (typeof KINDS)[number];

export interface OutcomeLine {
  readonly kind: Outcome;
  readonly text: string;
  /** How much it tells. */
  readonly weight: number;
  readonly from: readonly Statement[];
}

/** How sure the reader has to be of each. */
export const LEAST = { decision: 0.4, promise: 0.4, request: 0.35, open: 0.5, fact: 0.45, turn: 0.3, unsaid: 0.75, unclear: 0.6 };

const AGREES =
  /^(?:yes|yeah|yep|sure|of course|okay|ok|fine|agreed|deal|definitely|absolutely|exactly|gladly|no problem|will do|good|great|perfect|lovely|brilliant|same here|me too|works for me|sounds good|that works|that['’]s (?:fine|good|fair|great|perfect|an? (?:good|great|nice))|i like that|(?:\S+ ){1,2}(?:fair|fine)\b|i think (?:that['’]s|so)|i['’]d love that)\b/iu;
const REQUEST = /\b(?:can|could|would|will) (?:you|somebody|someone|anybody|anyone) (?!hear|see|believe|imagine)\p{L}+/iu;
const OFFER = /\b(?:should|shall|do you want me to|can) i\b(?! (?:have|think|go|say|ask you)\b)/iu;
const PROPOSAL =
  /^(?:what if|how about|what about (?:just )?an? |why don['’]t we|shall we|should we|could we|can we|let['’]s|we could|everybody (?:okay|fine) with)\b/iu;
/** Whoever asks so waits for a date or a number. */
const ASKS_FIGURE =
  /\b(?:when|what time|what day|which day|how (?:much|many|long|old|far|big)|what (?:does|did|do|would|will) .*\bcosts?|until when)\b/iu;
const HAS_FIGURE = /\d|\b(?:noon|midnight|monday|tuesday|wednesday|thursday|friday|saturday|sunday)\b/iu;

const YES_OR_NO_QUESTION = /^(?:is|are|was|were|do|does|did|has|have|will|can)\b/iu;
const YES_OR_NO = /^(?:yes|yeah|yep|no|nope)\b/iu;

/** Sooner or later people answer something else. */
const ANSWER_SENTENCES = 3;

interface Candidate extends OutcomeLine {
  /** That of the statement that it is made of. */
  readonly place: number;
}

const isAgreement = ({ text }: Statement) => AGREES.test(text);
const takesOn = (said: Statement) => isAgreement(said) || said.reading.promise > LEAST.promise;
const hasFigure = ({ text, figures }: Statement) => figures.length > 0 || HAS_FIGURE.test(text);

/** "I" is whoever speaks. */
const SPEAKS_OF_SELF = /\b(?:I|[Mm]y|[Mm]e|[Mm]ine)\b/u;

/** The statements one after the other, with the names of those who speak where it matters. */
function quote(from: readonly Statement[], isLastNamed: boolean): string {
  let shown = '';
  return from
    .map(({ speaker, text }, at) => {
      const isDue = shown !== '' || SPEAKS_OF_SELF.test(text) || (isLastNamed && at === from.length - 1);
      if (speaker === shown || !speaker || !isDue) return text;
      shown = speaker;
      return `${speaker}: ${text}`;
    })
    .join(' ');
}

const ONLY_FIGURE = new RegExp(
  `^(?:(?:${WEEKDAY}s?|at|on|by|in|from|the|half|past|quarter|to|of|noon|o['’]clock|[ap]m|about|around|yes|yeah|then|okay)\\b|[,.]|\\s)*$`,
  'iu',
);
/** "Six, then": the figure stands where it was named first. */
const isOnlyFigure = ({ words }: Statement) => ONLY_FIGURE.test(withoutFigures(words));

const SETTLED = /\b(?:decided|agreed|settled|chosen|chose)\b/iu;
const isHistory = (text: string) => PAST.test(text) && !SETTLED.test(text);

/** Who takes something on mostly says so, and seldom in other ways. */
const TAKES_ON =
  /\b(?:i|we|you)(?:['’]ll| will| can| could| have to| need to|['’]m going to|['’]d be happy to)\b(?! (?:hear|see|imagine|remember)\b)|\blet me\b|\b(?:leave|give) (?:it|that|them|the \p{L}+) to me\b|\bon me\b|\bmy job\b|\bcount me in\b|\bwill do\b/iu;

/** So people steer the talk itself. */
const ABOUT_TALK =
  /\blet['’]?s (?:get (?:going|started|back)|start|begin|see|move on|go on|talk|look|wait a)\b|\bcome back to (?:that|it|this)\b|\bnot (?:do|talk about|discuss) (?:that|this|it) (?:now|today|tonight)\b/iu;
/** "Okay then." */
const SAYS_MORE = /\S+ \S+ \S|\d/u;

/** What people say of themselves, and what was so before, is seldom looked up. */
const PERSONAL = /\b(?:i|me|my|you|your)\b/iu;
const PAST =
  /\b(?:was|were|had|did|last|ago|came|went|got|gave|took|told|said|saw|made|kept|broke|died|thought|\p{L}{2,}(?<!need|clos|book|us|includ|allow)ed)\b/iu;

class OutcomeReader {
  readonly #all: readonly Statement[];
  readonly #contexts: Contexts;

  constructor(all: readonly Statement[]) {
    this.#all = all;
    this.#contexts = new Contexts(all);
  }

  /** What comes of the statement at that place, alone or with the reply to it. */
  at(place: number): Candidate | undefined {
    const said = this.#all[place];
    if (!said) return undefined;
    const { reading, text, isQuestion } = said;
    if (ABOUT_TALK.test(text) || isOnlyFigure(said) || text.endsWith('..') || !SAYS_MORE.test(text)) return undefined;
    if (reading.request > LEAST.request || REQUEST.test(text)) {
      const reply = this.#replyTo(place, takesOn);
      if (reply) return this.#line('promised', place, reading.request + 0.5, reply);
    }
    if (isQuestion && OFFER.test(text) && this.#replyTo(place, isAgreement)) return this.#line('promised', place, 0.6);
    if (PROPOSAL.test(text) && reading.turn < LEAST.turn) {
      const reply = this.#replyTo(place, isAgreement);
      if (reply) return this.#line('decided', place, 0.5 + reading.decision, isQuestion ? reply : undefined);
    }
    if (isQuestion && ASKS_FIGURE.test(text)) {
      const reply = this.#replyTo(place, (answer) => hasFigure(answer) && !PAST.test(answer.text));
      if (reply) return this.#line('named', place, 0.7, reply);
    }
    if (isQuestion) {
      const isAlone = YES_OR_NO_QUESTION.test(text) && !needsContext(said) && reading.turn < LEAST.turn;
      const reply = isAlone ? this.#replyTo(place, (answer) => YES_OR_NO.test(answer.text)) : undefined;
      return reply && this.#line('answered', place, 0.5, reply);
    }
    if (reading.promise > (TAKES_ON.test(text) ? LEAST.promise : LEAST.unsaid)) return this.#line('promised', place, reading.promise);
    if (reading.decision > (needsContext(said) ? LEAST.unclear : LEAST.decision) && !isHistory(text))
      return this.#line('decided', place, reading.decision);
    if (reading.open > LEAST.open) return this.#line('open', place, reading.open);
    if (reading.fact > LEAST.fact && hasFigure(said) && !PERSONAL.test(text) && !isHistory(text))
      return this.#line('named', place, reading.fact);
    return undefined;
  }

  /** The first thing like that which somebody else says to it. */
  #replyTo(place: number, isReply: (said: Statement) => boolean): Statement | undefined {
    const asked = this.#all[place];
    return this.#all.slice(place + 1, place + 1 + ANSWER_SENTENCES).find((said) => said.speaker !== asked?.speaker && isReply(said));
  }

  #line(kind: Outcome, place: number, likely: number, reply?: Statement): Candidate | undefined {
    const said = this.#all[place] as Statement;
    const before = this.#contexts.of(place);
    const from = [...before, said, ...(reply ? [reply] : [])];
    if (!from.some(saysWhat)) return undefined;
    const figures = from.filter(hasFigure).length;
    return { kind, place, from, weight: likely + figures / 4, text: quote(from, kind === 'promised' || reply !== undefined) };
  }
}

const CANCELS = /^(?:no,? )?(?:(?:scrap|forget|cancel|scratch|drop) (?:that|it)|never mind|i changed my mind)[,.!]/iu;
/** So soon after something was settled people drop it with a word. */
const CANCEL_SENTENCES = 25;

const isCancelled = ({ kind, place }: Candidate, all: readonly Statement[]) =>
  kind !== 'open' && all.slice(place + 1, place + 1 + CANCEL_SENTENCES).some(({ text, isQuestion }) => !isQuestion && CANCELS.test(text));

const NEGATIVE = /n['’]t\b|\b(?:not|no longer|instead|rather|never)\b|\b(?:leave|wait)\b.* (?:till|until)\b/iu;
/** So soon people tell each other. */
const GONE_SENTENCES = 150;
const sharesStem = (one: readonly Statement[], other: readonly Statement[]) =>
  one.some(({ stems }) => [...stems].some((stem) => other.some((said) => said.stems.has(stem))));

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

/** What is said to one open question stands in one line. */
function withJoined(lines: readonly Candidate[]): Candidate[] {
  const joined: Candidate[] = [];
  for (const line of lines) {
    const [question, ...rest] = line.from.slice(-2);
    const at = joined.findIndex(
      ({ kind, from }) => line.kind === 'open' && kind === 'open' && rest.length > 0 && from.includes(question as Statement),
    );
    const known = joined[at];
    if (known) {
      const from = [...known.from, ...rest];
      joined[at] = { ...known, text: quote(from, false), from };
    } else joined.push(line);
  }
  return joined;
}

/** Whether it says nothing that the other one doesn't: people repeat themselves. */
function isRepeated(one: Candidate, other: Candidate): boolean {
  if (other === one || one.kind !== other.kind) return false;
  const [own, known] = [one.from.at(-1), other.from.at(-1)] as [Statement, Statement];
  const isKnown =
    own.stems.size > 0 &&
    [...own.stems].every((stem) => known.stems.has(stem)) &&
    own.figures.every(({ value }) => known.figures.some((figure) => figure.value === value));
  return isKnown && (other.place < one.place || known.stems.size > own.stems.size);
}

/** Longer lists of them are looked at by nobody. */
const MOST_NUMBERS = 6;
/** So many are read, or compared with all others, before somebody else gets a turn. */
const BATCH = 25;
const COMPARED = 10;

/** The lines, kind by kind, in the order in which they were said, at most so many of each, and fewer numbers. */
export async function outcomesIn(statements: readonly Statement[], most: number): Promise<readonly OutcomeLine[]> {
  const reader = new OutcomeReader(statements);
  const candidates: Candidate[] = [];
  for (const place of statements.keys()) {
    if (place % BATCH === 0) await nextTurn();
    const found = reader.at(place);
    if (found) candidates.push(found);
  }
  const standing = new Set(candidates);
  for (const [at, one] of candidates.entries()) {
    if (at % COMPARED === 0) await nextTurn();
    const isTold = [...standing].some((other) => isWithin(one, other, statements) || isRepeated(one, other));
    const isOld = candidates.some((other) => isReplaced(one, other) || isOutdated(one, other));
    if (isTold || isOld || isCancelled(one, statements) || isGone(one, statements)) standing.delete(one);
  }
  return KINDS.flatMap((kind) => {
    const own = withJoined([...standing])
      .filter((line) => line.kind === kind)
      .toSorted((a, b) => b.weight - a.weight);
    return own.slice(0, kind === 'named' ? MOST_NUMBERS : most).toSorted((a, b) => a.place - b.place);
  });
}
