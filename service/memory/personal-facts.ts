import { WEEKDAY } from '../language/date-words.ts';
import { isAsking, sentencesOf } from '../language/language.ts';
import { capitalized } from '../language/wording.ts';
import { isInOwnWords } from './own-words.ts';
import { toRemember } from './remembered.ts';

/** Tells what somebody says of themselves, in a few narrow forms. Wider ones take more wrong sentences than right ones. */

export type SectionKey = 'basics' | 'work' | 'people' | 'preferences' | 'notes';

export interface PersonalFact {
  /** Of what there is only one: a second home contradicts the first. Empty for what there can be many of. */
  readonly only: string;
  readonly value: string;
  readonly section: SectionKey;
  /** How a sentence tells it that begins with "You" or "Your"; nothing for what no sentence needs. */
  readonly tells?: { readonly you: string } | { readonly your: string };
}

/** Lines of the document, and those of other tools, speak of the user in many ways: "Lives in Porto". */
const WHO = '(?:(?:i|you|(?:the )?user|s?he) )?';
/** Of these, people have one at a time, and of all others maybe several. */
const ONLY_RELATIVE = 'wife|husband|partner|girlfriend|boyfriend|fianc[ée]e?|mother|father|mom|mum|dad|boss';
const RELATIVE = `${ONLY_RELATIVE}|daughter|son|child|baby|sister|brother|grand(?:mother|father|ma|pa|son|daughter)|aunt|uncle|niece|nephew|cousin|dog|cat`;
const IS_ONLY = new RegExp(`^(?:${ONLY_RELATIVE})$`);
const MONTH = '(?:jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)\\p{L}*';
const DAY = '\\d{1,2}(?:st|nd|rd|th)?';

/** Names begin with capitals, which tells "I live in Porto" from "I live in fear". */
const NAME =
  /^(?:the )?\p{Lu}[\p{L}\p{N}.'’&-]*(?:,? (?:\p{Lu}[\p{L}\p{N}.'’&-]*|\p{N}+|of|the|and|&|upon|on|am|de|da|do|del|la|le|du|van|von|der)){0,5}$/u;
/** Who works somewhere "on Saturdays" may have another place for the rest of the week. */
const ON_DAYS = new RegExp(`\\b${WEEKDAY}s?\\b`, 'i');
const LONGEST = 200;
/** "I prefer this version to the last one" holds only where it is said. */
const OF_THE_MOMENT = new RegExp(
  `\\b(?:this|that|these|those|it|them|ones?|mine|yours|${WEEKDAY}s?|the .+ (?:to|over) the|(?:the|your) (?:first|second|third|last|next|other|old|new|former|latter))\\b`,
  'i',
);
/** Nobody needs an antidote to these. */
const IN_JEST = '.*\\b(?:lol|haha\\w*|people|meetings?|mornings?|work|stress|drama|nonsense|small talk)\\b';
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
    `${WHO}(?:(?:now|currently|still) )?lives? in (?!(?:flat|room|apartment|unit|number|house) \\d)(?<value>.+?)(?: (?:now|since|with my) .*| now)?`,
    (value) => ({ only: 'home', value, section: 'basics', tells: { you: `live in ${value}` } }),
    true,
  ),
  form(
    `${WHO}(?:(?:now|currently|still) )?works? (?:for|at) (?!(?:christmas|easter|new year)(?!\\p{L}))(?<value>.+?)(?: (?:now|since|as) .*| now)?`,
    (value) => ({ only: 'employer', value, section: 'work', tells: { you: `work for ${value}` } }),
    true,
  ),
  form(`(?:my )?birthday(?: is|:)(?: on)?(?: the)? (?<value>(?:${DAY}(?: of)? ${MONTH}|${MONTH} ${DAY})(?:,? \\d{4})?)`, (value) => ({
    ...{ only: 'birthday', value, section: 'basics', tells: { your: `birthday is ${/ of /.test(value) ? 'the ' : ''}${value}` } },
  })),
  form(
    `my (?<who>${RELATIVE})(?: is (?:called|named)|['’]s (?:called|named|name is)) (?<value>.+?)(?:(?:,? (?:and|but)|,) s?he(?:['’]s)? .*)?`,
    (value, who) => ({
      only: IS_ONLY.test(who) ? `name of ${who}` : '',
      value,
      section: 'people',
      tells: { your: `${who} is called ${value}` },
    }),
    true,
  ),
  form(`(?:${WHO}(?:am|are|is) |i['’]m )?(?:\\p{L}+ly )?allergic to (?!${IN_JEST})(?<value>[^,;:]{2,60})`, (value) => ({
    ...{ only: '', value, section: 'basics', tells: { you: `are allergic to ${value}` } },
  })),
  form(`${WHO}prefers? (?<value>(?!to\\b|\\d)[^,;:]{1,60} (?:to|over) [^,;:]{1,60})`, (value) => ({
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
    if (!value || (isNamed ? !NAME.test(value) || ON_DAYS.test(value) : OF_THE_MOMENT.test(value))) continue;
    const fact = toFact(value, who.toLowerCase());
    return OF_THE_SPEAKER.test(value) ? { ...fact, tells: undefined } : fact;
  }
  return undefined;
}

const OF_ONESELF = /^(?:i|i['’]m|my)\s/i;
const GREETING = /^(?:(?:hi|hey|hello|good (?:morning|afternoon|evening))(?:,? zelu)?|zelu)[,!]? (?=\S)/i;

export interface ToldFact {
  readonly text: string;
  readonly section: SectionKey;
}

/** "My wife is called Eva and my son is called Leo" is two facts, if each part is one. */
function partsOf(sentence: string): readonly string[] {
  const parts = sentence.split(/,? and (?=my )/i).map(capitalized);
  return parts.every((part) => readFact(part)) ? parts : [sentence];
}

/** What the user tells of themselves in a message, or wants remembered. Who goes by none of `names` is somebody else. */
export function factsIn(message: string, names?: readonly string[]): ToldFact[] {
  if (!isInOwnWords(message, names)) return [];
  return sentencesOf(message).flatMap((each) => {
    const sentence = each.replace(GREETING, '');
    const told = toRemember(sentence);
    return partsOf(told ?? capitalized(sentence)).flatMap((text) => {
      const section = OF_ONESELF.test(text) && !isAsking(text) ? readFact(text)?.section : undefined;
      return told || section ? [{ text, section: section ?? 'notes' }] : [];
    });
  });
}
