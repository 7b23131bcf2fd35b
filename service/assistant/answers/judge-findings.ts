import { isChange, measuredIn } from '../../insights/read-session.ts';
import { sentencesOf, wordsIn, wordsOf } from '../../language/language.ts';
import { withSpeaker } from '../../language/write-markdown.ts';
import { rareWordsOf } from '../../listening/everyday-words.ts';
import { insteadNow } from '../../memory/outdated.ts';
import { lettersOf } from '../../memory/sections.ts';
import { isOnlyPlanned } from '../../memory/understood-later.ts';
import type { Finding } from '../searches/searches.ts';
import { ASKS_FOR_ALL, EVERYTHING } from './answer-looks.ts';
import type { Sought } from './read-question.ts';

/** Says which findings answer a question best. */

/** Another word for it says less than the word itself. */
const OTHER_WORD = 0.65;
/** What was said before a passage tells what it is about, the nearer the more. */
const nearness = (line: number) => (line < 0 ? 0 : Math.max(0.35, 0.85 - 0.03 * line));
/** "She can only start in April": somebody who was named before may be meant as well as if they were named again. */
const MEANT = 0.85;
const SOMEBODY = /\b(?:s?he|her|him|his|they|them)\b/i;

/** What makes one of two passages with the same words the better answer. */
const BONUS = {
  /** It names such a thing as the question asks for. */
  fits: 0.3,
  /** The user told it, for it to be asked for. */
  told: 0.2,
  /** It is a to-do where somebody asks what is to be done. */
  asked: 0.3,
  due: 0.2,
  /** Who asks what somebody can't do wants to hear just that. */
  denies: 0.2,
  /** What is said later in a meeting holds. */
  later: 0.1,
  /** Only the title of its meeting names the matter, as of all that was said there. */
  titled: -0.25,
};

/** Of two words, another one for the first is enough. What holds less of the question has only a common word with it. */
const LEAST_SHARE = OTHER_WORD / 2;
const GOOD_SHARE = 0.5;
/** Who asks wants one answer: others are told only where they are nearly as good. */
const NEARLY = 0.12;
const MOST_FINDINGS = 3;
/** Who asks for everything wants more of it. */
const ALL_FINDINGS = { nearly: 0.5, most: 8 };

const DENYING = /\b(?:not|never|cannot|no longer)\b|n['’]t\b/i;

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
  /** Whether it names those whose thing is asked for. */
  readonly isOwned: boolean;
}

type Weigh = (words: readonly string[]) => number;

const without = (words: readonly string[], others: readonly string[]) => words.filter((word) => !others.includes(word));

/** A passage from where it comes to the matter: a day that was named before belongs to something else. */
function onward(text: string, own: readonly string[]): string {
  const sentences = sentencesOf(text);
  const begin = sentences.findIndex((sentence) => wordsIn(sentence, own).length > 0);
  return sentences.slice(Math.max(begin, 0)).join(' ');
}

/** With as much of what was said in reply as it takes to answer the question. */
function withAnswer(finding: Finding, { question, look, own }: Sought): Finding {
  const { text, after = [], replies = [] } = finding;
  if (after.length === 0) return finding;
  const lines = after.map(withSpeaker);
  const answering = look && !look.test(onward(text, own)) ? lines.findIndex((line) => look.test(line)) + 1 : 0;
  const missing = without(own, wordsIn(text, own));
  const telling = lines.findIndex((line) => wordsIn(line, missing, false).length > 0) + 1;
  const outcome = ASKS_FOR_OUTCOME.test(question) ? UNTIL_OUTCOME : 0;
  return { ...finding, replies: after.slice(0, Math.max(answering, telling, outcome, replies.length)) };
}

