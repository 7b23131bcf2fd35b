import type { ChatMessage } from '../../common/services/chat/chat.ts';
import type { ChatMessages } from '../chat/messages.ts';
import { isAsking, isQuestion, sentencesOf } from '../language/language.ts';
import { fold, stemOf } from '../language/stem.ts';
import { isDateWord } from '../language/when.ts';
import { capitalized } from '../language/wording.ts';
import { isMostSpoken } from '../listening/everyday-words.ts';
import { isFirstName } from '../people/first-names.ts';
import { isInOwnWords } from './own-words.ts';

/** Tells whether somebody takes back what they said right before: "No, it's ibuprofen she can't have." */

const PERSON = "(?:(?:i|we|you|he|she|it|they|that)(?:['’]\\p{L}+)?|the|my|our|not)";
const MARK = [
  // "No milk today" takes nothing back.
  `(?:no|nope)(?:(?=[,.!:;…–-])|(?= (?:${PERSON}|wait|sorry|actually)(?!\\p{L})))`,
  'actually|wait|hang on|hold on|sorry|i meant?(?! (?:it|that|to)\\b)|correction|scratch that|my (?:mistake|bad)|not quite|oops',
  "(?:that|this)(?:['’]s| is| was) (?:wrong|not (?:right|true))|i (?:was wrong|got that wrong|mixed (?:that|it|them) up)",
].join('|');
const MARKS = new RegExp(
  `^(?:\\*(?=[\\p{L}\\d])|(?:(?:oh|ah|uh|um|er|hm+|ugh|well|but)[\\s,.!…]+)*(?:(?:${MARK})(?!\\p{L})[\\s,.!:;…–-]*)+(?:and |but )?)`,
  'iu',
);

/** "No, thanks", "Sorry, wrong chat" */
const CLOSING =
  /^(?:thanks?|thank you|worries|problem|nothing|never ?mind|forget it|typo|yes|yeah|ok(?:ay)?|all good|wrong (?:chat|window|one)|not (?:now|yet|today|really)|(?:that|it)['’]?s (?:all|fine|ok(?:ay)?|it|right|good|all ?right|nothing)|i['’]?m (?:fine|good|ok(?:ay)?|done))(?!\p{L})/iu;
