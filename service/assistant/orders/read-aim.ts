import { wordsOf } from '../../language/language.ts';
import { type Repeat, readMoment, readRepeat, readShift, splitTime, withClock } from '../../language/moments.ts';
import { saidWords, setOf } from '../../language/phrases.ts';
import { withoutQuotes } from '../../language/wording.ts';

/** Reads once what an order to change, finish or remove something is about, and what is to become of that. */

export interface Aim {
  /** What names it. No words where the user points at it: "move that one". */
  readonly words: readonly string[];
  /** What the whole message names, which can tell more: "I won't reach Maria, move that call". */
  readonly beside: readonly string[];
  /** What each part names of "the rubbish and the cat food". */
  readonly parts: readonly (readonly string[])[];
  /** Those that the user has picked, by their ids. */
  readonly chosen?: readonly string[];
  /** "Both", "everything": no single one is meant. */
  readonly isAll: boolean;
  /** "All my to-dos": more than those that were shown last. */
  readonly isEvery: boolean;
  readonly isOverdue: boolean;
  /** "Forget the wifi password", but not "forget it". */
  readonly isForgotten: boolean;
  /** "Everything for tomorrow": the words that may say of which day. */
  readonly period: string;
  /** Which of those that were shown last, where -1 is the last one. */
  readonly place?: number | undefined;
  readonly becomes?: 'open' | 'flagged' | 'unflagged' | undefined;
  /** Its new name. */
  readonly name?: string | undefined;
  /** The words that say when it is to be, or how much later. */
  readonly time: string;
  /** Others that may be meant instead, the likeliest first. */
  readonly otherTimes?: readonly string[] | undefined;
  readonly repeat?: Repeat | undefined;
  /** What comes again isn't to be done this time. */
  readonly isSkipped?: boolean | undefined;
}

/** What says what to do with it, and not which. */
const COMMANDS = setOf(
  `undo take tick ticked check cross strike mark marked done finish finished complete completed close move push bump swap repeat postpone reschedule shift delay snooze
  change rename delete remove erase throw away get rid scrap scratch ditch drop cancel kill clear put set back forward bring make task tasks reminder reminders
  list entry item thing one important urgent flag flagged star untick uncheck reopen already just finally instead later earlier need longer anymore kind
  possible time last first second third fourth fifth top ones again another that both all everything same overdue two three four five six ten couple half day days
  hour hours minute minutes week weeks better skip wait forget remind reminding stop note notes memory sorted needs needed kick`,
);

/** "The first one"; at the begin, the last. */
const PLACES = [['last'], ['first', '1st', 'top'], ['second', '2nd'], ['third', '3rd'], ['fourth', '4th'], ['fifth', '5th']];
const ALL: readonly string[] = ['undo', 'all', 'every', 'everything', 'both'];
const POINTING_AT_ALL: readonly string[] = ['them', 'they'];
const EVERY = /\ball (?:of )?(?:(?:my|the) )?(?:to-?dos|tasks|reminders)$/i;

/** "It's not done yet", "put it back" */
const NOT_DONE = /\bnot done\b|^(?:put|bring) (?:it|that|this|them) back(?! (?:to|by) )/i;

/** What becomes of it, besides another time. */
function becomes(sentence: string, said: readonly string[]): Aim['becomes'] {
  const [order = ''] = said;
  const isWeighty = said.includes('important') || said.includes('urgent');
  if (['untick', 'uncheck', 'reopen', 'undo'].includes(order) || NOT_DONE.test(sentence)) return 'open';
  if (order === 'unflag' || /\bnot (?:important|urgent)\b/i.test(sentence)) return 'unflagged';
  return isWeighty || order === 'flag' || order === 'star' || said.includes('flagged') ? 'flagged' : undefined;
}
const RENAME =
  /^(?:(?:change|rename|edit) .+? (?:to|into|in)|(?:make|turn) .+? into|(?:call|name) (?:it|that|this)) (?<name>.+?)(?: instead)?$/i;
