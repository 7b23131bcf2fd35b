import type { ServiceContext } from '../context.ts';
import { DAY_SECONDS } from '../language/wall-clock.ts';
import { inQuotes } from '../language/write-markdown.ts';
import { now } from '../store.ts';
import { isMeetingAbout } from './named-meetings.ts';
import { calendarTimeOf, type JobName, type RoutinePlan } from './plan.ts';

const CALENDAR_JOBS: readonly JobName[] = ['agenda', 'absences', 'preparation'];

/** The apps without which a routine would never have anything to do, by name, unless another one serves as well. */
export function missingApps(account: number, plan: RoutinePlan, { calendar }: Pick<ServiceContext, 'calendar'>): string[] {
  const { jobs } = plan;
  const needsCalendar = calendarTimeOf(plan) !== undefined || (jobs.length > 0 && jobs.every((job) => CALENDAR_JOBS.includes(job)));
  return needsCalendar && !calendar.isConnected(account) ? ['googlecalendar'] : [];
}

/** Whoever meets somebody regularly has done so by then, or has a date. */
const REGULAR_SECONDS = 30 * DAY_SECONDS;

/** What no meeting is called, nor anybody in one: "before I meet a supplier" needs their names. */
function unknownIn(account: number, plan: RoutinePlan, sources: Pick<ServiceContext, 'calendar' | 'identity'>): string {
  const { about = '' } = calendarTimeOf(plan) ?? {};
  const meetings = about ? sources.calendar.between(account, now() - REGULAR_SECONDS, now() + REGULAR_SECONDS) : [];
  return meetings.length > 0 && !meetings.some((meeting) => isMeetingAbout(account, meeting, about, sources)) ? about : '';
}

/** Says what a routine waits for, as a sentence in Markdown; empty where it lacks nothing. */
export function tellMissing(account: number, plan: RoutinePlan, sources: Pick<ServiceContext, 'calendar' | 'identity'>): string {
  if (missingApps(account, plan, sources).length > 0)
    return 'I don’t know your calendar yet, so it waits for one: you can connect it under [Connectors](zelu://settings/connectors).';
  const unknown = unknownIn(account, plan, sources);
  return (
    unknown &&
    `So far, nothing in your calendar is called ${inQuotes(unknown)}. Tell me names instead, as in “before each meeting with Anna”.`
  );
}
