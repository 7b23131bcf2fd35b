import { CLOCK } from '../../language/clock-words.ts';
import { sentencesOf } from '../../language/language.ts';
import { isOnlyTime, readMoment, splitTime } from '../../language/moments.ts';

/** Leaves out what stands beside an order and is no part of it: pasted text, what is only polite, and what belongs to another thing. */

const LONGEST_WRITTEN = 5000;
const MOST_BESIDE = 10;

/** The sentences that can ask for something. Of a longer text, most was pasted, and an order stands before or after it. */
export function ownSentences(text: string): string[] {
  const sentences = sentencesOf(text);
  const isPasted = text.length > LONGEST_WRITTEN && sentences.length > 2 * MOST_BESIDE;
  return isPasted ? [...sentences.slice(0, MOST_BESIDE), ...sentences.slice(-MOST_BESIDE)] : sentences;
}

/** What is only polite, or said in passing. */
const ASIDES = new RegExp(
  `((?:,? \\b(?:please|bitte|for me|thanks|thank you|thx|zelu|ok(?:ay)?|(?:will|would|can|could|won['’]t) you|at the latest|to be precise|before i forget(?: it| that)?|seriously|lol|haha|whenever|at some point|(?:just )?some ?(?:time|day)(?: soon)?|one of these days|sooner or later|(?:for real )?this time|(?:(?:it|that)['’]s |this is )?(?:really |very )?(?:important|urgent)|don['’]t let me (?:skip|miss) it|i (?:always|keep) forget(?:ting)?(?: it| that)?|(?:and )?not at ${CLOCK}|if (?:(?:(?:it|that)['’]s )?(?:possible|ok(?:ay)?)|it(?:['’]s| is)(?:n['’]t| not) too much trouble|you (?:can|could|don['’]t mind|would be so (?:kind|nice|good)))))+)(?=[\\s.!?]*$|[,.:])(,?)`,
  'giu',
);

export const withoutAsides = (text: string) =>
  text.replace(ASIDES, (_, aside: string, comma: string) => (aside.startsWith(',') ? '' : comma));

/** "Remind me at eight, before I leave, to lock the door": what stands between the time and the deed is neither. */
const BETWEEN = /(?<=\bremind me[^,]*), [^,]+(?=, (?:to|at|on|in|by|every) \p{L})/iu;

export function withoutBetween(text: string): string {
  const { 0: aside = '', index = 0 } = BETWEEN.exec(text) ?? {};
  if (!aside || isOnlyTime(aside)) return text;
  // "On Tuesday, when the course is over at nine, to lock up"
  const clock = readMoment(text.slice(0, index), 0, 'UTC')?.hasClock ? '' : (splitTime(aside)?.time ?? '');
  const rest = text.replace(aside, ` ${clock}`);
  return splitTime(rest) ? rest : text;
}

/** "Iron a shirt tonight, meeting at 8 tomorrow": the other day is another thing's. */
export function withoutOther(deed: string): string {
  const [own = '', other = ''] = deed.split(/, (.*)/s);
  const isOther = readMoment(own, 0, 'UTC')?.hasDay && readMoment(other, 0, 'UTC')?.hasDay && !isOnlyTime(other);
  return isOther ? own : deed;
}
