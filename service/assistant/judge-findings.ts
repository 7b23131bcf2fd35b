import { isAsking, wordsIn } from '../language/language.ts';
import { fold } from '../language/stem.ts';
import type { Finding } from './abilities.ts';
import type { Sought } from './read-question.ts';

/** Says which findings answer a question best. */

const NUMBER =
  /\d|\b(?:one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|thirteen|fifteen|twenty|thirty|forty|fifty|sixty|seventy|eighty|ninety|hundred|thousand|million|half|zwei|drei|vier|fünf|sechs|sieben|acht|neun|zehn|hundert|tausend)\b/i;
const TIME =
  /\b(?:(?:mon|tues|wednes|thurs|fri|satur|sun)days?|january|february|march|april|may \d|may|june|july|august|september|october|november|december|tomorrow|today|tonight|noon|midnight|o['’]clock|half past|quarter (?:past|to)|[ap]\.?m|first|second|third|\w+th of|(?:twenty|thir)(?:tieth|teenth)|twentieth|fifteenth|week|weeks|spring|summer|autumn|winter|morning|afternoon|evening|montag|dienstag|mittwoch|donnerstag|freitag|samstag|sonntag|januar|februar|märz|mai|juni|juli|oktober|dezember|uhr)\b|\d[:.]\d\d|\d{1,2}(?:st|nd|rd|th)\b/i;
const PLACE =
  /\b(?:in|at|on|under|behind|beside|next to|near|above|below|inside|between|from|to|with|im|am|bei|unter|hinter|neben) \p{L}|\b(?:street|road|floor|level|has)\b/iu;
const SOMEBODY =
  /(?<=[\p{L}\d,;:] )\p{Lu}\p{Ll}+|^\p{Lu}\p{Ll}+ (?:is|was|has|had|does|takes?|wants?|will|can|said|got|borrowed|lent|gave|brought|likes?|knows?|lives?|works?)\b|\b(?:i|he|she|me|we|mr|mrs|dr|my (?:sister|brother|mother|father|boss|wife|husband))\b/u;
const REASON = /\b(?:because|since|so that|too|only|not enough|wants? to|as it|due to|weil|damit)\b|n['’]t\b/i;

/** What a question asks for, and how a text looks that names it. */
const ANSWERS: readonly (readonly [question: RegExp, answer: RegExp])[] = [
  [/\be-?mail\b/i, /\S@\S/],
  [/\bhow \p{L}+ (?:may|can|are we allowed|am i allowed)\b/iu, /\b(?:up to|at most|not more|maximum|allowed|only|no|until|limit)\b/i],
  [/\b(?:until|by|till) when\b|\bdeadline\b|\bbis wann\b/i, /\b(?:by|until|till|before|bis) (?:the )?(?:\p{L}|\d)|\bend of the\b/iu],
  [
    /\bhow (?:much|many|long|old|big|high|wide|tall|far|often|heavy|expensive|large)\b|\b(?:price|cost|costs|number|code|size|phone|salary|budget|pin|sum|amount)\b|\bwie (?:viele?|lange|alt|groß|hoch)\b/i,
    NUMBER,
  ],
  [
    /\bwhen\b|\b(?:what|which) (?:time|day|date|month|week)\b|\b(?:until|since|by) when\b|\bhow soon\b|\b(?:birthday|deadline|expires?)\b|\bwann\b/i,
    TIME,
  ],
  [/\bwhere\b|\bwhich (?:place|street|floor|room)\b|\bwo\b/i, PLACE],
  [/\bwho(?:m|se)?\b|\bwer\b|\bwem\b|\bwen\b/i, SOMEBODY],
  [/\bwhy\b|\bhow come\b|\bwarum\b/i, REASON],
];

/** Another word for it says less than the word itself. */
const OTHER_WORD = 0.65;
/** And less still what stands only beside a passage, unless a "she" in it means that. */
const BESIDE = 0.5;
const BESIDE_PRONOUN = 0.9;
const PRONOUN = /\b(?:he|she|it|they|him|her|them|his|their|one|that|there)\b/i;

/** What makes one of two passages with the same words the better answer. */
const BONUS = {
  /** The user told it, for it to be asked for. */
  told: 0.2,
  /** It is headed with what the question is about. */
  headed: 0.1,
  /** What is said later in a meeting holds, above all where somebody corrects something. */
  later: 0.1,
  corrected: 0.1,
  /** A question that nobody answered is no answer. */
  open: -0.3,
};

/** What holds less of the question has only a common word with it. */
const LEAST_SHARE = 1 / 3;
const GOOD_SHARE = 1 / 2;
/** Who asks wants one answer: others are told only where they are nearly as good. */
const NEARLY = 0.12;
const MOST_FINDINGS = 3;

/** "What did Anna say about …?" */
const SAID =
  /\b(\p{Lu}\p{L}+) (?:say|said|think|thought|want|wanted|suggest|suggested|tell|told|mention|mentioned|promise|promised|propose|proposed)\b/u;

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
  readonly isNamed: boolean;
  /** Whether it names such a thing as the question asks for. */
  readonly fits: boolean;
}

/** Texts that show what they are: "ada@example.com" is an e-mail address without saying so. */
const SHOWN: readonly (readonly [name: RegExp, look: RegExp])[] = [
  [/^(?:e-?)?mail$/i, /\S@\S/],
  [/^(?:phone|telephone|mobile)$/i, /(?:\d[ /-]?){8}/],
];
const isShown = (word: string, text: string) => SHOWN.some(([name, look]) => name.test(word) && look.test(text));

const without = (words: readonly string[], others: readonly string[]) => words.filter((word) => !others.includes(word));

function judgeOne(finding: Finding, { question, weights, needed }: Sought, weigh: (words: readonly string[]) => number): Judged {
  const words = [...weights.keys()];
  const { text, replies = [], subject = '', headed = '', beside = '', place = 0, isTold, isCorrection } = finding;
  const whole = `${headed} ${subject} ${text}`;
  const exact = [...new Set([...wordsIn(whole, words, false), ...words.filter((word) => isShown(word, text))])];
  const others = wordsIn(whole, without(words, exact));
  const held = [...exact, ...others];
  // A passage that holds none of the words itself is about something else.
  const near = exact.length > 0 ? wordsIn(beside, without(words, held), false) : [];
  const share = (weigh(exact) + OTHER_WORD * weigh(others) + (PRONOUN.test(text) ? BESIDE_PRONOUN : BESIDE) * weigh(near)) / weigh(words);
  const answer = ASKS_FOR_ALL.test(question) ? undefined : ANSWERS.find(([asked]) => asked.test(question))?.[1];
  const bonus =
    (isTold ? BONUS.told : 0) +
    (wordsIn(headed, words, false).length > 0 ? BONUS.headed : 0) +
    place * BONUS.later +
    (isCorrection && (answer === NUMBER || answer === TIME) ? BONUS.corrected : 0) +
    (isAsking(text) && !isTold && replies.length === 0 ? BONUS.open : 0);
  return {
    finding,
    share,
    score: share + bonus,
    isGood: share > GOOD_SHARE && needed.every((name) => held.includes(name) || near.includes(name)),
    isNamed: needed.filter((name) => held.includes(name)).length >= needed.length / 2 + (needed.length > 1 ? 0.5 : 0),
    fits: answer === undefined || answer.test([subject, text, ...replies].join(' ')),
  };
}

/** Those that a condition holds for, or all where it holds for none. */
function preferring<T>(all: readonly T[], condition: (each: T) => boolean): readonly T[] {
  const some = all.filter(condition);
  return some.length > 0 ? some : all;
}

const lettersOf = (text: string) =>
  fold(text)
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();

/** Sums up what words say. What stands in many findings tells them apart less. */
function weigher(findings: readonly Finding[], weights: ReadonlyMap<string, number>): (words: readonly string[]) => number {
  const texts = findings.map(({ text, headed = '' }) => `${headed} ${text}`);
  const rarity = (word: string) => {
    const holding = texts.filter((text) => wordsIn(text, [word], false).length > 0).length;
    return Math.log(1 + texts.length / (1 + holding)) / Math.log(1 + texts.length);
  };
  const weighed = new Map([...weights].map(([word, weight]) => [word, weight * (RARITY + (1 - RARITY) * rarity(word))]));
  return (words) => words.reduce((sum, word) => sum + (weighed.get(word) ?? 0), 0);
}
const RARITY = Number(process.env.RARITY ?? 0.5);

/** The findings that say most about a question. */
export function judge(findings: readonly Finding[], sought: Sought): Verdict {
  const { question, weights } = sought;
  const words = [...weights.keys()];
  const weigh = weigher(findings, weights);
  const judged = findings.filter(({ text }) => text !== '').map((finding) => judgeOne(finding, sought, weigh));
  const isGood = judged.some((each) => each.isGood);
  const near = judged.filter((each) => (isGood ? each.isGood : each.share >= LEAST_SHARE && each.isNamed));
  const speaker = SAID.exec(question)?.[1];
  const said = preferring(near, ({ finding }) => speaker !== undefined && finding.speaker === speaker);
  const wanted = preferring(said, ({ fits }) => fits).toSorted((a, b) => b.score - a.score);
  const top = wanted[0]?.score ?? 0;
  const kept = wanted.filter(({ score }) => score >= top - NEARLY).map(({ finding }) => finding);
  // Recaps quote their meetings.
  const once = kept.filter(
    (each, index) =>
      !kept.slice(0, index).some(({ text, replies = [] }) => lettersOf([text, ...replies].join(' ')).includes(lettersOf(each.text))),
  );
  return { findings: inOrder(withoutOld(once, question, words).slice(0, MOST_FINDINGS)), isGood };
}

/** "What did I write about Lisbon?" asks for all of it. */
const ASKS_FOR_ALL = /\b(?:all|everything|every|list|which \p{L}+s|about|did i|have i|habe ich)\b/iu;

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
