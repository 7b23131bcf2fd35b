import { MONTHS, WEEKDAYS } from '../../language/date-words.ts';
import { saidWords, setOf } from '../../language/phrases.ts';
import type { Steps } from '../../language/sequences.ts';
import { groupOf } from '../../language/word-groups.ts';
import { isSign } from '../said-of-todos/read-said.ts';
import type { Unit } from './units.ts';

/** What each unit of an order is: what is to be done, when, or only said beside it. */

/** In the order of the weights. Of a "day", only that counts: "The bus leaves at 8 on Saturday, remind me at 7". Behind "next", a further to-do begins. */
export const PARTS = ['beside', 'name', 'time', 'day', 'next'] as const;
export type Part = (typeof PARTS)[number];

/** They tell what comes later in an order, wherever it stands. */
const STEERING: ReadonlySet<string> = new Set(
  'remind reminder reminded list forget put add note must should it them that this promised .'.split(' '),
);

/** Words that do the same in an order: what holds for one of them holds for the others, however seldom they are said. */
const ALIKE: ReadonlyMap<string, string> = new Map(
  Object.entries({
    remind: 'remind reminded reminding tell nudge ping poke buzz bug nag shout alert notify prompt warn chase alarm',
    put: 'add put write note jot stick pop bung chuck place enter save log create make set schedule start keep plan mark take',
    list: 'list lists to-do to-dos todo todos task tasks reminder reminders item items entry notes',
    owner: 'i we me us my our',
    asked: 'you can could would will please kindly',
    pointing: 'it this that them these those',
  }).flatMap(([like, words]) => words.split(' ').map((word) => [word, `<${like}>`] as const)),
);

/** What opens a clause that tells of something: "if we can have the hall on the 6th", "because the shop shuts at five". */
const OPENING = setOf('if whether when who which what where how that because since as so but and');

/** The last word before each unit that has opened such a clause, in the same part of the sentence. */
function openedBefore(units: readonly Unit[]): string[] {
  let opened = '';
  return units.map(({ text }) => {
    const word = text.toLowerCase();
    const before = isSign(text) ? '' : opened;
    opened = OPENING.has(word) ? word : before;
    return before;
  });
}

/** What steers the order from each unit on. */
function steeringAfter(units: readonly Unit[]): string[][] {
  const reminded = units.findIndex(({ text }) => text.toLowerCase() === 'remind');
  const marks = units.map(({ text }, at) => {
    const word = text.toLowerCase();
    if (word === 'to' && units[at + 1]?.kind === 'VERB') return reminded >= 0 && at > reminded ? 'reminded to do' : 'to do';
    return STEERING.has(word) ? word : '';
  });
  return units.map((_, at) => [...new Set(marks.slice(at + 1))].filter(Boolean));
}

function wordOf({ text, time, isLoose }: Unit): string {
  if (time.length > 0) return `<${isLoose ? 'perhaps ' : ''}${time.join(' ')}>`;
  return /^\d/.test(text) ? '<number>' : text.toLowerCase().replaceAll('’', "'");
}

/** "on the <number> of <month>": a month alone is seldom when to be reminded, and "tomorrow" nearly always is. */
function shapeOf(time: string): string {
  const shape = (word: string) => {
    if (MONTHS.includes(word)) return '<month>';
    if (WEEKDAYS.includes(word)) return '<weekday>';
    return Number.parseInt(word, 10) >= 0 ? '<number>' : word;
  };
  return saidWords(time).map(shape).join(' ');
}

const groupIn = (unit: Unit | undefined) => (unit && unit.time.length === 0 ? groupOf(unit.text.toLowerCase()) : undefined);

const timesIn = (units: readonly Unit[]) => [...new Set(units.flatMap(({ time }) => time))].toSorted().join();

