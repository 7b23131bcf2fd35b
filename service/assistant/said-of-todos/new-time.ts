import { wordsIn, wordsOf } from '../../language/language.ts';
import { isOnlyTime, readShift } from '../../language/moments.ts';
import type { ReadWord } from '../../language/reader.ts';
import { likely } from '../../language/talk/likely.ts';
import { type Told, type Unit, unitsOf } from '../new-todos/units.ts';
import { LEARNT, type Learnt } from './learnt.ts';
import { isSign } from './read-said.ts';

/** Finds the time that a to-do is to have among all that a message names: "Not at 11:30, Maria has a lecture until 1, make it 2". */

const LONGEST_SHIFT = 4;
const isShift = (text: string) => readShift(text, 0, 'UTC') !== undefined;

/** How many units from here on say how far something moves: "an hour later", "two weeks". */
function shiftAt(units: readonly Unit[], at: number): number {
  const ahead = units.slice(at, at + LONGEST_SHIFT);
  // The "two" of "two days" could be a clock as well.
  const end = ahead.findIndex(({ text, time, isLoose }) => (time.length > 0 && !isLoose) || isSign(text));
  const own = (end < 0 ? ahead : ahead.slice(0, end)).map(({ text }) => text);
  const shortest = own.findIndex((_, last) => isShift(own.slice(0, last + 1).join(' '))) + 1;
  // "Push it two weeks": it begins with the number.
  if (shortest === 0 || isShift(own.slice(1, shortest).join(' '))) return 0;
  const [from, further] = [own.slice(0, shortest), own.slice(0, shortest + 1)].map((some) => readShift(some.join(' '), 0, 'UTC'));
  return from === further && !/^(?:later|back)$/i.test(own[shortest] ?? '') ? shortest : Math.min(shortest + 1, own.length);
}

/** "I can't on Monday, Tuesday at four works": two days are two times. */
function withTwoDays(unit: Unit): Unit[] {
  const border = unit.text.indexOf(', ');
  const [one, other] = [unit.text.slice(0, border), unit.text.slice(border + 2)];
  const hasDay = (text: string) => isOnlyTime(text) && /^\D*day/i.test(text);
  if (border < 0 || !hasDay(one) || !hasDay(other)) return [unit];
  const end = unit.start + border;
  return [
    { ...unit, text: one, end, plain: one },
    { ...unit, text: other, start: end + 2, plain: other },
  ];
}

function withShifts(text: string, units: readonly Unit[]): Unit[] {
  const joined: Unit[] = [];
  for (let at = 0; at < units.length; at++) {
    const [first, length] = [units[at] as Unit, shiftAt(units, at)];
    const { end } = units[at + Math.max(1, length) - 1] as Unit;
    joined.push(length > 0 ? { ...first, end, text: text.slice(first.start, end), kind: 'TIME', time: ['ahead'] } : first);
    at += Math.max(0, length - 1);
  }
  return joined;
}

/** "Make it 2", "until nine" */
const toldBy = ({ text, time }: Unit): readonly Told[] => (time.length === 0 && isOnlyTime(`at ${text}`) ? ['clock'] : time);

