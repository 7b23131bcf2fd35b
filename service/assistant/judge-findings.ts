import { fold, isAsking, wordsIn } from '../language/language.ts';
import { rareWordsOf } from '../listening/everyday-words.ts';
import type { Finding } from './abilities.ts';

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

/** What a word that is held adds: names and rare words say most of what a question is about. */
const RARE_WEIGHT = 2;
/** Another word for it says less than the word itself. */
const OTHER_WORD = 0.65;
/** And less still what stands only beside a passage, unless a "she" in it means that. */
const BESIDE = 0.5;
const BESIDE_PRONOUN = 0.9;
const PRONOUN = /\b(?:he|she|it|they|him|her|them|his|their|one|that|there)\b/i;
/** What holds less of the question has only a common word with it. */
const LEAST_SHARE = 1 / 3;
const GOOD_SHARE = 1 / 2;
const OPEN = 0.3;
const LATER = 0.1;
/** What the user told is meant to be asked for. */
const TOLD = 0.1;
/** Who asks wants one answer: others are told only where they are as good. */
const NEARLY = 0.12;
const MOST_FINDINGS = 3;

export interface Judged {
  readonly findings: readonly Finding[];
  /** Whether they are more than the next best thing. */
  readonly isGood: boolean;
}

export interface Sought {
  readonly question: string;
  readonly words: readonly string[];
  /** Those that an answer can't do without. */
  readonly names: readonly string[];
  /** What a follow-up adds: an answer holds it. */
  readonly own: readonly string[];
}

/** Something that the user told in a message takes the place of what they told about the same before. */
function withoutOld(findings: readonly Finding[], question: string, words: readonly string[]): Finding[] {
  // "What did I write about Lisbon?" asks for all of it.
  const asksForAll = /\b(?:all|everything|every|list|which .+s|about|did i|have i|habe ich)\b/i.test(question);
  if (asksForAll) return [...findings];
  const held = ({ text }: Finding) => wordsIn(text, words).join(' ');
  return findings.filter(
    (finding) =>
      !finding.isTold || !findings.some((other) => other.isTold && other.createdAt > finding.createdAt && held(other) === held(finding)),
  );
}

export function judge(findings: readonly Finding[], { question, words, names, own }: Sought): Judged {
  const rare = new Set(rareWordsOf(words.join(' ')).map(fold));
  const weightOf = (word: string) => (names.includes(word) || rare.has(fold(word)) ? RARE_WEIGHT : 1);
  const sum = (some: readonly string[]) => some.reduce((total, word) => total + weightOf(word), 0);
  const all = sum(words);
  const answer = ANSWERS.find(([asked]) => asked.test(question))?.[1];

  const judged = findings
    .filter(({ text }) => text !== '')
    .map((finding) => {
      const { text, replies = [], subject = '', beside = '', place = 0, isTold } = finding;
      const whole = `${subject} ${text}`;
      const exact = wordsIn(whole, words, false);
      const others = wordsIn(
        whole,
        words.filter((word) => !exact.includes(word)),
      );
      const held = [...exact, ...others];
      const near = wordsIn(
        beside,
        words.filter((word) => !held.includes(word)),
        false,
      );
      const nearness = PRONOUN.test(text) ? BESIDE_PRONOUN : BESIDE;
      const share = (sum(exact) + OTHER_WORD * sum(others) + nearness * sum(near)) / all;
      const isWhole = [...names, ...own].every((name) => held.includes(name) || near.includes(name));
      const isGood = share > GOOD_SHARE && isWhole;
      const fits = answer === undefined || answer.test([text, ...replies].join(' '));
      // A question that nobody answered is no answer.
      const isOpen = isAsking(text) && !isTold && replies.length === 0;
      return { finding, share, isGood, fits, score: share + LATER * place + (isTold ? TOLD : 0) - (isOpen ? OPEN : 0) };
    });
  const isGood = judged.some((each) => each.isGood);
  const near = judged.filter((each) => (isGood ? each.isGood : each.share >= LEAST_SHARE));
  const fitting = near.filter(({ fits }) => fits);
  const wanted = (fitting.length > 0 ? fitting : near).toSorted((a, b) => b.score - a.score);
  const top = wanted[0]?.score ?? 0;
  const kept = wanted.filter(({ score }) => score >= top - NEARLY).map(({ finding }) => finding);
  // Recaps quote their meetings.
  const plainOf = ({ text }: Finding) => fold(text).replace(/[^\p{L}\p{N}]+/gu, ' ');
  const once = kept.filter((each, index) => !kept.slice(0, index).some((other) => plainOf(other).includes(plainOf(each))));
  return { findings: inOrder(withoutOld(once, question, words).slice(0, MOST_FINDINGS)), isGood };
}

/** What comes from one session stands in the order in which it was said. */
function inOrder(findings: readonly Finding[]): Finding[] {
  const sessions = findings.map(({ session }) => session);
  const first = findings.findIndex(({ session }) => session !== undefined && sessions.indexOf(session) !== sessions.lastIndexOf(session));
  if (first < 0) return [...findings];
  const { session } = findings[first] as Finding;
  const said = findings.filter((finding) => finding.session === session).toSorted((a, b) => a.createdAt - b.createdAt);
  return [...findings.slice(0, first), ...said, ...findings.slice(first).filter((finding) => finding.session !== session)];
}
