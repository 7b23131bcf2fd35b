import { isAsking, wordsIn } from '../language/language.ts';
import { fold } from '../language/stem.ts';
import type { Finding } from './abilities.ts';
import { ASKS_FOR_ALL } from './answer-looks.ts';
import type { Sought } from './read-question.ts';

/** Says which findings answer a question best. */

/** Another word for it says less than the word itself. */
const OTHER_WORD = 0.65;
/** And less still what stands only beside a passage, unless a "she" in it means that. */
const BESIDE = 0.5;
const BESIDE_PRONOUN = 0.9;
const PRONOUN = /\b(?:he|she|it|they|him|her|them|his|their|one|that|there)\b/i;

/** What makes one of two passages with the same words the better answer. */
const BONUS = {
  /** It names such a thing as the question asks for. */
  fits: 0.3,
  /** The user told it, for it to be asked for. */
  told: 0.2,
  /** It is headed with what the question is about. */
  headed: 0.1,
  /** What is said later in a meeting holds, above all where somebody corrects something. */
  later: 0.1,
  corrected: 0.15,
  /** "What did Anna say about …?" */
  speaker: 0.3,
  /** A question that nobody answered is no answer. */
  open: -0.3,
};

/** What holds less of the question has only a common word with it. */
const LEAST_SHARE = 1 / 3;
const GOOD_SHARE = 1 / 2;
/** Who asks wants one answer: others are told only where they are nearly as good. */
const NEARLY = 0.12;
const MOST_FINDINGS = 3;

const SAID =
  /\b(\p{Lu}\p{L}+) (?:say|said|think|thought|want|wanted|suggest|suggested|tell|told|mention|mentioned|promise|promised|propose|proposed)\b/u;
/** What comes of a matter is said after it was brought up. */
const ASKS_FOR_OUTCOME =
  /^(?:(?:and|so|but) )?(?:do|does|did|is|are|was|were|will|would|has|have|had|can|should|what (?:did|have) we (?:decide|agree)|why|how come)\b/i;
const UNTIL_OUTCOME = 2;

export interface Verdict {
  readonly findings: readonly Finding[];
  /** Whether they are more than the next best thing. */
  readonly isGood: boolean;
}

interface Judged {
  readonly finding: Finding;
  readonly share: number;
  readonly score: number;
  readonly isGood: boolean;
}

type Weigh = (words: readonly string[]) => number;

/** Texts that show what they are: "ada@example.com" is an e-mail address without saying so. */
const SHOWN: readonly (readonly [name: RegExp, look: RegExp])[] = [
  [/^(?:e-?)?mail$/i, /\S@\S/],
  [/^(?:phone|telephone|mobile)$/i, /(?:\d[ /-]?){8}/],
];
const isShown = (word: string, text: string) => SHOWN.some(([name, look]) => name.test(word) && look.test(text));

const without = (words: readonly string[], others: readonly string[]) => words.filter((word) => !others.includes(word));

/** With as much of what was said in reply as it takes to answer the question. */
function withAnswer(finding: Finding, question: string, look: RegExp | undefined): Finding {
  const { text, after = [], replies = [] } = finding;
  const answering = look && !look.test(text) ? after.findIndex((reply) => look.test(reply)) + 1 : 0;
  const outcome = ASKS_FOR_OUTCOME.test(question) ? UNTIL_OUTCOME : 0;
  return { ...finding, replies: after.slice(0, Math.max(answering, outcome, replies.length)) };
}