/** "I won't get to it before Thursday": it is for Thursday, and not for the day before. */
const NOT_BEFORE = /(?:n['’]t|\b(?:not|cannot|never|hardly))\b[^,;.!?]*$/i;

/** As it is read everywhere: "at 14:00" for "14 00". */
function plainOf({ text, start, time, plain = text }: Unit, whole: string): string {
  if (time.length === 0) return `at ${text}`;
  const isEarliest = time.includes('day') && /^before /i.test(text) && NOT_BEFORE.test(whole.slice(0, start));
  return isEarliest ? text.replace(/^before/i, 'on') : plain;
}

export interface NamedTime {
  readonly unit: Unit;
  readonly told: readonly Told[];
  /** What speaks for it. */
  readonly features: readonly string[];
}

/** All times that a message about a to-do names. */
export function timesIn(text: string, content: string, read: readonly ReadWord[]): NamedTime[] {
  const units = withShifts(text, unitsOf(text, read).flatMap(withTwoDays));
  const words = units.map((unit) => {
    if (toldBy(unit).length > 0) return '<time>';
    const isIt = wordsOf(unit.text).length > 0 && wordsIn(content, [unit.text]).length > 0;
    return isIt ? '<it>' : unit.text.toLowerCase().replaceAll('’', "'");
  });
  const places = units.flatMap((unit, at) => (toldBy(unit).length > 0 ? at : []));
  const typeAt = (at: number) => `${toldBy(units[at] as Unit).join('+')}${units[at]?.time.length && !units[at]?.isLoose ? '' : ' alone'}`;
  return places.map((at, place) => {
    const unit = units[at] as Unit;
    const word = (...by: number[]) => by.map((each) => words[at + each] ?? (each < 0 ? '^' : '$')).join(' ');
    const kind = (...by: number[]) => by.map((each) => units[at + each]?.kind ?? (each < 0 ? '^' : '$')).join(' ');
    const border = words.findIndex((each, later) => later > at && isSign(each));
    const before = words.slice(words.findLastIndex((each, earlier) => earlier < at && isSign(each)) + 1, at);
    const after = words.slice(at + 1, border < 0 ? undefined : border);
    const [first] = unit.text.toLowerCase().split(' ');
    const side = place === places.length - 1 ? 'last' : place === 0 ? 'first' : 'middle';
    const others = places.flatMap((other) => (other === at ? [] : typeAt(other))).join();
    const alone = `alone: ${before.length === 0} ${after.length === 0}`;
    const features = [
      side,
      `${place + 1} of ${places.length}`,
      typeAt(at),
      `${typeAt(at)}, ${place + 1} of ${places.length}`,
      `${typeAt(at)}, ${side} beside ${others}`,
      `begins: ${first}`,
      ...[[-1], [-2, -1], [-3, -2, -1], [1], [1, 2], [-1, 1]].map((by) => `${by}: ${word(...by)}`),
      ...[[-1], [-2, -1], [1], [-1, 1]].map((by) => `${by}: ${kind(...by)}`),
      `${word(-1)} ${first}`,
      `${kind(-1)} ${first}`,
      ...before.flatMap((each) => [`before: ${each}`, `before, ${side}: ${each}`]),
      ...after.map((each) => `after: ${each}`),
      ...[...before, ...after].map((each) => `beside: ${each}`),
      alone,
      `${alone} ${side}`,
    ];
    return { unit, told: toldBy(unit), features: [...new Set(features)] };
  });
}

const LEAST_LIKELY = 0.2;

/** What a to-do may move to, the likeliest first. */
export function newTimes(
  text: string,
  content: string,
  read: readonly ReadWord[],
  { time: weights }: Pick<Learnt, 'time'> = LEARNT,
): string[] {
  const times = timesIn(text, content, read)
    .map((each) => ({ ...each, likely: likely(each.features, weights) }))
    .toSorted((one, other) => other.likely - one.likely);
  const chosen = times.slice(0, 1);
  const known = () => chosen.flatMap(({ told }) => told);
  // "On Sunday I want to do the light, at four": one tells the day, and another one the clock.
  for (const each of times.slice(1))
    if (each.likely > LEAST_LIKELY && ![...each.told, ...known()].includes('ahead') && !each.told.some((told) => known().includes(told)))
      chosen.push(each);
  // "Bring it forward by two days": other words tell the direction.
  const tell = (some: readonly NamedTime[]) =>
    some[0]?.told.includes('ahead')
      ? text
      : some
          .toSorted((one, other) => one.unit.start - other.unit.start)
          .map(({ unit }) => plainOf(unit, text))
          .join(' ');
  return [chosen, ...times.filter((each) => !chosen.includes(each)).map((each) => [each])].map(tell).filter(Boolean);
}
