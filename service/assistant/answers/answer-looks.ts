import {
  anyOf,
  GERMAN_MONTHS,
  GERMAN_NUMBERS,
  GERMAN_WEEKDAYS,
  MONTH,
  MONTHS,
  NUMBERS,
  WEEKDAY,
  WEEKDAYS,
} from '../../language/date-words.ts';
import { capitalized } from '../../language/wording.ts';

/** Tells by how a text looks whether it can answer a question: "When …?" wants a day or a time, "How much …?" a number. */

const NUMBER = new RegExp(
  `\\d|\\b(?:${anyOf(NUMBERS)}|thirteen|fifteen|twenty|thirty|forty|fifty|sixty|seventy|eighty|ninety|hundred|thousand|million|half|twice|${anyOf(GERMAN_NUMBERS.slice(1, 10))}|hundert|tausend)\\b`,
  'i',
);
const MONEY = /[€$£]|\b(?:euros?|cents?|dollars?|pounds?|thousand|percent|free)\b/i;
const DURATION =
  /\b(?:seconds?|minutes?|hours?|days?|nights?|weeks?|months?|years?|cm|met(?:er|re)s?|minuten?|stunden?|tage?|wochen?|monate?)\b/i;
const END = /\b(?:by|until|till|before|within|bis|due) (?:the )?(?:\p{L}|\d)|\bend of the\b/iu;
const TIME = new RegExp(
  `\\b(?:${WEEKDAY}s?|${MONTH}|tomorrow|today|tonight|noon|midnight|o['’]clock|half past|quarter (?:past|to)|[ap]\\.?m|(?:at|before|after|until|by|around) ${anyOf(NUMBERS)}|\\w+(?:st|nd|rd|th) of|twentieth|fifteenth|weeks?|spring|summer|autumn|winter|morning|afternoon|evening|${anyOf([...GERMAN_WEEKDAYS, ...GERMAN_MONTHS])}|uhr)\\b|\\d[:.]\\d\\d|\\d{1,2}(?:st|nd|rd|th)\\b`,
  'i',
);
const PLACE = new RegExp(
  `\\b(?:in|at|on|under|behind|beside|next to|near|above|below|inside|between|im|am|bei|unter|hinter|neben) (?!(?:${WEEKDAY}|${MONTH}|spring|summer|autumn|winter|the (?:morning|afternoon|evening|end))\\b)\\p{L}|\\b(?:street|road|floor|level|has|(?:is|are) with)\\b`,
  'iu',
);
const SOMEBODY =
  /(?<=[\p{L}\d,;:] )\p{Lu}\p{Ll}+|^\p{Lu}\p{Ll}+ (?:is|was|has|had|does|takes?|wants?|will|can|said|got|borrowed|lent|gave|brought|likes?|knows?|lives?|works?)\b|\b(?:i|he|she|me|we|mr|mrs|dr|my (?:sister|brother|mother|father|boss|wife|husband))\b/u;
const REASON = /\b(?:because|since|so that|too|only|not enough|wants? to|as it|due to|weil|damit)\b|n['’]t\b/i;

const SIZE = new RegExp(`${NUMBER.source}|(?<!['’])\\b(?:small|medium|large|x*[sml])\\b`, 'i');

/** What a question asks for, and how a text looks that names it. */
const ANSWERS: readonly (readonly [question: RegExp, answer: RegExp])[] = [
  // "When is the budget meeting?"
  [/^(?:(?:and|so|but) )?when\b/i, TIME],
  [/\be-?mail\b/i, /\S@\S/],
  [/\b(?:tele)?phone number\b|\bmobile number\b|\bhotline\b/i, /(?:\d[ /-]?){8}/],
  [
    /\b(?:what|how \p{L}+) (?:may|am i allowed|are we allowed)\b|\bhow \p{L}+ can\b/iu,
    /\b(?:up to|at most|not more|maximum|allowed|only|no|until|limit)\b/i,
  ],
  [/\b(?:until|by|till) when\b|\bdeadline\b|\bbis wann\b/i, END],
  // "How long is the offer good for?"
  [/\bhow (?:long|soon|far)\b|\bwie lange\b/i, new RegExp(`${DURATION.source}|${END.source}`, 'iu')],
  [
    /\bhow (?:much|expensive)(?= (?:money|is|are|was|were|do|does|did|will|would|can|may|should|rent)\b)|\b(?:price|costs?|salary|earns?|budget|fee|deposit|discount)\b|\bwas kostet\b/i,
    MONEY,
  ],
  [/\bwhat\b.* (?:a|per) (?:night|day|week|month|year|head|person|hour)\b/i, MONEY],
  [/\bsize\b/i, SIZE],
  [/\bhow old\b/i, /\b(?:born|birthday|age|aged|old|turns?|turned)\b/i],
  [/\bhow (?:much|many|big|high|wide|tall|often|heavy|large|warm)\b|\b(?:number|code|pin)\b|\bwie (?:viele?|alt|groß|hoch)\b/i, NUMBER],
  [/\bwhen\b|\b(?:what|which) (?:time|day|date|month|week)\b|\b(?:birthday|expires?|date)\b|\bwann\b/i, TIME],
  [/\bwhere\b|\bwhich (?:place|street|floor|room)\b|\bwo\b/i, PLACE],
  [/\bwho(?:m|se)?\b|\bwer\b|\bwem\b|\bwen\b/i, SOMEBODY],
  [/\bwhy\b|\bhow come\b|\bwarum\b/i, REASON],
];

export const EVERYTHING =
  /\b(?:all|everything) (?:(?:that )?(?:i|we|you) \w+ )?(?:about|on|of|for)\b|\b(?:note|noted|write|wrote|written|told you) about\b|\bwhat\b.* (?:to do|promised?)$/i;

/** "What did I write about Lisbon?" asks for all of it. */
export const ASKS_FOR_ALL =
  /\b(?:all|everything|anything|every|list|which \p{L}+s|(?:tell me|what (?:do|did|have|was|is) \p{L}+.*) about|what (?:did|have) i|habe ich)\b/iu;

const ASKS_FOR_NAME = /\b(?:called|(?:the|['’]s|my|our|his|her|their) (?:first |last |full )?name)\b/i;

const DATES = [...WEEKDAYS, ...MONTHS].map(capitalized);

/** "What is Anna's cat called?" isn't answered by Anna's name. */
const otherNameThan = (names: readonly string[]): RegExp =>
  new RegExp(`["“]|(?<=[\\p{L}\\d,;:.] )(?!${anyOf([...names, ...DATES])}(?!\\p{L}))\\p{Lu}\\p{L}+`, 'u');

/** How an answer to the question looks, where the question tells. It may be a part of a message. */
export function lookOf(question: string, message = question): RegExp | undefined {
  if (ASKS_FOR_ALL.test(question)) return undefined;
  if (ASKS_FOR_NAME.test(question)) return otherNameThan(message.match(/\p{Lu}\p{L}+/gu) ?? []);
  return ANSWERS.find(([asked]) => asked.test(question))?.[1];
}