/** What is to be done takes back no fact. */
const ORDER =
  /^(?:please|add|ask|book|bring|buy|call|can|cancel|check|could|delete|do|don['’]t|find|get|give|let|make|move|postpone|push|put|remind|remove|ring|search|see|send|set|show|tell|turn|write)(?!\p{L})/iu;

const SMALL = new Set(
  `a an the this that these those i im ive me my we us our you your he him his she her it its they them their am is are was were be been do does did can could will
  would shall should may might must not no to in on at of for from by with and or but so now only just then there`.split(/\s+/),
);
const POINTING = /(?<!\p{L})(?:s?he|it|they|him|her|his|them)(?!\p{L})/iu;

/** Those that tell something. */
export function stemsIn(text: string): string[] {
  const words = fold(text).match(/[\p{L}\p{N}][\p{L}\p{N}'’:.]*(?<![.'’:])/gu) ?? [];
  return words.flatMap((word) => (SMALL.has(word.replace(/n?['’]\p{L}+$/u, '')) || /^can['’]t$/.test(word) ? [] : stemOf(word)));
}

const isMoment = (word: string): boolean => isDateWord(word) || /^\d{1,2}(?:st|nd|rd|th)$/i.test(word);
/** What can stand in one place: a day for another day, a number for another one. */
function kindsIn(text: string): Set<string> {
  const words = text.match(/[\p{L}\p{N}]+/gu) ?? [];
  return new Set(words.flatMap((word) => (isMoment(word) ? 'day' : /\d/.test(word) ? 'number' : [])));
}

/** "Tuesday", "the blue one", "it's Dr. Winter": only what takes the place of something else */
export function isValue(text: string): boolean {
  const value = text.replace(/^it(?:['’]s| is) /i, '').replace(/[\s.!]+$/, '');
  const words = value.match(/[^\s,]+/gu) ?? [];
  if (words.length > 3 || words.length === 0) return false;
  const [word = ''] = words;
  const isLed = words.length > 1 && /^(?:the|an?|on|in|at|to|for|from|with|by|my|our|dr|mrs?|ms)\b/i.test(value);
  return (
    isLed || (words.length === 1 && (isMoment(word) || /\d/.test(word) || !isMostSpoken(word))) || /^\p{Lu}\S* \p{Lu}\S*$/u.test(value)
  );
}

export const isOrder = (text: string): boolean => ORDER.test(text);

const IT_IS = "(?:(?:it|that|this|s?he|they)(?:['’](?:s|re)| is| are| was) |i meant? )?";
const NAMED = new RegExp(`^(?:(?:and|but) )?${IT_IS}(?<value>[^,;]{1,40}?),? (?:and )?not (?<wrong>[^,;]{1,40}?)[\\s.!]*$`, 'iu');
/** "Not Otto, Emil" */
const NAMED_BEFORE = new RegExp(
  `(?<=^|[.!?;] |, (?=it|that|he|she|they))${IT_IS}not (?<wrong>[^,;]{1,40}?)(?:,| but) (?:but )?${IT_IS}(?<value>[^,;]{1,40})`,
  'iu',
);

interface Instead {
  readonly value: string;
  readonly wrong: string;
  /** What leads to it, such as "The keys come on" the 10th */
  readonly lead: string;
}

const BEFORE_NAMES = /^(?:the|an?|my|our|his|her|their|dr\.?|mrs?\.?|ms\.?)$/i;

/** "It's Emil, not Otto" */
export function insteadOfNamed(text: string): Instead | undefined {
  const { value = '', wrong = '' } = NAMED.exec(text)?.groups ?? {};
  if (!value || !wrong) return undefined;
  const words = value.split(' ');
  const more = words.length - wrong.split(' ').length;
  const start = more > 1 || (more === 1 && !BEFORE_NAMES.test(words[0] ?? '') && !isFirstName(words[0] ?? '')) ? more : 0;
  return { value: words.slice(start).join(' '), wrong, lead: words.slice(0, start).join(' ') };
}

/** A sentence without the words that only say that it corrects something. */
export const withoutMarks = (text: string): string => text.replace(MARKS, '');

/** Each can put something else right: "The left ear, and it's Emil, not Otto" */
export const partsOf = (sentence: string): string[] =>
  sentence
    .replace(NAMED_BEFORE, '$<value> not $<wrong>')
    .split(/[,;] (?!(?:and )?not\b)(?:(?:and|but) )?|,? (?:and|but) (?=(?:it|he|she|they|the|my|our|in|on|at)(?!\p{L}))/iu)
    .map((part) => withoutMarks(part).replace(/[\s.!]+$/, ''))
    .filter(Boolean);

/** Whether somebody says outright that they put something right: "Sorry, …", "… on the 8th, not the 9th" */
export const isCorrection = (text: string): boolean =>
  withoutMarks(text) !== text ||
  sentencesOf(text)
    .flatMap(partsOf)
    .some((part) => insteadOfNamed(part) !== undefined);

function isInsteadOfNamed(later: string, earlier: string): boolean {
  const known = new Set(stemsIn(earlier));
  return sentencesOf(later).some(
    (sentence) =>
      !isAsking(sentence) &&
      partsOf(sentence).some((part) => {
        const { wrong = '', lead = '' } = insteadOfNamed(part) ?? {};
        const stems = stemsIn(wrong);
        // "Anna lives in Lisbon, not Porto" is about somebody else.
        return stems.length > 0 && [...stems, ...stemsIn(lead)].every((stem) => known.has(stem));
      }),
  );
}

/** Whether `later`, which the user said next, says of a thing in `earlier` what holds in its place. */
export function takesBack(later: string, earlier: string): boolean {
  if (isInsteadOfNamed(later, earlier)) return true;
  const rest = withoutMarks(later);
  const [said = '', next = ''] = sentencesOf(rest);
  if (rest === later || CLOSING.test(said) || ORDER.test(said) || isAsking(said) || isQuestion(said)) return false;
  // "No, she moved. 11 Quay Street"
  return isValue(said) || isInstead(said, earlier) || (!ORDER.test(next) && !isAsking(next) && isInstead(next, earlier));
}

function isInstead(said: string, earlier: string): boolean {
  const { shared, others } = compare(said, earlier);
  const kinds = kindsIn(earlier);
  const isOfKind = [...kindsIn(said)].some((kind) => kinds.has(kind));
  return (shared > 0 && shared >= others) || (isOfKind && (shared > 0 || POINTING.test(said)));
}

/** How many telling words a text has in common with another one, and how many not. */
function compare(text: string, other: string) {
  const known = new Set(stemsIn(other));
  const stems = [...new Set(stemsIn(text))];
  const shared = stems.filter((stem) => known.has(stem)).length;
  return { shared, others: stems.length - shared };
}

const LEAST_SHARED = 2;

/** What a correction says in place of something that was told long ago, where it names that itself: "Actually, Ben can't eat sesame". */
export function insteadOf(earlier: string, later: string): string | undefined {
  const [said = ''] = sentencesOf(withoutMarks(later));
  const isInstead = !POINTING.test(said) && takesBack(later, earlier) && compare(said, earlier).shared >= LEAST_SHARED;
  return isInstead && compare(said, earlier).others > 0 ? capitalized(said) : undefined;
}

type Told = Pick<ChatMessage, 'id' | 'text' | 'createAt'>;

/** What the user said next to take a message back, one correction after the other. */
export function correctionsOf(account: number, told: Told, messages: Pick<ChatMessages, 'near'>): string[] {
  const next = messages.near(account, told, 'after');
  const end = next.findIndex(({ text, isNote }, at) => !isNote || !isInOwnWords(text) || !takesBack(text, (next[at - 1] ?? told).text));
  return next.slice(0, end < 0 ? next.length : end).map(({ text }) => text);
}
