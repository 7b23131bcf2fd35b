import { isQuestion } from '../language/language.ts';
import { isOnlyTime, readRepeat, splitTime } from '../language/moments.ts';
import type { ReadWord } from '../language/reader.ts';
import { place } from '../language/what-is-meant.ts';
import { isForMachine, isInPlaceOfUser } from './orders/beyond.ts';
import { OUTSIDE, OWN_DEED, SERVICE, THINKING } from './request-words.ts';
import type { Want } from './wanted.ts';

/** Tells what the user is to do themselves from what they order: "Friday morning get cash for the sitter". */

/** What rather names something than tells what to do: "Call with Anna". */
export const TITLE = /^\p{L}+(?::| (?:is|was|with|from|at|has|are|will)\b)/iu;
/** "Call Laura only before 3" doesn't say when to call. */
const UNFINISHED = /\b(?:to|before|after|from|between|than|forward|only)$/i;

/** "Tomorrow before work, buy stamps" */
const ABOUT_DAY = /^(?:(?:before|after) (?!(?:i|we|you|he|she|they|it|the|my|our)\b)\p{L}+|on (?:the|my) way \p{L}+),? /iu;
const DETERMINERS: ReadonlySet<string> = new Set(['the', 'my', 'our', 'a', 'an', 'some', 'his', 'her', 'their', 'all', 'that']);
const NO_VERBS: ReadonlySet<ReadWord['kind'] | undefined> = new Set<ReadWord['kind'] | undefined>([
  'ADP',
  'AUX',
  'DET',
  'PRON',
  'CCONJ',
  'SCONJ',
  'ADV',
  undefined,
]);

/** "Hand in the form", "sign up for the course", "check on the baby" */
const PHRASAL = /^\p{L}+ (?:in|out|up|off|back|down|over|away|on|after) (?:(?:for|to|with|on) )?(?:the|my|our|an?|his|her|their) /iu;

/** "In an hour check if the post has come", "tomorrow have the deed copied" */
const TIMED_DEED = /^(?:check (?:if|whether)\b|(?:have|get) (?:the|my|our|an?) .+ \p{L}+(?:ed|en|t)\b)/iu;

/** Whether a text tells to do something. "Do the dishes" does, but "do the trains run" asks. */
function isImperative(text: string, read: readonly ReadWord[]): boolean {
  const [verb = '', object = ''] = text.split(' ');
  const { kind, base } = read.find((word) => word.text === verb) ?? {};
  if (verb.toLowerCase() === 'do') return DETERMINERS.has(object) && !read.some((word) => word.kind === 'VERB' && word.text !== verb);
  return (
    !isQuestion(text) &&
    (OUTSIDE.test(text) ||
      OWN_DEED.test(text) ||
      PHRASAL.test(text) ||
      TIMED_DEED.test(text) ||
      (kind === 'VERB' && base === verb.toLowerCase()) ||
      (DETERMINERS.has(object) && !NO_VERBS.has(kind) && base === verb.toLowerCase()))
  );
}

/** "After work call the farmer", "On Saturday, rain or no rain, buy boots": what is to be done, before all that is said beside it. */
export function withDeedFirst(line: string, read: readonly ReadWord[]): string {
  const [time = '', aside = '', deed = '', ...others] = line.split(/, /);
  if (deed && others.length === 0 && isOnlyTime(time) && !isOnlyTime(aside) && isImperative(deed, read)) return `${time} ${deed}`;
  const rest = splitTime(line)?.rest ?? line;
  const about = ABOUT_DAY.exec(rest)?.[0] ?? '';
  if (about && isImperative(rest.slice(about.length), read)) return `${line.replace(about, '')} ${about.replace(/[\s,]+$/, '')}`;
  const words = place(line, read);
  const begin = words.findIndex(({ text }) => /^(?:before|after|when)$/i.test(text));
  const border = words.findIndex(
    ({ kind, base, text }, at) =>
      begin >= 0 && at > begin + 1 && kind === 'VERB' && base === text && /^(?:NOUN|PROPN)$/.test(words[at - 1]?.kind ?? ''),
  );
  const [from, to] = [words[begin]?.start, words[border]?.start];
  if (from === undefined || to === undefined || !(from === 0 || isOnlyTime(line.slice(0, from)))) return line;
  return `${line.slice(0, from)}${line.slice(to)} ${line.slice(from, to).trim()}`;
}

const GIVING = /^give (?!(?:me|us|it|that|this)\b)/i;

const TELLING = /^tell (?!(?:me|us)\b)/i;

/** Something that the user is to do, which nobody else can be meant to: "Friday morning get cash for the sitter". */
export function isPlan(line: string, want: Want | undefined, read: readonly ReadWord[]): boolean {
  const { time, rest = '' } = splitTime(line) ?? {};
  const [verb = '', object = ''] = rest.split(' ');
  if (!time || !object || object === 'me' || object === 'us' || !isImperative(rest, read)) return false;
  // "Tonight tell Mum", but "Tell Mum tonight" is asked of others.
  const isFirst = !line.startsWith(verb);
  const isOwn = GIVING.test(rest) || (isFirst && (TELLING.test(rest) || TIMED_DEED.test(rest)));
  // Nobody orders a service for a day of every year.
  const isDue = readRepeat(time)?.recurrence === 'yearly';
  if (TITLE.test(rest) || (THINKING.test(rest) && !isOwn) || UNFINISHED.test(rest) || isInPlaceOfUser(rest)) return false;
  return (want === undefined || OWN_DEED.test(rest)) && (isFirst || (!isForMachine(line) && (isDue || !SERVICE.test(rest))));
}
