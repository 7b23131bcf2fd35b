/*
 * Reads a phrase such as "my Friday summary" out of a text and looks for the one active routine of
 * an account that fits it. The pattern yields a time word and a kind word: the time is held
 * against the schedule of a plan, the kind against its jobs. The result carries the routine's id
 * and the text with the phrase replaced, or is undefined where nothing or more than one routine is
 * left.
 */
import type { ServiceContext } from '../context.ts';
import { ANY_WEEKDAY } from '../language/date-words.ts';
import { HOUR } from './clock-times.ts';
import { isSchedule, type JobName, type RoutinePlan } from './plan.ts';
import { weekdayOf } from './read-times.ts';
import type { Schedule } from './schedule.ts';

/** Finds the routine that people call by when it comes and what they get: "the morning overview", "my Friday summary". */

const CALLED = new RegExp(
  `\\b(?:the|my|our|that) (?<time>morning|noon|lunch ?time|afternoon|evening|daily|weekly|${ANY_WEEKDAY})(?:['’]s)? (?:\\p{L}+ )?(?<kind>overview|summary|brief(?:ing)?|report|list|message|update|recap|agenda|reminder|routine|news)\\b`,
  'iu',
);
/**
 * The end isn't included, and the parts overlap: 11:30 is 690, so it fits both "morning" and
 * "noon".
 */
const PARTS: Readonly<Record<string, readonly [from: number, until: number]>> = {
  morning: [0, 12 * HOUR],
  noon: [11 * HOUR, 14 * HOUR],
  lunch: [11 * HOUR, 14 * HOUR],
  afternoon: [12 * HOUR, 18 * HOUR],
  evening: [17 * HOUR, 24 * HOUR],
};
/**
 * Monday to Friday is enough for "daily".
 */
const FEWEST_DAILY = 5;

function isThen(time: string, { weekdays = [], times }: Schedule): boolean {
  // "Lunchtime" and "lunch time" both become "lunch" here.
  const [from, until] = PARTS[time.replace(/ ?time$/, '')] ?? [];
  if (from !== undefined && until !== undefined) return times.every((each) => each >= from && each < until);
  if (time === 'daily') return weekdays.length >= FEWEST_DAILY;
  const isOnce = weekdays.length === 1;
  return time === 'weekly' ? isOnce : isOnce && weekdays[0] === weekdayOf(time);
}

/** An overview is of the day, where several routines come in the morning. */
const OF_DAY: readonly JobName[] = ['agenda', 'todos', 'meetings'];
const isOfDay = ({ jobs }: RoutinePlan) => jobs.some((job) => OF_DAY.includes(job));

export interface Called {
  readonly id: string;
  /** The text with "it" in place of the routine. */
  readonly rest: string;
}

/** Nothing where several could be meant. */
export function calledByTime(text: string, account: number, { routines }: Pick<ServiceContext, 'routines'>): Called | undefined {
  const { 0: words = '', groups } = CALLED.exec(text) ?? {};
  const { time = '', kind = '' } = groups ?? {};
  if (!words) return undefined;
  const isReminder = /^reminder$/i.test(kind);
  const found = routines.list(account).flatMap(({ id, status, isBuiltin }) => {
    const plan = status === 'active' && !isBuiltin ? routines.instructionsOf(account, id)?.plan : undefined;
    if (!plan || !isSchedule(plan.when) || !isThen(time.toLowerCase(), plan.when)) return [];
    // "Reminder" fits only plans with that job, and other kinds only plans without it, but
    // "routine" fits both.
    return /^routine$/i.test(kind) || plan.jobs.includes('reminder') === isReminder ? { id, plan } : [];
  });
  // A single match stands even if it isn't of the day.
  const [only, ...others] = found.length > 1 ? found.filter(({ plan }) => isOfDay(plan)) : found;
  return only && others.length === 0 ? { id: only.id, rest: text.replace(words, 'it') } : undefined;
}
