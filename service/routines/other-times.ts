import { isDeepStrictEqual } from 'node:util';
import { isSchedule, type When } from './plan.ts';
import { readTimes } from './read-times.ts';
import type { Schedule } from './schedule.ts';
import { inUsualWords } from './spoken-times.ts';

/** Reads another time for a routine that there is: "make it every evening", "rather at 10", "an hour later". What isn't said stays. */

const LEAD =
  /^(?:(?:no|oh|ok(?:ay)?|hmm?|sorry|wait|i mean(?:t)?|and|but|please|it(?= (?:at|on|every)\b)|actually|rather|better|instead|maybe|only|just|(?:can|could|would) you|(?:can|could|may) (?:it|that|we) (?:be|run|come|happen|do)(?: it)?|let['’]s|i(?:(?:['’]d| would) (?:prefer|like|rather have)| want| need))[,.!]* )*(?:(?:please )?(?:make|change|set|move|switch|shift|push|put|do|run|have|send|tell|remind|reschedule|start)(?: me)?(?: (?:it|that|this|them|the (?:time|routine)))?(?: (?:to|for|run|be|happen|come))*(?= |$))? ?/i;
const ENDING = /(?:[\s,]+(?:please|instead|then|rather|from now on|thanks|thank you|only|again))*[\s.!?]*$/i;
/** "…, half past is too late" */
const WHY =
  /[,;.!–-]+ (?:because |since |as )?[^,;.!]+ (?:is|was|are|['’]s) (?:far |way |much |a bit |a little )?too (?:early|late|soon)[\s.!]*$/i;
const LATER = /^(?<count>an?|one|two|three|half an|\d+) (?<unit>hours?|minutes?) (?<side>earlier|later|before|after)$/i;
const TOO = /^(?:(?:that|it|this)(?:['’]s| is) )?(?:(?:far|way|much|a bit|a little) )?too (?<side>early|late)$/i;
const COUNTS: Readonly<Record<string, number>> = { a: 1, an: 1, one: 1, two: 2, three: 3, 'half an': 0.5 };

const LONGEST = 100;
/** With the words around it. */
const LONGEST_ASKED = 250;
const DAY = 24 * 60;
const EVERY_DAY = [1, 2, 3, 4, 5, 6, 0];

/** "And also on weekends", "on Fridays, too" */
const MORE = /^(?:and )?also (?=on|at|every|each|in)|,? (?:too|as well)$/i;

interface OtherTimes {
  /** One, or all that the words can mean. */
  readonly choices: readonly When[];
  /** The words for a time to which no routine can keep. */
  readonly unclear?: string;
}

const sorted = (times: readonly number[]) => [...new Set(times)].toSorted((a, b) => a - b);

function shifted(old: Schedule, text: string): When | undefined {
  const { count = '', unit = '', side = '' } = LATER.exec(text)?.groups ?? {};
  const step = (COUNTS[count.toLowerCase()] ?? Number(count)) * (/^h/i.test(unit) ? 60 : 1) * (/^(?:earlier|before)$/i.test(side) ? -1 : 1);
  return step ? { ...old, times: sorted(old.times.map((time) => (time + step + DAY) % DAY)) } : undefined;
}

/** Both, where one schedule can hold them: "Weekdays at 9" and "on weekends". */
function joined(old: Schedule, { weekdays, times }: Schedule, hasPart: boolean): OtherTimes | undefined {
  const isSameHour = !hasPart || isDeepStrictEqual(times, old.times);
  if (!old.weekdays || !weekdays || !isSameHour) return undefined;
  return { choices: [{ ...old, weekdays: [...new Set([...old.weekdays, ...weekdays])] }] };
}

/** "At 8" said of what comes in the evening is in the evening. */
function inSameHalf(old: Schedule, choices: readonly Schedule[], text: string): readonly Schedule[] {
  const isLate = old.times.every((time) => time >= DAY / 2);
  const isVague = !/\b(?:[ap]\.?m|morning|noon|midnight)\b|\d[:.]\d\d|\b0\d/i.test(text);
  if (!isLate || !isVague) return choices;
  const [first] = choices;
  return first ? [{ ...first, times: sorted(first.times.map((time) => (time % (DAY / 2)) + DAY / 2)) }] : [];
}

/** Nothing where a text says more than another time. */
export function otherTimes(asked: string, old: When): OtherTimes | undefined {
  if (asked.length > LONGEST_ASKED) return undefined;
  const text = inUsualWords(asked.trim().replace(WHY, '')).trim().replace(ENDING, '').replace(MORE, '').replace(LEAD, '').trim();
  const isMore = MORE.test(asked);
  const isBareNumber = /^\d+[\s.!]*$/.test(asked.trim());
  if (text === '' || text.length > LONGEST || isBareNumber) return undefined;
  const oldSchedule = isSchedule(old) ? old : undefined;
  const later = oldSchedule && shifted(oldSchedule, text);
  if (later) return { choices: [later] };
  const side = TOO.exec(text)?.groups?.side;
  if (side && oldSchedule) {
    const shift = side.toLowerCase() === 'early' ? 'later' : 'earlier';
    return { choices: ['one hour', 'two hours'].flatMap((step) => shifted(oldSchedule, `${step} ${shift}`) ?? []) };
  }

  const { when, choices = when ? [when] : [], unclear, hasPart = false, rest } = readTimes(text);
  if (rest !== '') {
    // "At 10" and "in the evening" leave the days as they are.
    const hour = readTimes(`every day ${text.replace(/^(?=\d)/, 'at ').replace(/^the (?=morning|afternoon|evening|night)/i, 'in the ')}`);
    const hours = (hour.when ? [hour.when] : (hour.choices ?? [])).filter(isSchedule);
    if (hour.rest !== '' || !hour.hasPart || hours.length === 0) return undefined;
    const { times: _, ...days } = oldSchedule ?? { weekdays: EVERY_DAY, times: [] };
    const changed = hours.map(({ times }) => ({ ...days, times }));
    return { choices: oldSchedule ? inSameHalf(oldSchedule, changed, text) : changed };
  }
  if (choices.length === 0) return unclear ? { choices, unclear } : undefined;
  if (isMore) {
    const [more] = choices;
    return oldSchedule && choices.length === 1 && more && isSchedule(more) ? joined(oldSchedule, more, hasPart) : undefined;
  }
  const withHour = choices.map((each) => (isSchedule(each) && !hasPart && oldSchedule ? { ...each, times: oldSchedule.times } : each));
  return { choices: withHour };
}