/** What stands behind says when: "Move the invoice for December to Monday". */
const TARGET = /(?<!quarter|five|ten|twenty)(?:^| )(?:to|until|till|into|auf) (?=\S)/giu;

/** "Trash" first says what to do, and later what is to be taken out. */
export const namesOf = (text: string) =>
  wordsOf(text).filter((word, at) => !COMMANDS.has(word.toLowerCase()) && (at > 0 || word.toLowerCase() !== 'trash'));

function withoutTime(text: string): string {
  const first = withClock(readRepeat(text)?.first ?? text);
  return readMoment(first, 0, 'UTC')?.rest ?? first;
}

/** "To 3" and "for Monday", as a time is read everywhere. */
const asTime = (text: string): string => withClock(text).replace(/\b(?:to|until|till|for|auf) (?=\S)/gi, 'on ');

const isTime = (text: string) => /^\W*$/.test(readMoment(asTime(text), 0, 'UTC')?.rest ?? text);

/** The words of a time at the beginning of a text: "Saturday at 10", of "Saturday at 10 I have a shift on Friday". */
function firstTime(text: string): string {
  const words = text.split(/(?= )/);
  const length = words.findLastIndex((_, at) => isTime(words.slice(0, at + 1).join(''))) + 1;
  return words.slice(0, length).join('');
}

/** Takes apart what is moved and where to. Of several, the first that names a time counts, else the last. */
function splitTarget(text: string): { readonly thing: string; readonly target: string } {
  const targets = [...text.matchAll(TARGET)].map(({ index }) => ({ thing: text.slice(0, index), target: text.slice(index) }));
  return targets.find(({ target }) => firstTime(target) !== '') ?? targets.at(-1) ?? { thing: text, target: '' };
}

/** "They open at eleven on Monday, so move the call until then" */
function timeTold(sentence: string, message: string): string | undefined {
  const isThen =
    /\b(?:then|there)\W*$|^(?:change|move|put|set) (?:it|that|this)\W*$/i.test(sentence) && readMoment(sentence, 0, 'UTC') === undefined;
  return isThen ? splitTime(message)?.time : undefined;
}

/** Only what is moved has somewhere to go: "I spoke to Maria". */
export function readAim(sentence: string, message: string, isMoved = true): Aim {
  const repeat = readRepeat(sentence);
  const first = repeat?.first ?? sentence;
  const { thing, target } = isMoved ? splitTarget(first) : { thing: first, target: '' };
  const isShift = readShift(first, 0, 'UTC') !== undefined;
  const time = isShift ? first : asTime(firstTime(target) || timeTold(sentence, message) || target || first);
  // "Move to Monday the invoice"
  const behind = readMoment(asTime(target), 0, 'UTC')?.rest ?? '';
  const named = target && namesOf(withoutTime(thing)).length === 0 ? `${thing} ${behind}` : thing;
  const said = saidWords(sentence);
  const parts = sentence.split(/,? and |, /i).map((part) => namesOf(withoutTime(part)));
  const name = RENAME.exec(sentence)?.groups?.name;
  const place = PLACES.findIndex((words) => words.some((word) => said.includes(word)));
  const words = namesOf(withoutTime(named));
  return {
    words,
    beside: namesOf(readMoment(message, 0, 'UTC')?.rest ?? message),
    parts: parts.length > 1 && parts.every(({ length }) => length > 0) ? parts : [],
    // "Scrap the tickets, Tom gets them" names what goes.
    isAll: saidWords(named).some((word) => ALL.includes(word) || (words.length === 0 && POINTING_AT_ALL.includes(word))),
    isEvery: EVERY.test(sentence),
    isForgotten: words.length > 0 && said[0] === 'forget',
    isOverdue: said.includes('overdue'),
    period: named.replace(/\b(?:from|for|of) /gi, 'on '),
    place: place < 0 ? undefined : place - 1,
    becomes: becomes(sentence, said),
    // "Change the time of the call to half past two" gives it no name.
    name: name && !isTime(name) ? withoutQuotes(name) : undefined,
    time,
    repeat,
  };
}