function judgeOne(found: Finding, sought: Sought, weigh: Weigh): Judged {
  const { look, weights, own, isTelling, needed, thing, owners } = sought;
  const words = [...weights.keys()];
  const finding = withAnswer(found, sought);
  const { text, subject = '', headed = '', before = [], place = 0 } = finding;
  const replies = (finding.replies ?? []).map(withSpeaker);
  const whole = `${headed} ${subject} ${text}`;
  const exact = wordsIn(whole, words, false);
  const others = wordsIn(whole, without(words, exact));
  const held = [...exact, ...others];
  // A passage that holds no telling word itself is about something else.
  const lineOf = (word: string, lines: readonly string[]) => lines.findIndex((line) => wordsIn(line, [word], false).length > 0);
  const isPointing = SOMEBODY.test(text);
  const nearnessOf = (word: string) => {
    const line = lineOf(word, before);
    const isMeant = isPointing && line >= 0 && needed.includes(word);
    return Math.max(isMeant ? MEANT : nearness(line), nearness(lineOf(word, replies)));
  };
  const near = new Map((held.length > 0 ? without(words, held) : []).map((word) => [word, nearnessOf(word)]));
  const shareOf = (some: readonly string[]) => {
    const among = (those: readonly string[]) => weigh(those.filter((word) => some.includes(word)));
    const beside = some.reduce((sum, word) => sum + (near.get(word) ?? 0) * weigh([word]), 0);
    return (among(exact) + OTHER_WORD * among(others) + beside) / weigh(some);
  };
  const share = shareOf(words);
  const fits = look === undefined || look.test([subject, text, ...replies].filter(Boolean).join(' '));
  const isOnlyTitled = finding.session !== undefined && exact.length > 0 && wordsIn(`${headed} ${text}`, exact, false).length === 0;
  const bonus =
    (fits ? BONUS.fits : 0) +
    (isOnlyTitled ? BONUS.titled : 0) +
    (finding.isTold ? BONUS.told : 0) +
    (finding.isAsked ? BONUS.asked : 0) +
    (finding.isDue ? BONUS.due : 0) +
    (DENYING.test(sought.question) && DENYING.test(text) ? BONUS.denies : 0) +
    place * BONUS.later;
  const isHeld = (name: string) => held.includes(name) || (near.get(name) ?? 0) > 0;
  const isNamed = needed.every(isHeld) && (!thing || isHeld(thing));
  const isOwned = owners.every(isHeld);
  return { finding, share, score: share + bonus, isOwned, isGood: fits && isNamed && shareOf(isTelling ? own : words) > GOOD_SHARE };
}

/** Sums up what words say. What stands in many findings tells them apart less. */
function weigher(findings: readonly Finding[], { weights, own }: Sought): Weigh {
  const texts = findings.map(({ text, headed = '' }) => `${headed} ${text}`);
  const rarity = (word: string) => {
    const holding = texts.filter((text) => wordsIn(text, [word], false).length > 0).length;
    // Why somebody asks can be about anything.
    if (holding === 0 && !own.includes(word)) return -1;
    return Math.log(1 + texts.length / (1 + holding)) / Math.log(1 + texts.length);
  };
  const weighed = new Map([...weights].map(([word, weight]) => [word, weight * (1 + rarity(word))]));
  return (words) => words.reduce((sum, word) => sum + (weighed.get(word) ?? 0), 0);
}

/** The findings that say most about a question. */
export function judge(findings: readonly Finding[], sought: Sought): Verdict {
  const told = findings.filter(({ text }) => text !== '');
  const weigh = weigher(told, sought);
  const judged = withoutOld(told, sought).map((finding) => judgeOne(finding, sought, weigh));
  const isGood = judged.some((each) => each.isGood);
  const near = judged
    .filter((each) => (isGood ? each.isGood : each.isOwned && each.share >= LEAST_SHARE))
    .toSorted((a, b) => b.score - a.score);
  const top = near[0]?.score ?? 0;
  const { nearly, most } = EVERYTHING.test(sought.question) ? ALL_FINDINGS : { nearly: NEARLY, most: MOST_FINDINGS };
  const kept = (isGood ? withLaterFirst(near) : near).filter(({ score }) => score >= top - nearly).map(({ finding }) => finding);
  const chosen = withOutcomes(withoutRepeated(kept).slice(0, most), told, sought);
  return { findings: withCorrections(chosen, told), isGood };
}

/** Recaps and transcripts tell of the same meeting. */
const meetingOf = ({ record }: Finding): string | undefined => /^(?:session|recap)\/(\d+)/.exec(record)?.[1];

