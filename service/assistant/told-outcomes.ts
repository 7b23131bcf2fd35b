import { withoutAside, withoutReason } from '../language/clauses.ts';
import { saysWhen } from '../language/moments.ts';
import type { ReadWord } from '../language/reader.ts';
import { bare } from '../language/wording.ts';
import { isDuty } from './orders/read-plans.ts';
import { DONE, MOVED, UNNEEDED } from './request-words.ts';
import type { Clause } from './wanted.ts';

/** Reads what became of a to-do where the user only tells it: "I've bought the cat food". */

/** How soon something was done doesn't matter: "The rent has finally been paid". */
const SOON = / (?:already|finally|now|all|just)(?= \p{L})/giu;

/** "I've bought the cat food" */
const DEED = /^(?:(?:i|we)(?<is>['’]ve| have)? )?(?:(?:already|just|finally|now) )*(?<verb>\p{L}+) (?=(?<what>\p{L}[^,;:–]*))/iu;
/** "The rent is paid", "Cat food bought", "The photos are sent to Grandma" */
const OUTCOME =
  /^(?<what>(?:(?!(?:have|has|been|needs?|must|every|each) )[^\s,;:–]+ )+?)(?<is>(?:is|are|went|(?:has|have) been) )?(?<verb>\p{L}+)(?<more>(?<= (?:is|are|been|went) \p{L}+) (?:to|at|in|from|with) .+)?$/iu;

/** When something was done, or how much of it: "The light is fixed, did it last night". */
const DONE_WHEN =
  /(?:,? (?:(?:i )?did (?:it|that)|again|now|already|finally|at last|just now|earlier|last night|(?:since |on )?(?:\p{L}+day|(?:this )?(?:morning|afternoon|evening))|on (?:the|my) way\b[^,]*|(?:\p{L}+ ){1,4}ago|all (?:of them|two|three|four|five)))+$/iu;

/** "I've bought the cat food" and "Cat food bought" tell that "Buy cat food" is done. */
function readDeed(line: string, read: readonly ReadWord[]): string | undefined {
  const told = line.replace(DONE_WHEN, '').replace(SOON, '');
  const { who, what: thing } = RECEIVED.exec(told)?.groups ?? {};
  if (who && thing) return `send ${thing} to ${who}`;
  const { whom, gift } = PLEASED.exec(told)?.groups ?? {};
  if (whom && gift) return `${gift} for ${whom}`;
  const { what: brought, where } = BROUGHT.exec(told)?.groups ?? {};
  if (brought && where) return `bring ${brought} to ${where}`;
  for (const pattern of [DEED, OUTCOME]) {
    const { what = '', is, verb = '', more = '' } = pattern.exec(told)?.groups ?? {};
    // "The books are back at the library", "The bins went out"
    if (verb === 'back' || verb === 'out') return `take ${what}${verb}${more}`;
    const { kind, base = verb } = read.find(({ text }) => text === verb) ?? {};
    // "The boat is varnished"
    if (pattern === OUTCOME && is && more === '' && kind === 'ADJ' && verb.endsWith('ed')) return `${verb} ${what}`;
    // "I've read the contract": some verbs have but one form.
    const isPast = base !== verb.toLowerCase() || (is !== undefined && more === '');
    if ((kind === 'VERB' || verb === 'did') && isPast && !verb.endsWith('ing') && !verb.endsWith('s')) return `${base} ${what}${more}`;
  }
  return undefined;
}

/** "The piano is tuned, a student did it", but not "…, but not the organ" */
const HOW =
  /^(?!(?:if|when|once|until|till|after|before|as|unless)\b)(?<done>[^,;–]+)(?:,|;| [–-]) (?!.*(?:\b(?:not|but|only|half|almost|nearly|except|still|next)\b|n['’]t\b))/iu;

/** "The coat is at the cleaner since Monday", "The keys reached the caretaker" */
const BROUGHT =
  /^(?!(?:i|we|you|s?he|it|they|that|there|who|what)\b)(?<what>(?:[\p{L}-]+ ){0,3}?[\p{L}-]+)(?:(?:['’]s| is| are) (?:at|with)|(?: has| have)? (?:reached|(?:got|gone|went|made it) to|arrived (?:at|with))) (?<where>\p{L}[^,;:]*)$/iu;

/** "Grandma has her photos now" */
const RECEIVED = /^(?<who>[\p{L}'’]+) (?:has|(?:has )?(?:finally )?got) (?:her|his|their) (?<what>\p{L}[^,;:]*?)(?: now)?$/iu;

/** "Grandma loved the photos I sent her" */
const PLEASED =
  /^(?<whom>\p{L}+) (?:really )?(?:loved|liked|enjoyed) (?:the|my|our) (?<gift>\p{L}[^,]*?) (?:that )?(?:i|we) \p{L}+ (?:her|him|them)$/iu;

/** "I'll do the shopping on Sunday" */
const WILL = /\b(?:i|we)(?:['’]ll| will) (?!(?:be|not|never)\b)(?=\p{L}+ \p{L})/iu;

/** What becomes of a to-do, where the user only tells it. */
export function readOutcome(sentence: string, line: string, later: readonly string[], read: readonly ReadWord[]): Clause | undefined {
  // "I've got to feed the parrot" tells of nothing that was got.
  if (isDuty(line)) return undefined;
  if (DONE.test(sentence)) return { want: 'finish', sentence, isTold: true };
  // "Tickets: bought", "The invoice is written, it took me two weeks"
  const isOneWord = !line.slice(line.lastIndexOf(': ') + 2).includes(' ');
  const plain = bare(isOneWord ? line.replace(': ', ' ') : line);
  const deed = [...new Set([plain, withoutReason(plain), HOW.exec(plain)?.groups?.done ?? plain, ...later])]
    .map((clause) => readDeed(clause, read))
    .find(Boolean);
  if (deed) return { want: 'finish', sentence: deed, isTold: true, isDeed: true };
  if (WILL.test(line) && saysWhen(line)) return { want: 'change', sentence: line.replace(WILL, ''), isTold: true, isDeed: true };
  if (UNNEEDED.test(sentence)) return { want: 'remove', sentence: withoutAside(sentence, read), isTold: true };
  // "The viewing is at two now": what ends like a polite order is part of it.
  return [line, bare(sentence)].some((told) => MOVED.test(told)) ? { want: 'change', sentence: line, isTold: true } : undefined;
}