/** What speaks for the part of one unit, alone and together with what is known before it. */
function tellingOf(units: readonly Unit[], at: number, later: readonly string[], opened = '') {
  const unit = (by: number) => units[at + by];
  const edge = (by: number) => (by < 0 ? '^' : '$');
  const word = (...places: number[]) => places.map((by) => (unit(by) ? wordOf(unit(by) as Unit) : edge(by))).join(' ');
  const kind = (...places: number[]) => places.map((by) => unit(by)?.kind ?? edge(by)).join(' ');
  const like = (...places: number[]) =>
    places.map((by) => ALIKE.get(unit(by)?.text.toLowerCase() ?? '') ?? unit(by)?.kind ?? edge(by)).join(' ');
  const order = units.findIndex(({ text }) => ['remind', 'list'].includes(text.toLowerCase()));
  const side = `${order < 0 ? '' : wordOf(units[order] as Unit)} ${at < order ? 'before' : 'after'}`;
  const group = (...places: number[]) => places.map((by) => groupIn(unit(by)) ?? kind(by)).join(' ');
  const isTime = unit(0)?.time.length !== 0;
  const shape = isTime ? shapeOf(unit(0)?.text ?? '') : '';
  const [timesBefore, timesAfter] = [timesIn(units.slice(0, at)), timesIn(units.slice(at + 1))];
  const ofOrder = order > at ? timesIn(units.slice(order)) : '';
  return {
    alone: [
      ...[[0], [-1], [1], [-1, 0], [0, 1], [-2, -1], [1, 2], [-1, 0, 1]].map((places) => `${places}: ${word(...places)}`),
      ...[[0], [-1], [1], [1, 2], [0, 1, 2], [-1, 0, 1]].map((places) => `${places}: ${kind(...places)}`),
      ...[[-1], [-1, 0], [0, 1], [-2, -1], [-2, -1, 0], [-3, -2, -1], [-3, -2, -1, 0], [-1, 0, 1], [0, 1, 2]].map(
        (places) => `like ${places}: ${like(...places)}`,
      ),
      ...[[0], [-1], [1], [-1, 0], [0, 1]].map((places) => `group ${places}: ${group(...places)}`),
      ...(unit(0)?.isLoose ? [`said: ${unit(0)?.text.toLowerCase()}`, `said ${group(-1, 1)}`] : []),
      `${side} ${kind(0)}`,
      `place ${Math.min(at, 4)}`,
      `left ${Math.min(units.length - 1 - at, 4)}`,
      ...later.map((each) => `later ${each}`),
      ...(isTime
        ? [
            `${word(0)} of ${side}, later ${timesAfter}`,
            `${word(0)} of ${side}, before ${timesBefore}`,
            `${word(0)}, the order has ${ofOrder}`,
            `shape: ${shape}`,
            `shape: ${shape}, later ${timesAfter}, before ${timesBefore}`,
            `shape: ${shape} behind ${kind(-1)}`,
            `shape: ${shape} behind ${opened}`,
            `time: behind ${opened}`,
            `time: ${word(-2, -1)}`,
            `time: ${kind(-2, -1, 1)}`,
          ]
        : []),
    ],
    joined: [
      '',
      side,
      ...[[0], [-1], [1], [-1, 0], [0, 1]].map((places) => `${places}: ${word(...places)}`),
      ...[[0], [1]].map((places) => `group ${places}: ${group(...places)}`),
      ...[[0], [0, 1], [-1, 0, 1], [0, 1, 2]].map((places) => `${places}: ${kind(...places)}`),
      ...[
        [-1, 0],
        [-2, -1],
        [-2, -1, 0],
        [0, 1, 2],
      ].map((places) => `like ${places}: ${like(...places)}`),
      `${word(-1)}, ${kind(0, 1)}`,
      `${word(0)}, ${kind(1, 2)}`,
    ],
    starting: later.flatMap((each) => [`later ${each}`, `${kind(0)} later ${each}`]),
    timed: isTime
      ? [
          word(0),
          `${word(0)} later ${timesAfter}`,
          `${word(0)} of ${side}, later ${timesAfter}`,
          word(-1, 0),
          `shape: ${shape}`,
          `shape: ${shape}, later ${timesAfter}`,
        ]
      : [],
  };
}

/** What is known between two units: the last part, whether the name has begun, and what the times that count tell. */
interface Known {
  readonly last: string;
  readonly isNamed: boolean;
  readonly time: readonly string[];
}
const write = ({ last, isNamed, time }: Known) => `${last}|${isNamed ? 'named' : ''}|${[...new Set(time)].toSorted().join()}`;
function read(known: string): Known {
  const [last = '', named = '', time = ''] = known.split('|');
  return { last, isNamed: named !== '', time: time.split(',').filter(Boolean) };
}

/** What may stand between two to-dos. */
const BORDER = /^(?:\P{L}|and|then|but|also|plus|oh)$/iu;

const DAYS: readonly string[] = ['day', 'first day', 'repeat', 'daily'];
/** An order has one day and one time of the day. */
const ONCE: readonly string[] = ['day', 'clock', 'ahead'];
/** "Every morning at eight, I forgot it on Sunday" */
const isOtherDay = (known: readonly string[], told: readonly string[]) =>
  (known.includes('daily') && told.includes('day')) || (known.includes('day') && told.includes('daily'));

export function stepsOf(units: readonly Unit[]): Steps {
  const later = steeringAfter(units);
  const opened = openedBefore(units);
  const telling = units.map((_, at) => tellingOf(units, at, later[at] ?? [], opened[at]));
  return {
    length: units.length,
    start: write({ last: '^', isNamed: false, time: [] }),
    next: (at, before, part) => {
      const known = read(before);
      const { time = [] } = units[at] ?? {};
      const as = PARTS[part];
      // "…, and …"
      if (as === 'next')
        return known.isNamed && BORDER.test(units[at]?.text ?? '') ? write({ last: 'next', isNamed: false, time: [] }) : undefined;
      if (as === 'beside') return write({ ...known, last: 'beside' });
      if (as === 'name') return write({ ...known, last: 'name', isNamed: true });
      const told = as === 'day' ? time.filter((each) => DAYS.includes(each)) : time;
      const isOther = told.some((each) => ONCE.includes(each) && known.time.includes(each));
      if (told.length === 0 || isOther || isOtherDay(known.time, told) || (as === 'day' && told.length === time.length)) return undefined;
      return write({ ...known, last: 'time', time: [...known.time, ...told] });
    },
    isWhole: (known) => read(known).isNamed,
    featuresAt: (at, before) => {
      const { last, isNamed, time } = read(before);
      const { alone = [], joined = [], starting = [], timed = [] } = telling[at] ?? {};
      const named = isNamed ? 'named' : 'unnamed';
      return [
        ...alone,
        ...joined.map((each) => `${last} ${named} | ${each}`),
        ...(last === 'name' ? [] : starting.map((each) => `${named} | ${each}`)),
        ...timed.map((each) => `${time} | ${each}`),
      ];
    },
  };
}