/** Where a later meeting has given another day or number for the same, that one holds: "We moved the launch to March 29." */
function withLaterFirst(judged: readonly Judged[]): readonly Judged[] {
  const read = judged.map((each) => {
    const meeting = meetingOf(each.finding);
    const told = meeting ? sentencesOf(each.finding.text).filter((sentence) => !sentence.endsWith('?')) : [];
    return { ...each, meeting, measured: told.map((sentence) => measuredIn(sentence)).filter(({ marks }) => marks.length > 0) };
  });
  const ranked: typeof read = [];
  for (const next of read) {
    const at = ranked.findIndex(
      ({ meeting, finding, measured }) =>
        meeting !== next.meeting &&
        finding.createdAt < next.finding.createdAt &&
        measured.some((before) => next.measured.some((after) => isChange(before, after))),
    );
    const changed = ranked[at];
    if (changed) ranked.splice(at, 0, { ...next, score: changed.score });
    else ranked.push(next);
  }
  return ranked;
}

const wholeOf = ({ text, replies = [] }: Finding) => [text, ...replies.map(withSpeaker)].join(' ');

/** Recaps quote their meetings, and what was replied to one thing is found by itself, too. */
export function withoutRepeated(findings: readonly Finding[]): Finding[] {
  const holds = (one: Finding, other: Finding) => lettersOf(wholeOf(one)).includes(lettersOf(wholeOf(other)));
  return findings.reduce<Finding[]>((kept, next) => {
    if (kept.some((each) => holds(each, next) || lettersOf(each.text) === lettersOf(next.text))) return kept;
    return [...kept.filter((each) => !holds(next, each)), next];
  }, []);
}

/** What the user told takes the place of what they told before about the same thing, and is found by the words of that too. */
function withoutOld(findings: readonly Finding[], { question, look, weights, needed }: Sought): readonly Finding[] {
  if (ASKS_FOR_ALL.test(question)) return findings;
  const words = [...weights.keys()];
  const held = ({ text }: Finding, others: boolean) => wordsIn(text, words, others).join(' ');
  const thingOf = ({ text }: Finding) => rareWordsOf(text)[0]?.toLowerCase();
  // What is told of somebody replaces nothing else that is.
  const isOnlyNamed = ({ text }: Finding) => wordsIn(text, words, false).every((word) => needed.includes(word));
  const isInstead = (one: Finding, other: Finding) => sentencesOf(other.text).some((told) => insteadNow(told, one.text) !== undefined);
  const isSame = (one: Finding, other: Finding) =>
    !isOnlyNamed(one) &&
    // "She is there until 3" still holds when "she calls back".
    (!look || look.test(one.text) || !look.test(other.text)) &&
    (held(one, false) === held(other, false) || (thingOf(one) === thingOf(other) && held(one, true) === held(other, true)));
  const isNewer = (one: Finding, other: Finding) => one.createdAt > other.createdAt && (isSame(one, other) || isInstead(one, other));
  const told = findings.filter(({ isTold, text }) => isTold && wordsIn(text, words).length > 0);
  return findings.flatMap((finding) => {
    if (!told.includes(finding)) return [finding];
    if (told.some((other) => isNewer(other, finding))) return [];
    return [{ ...finding, before: told.filter((other) => isNewer(finding, other)).map(({ text }) => text) }];
  });
}

/** "We might sell the canoe" is no answer without what the user told of it last: "The canoe stays." */
function withOutcomes(chosen: readonly Finding[], findings: readonly Finding[], { own, needed }: Sought): readonly Finding[] {
  const things = without(own, needed);
  const outcomes = chosen.flatMap((plan) => {
    if (!plan.isTold || !isOnlyPlanned(plan.text)) return [];
    const shared = wordsIn(plan.text, things, false).filter((word) => rareWordsOf(word).length > 0);
    const later = findings.filter(
      ({ isTold, text, createdAt }) =>
        isTold && createdAt > plan.createdAt && !isOnlyPlanned(text) && wordsIn(text, shared, false).length > 0,
    );
    return later.toSorted((one, other) => other.createdAt - one.createdAt).slice(0, 1);
  });
  return [...new Set([...outcomes, ...chosen])];
}

/** What was said in a meeting and taken back later, with what was said then. */
function withCorrections(chosen: readonly Finding[], findings: readonly Finding[]): readonly Finding[] {
  const corrects = (one: Finding, other: Finding) =>
    one.isCorrection === true &&
    one.session === other.session &&
    (one.place ?? 0) > (other.place ?? 0) &&
    wordsIn(one.text, wordsOf(wholeOf(other)), false).length >= LEAST_COMMON;
  return [...new Set([...chosen, ...findings.filter((one) => chosen.some((other) => corrects(one, other)))])];
}
const LEAST_COMMON = 2;
