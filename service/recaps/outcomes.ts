import { setImmediate as nextTurn } from 'node:timers/promises';
import { withCapitals } from '../../common/spoken-words.ts';
import { asWritten } from '../language/written-words.ts';
import { figuresIn } from './figures.ts';
import { phraseOf, type Statement } from './statements.ts';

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

/** With such words people close a matter: "Good, then we take the train". */
const AGREEING = /\b(?:then|so|agreed|all right|okay|good(?! (?:morning|afternoon|evening)\b)|great|fine)\b/u;
/** "We take the train", after such a word */
const SETTLED =
  /^(?:we|he|she|they|it|the \p{L}+)(?:['’]ll| will| can only)? (?!(?:had|has|have|was|were|went|did|do|don|doesn|know|think|mean|need|can|could|would|should|said|told|got|might|must|never|like|liked|haven|are|only|just|how|what|when|where|who)\b)\p{L}+/u;
/** "We have decided to wait", "The price is final" */
const DECIDED =
  /^(?:we(?:['’]ve| have)? (?:just )?(?:decided|agreed|settled)|we(?:['’]ll| will| are going to)? (?:do|take|offer|keep|launch|launched|offered) )|\b(?:is|are) final\b|\bstays? as it is|\btakes care of\b/u;
/** "Let's meet on Friday" */
const PROPOSED =
  /^(?:let us|let['’]s) (?!start|begin|see|talk|look (?!for)|wait|go on|move on|leave|meet in the middle)|\blet['’]s say\b|\bi(?: would|['’]d) (?:say|offer|suggest|propose|take|cut|keep)\b/u;
/** "I will call them" */
const PROMISED =
  /\b(?:i will|i['’]ll|i have to|i can (?:ask|bring|buy|call|do|make|order|send|take|write)|you(?:['’]ll| will) (?:\p{L}+ )?(?:get|have)|you get my|(?:is|are) my job)\b|\btake care of\b/u;
/** "I have to go": nobody waits for that. */
const IDLE =
  /\bi(?:['’]ll| will)(?: just)? (?:be|see you|tell you|say|admit|repeat|guess|forget|have)\b|\bi have to (?:go|say|admit|leave|write it|correct|collect)\b/u;
/** "Can you send the report?" */
const REQUEST = /^(?:can|could|will|would) you (?:please |also )?(?!hear|see|say|repeat|wait|imagine|post)\p{L}+ \S+/u;
/** "They haven't signed yet" */
const OPEN =
  /\b(?:don['’]t know(?: yet\b|$)|not sure|leave (?:that|it|this) (?:open|out)|(?:decide|think about|talk about) (?:that|it|this)\b(?! now)|(?:haven['’]t|hasn['’]t|not) \p{L}+ yet|(?:has|have) to talk to\b.* first|still open|said maybe)\b/u;

const YES_OR_NO = /^(?:yes|yeah|no)\b/u;
const sharesThing = (question: Statement, things: readonly string[]) => question.things.some((thing) => things.includes(thing));

const isDated = (figures: Statement['figures']) => figures.some(({ kind }) => kind === 'date' || kind === 'time');

function outcomeOf({
  opening,
  words,
  isQuestion,
  isFragment,
  agreed,
  figures,
  isAnswer,
  question,
  things,
}: Statement): Outcome | undefined {
  if (OPEN.test(words)) return 'open';
  if (REQUEST.test(words)) return 'promised';
  if (isQuestion) return agreed && !isFragment ? 'answered' : undefined;
  if (PROMISED.test(words) && !IDLE.test(words)) return 'promised';
  if (
    DECIDED.test(words) ||
    PROPOSED.test(words) ||
    (AGREEING.test(opening) && (SETTLED.test(words) || (isDated(figures) && /^we have /u.test(words))))
  )
    return 'decided';
  if (isAnswer && !isFragment && question && (YES_OR_NO.test(opening) || sharesThing(question, things))) return 'answered';
  return figures.length > 0 ? 'named' : undefined;
}

interface Candidate {
  readonly kind: Outcome;
  readonly statement: Statement;
  readonly context: Statement | undefined;
  /** With those of what it answers. */
  readonly stems: ReadonlySet<string>;
}

/** A number that was misheard does more harm than a word. */
const LEAST_CERTAINTY: Readonly<Record<Outcome, number>> = {
  decided: -8000,
  promised: -8000,
  open: -12_000,
  answered: -8000,
  named: -7000,
};

const shares = (one: ReadonlySet<string>, other: ReadonlySet<string>) => [...one].filter((stem) => other.has(stem)).length;

/** Who promises with fewer telling words goes on with what was said before. */
const FEWEST_OWN = 3;
/** Later, they promise something else. */
const PROMISE_MS = 6000;
const POINTS = /\b(?:it|them|that|those|one|ones)\b|^they\b/u;

/** What somebody can't answer: what was asked last, unless others went on to something else, which may have been misheard. */
function openedBy({ question: asked, told, before, speaker }: Statement): Statement | undefined {
  const question = asked && !REQUEST.test(asked.words) ? asked : undefined;
  const isUnclear = before?.isFragment && before.speaker !== speaker && before.figures.length === 0;
  const latest = isUnclear ? before : told;
  return latest && (!question || (latest.things.length > 0 && latest.startMs > question.startMs)) ? latest : question;
}

const ANOTHER = /^the (?:other|next|last|first|second|third) one\b/u;
const ASKS_NUMBER = /\b(?:how (?:much|many|long)|cost|price|when|what time)\b/u;

/** What has to be read before it. */
function contextOf(kind: Outcome, statement: Statement): Statement | undefined {
  const { question, isAnswer, before, things, startMs, stems, words } = statement;
  if (kind === 'open') return openedBy(statement);
  if (isAnswer) return question;
  if (kind === 'named' && ANOTHER.test(words)) return before?.things.length ? before : undefined;
  if (kind === 'named') return question && ASKS_NUMBER.test(question.words) && statement.isFragment ? question : undefined;
  if (kind !== 'promised' || things.length > 0 || stems.size >= FEWEST_OWN) return undefined;
  if (POINTS.test(words) && before?.things.length && !before.isQuestion) return before;
  return question && startMs - question.endMs < PROMISE_MS ? question : undefined;
}

/** Whoever looks a fact up doesn't know who "she" was, nor what was theirs. */
const PERSONAL = /\b(?:i(?!['’]ve)|me|my|he|she|him|her|his|you|your)\b|^(?:it|that|this|those|these|they|one)\b/u;

/** "The plan says the first of March is that still possible". */
const DOUBTED = /\bis (?:that|it|this) (?:still )?\p{L}+$/u;

/** Whether it can be read alone: "The flight leaves at seven." */
const isFact = ({ words, things, figures, isFragment }: Statement, context: Statement | undefined) =>
  !PERSONAL.test(words) &&
  !DOUBTED.test(words) &&
  figures.some(({ kind }) => kind !== 'length') &&
  (context ? !context.isFragment : !isFragment && things.length > 0);

function candidateOf(statement: Statement): Candidate[] {
  const { things, certainty, figures, stems: own, isQuestion, isFragment } = statement;
  const kind = outcomeOf(statement);
  if (!kind || certainty < LEAST_CERTAINTY[kind]) return [];
  const context = contextOf(kind, statement);
  if (kind === 'named' && !isFact(statement, context)) return [];
  // "Is that still enough?"
  if (kind === 'named' && context?.isQuestion && context.things.length === 0 && !ASKS_NUMBER.test(context.words)) return [];
  // What was misheard settles nothing, unless it answers a question.
  if (isFragment && (isQuestion || (kind === 'decided' && !context))) return [];
  if (kind === 'answered' && (context ?? statement).things.length === 0) return [];
  if (kind === 'open' && !context && things.length === 0) return [];
  // "I will do it" tells nobody anything.
  if (!context && own.size + figures.length < (things.length + figures.length > 0 ? 1 : 2)) return [];
  return [{ kind, statement, context, stems: context ? new Set([...own, ...context.stems]) : own }];
}

/** Whether a later statement gives another date or number for the same thing. */
const isCorrected = (before: Candidate, after: Candidate) =>
  before.kind !== 'promised' &&
  after.kind !== 'open' &&
  before.statement.figures.some(({ kind, value }) => {
    // Two things can be counted.
    const others = kind === 'count' ? [] : after.statement.figures.filter((figure) => figure.kind === kind);
    return others.length > 0 && others.every((figure) => figure.value !== value);
  }) &&
  shares(before.stems, after.stems) > 0;

/** Whether one says nothing that the other doesn't. */
function isRepeated(one: Candidate, other: Candidate): boolean {
  if (one.kind !== other.kind && one.kind !== 'named') return false;
  // Both say why it stays open.
  if (one.kind === 'open' && one.context === other.context) return false;
  const isEarlier = other.statement.startMs < one.statement.startMs;
  return (
    shares(one.stems, other.stems) === one.stems.size &&
    one.statement.figures.every(({ value }) => other.statement.figures.some((figure) => figure.value === value)) &&
    (isEarlier ||
      one.kind !== other.kind ||
      other.stems.size > one.stems.size + 1 ||
      other.statement.figures.length > one.statement.figures.length)
  );
}

const contextText = ({ isFragment, words, text }: Statement) => {
  const phrase = isFragment ? phraseOf(words) : words;
  return phrase === words ? text : `${withCapitals(asWritten(phrase, [text]))}.`;
};

/** Whom "she" means, where only one was named. */
function introductionIn(statements: readonly Statement[], person: string): Lead[] {
  const found = statements.filter(({ introduces }) => introduces?.person === person);
  return found.length === 1 ? found.flatMap(({ introduces }) => introduces ?? []) : [];
}

const PERSONS = [
  ['she', /\b(?:she|her)\b/u],
  ['he', /\b(?:he|him|his)\b/u],
] as const;

interface Lead {
  readonly text: string;
  /** What it tells in whole. */
  readonly from?: Statement;
}

const leadBy = (from: Statement): Lead => ({ text: contextText(from), from });

/** "We take the one at eight", but not "it costs sixty one euros". */
const POINTS_AT_THING = /\b(?:the ones?|(?:do|keep|make|take) (?:it|them))\b/u;

/** What tells somebody who reads it alone what it is about: "The computer. I will order it." */
function leadOf({ kind, statement, context }: Candidate, all: readonly Statement[]): Lead[] {
  const { words, things, stems, startMs, before, mentioned } = statement;
  const topic = context ? /\bso\b/u.test(context.opening) && context.topic : /\b(?:it|that)\b/u.test(words) && statement.topic;
  if (kind === 'open' && topic) return [leadBy(topic)];
  if (context || kind === 'open' || kind === 'answered' || kind === 'named') return [];
  const isClear = before !== undefined && before.things.length > 0 && !before.isQuestion && !before.isFragment;
  if (things.length === 0 && (kind === 'promised' ? POINTS : POINTS_AT_THING).test(words)) {
    if (kind === 'decided') return isClear ? [leadBy(before)] : [];
    return mentioned ? [{ text: `${withCapitals(mentioned)}.` }] : [];
  }
  if (kind !== 'decided' || stems.size >= FEWEST_OWN) return [];
  // "Does the river hotel have breakfast? We take the hotel."
  const fuller = all.findLast(
    (other) => other.startMs < startMs && other.things.some((name) => things.some((thing) => name.endsWith(` ${thing}`))),
  );
  return fuller ? [leadBy(fuller)] : [];
}

/** A number without a sentence answers what was asked: "On Sunday at three so er how mad about seven". */
const LEFTOVER = /,?\s(?:so|but|because|it)\b.*$/u;

function textOf({ kind, statement, context }: Candidate): string {
  const { speaker, text, agreed, isFragment } = statement;
  const before = context ? `${contextText(context)} ` : '';
  if (agreed?.speaker) return `${before}${text} ${agreed.speaker}: ${agreed.text}`;
  if (kind === 'promised' && speaker)
    return context?.speaker === speaker && !context.isQuestion ? `${speaker}: ${before}${text}` : `${before}${speaker}: ${text}`;
  const [reply = ''] = kind === 'answered' ? (YES_OR_NO.exec(statement.opening) ?? []) : [];
  if (reply) return `${before}${withCapitals(reply)}. ${text}`;
  return before + (kind === 'named' && isFragment ? text.replace(LEFTOVER, '.') : text);
}

interface Draft extends OutcomeLine {
  readonly candidate: Candidate;
}

/** What answers the same question stands in one line. */
function toLines(candidates: readonly Candidate[]): Draft[] {
  const lines: Draft[] = [];
  for (const candidate of candidates) {
    const { kind, statement, context, stems } = candidate;
    const at = lines.findIndex((line) => context && line.kind === 'open' && kind === 'open' && line.from.includes(context));
    const known = lines[at];
    if (known) lines[at] = { ...known, text: `${known.text} ${statement.text}`, from: [...known.from, statement] };
    else {
      const weight = (kind === 'decided' ? 3 : 0) + statement.figures.length + stems.size / 4;
      const from = context ? [context, statement] : [statement];
      lines.push({ kind, weight, text: textOf(candidate), from, candidate });
    }
  }
  return lines;
}

/** The lines as they are read, one after the other: the first one about somebody says who that is. */
function withLeads(lines: readonly Draft[], all: readonly Statement[]): OutcomeLine[] {
  const introduced = new Set<string>();
  return lines.map(({ candidate, ...line }) => {
    const persons = PERSONS.filter(([person, pattern]) => !introduced.has(person) && pattern.test(candidate.statement.words));
    for (const [person] of persons) introduced.add(person);
    const leads = [...persons.flatMap(([person]) => introductionIn(all, person)), ...leadOf(candidate, all)];
    const text = [...leads.map((lead) => lead.text), line.text].join(' ');
    return { ...line, text, from: [...line.from, ...leads.flatMap(({ from }) => from ?? [])] };
  });
}

const DENIED = /\b(?:isn['’]t|is not|wasn['’]t|was not) /u;
const GONE = /\s(?:is|are) (?:full|filled|gone|sold out)\b/u;

/** The number that is wrong by now: "it isn't eight thousand", "the train at seven is full", "that was last year". */
function takenBackBy({ words, figures }: Statement, before: Statement | undefined): string | undefined {
  if (figures.length === 0 && !/^that was/u.test(words)) return undefined;
  const [denied, gone] = [DENIED.exec(words), GONE.exec(words)];
  if (/^that was (?:last|wrong)/u.test(words)) return before?.figures.at(-1)?.value;
  if (denied) return figuresIn(words.slice(denied.index))[0]?.value;
  return gone ? figuresIn(words.slice(0, gone.index)).at(-1)?.value : undefined;
}

/** Those whose numbers nobody has taken back. */
export function standing(statements: readonly Statement[]): Statement[] {
  const corrections = new Map(statements.flatMap((each, at) => [[each, takenBackBy(each, statements[at - 1])] as const]));
  const wrong = new Set([...corrections.values()].filter((value) => value !== undefined));
  return statements.filter((each) => corrections.get(each) !== undefined || !each.figures.some(({ value }) => wrong.has(value)));
}

/** Longer lists of them are looked at by nobody. */
const MOST_NUMBERS = 5;

/** So many are compared with all others before somebody else gets a turn. */
const BATCH = 50;

/** The lines, kind by kind, in the order in which they were said, at most so many of each, and fewer numbers; and what stands in none of them for a good reason. */
export async function outcomesIn(
  statements: readonly Statement[],
  most: number,
): Promise<{ readonly lines: readonly OutcomeLine[]; readonly spent: ReadonlySet<Statement> }> {
  const candidates = statements.flatMap(candidateOf);
  const kept: Candidate[] = [];
  const spent = new Set<Statement>();
  for (const [at, candidate] of candidates.entries()) {
    if (at % BATCH === 0) await nextTurn();
    const isOld = candidates.some(
      (other, place) => other !== candidate && ((place > at && isCorrected(candidate, other)) || isRepeated(candidate, other)),
    );
    if (isOld) spent.add(candidate.statement);
    else kept.push(candidate);
  }
  // A request stands with what was promised for it.
  const answered = new Set(
    kept.flatMap(({ kind, context }) => ((kind === 'promised' || kind === 'answered') && context?.isQuestion ? context : [])),
  );
  const mentioned = new Set(kept.map(({ context }) => context));
  const isTold = ({ kind, statement }: Candidate) => answered.has(statement) || (kind === 'named' && mentioned.has(statement));
  const all = toLines(kept.filter((candidate) => !isTold(candidate)));
  const best = KINDS.flatMap((kind) => {
    const own = all.filter((line) => line.kind === kind);
    return own.toSorted((a, b) => b.weight - a.weight).slice(0, kind === 'named' ? MOST_NUMBERS : most);
  });
  const shown = new Set(best);
  const lines = withLeads(
    KINDS.flatMap((kind) => all.filter((line) => line.kind === kind && shown.has(line))),
    statements,
  );
  for (const { from } of lines) for (const statement of from) spent.add(statement);
  return { lines, spent };
}
