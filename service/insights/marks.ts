import { piecesOf } from '../../common/plain-words.ts';
import { anyOf, MONTH, MONTHS, ORDINALS, WEEKDAYS } from '../language/date-words.ts';
import { DAY_SECONDS } from '../language/wall-clock.ts';
import { isFormOfMostSpoken, rareWordsOf } from '../listening/everyday-words.ts';
import { figuresIn } from '../recaps/figures.ts';
import { beginningOf } from '../timeline/topics.ts';

/** The days, months and numbers that are said of something, by which two sentences can differ. */

export interface Mark {
  /** Only marks of one kind can be compared: "count rooms". */
  readonly kind: string;
  readonly value: string;
  /** With what it counts or measures. */
  readonly said: string;
}

/** Recognised speech has no hyphen: "the twenty second of March". */
const ORDINAL = anyOf(ORDINALS.map((word) => word.replace('-', '[ -]')));
const DATE = `(?:(?:the )?(?<day>${ORDINAL}) of (?<month>${MONTH})|(?<first>${MONTH}) (?:the )?(?<second>${ORDINAL}))`;
const DATES = new RegExp(`\\b${DATE}\\b`, 'gu');
const NAMED_DAY = new RegExp(`\\b(?:${anyOf(WEEKDAYS)}|(?<=\\b(?:in|until|since|by) )${MONTH})\\b`, 'gu');

/** Of a text as it is written or said. */
export function marksIn(text: string): Mark[] {
  const pieces = piecesOf(text).map(({ written, words }) => ({ written, said: words.join(' ') }));
  const spoken = pieces.map(({ said }) => said).join(' ');
  const days = [...spoken.matchAll(DATES)].map(({ groups: { day, month, first, second } = {} }) => {
    const [ordinal, of] = [(day ?? second ?? '').replace(' ', '-'), month ?? first];
    const said = `the ${ordinal} of ${of}`;
    const written = pieces.find((piece) => piece.said === said)?.written.replace(/[^\p{L}\d]+$/u, '');
    return { kind: 'date', value: `${ordinal} ${of}`, said: written ?? said };
  });
  const rest = spoken.replace(DATES, ' ');
  const named = [...rest.matchAll(NAMED_DAY)].map(([said]) => {
    return { kind: WEEKDAYS.includes(said) ? 'weekday' : 'month', value: said, said };
  });
  const figures = figuresIn(rest).map(({ kind, value, said }) => {
    const counted = kind === 'count' ? ` ${beginningOf(said.slice(said.lastIndexOf(' ') + 1))}` : '';
    return { kind: kind + counted, value, said };
  });
  return [...days, ...named, ...figures];
}

/** The marks that say something else of the same: none where any of them stayed. */
export const differing = (before: readonly Mark[], after: readonly Mark[]): readonly (readonly [Mark, Mark])[] =>
  after.flatMap((mark) => {
    const alike = before.filter(({ kind }) => kind === mark.kind);
    const [first] = alike;
    return first && alike.every(({ value }) => value !== mark.value) ? [[first, mark] as const] : [];
  });

/** "The launch is", "our new launch date moves": more words would name something else, such as "the launch party" or "the party for the team". */
const THING =
  "(?<!\\b(?:of|for|with|at|in|from|by) )\\b(?:the|our|this) (?:new )?(?<thing>\\p{L}+)(?: date| day)?(?:['’]s| (?:is|was|will|has|had|can|could|should|must|would|might|may|needs|gets|moves|moved|slips|slipped|goes|comes|shifts|stays|to|on|until|till|by|from|back|forward|now|then))\\b";
/** "We launch on", "let us launch on" */
const DOING = "\\b(?:we(?:['’]ll)?|us|let['’]s)(?: \\p{L}+){0,3}? (?<doing>\\p{L}+) (?:on|by) $";
const OF_DATE = new RegExp(`${THING}|${DOING}`, 'gu');
/** Each matter has one of its own, and the word doesn't say whose it is: "the deadline is on". */
const OF_ANYTHING = new Set(['deadline', 'appointment', 'interview', 'exam', 'milestone'].map(beginningOf));

/** The beginning of the one word for that whose day a sentence names, or nothing. What people speak of every day can be anything: "the meeting", "we fly". */
export function thingOfDate(words: string): string {
  const [date] = words.matchAll(DATES);
  const named = date ? [...words.slice(0, date.index).matchAll(OF_DATE)] : [];
  const { thing = '', doing = '' } = named.at(-1)?.groups ?? {};
  const [word = ''] = rareWordsOf(isFormOfMostSpoken(doing) ? '' : thing || doing);
  const beginning = beginningOf(word);
  return OF_ANYTHING.has(beginning) ? '' : beginning;
}

/** Whether a day that was named then had come before `time`: what is named next is another one. Both in seconds. */
export function hasCome({ kind, value }: Mark, then: number, time: number): boolean {
  if (kind !== 'date') return false;
  const [day = '', month = ''] = value.split(' ');
  const dateIn = (year: number) => Date.UTC(year, MONTHS.indexOf(month), ORDINALS.indexOf(day) + 1) / 1000;
  const year = new Date(then * 1000).getUTCFullYear();
  const date = [dateIn(year), dateIn(year + 1)].find((each) => each > then - DAY_SECONDS) ?? then;
  return date <= time;
}
