import { isQuestion } from '../language/language.ts';
import { isOnlyTime, readMoment, readRepeat, splitTime } from '../language/moments.ts';
import { begins, saidWords, setOf } from '../language/phrases.ts';
import type { ReadWord } from '../language/reader.ts';
import { place } from '../language/what-is-meant.ts';
import { bare } from '../language/wording.ts';
import { isForMachine, isInPlaceOfUser } from './orders/beyond.ts';
import { OUTSIDE, OWN_DEED, SERVICE, THINKING } from './request-words.ts';
import type { Want } from './wanted.ts';

/** Tells what the user is to do themselves from what they order: "Friday morning get cash for the sitter". */

/** What rather names something than tells what to do: "Call with Anna". */
export const isTitle = (text: string): boolean =>
  BEHIND_TITLES.has(saidWords(text)[1] ?? '') || text.split(' ', 1)[0]?.endsWith(':') === true;
const BEHIND_TITLES = setOf('is was with from at has are will');
/** "Call Laura only before 3" doesn't say when to call. */
const UNFINISHED = setOf('to before after from between than forward only');

/** "Tomorrow before work, buy stamps" */
const ABOUT_DAY = /^(?:(?:before|after) (?!(?:i|we|you|he|she|they|it|the|my|our)\b)\p{L}+|on (?:the|my) way \p{L}+),? /iu;
export const DETERMINERS = setOf('the my our a an some his her their all this that these those');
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

const PARTICLES = setOf('in out up off back down over away on after');
const LINKS = setOf('for to with on');
/** "Hand in the form", "sign up for the course", "check on the baby" */
export function isPhrasal(text: string): boolean {
  const [, particle = '', ...rest] = saidWords(text);
  const object = rest.find((word) => !LINKS.has(word)) ?? '';
  return PARTICLES.has(particle) && DETERMINERS.has(object) && rest.indexOf(object) < 2;
}

/** Whether a text tells to do something. "Do the dishes" does, but "do the trains run" asks. */
function isImperative(text: string, read: readonly ReadWord[]): boolean {
  const [verb = '', object = ''] = text.split(' ');
  const { kind, base } = read.find((word) => word.text === verb) ?? {};
  if (verb.toLowerCase() === 'do') return DETERMINERS.has(object) && !read.some((word) => word.kind === 'VERB' && word.text !== verb);
  return (
    !isQuestion(text) &&
    (OUTSIDE.test(text) ||
      OWN_DEED.test(text) ||
      isPhrasal(text) ||
      (kind === 'VERB' && base === verb.toLowerCase()) ||
      (DETERMINERS.has(object) && !NO_VERBS.has(kind) && base === verb.toLowerCase()))
  );
}

const BESIDE = setOf('before after when');
const NOUNS: ReadonlySet<ReadWord['kind'] | undefined> = new Set<ReadWord['kind'] | undefined>(['NOUN', 'PROPN']);

/** "After work call the farmer", "On Saturday, rain or no rain, buy boots": what is to be done, before all that is said beside it. */
export function withDeedFirst(line: string, read: readonly ReadWord[]): string {
  const [time = '', aside = '', deed = '', ...others] = line.split(', ');
  if (deed && others.length === 0 && isOnlyTime(time) && !isOnlyTime(aside) && isImperative(deed, read)) return `${time} ${deed}`;
  const rest = splitTime(line)?.rest ?? line;
  const about = ABOUT_DAY.exec(rest)?.[0] ?? '';
  if (about && isImperative(rest.slice(about.length), read)) return `${line.replace(about, '')} ${bare(about)}`;
  const words = place(line, read);
  const begin = words.findIndex(({ text }) => BESIDE.has(text.toLowerCase()));
  const border = words.findIndex(
    ({ kind, base, text }, at) =>
      begin >= 0 && at > begin + 1 && kind === 'VERB' && base === text && NOUNS.has(words[at - 1]?.kind) && words[at + 1]?.text !== ',',
  );
  const [from, to] = [words[begin]?.start, words[border]?.start];
  if (from === undefined || to === undefined || !(from === 0 || isOnlyTime(line.slice(0, from)))) return line;
  return `${line.slice(0, from)}${line.slice(to)} ${line.slice(from, to).trim()}`;
}

const CHECKING_IN = begins('check in');

/** Who names a time for these does them, but "order bread for Friday" is asked of others. */
const DESK_WORK = begins('order, write, draft, reply');
const isForThen = (line: string): boolean => {
  const [, ...times] = line.split(/ (?:for|until|till) /i);
  return times.length > 0 && isOnlyTime(times.at(-1) ?? '');
};

/** Something that the user is to do, which nobody else can be meant to: "Friday morning get cash for the sitter". */
export function isPlan(line: string, want: Want | undefined, read: readonly ReadWord[]): boolean {
  const { time = '', rest = '' } = splitTime(line) ?? {};
  const [verb = '', object = ''] = rest.split(' ');
  const { hasDay, hasClock } = readMoment(time, 0, 'UTC') ?? {};
  const isExact = hasDay === true && hasClock === true;
  // "Swim on Friday at 11", but "Call on Friday at 11" doesn't say whom.
  const isWhole = object ? object !== 'me' && object !== 'us' : isExact && !OUTSIDE.test(rest);
  if (!time || !isWhole || !isImperative(rest, read) || isInPlaceOfUser(rest)) return false;
  // Who names the time first does it themselves. With the time behind it, the same may be asked of others.
  const isFirst = !line.startsWith(verb);
  // "Check in at the campsite, Friday at 4": who names the hour goes there.
  if (CHECKING_IN.test(rest) && isExact) return true;
  // Nobody orders a service for a day of every year.
  const isDue = readRepeat(time)?.recurrence === 'yearly';
  if (isTitle(rest) || THINKING.test(rest) || UNFINISHED.has(saidWords(rest).at(-1) ?? '')) return false;
  return (
    (want === undefined || OWN_DEED.test(rest)) &&
    (isFirst || (!isForMachine(line) && (isDue || !SERVICE.test(rest) || (DESK_WORK.test(rest) && !isForThen(line)))))
  );
}