function judgeOne(found: Finding, { question, look, weights, own, needed }: Sought, weigh: Weigh): Judged {
  const words = [...weights.keys()];
  const finding = withAnswer(found, question, look);
  const { text, replies = [], subject = '', headed = '', beside = '', place = 0, isTold, isCorrection, speaker } = finding;
  const whole = `${headed} ${subject} ${text}`;
  const exact = [...new Set([...wordsIn(whole, words, false), ...words.filter((word) => isShown(word, text))])];
  const others = wordsIn(whole, without(words, exact));
  // A passage that holds none of the words itself is about something else.
  const near = exact.length > 0 ? wordsIn(beside, without(words, [...exact, ...others]), false) : [];
  const beside_ = PRONOUN.test(text) ? BESIDE_PRONOUN : BESIDE;
  const shareOf = (some: readonly string[]) => {
    const among = (held: readonly string[]) => weigh(held.filter((word) => some.includes(word)));
    return (among(exact) + OTHER_WORD * among(others) + beside_ * among(near)) / weigh(some);
  };
  const share = shareOf(words);
  const fits = look === undefined || look.test([subject, text, ...replies].join(' '));
  const bonus =
    (fits ? BONUS.fits : 0) +
    (isTold ? BONUS.told : 0) +
    (wordsIn(headed, words, false).length > 0 ? BONUS.headed : 0) +
    place * BONUS.later +
    (isCorrection && look && fits ? BONUS.corrected : 0) +
    (speaker !== undefined && SAID.exec(question)?.[1] === speaker ? BONUS.speaker : 0) +
    (isAsking(text) && !isTold && replies.length === 0 ? BONUS.open : 0);
  const isNamed = needed.every((name) => [...exact, ...others, ...near].includes(name));
  return { finding, share, score: share + bonus, isGood: fits && isNamed && shareOf(own) > GOOD_SHARE };
}

const lettersOf = (text: string) =>
  fold(text)
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();

/** Sums up what words say. What stands in many findings tells them apart less. */
function weigher(findings: readonly Finding[], weights: ReadonlyMap<string, number>): Weigh {
  const texts = findings.map(({ text, headed = '' }) => `${headed} ${text}`);
  const rarity = (word: string) => {
    const holding = texts.filter((text) => wordsIn(text, [word], false).length > 0).length;
    return Math.log(1 + texts.length / (1 + holding)) / Math.log(1 + texts.length);
  };
  const weighed = new Map([...weights].map(([word, weight]) => [word, weight * (1 + rarity(word))]));
  return (words) => words.reduce((sum, word) => sum + (weighed.get(word) ?? 0), 0);
}

/** The findings that say most about a question. */
export function judge(findings: readonly Finding[], sought: Sought): Verdict {
  const { question, weights } = sought;
  const told = findings.filter(({ text }) => text !== '');
  const weigh = weigher(told, weights);
  const judged = told.map((finding) => judgeOne(finding, sought, weigh));
  const isGood = judged.some((each) => each.isGood);
  const near = judged.filter((each) => (isGood ? each.isGood : each.share >= LEAST_SHARE)).toSorted((a, b) => b.score - a.score);
  const top = near[0]?.score ?? 0;
  const kept = near.filter(({ score }) => score >= top - NEARLY).map(({ finding }) => finding);
  // Recaps quote their meetings.
  const once = kept.filter(
    (each, index) =>
      !kept.slice(0, index).some(({ text, replies = [] }) => lettersOf([text, ...replies].join(' ')).includes(lettersOf(each.text))),
  );
  return { findings: inOrder(withoutOld(once, question, [...weights.keys()]).slice(0, MOST_FINDINGS)), isGood };
}

/** What the user told takes the place of what they told before about the same. */
function withoutOld(findings: readonly Finding[], question: string, words: readonly string[]): readonly Finding[] {
  if (ASKS_FOR_ALL.test(question)) return findings;
  const held = ({ text }: Finding) => wordsIn(text, words).join(' ');
  const isNewer = (one: Finding, other: Finding) => one.isTold && one.createdAt > other.createdAt && held(one) === held(other);
  return findings.filter((finding) => !finding.isTold || finding.todo || !findings.some((other) => isNewer(other, finding)));
}

/** What comes from one session stands in the order in which it was said. */
function inOrder(findings: readonly Finding[]): Finding[] {
  const sessions = new Set(findings.map(({ session }) => session));
  return [...sessions].flatMap((session) => {
    const own = findings.filter((finding) => finding.session === session);
    return session === undefined ? own : own.toSorted((a, b) => a.createdAt - b.createdAt);
  });
}
