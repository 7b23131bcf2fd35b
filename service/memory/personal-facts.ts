import { sentencesOf } from '../language/language.ts';
import { capitalized } from '../language/wording.ts';

/** Tells what somebody says of themselves, in a few narrow forms. Wider ones take more wrong sentences than right ones. */

export type SectionKey = 'basics' | 'work' | 'people' | 'preferences' | 'notes';

export interface PersonalFact {
  /** Of what there is only one: a second home takes the place of the first. Empty for what there can be many of. */
  readonly only: string;
  readonly value: string;
  readonly section: SectionKey;
  /** How a sentence tells it that begins with "You" or "Your"; nothing for what no sentence needs. */
  readonly tells?: { readonly you: string } | { readonly your: string };
}

/** Lines of the document, and those of other tools, speak of the user in many ways: "Lives in Porto". */
const WHO = '(?:(?:i|you|(?:the )?user|s?he) )?';
const RELATIVE =
  'wife|husband|partner|girlfriend|boyfriend|fianc[ée]e?|daughter|son|child|baby|mother|father|mom|mum|dad|sister|brother|' +
  'grand(?:mother|father|ma|pa|son|daughter)|aunt|uncle|niece|nephew|cousin|dog|cat|boss';
const MONTH = '(?:jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)\\p{L}*';
const DAY = '\\d{1,2}(?:st|nd|rd|th)?';

/** Names begin with capitals, which tells "I live in Porto" from "I live in fear". */
const NAME =
  /^(?:the )?\p{Lu}[\p{L}\p{N}.'’&-]*(?:,? (?:\p{Lu}[\p{L}\p{N}.'’&-]*|\p{N}+|of|the|and|&|upon|on|am|de|da|do|del|la|le|du|van|von|der)){0,5}$/u;
const LONGEST = 200;
/** "I prefer this version to the last one" holds only where it is said. */
const OF_THE_MOMENT = /\b(?:this|that|these|those|it|them|(?:the|your) (?:first|second|third|last|next|other|old|new|former|latter))\b/;
/** "My cat" would be Zelu's own, once a sentence says "you". */
const OF_THE_SPEAKER = /\b(?:I|me|my|mine|myself|we|us|our|ours)\b/;

interface Form {
  readonly pattern: RegExp;
  readonly isNamed?: boolean;
  toFact(value: string, who: string): PersonalFact;
}

const form = (pattern: string, toFact: Form['toFact'], isNamed = false): Form => ({
  pattern: new RegExp(`^(?:${pattern})$`, 'iu'),
  isNamed,
  toFact,
});

const FORMS: readonly Form[] = [
  form(
    `${WHO}(?:(?:now|currently|still) )?lives? in (?<value>.+?)(?: (?:now|since|with my) .*| now)?`,
    (value) => ({ only: 'home', value, section: 'basics', tells: { you: `live in ${value}` } }),
    true,
  ),
  form(
    `${WHO}(?:(?:now|currently|still) )?works? (?:for|at) (?<value>.+?)(?: (?:now|since|as) .*| now)?`,
    (value) => ({ only: 'employer', value, section: 'work', tells: { you: `work for ${value}` } }),
    true,
  ),
  form(`(?:my )?birthday(?: is|:)(?: on)?(?: the)? (?<value>(?:${DAY}(?: of)? ${MONTH}|${MONTH} ${DAY})(?:,? \\d{4})?)`, (value) => ({
    ...{ only: 'birthday', value, section: 'basics', tells: { your: `birthday is ${/ of /.test(value) ? 'the ' : ''}${value}` } },
  })),
  form(
    `my (?<who>${RELATIVE})(?: is (?:called|named)|['’]s (?:called|named|name is)) (?<value>.+?)(?:,? (?:and|but) s?he(?:['’]s)? .*)?`,
    (value, who) => ({ only: `name of ${who}`, value, section: 'people', tells: { your: `${who} is called ${value}` } }),
    true,
  ),
  form(`(?:${WHO}(?:am|are|is) |i['’]m )?(?:\\p{L}+ly )?allergic to (?<value>[^,;:]{2,60})`, (value) => ({
    ...{ only: '', value, section: 'basics', tells: { you: `are allergic to ${value}` } },
  })),
  form(`${WHO}prefers? (?<value>(?!to\\b)[^,;:]{1,60} (?:to|over) [^,;:]{1,60})`, (value) => ({
    ...{ only: '', value, section: 'preferences', tells: { you: `prefer ${value}` } },
  })),
  form('role: (?<value>.+)', (value) => ({ only: 'role', value, section: 'work' })),
];

/** Lines without any of these have none of the forms. */
const TELLING = /\b(?:lives?|works?|birthday|called|named?|allergic|prefers?|role)\b/i;

const withoutEnd = (sentence: string): string => sentence.replace(/[\s.!]+$/u, '');

/** What a line tells of the user, if it has one of the forms. */
export function readFact(line: string): PersonalFact | undefined {
  if (line.length > LONGEST || !TELLING.test(line)) return undefined;
  for (const { pattern, isNamed, toFact } of FORMS) {
    const { value, who = '' } = pattern.exec(withoutEnd(line))?.groups ?? {};
    if (!value || (isNamed ? !NAME.test(value) : OF_THE_MOMENT.test(value))) continue;
    const fact = toFact(value, who.toLowerCase());
    return OF_THE_SPEAKER.test(value) ? { ...fact, tells: undefined } : fact;
  }
  return undefined;
}

const OF_ONESELF = /^(?:i|i['’]m|my)\s/i;
/** "Remember that time in Porto?" asks for nothing to be kept, and neither does "Remember that song". */
const REMEMBER =
  /^(?:please,? )?remember that (?!(?:time|day|night|one|guy|thing|place|scene|song|movie|film|joke|story)\b|\p{L}+[.!]*$)(?<told>.+)$/isu;
const GREETING = /^(?:(?:hi|hey|hello|good (?:morning|afternoon|evening))(?:,? zelu)?|zelu)[,!]? (?=\S)/i;
/** "Remember that I'm a vegetarian, ok?" */
const POLITE_END = /,? (?:ok(?:ay)?|please|thanks|thank you|will you|would you)[\s.!?]*$/i;
/** What follows are somebody else's words, or nobody's. */
const NOT_OWN_WORDS =
  /\b(?:translat\w+|proofread|rephrase|rewrite|pretend|imagine|suppose|for example|(?:correct|fix) (?:this|the)|(?:do|would) (?:i|you|we) say|write (?:an?|the|me|him|her|them)\b.*:)/i;

/** Longer messages were pasted, and speak of anybody. */
const LONGEST_MESSAGE = 1000;

export interface ToldFact {
  readonly text: string;
  readonly section: SectionKey;
}

/** What the user tells of themselves in a message, in their own words. */
export function factsIn(message: string): ToldFact[] {
  if (message.length > LONGEST_MESSAGE) return [];
  const sentences = sentencesOf(message).map((sentence) => sentence.replace(GREETING, ''));
  const others = sentences.findIndex((sentence) => NOT_OWN_WORDS.test(sentence));
  return sentences.flatMap((sentence, place) => {
    const told = REMEMBER.exec(sentence)?.groups?.told?.replace(POLITE_END, '');
    const text = capitalized((told ?? sentence).trim());
    const isAsked = /\?\s*$/.test(text);
    const isOwn = others < 0 || place < others;
    const section = OF_ONESELF.test(text) ? readFact(text)?.section : undefined;
    return isAsked || (!told && !(section && isOwn)) ? [] : [{ text, section: section ?? 'notes' }];
  });
}
