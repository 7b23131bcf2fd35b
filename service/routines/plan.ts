import type { UiLanguageCode } from '../../common/i18n/languages.ts';
import { spokenLanguage } from '../i18n/spoken-language.ts';
import { say } from '../i18n/texts.ts';
import { describeSchedule } from './describe-schedule.ts';
import { namesMeeting } from './meeting-times.ts';
import type { Schedule } from './schedule.ts';

/** What a routine can do. `jobs.ts` has the function for each of them. */
export type JobName =
  /** The to-dos that are due. */
  | 'todos'
  /** What is in the calendar. */
  | 'agenda'
  /** Who won't come to what is in the calendar. */
  | 'absences'
  /** Writes a page for each meeting that comes. */
  | 'preparation'
  /** Meetings with their recaps. */
  | 'meetings'
  /** Questions that nobody answered. */
  | 'questions'
  /** Who promised what. */
  | 'promises'
  /** What the user has promised, or was asked for. */
  | 'own-promises'
  /** What others have promised. */
  | 'promises-of-others'
  /** What is still open between the user and whom they are about to meet. */
  | 'open'
  /** What got another day than it had. */
  | 'dates'
  /** What is done, what is missing and what nobody has settled, for somebody who wasn't there. */
  | 'status'
  /** What was decided. */
  | 'decisions'
  /** What the user has noted for the day ahead, of the plan's words where there are any. */
  | 'notes'
  /** What is new about the plan's words. */
  | 'news'
  /** That the user has lost touch with somebody, whom the plan's words name. */
  | 'touch'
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
  /** Whether that is all of the title: "each wedding shoot". */
  readonly isTitle?: true;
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

function describeMeetingTime({ side, about = '', isTitle, lead = USUAL_LEAD }: MeetingTime, language: UiLanguageCode): string {
  const key =
    about === '' ? 'routine.when.meeting' : (isTitle ?? namesMeeting(about)) ? 'routine.when.namedMeeting' : 'routine.when.aboutMeeting';
  const meeting = say(key, { about }, language);
  if (side === 'after') return say('routine.when.after', { meeting }, language);
  if (lead % 60) return say('routine.when.beforeMinutes', { count: lead, meeting }, language);
  const hours = lead / 60;
  return hours % 24
    ? say('routine.when.beforeHours', { count: hours, meeting }, language)
    : say('routine.when.beforeDays', { count: hours / 24, meeting }, language);
}

/** When a routine runs, in words: "Weekdays at 9:00 am". Empty for one that runs while the user listens. */
export function whenIn(language: UiLanguageCode, when: When): string {
  if (when === 'while-listening') return '';
  if (when === 'todo-due') return say('routine.when.todoDue', {}, language);
  if (!isSchedule(when)) return describeMeetingTime(meetingTimeOf(when) ?? { side: 'after' }, language);
  return describeSchedule(when, language);
}

/** As the assistant says it, and reads it again. */
export const describeWhen = (when: When): string => whenIn('en', when);

/** As pages show it to the user who asks now. */
export const labelWhen = (when: When): string => whenIn(spokenLanguage(), when);

/** When a routine runs, within a sentence: "on weekdays at 8:00 am", "after each meeting". */
export function whenInWords(triggerText: string): string {
  if (triggerText === '') return 'while you listen';
  const start = triggerText.replace(/^(?:Every|On|An|After|When|Week)/, (word) => word.toLowerCase());
  return /^\w+(?:days|ends)\b/.test(start) ? `on ${start}` : start;
}
