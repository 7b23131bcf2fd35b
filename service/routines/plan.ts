import { WEEKDAYS } from '../language/date-words.ts';
import { capitalized } from '../language/wording.ts';
import { namesMeeting } from './meeting-times.ts';
import type { Schedule } from './schedule.ts';

/** What a routine can do. `jobs.ts` has the function for each of them. */
export type JobName =
  /** The to-dos that are due. */
  | 'todos'
  /** What is in the calendar. */
  | 'agenda'
  /** Writes a page for each meeting that comes. */
  | 'preparation'
  /** Meetings with their recaps. */
  | 'meetings'
  /** Questions that nobody answered. */
  | 'questions'
  /** Who promised what. */
  | 'promises'
  /** What was decided. */
  | 'decisions'
  /** What is new about the plan's words. */
  | 'news'
  /** Says the plan's words. */
  | 'reminder'
  /** Writes what the plan's words ask for, with a language model. */
  | 'text';

/** What it can do while somebody still talks. */
const LISTENING_JOBS: readonly JobName[] = ['questions', 'promises', 'news'];

export const isForListening = (jobs: readonly JobName[]): boolean => jobs.every((job) => LISTENING_JOBS.includes(job));

/** Beside meetings of a kind: "10 minutes before each design meeting". */
export interface MeetingTime {
  readonly side: 'before' | 'after';
  /** What their titles say, or who takes part. Else all are meant. */
  readonly about?: string;
  /** How long before, in minutes. */
  readonly lead?: number;
}

export type When = Schedule | MeetingTime | 'before-meetings' | 'after-meetings' | 'while-listening' | 'todo-due';

export const isSchedule = (when: When): when is Schedule => typeof when === 'object' && 'times' in when;

/** So long before a meeting, routines prepare it unless they are told otherwise. */
const USUAL_LEAD = 60;

/** Beside which meetings it works, where it does so. */
export function meetingTimeOf(when: When): MeetingTime | undefined {
  if (typeof when === 'object') return isSchedule(when) ? undefined : { lead: USUAL_LEAD, ...when };
  return when === 'before-meetings' ? { side: 'before', lead: USUAL_LEAD } : when === 'after-meetings' ? { side: 'after' } : undefined;
}

/** What Zelu has read in the user's words for a routine. */
export interface RoutinePlan {
  readonly when: When;
  /** In the order in which the results are told. */
  readonly jobs: readonly JobName[];
  /** What "news" looks for, or what "reminder" says. */
  readonly words?: string;
}

/**
 * The meetings of the calendar beside which it works. After a meeting, it tells what was said; but a reminder after each back
 * class comes though nobody has listened to that.
 */
export function calendarTimeOf({ when, jobs }: RoutinePlan): MeetingTime | undefined {
  const time = meetingTimeOf(when);
  return time?.side === 'before' || (time?.about && jobs.every((job) => job === 'reminder')) ? time : undefined;
}

const DAY_NAMES = WEEKDAYS.map((day) => `${capitalized(day)}s`);
const MOST_TIMES_TOLD = 3;
const DAY_MINUTES = 24 * 60;

const list = new Intl.ListFormat('en');
const ordinals = new Intl.PluralRules('en', { type: 'ordinal' });
const ENDINGS: Partial<Record<Intl.LDMLPluralRule, string>> = { one: 'st', two: 'nd', few: 'rd' };

const PLACES = ['first', 'second', 'third', 'fourth', 'last'];

function describeDays({ weekdays, monthDays = [], places, everyOther }: Schedule): string {
  if (!weekdays) {
    const days = monthDays.map((day) => (day === 31 ? 'last day' : `${day}${ENDINGS[ordinals.select(day)] ?? 'th'}`));
    return `On the ${list.format(days)} of each month`;
  }
  const days = weekdays.toSorted((a, b) => ((a + 6) % 7) - ((b + 6) % 7));
  const names = list.format(days.map((day) => DAY_NAMES[day] ?? ''));
  if (places) return `On the ${list.format(places.map((place) => PLACES[place - 1] ?? ''))} ${names.replace(/s\b/g, '')} of each month`;
  if (everyOther !== undefined) return `Every other ${names.replace(/s\b/g, '')}`;
  const known: Readonly<Record<string, string>> = { '1234560': 'Every day', '12345': 'Weekdays', '60': 'Weekends' };
  return known[days.join('')] ?? names;
}

function describeTime(minutes: number): string {
  const hour = Math.floor(minutes / 60);
  return `${hour % 12 || 12}:${String(minutes % 60).padStart(2, '0')} ${hour < 12 ? 'am' : 'pm'}`;
}

/** "at 8:00 am and 6:00 pm", or "every 2 hours" around the clock. */
function describeTimes(times: readonly number[]): string {
  if (times.length <= MOST_TIMES_TOLD) return `at ${list.format(times.map(describeTime))}`;
  const [first = 0, second = 0] = times;
  const step = second - first;
  const unit = step % 60 ? (step === 1 ? 'minute' : `${step} minutes`) : step === 60 ? 'hour' : `${step / 60} hours`;
  const isRegular = times.every((time, index) => time === first + index * step);
  if (!isRegular) return `at ${list.format(times.map(describeTime))}`;
  return times.length * step === DAY_MINUTES
    ? `every ${unit}`
    : `every ${unit} from ${describeTime(first)} to ${describeTime(times.at(-1) ?? 0)}`;
}

function describeMeetingTime({ side, about = '', lead = USUAL_LEAD }: MeetingTime): string {
  const distance = lead % 60 ? `${lead} minutes` : lead === 60 ? 'An hour' : `${lead / 60} hours`;
  const meeting = namesMeeting(about) ? '' : 'meeting';
  return [side === 'after' ? 'After each' : `${distance} before each`, about, meeting].filter(Boolean).join(' ');
}

/** When a routine runs, in words: "Weekdays at 9:00 am". Empty for one that runs while the user listens. */
export function describeWhen(when: When): string {
  if (when === 'while-listening') return '';
  if (when === 'todo-due') return 'When a to-do is due';
  if (!isSchedule(when)) return describeMeetingTime(meetingTimeOf(when) ?? { side: 'after' });
  const [days, times] = [describeDays(when), describeTimes(when.times)];
  return days === 'Every day' && times.startsWith('every ') ? `E${times.slice(1)}` : `${days} ${times}`;
}

/** When a routine runs, within a sentence: "on weekdays at 8:00 am", "after each meeting". */
export function whenInWords(triggerText: string): string {
  if (triggerText === '') return 'while you listen';
  const start = triggerText.replace(/^(?:Every|On|An|After|When|Week)/, (word) => word.toLowerCase());
  return /^\w+(?:days|ends)\b/.test(start) ? `on ${start}` : start;
}
