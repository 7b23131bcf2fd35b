import { wordsOf } from '../../language/language.ts';
import { type Repeat, readMoment, readRepeat, readShift, withClock } from '../../language/moments.ts';
import { withoutQuotes } from '../../language/wording.ts';

/** Reads once what an order to change, finish or remove something is about, and what is to become of that. */

export interface Aim {
  /** What names it. No words where the user points at it: "move that one". */
  readonly words: readonly string[];
  /** What the whole message names, which can tell more: "I won't reach Maria, move that call". */
  readonly beside: readonly string[];
  /** What each part names of "the rubbish and the cat food". */
  readonly parts: readonly (readonly string[])[];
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
  readonly repeat?: Repeat | undefined;
}

/** What says what to do with it, and not which. */
const COMMANDS = new Set(
  `undo take tick ticked check cross strike mark marked done finish finished complete completed close move push bump swap repeat postpone reschedule shift delay snooze
  change rename delete remove erase throw away get rid scrap scratch ditch drop cancel kill clear put set back forward bring make task tasks reminder reminders
  list entry item thing one important urgent flag flagged star untick uncheck reopen already just finally instead later earlier need longer anymore kind
  possible last first second third fourth fifth top ones again that both all everything same overdue two three four five six ten couple half day days
  hour hours minute minutes week weeks better skip wait forget remind reminding stop note notes memory sorted`.split(/\s+/),
);

/** "The first one"; at the begin, the last. */
const PLACES = [['last'], ['first', '1st', 'top'], ['second', '2nd'], ['third', '3rd'], ['fourth', '4th'], ['fifth', '5th']];
const ALL = /\b(?:undo|all|every(?:thing| one)?|alles?|both|them|they)\b/i;
const EVERY = /\ball (?:of )?(?:(?:my|the) )?(?:to-?dos|tasks|reminders)$/i;

/** What becomes of it. The first that fits counts. */
const BECOMES = [
  ['open', /^(?:untick|uncheck|reopen|undo)\b|\bnot done\b|^(?:put|bring) (?:it|that|this|them) back(?! (?:to|by) )/i],
  ['unflagged', /^unflag\b|\bnot (?:important|urgent)\b/i],
  ['flagged', /^(?:flag|star)\b|\b(?:important|urgent|flagged)\b/i],
] as const;
const RENAME = /^(?:(?:change|rename|edit) .+? (?:to|into|in)|(?:call|name) (?:it|that|this)) (?<name>.+?)(?: instead)?$/i;
/** "Move the invoice for December to Monday": what stands behind says when. */
const TARGET = /^(?<thing>.*)(?<!quarter|five|ten|twenty)(?<target>(?:^| )(?:to|until|till|into|auf) .+)$/isu;

/** "Trash" first says what to do, and later what is to be taken out. */
export const namesOf = (text: string) =>
  wordsOf(text).filter((word, at) => !COMMANDS.has(word.toLowerCase()) && (at > 0 || word.toLowerCase() !== 'trash'));

function withoutTime(text: string): string {
  const first = withClock(readRepeat(text)?.first ?? text);
  return readMoment(first, 0, 'UTC')?.rest ?? first;
}

/** "To 3" and "for Monday", as a time is read everywhere. */
const asTime = (text: string): string =>
  withClock(text)
    .replace(/\b(?:to|until|till|for|auf) (?=\S)/gi, 'on ')
    .replace(/\bon (?=\d{1,2}(?::\d\d)?\s*(?:[ap]m|$|o'))/gi, 'at ');

export function readAim(sentence: string, message: string): Aim {
  const repeat = readRepeat(sentence);
  const first = repeat?.first ?? sentence;
  const { thing = first, target = '' } = TARGET.exec(first)?.groups ?? {};
  const isShift = readShift(first, 0, 'UTC') !== undefined;
  const time = isShift ? first : asTime(target || first);
  // "Move to Monday the invoice"
  const behind = readMoment(time, 0, 'UTC')?.rest ?? '';
  const named = target ? `${thing} ${isShift ? '' : behind}` : thing;
  const said = sentence.toLowerCase().split(/[^a-z\d]+/);
  const parts = sentence.split(/,? and |, /i).map((part) => namesOf(withoutTime(part)));
  const name = RENAME.exec(sentence)?.groups?.name;
  const place = PLACES.findIndex((words) => words.some((word) => said.includes(word)));
  const words = namesOf(withoutTime(named));
  return {
    words,
    beside: namesOf(readMoment(message, 0, 'UTC')?.rest ?? message),
    parts: parts.length > 1 && parts.every(({ length }) => length > 0) ? parts : [],
    isAll: ALL.test(named),
    isEvery: EVERY.test(sentence),
    isForgotten: words.length > 0 && said[0] === 'forget',
    isOverdue: said.includes('overdue'),
    period: named.replace(/\b(?:from|for|of) /gi, 'on '),
    place: place < 0 ? undefined : place - 1,
    becomes: BECOMES.find(([, words]) => words.test(sentence))?.[0],
    name: name && withoutQuotes(name),
    time,
    repeat,
  };
}
