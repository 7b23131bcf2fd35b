import { withoutAside, withoutReason } from '../language/clauses.ts';
import { saysWhen } from '../language/moments.ts';
import type { ReadWord } from '../language/reader.ts';
import { DONE, MOVED, UNNEEDED } from './request-words.ts';
import type { Clause } from './wanted.ts';

/** Reads what became of a to-do where the user only tells it: "I've bought the cat food". */

const DEED = /^(?:(?:i|we)(?:['’]ve| have)? )?(?:(?:already|just|finally|now) )*(?<verb>\p{L}+) (?=(?<what>\p{L}[^,;:–]*))/iu;

const IS = '(?:is|are|has been|have been)';
/** "The rent is paid", "The photos are sent to Grandma" */
const OUTCOME = new RegExp(
  `^(?<what>(?:(?!(?:have|has|needs?|must|every|each) )[^\\s,;:–]+ )+?)(?:(?:(?:${IS}|already|finally|now|all) )*(?<verb>\\p{L}+)|${IS} (?:(?:already|finally|now|all) )*(?<done>\\p{L}+)(?<more> (?:to|at|in|from|with) .+))$`,
  'iu',
);

/** When something was done, or how much of it: "The light is fixed, did it last night". */
const DONE_WHEN =
  /(?:,? (?:(?:i )?did (?:it|that)|just now|earlier|last night|already|finally|at last|on (?:the|my) way(?:(?: to)?(?: the| my)? \p{L}+)?|(?:since )?yesterday(?: (?:morning|afternoon|evening))?|today|this (?:morning|afternoon|evening)|on \w+day|(?:\p{L}+ ){1,4}ago|all (?:of them|two|three|four|five)))+$/iu;

/** "I've bought the cat food" and "Cat food bought" tell that "Buy cat food" is done. */
function readDeed(line: string, read: readonly ReadWord[]): string | undefined {
  const told = line.replace(DONE_WHEN, '');
  const { who, what: thing } = RECEIVED.exec(told)?.groups ?? {};
  if (who && thing) return `send ${thing} to ${who}`;
  const { what: brought, where } = BROUGHT.exec(line)?.groups ?? {};
  if (brought && where) return `bring ${brought} to ${where}`;
  for (const pattern of [DEED, OUTCOME]) {
    const { what = '', done = '', verb = done, more = '' } = pattern.exec(told)?.groups ?? {};
    // "The books are back at the library", "The bins are out"
    if (/^(?:back|out)$/.test(verb)) return `take ${what}${verb}${more}`;
    const { kind, base = verb } = read.find(({ text }) => text === verb) ?? {};
    // "I've read the contract": some verbs have but one form.
    const isPast =
      base !== verb.toLowerCase() ||
      /\b(?:is|are|been) (?:(?:already|finally|now|all) )*\p{L}+$/iu.test(told) ||
      (pattern === DEED && /^(?:i|we)(?:['’]ve| have) /i.test(told));
    // "The boat is varnished"
    const isState = pattern === OUTCOME && kind === 'ADJ' && /(?:['’]s|\b(?:is|are|been)) (?:\p{L}+ )?\p{L}+ed$/iu.test(told);
    if (isState) return `${verb} ${what}${more}`;
    if ((kind === 'VERB' || verb === 'did') && isPast && !/(?:ing|s)$/.test(verb)) return `${base} ${what}${more}`;
  }
  return undefined;
}

/** "The piano is tuned, a student did it", but not "…, but not the organ" */
const HOW =
  /^(?!(?:if|when|once|until|till|after|before|as|unless)\b)(?<done>[^,;–]+)(?:,|;| [–-]) (?!.*(?:\b(?:not|but|only|half|almost|nearly|except|still|next)\b|n['’]t\b))/iu;

const WHEN_DONE =
  '(?: (?:again|now|already|since .+|on \\w+day|yesterday|today|(?:this|yesterday) (?:morning|afternoon|evening)|last night))*';
/** "The coat is at the cleaner since Monday", "The keys reached the caretaker" */
const BROUGHT = new RegExp(
  `^(?!(?:i|we|you|s?he|it|they|that|there|who|what)\\b)(?<what>(?:[\\p{L}-]+ ){0,3}?[\\p{L}-]+)(?:(?:['’]s| is| are)(?: now| already| back| finally)* (?:at|with)|(?: has| have)?(?: now| already| finally)? (?:reached|(?:got|gone|went|made it) to|arrived (?:at|with))) (?<where>\\p{L}[^,;:]*?)${WHEN_DONE}$`,
  'iu',
);

/** "Grandma has her photos now" */
const RECEIVED = /^(?<who>[\p{L}'’]+) (?:has|(?:has )?(?:finally )?got) (?:her|his|their) (?<what>\p{L}[^,;:]*?)(?: now)?$/iu;

/** "I'll do the shopping on Sunday" */
const WILL = /^(?:.+ )?(?:i|we)(?:['’]ll| will) (?!be\b|not\b|never\b)(?<deed>\p{L}+ \p{L}.*)$/iu;

/** What becomes of a to-do, where the user only tells it. */
export function readOutcome(sentence: string, line: string, later: readonly string[], read: readonly ReadWord[]): Clause | undefined {
  if (DONE.test(sentence)) return { want: 'finish', sentence, isTold: true };
  // "Tickets: bought", "The invoice is written, it took me two weeks"
  const plain = line
    .replace(/ went (?=(?:back|out)\b)/i, ' is ')
    .replace(/:(?= \p{L}+\W*$)/u, '')
    .replace(/[\s.!]+$/, '');
  const deed = [plain, withoutReason(plain), HOW.exec(plain)?.groups?.done ?? plain, ...later]
    .map((clause) => readDeed(clause, read))
    .find(Boolean);
  if (deed) return { want: 'finish', sentence: deed, isTold: true, isDeed: true };
  if (WILL.test(line) && saysWhen(line))
    return { want: 'change', sentence: line.replace(/\b(?:i|we)(?:['’]ll| will) /i, ''), isTold: true, isDeed: true };
  if (UNNEEDED.test(sentence)) return { want: 'remove', sentence: withoutAside(sentence, read), isTold: true };
  // "The viewing is at two now": what ends like a polite order is part of it.
  return [line, sentence.replace(/[\s.!]+$/, '')].some((told) => MOVED.test(told))
    ? { want: 'change', sentence: line, isTold: true }
    : undefined;
}
