import type { ServiceContext } from '../context.ts';
import { calendarTimeOf, type JobName, type RoutinePlan } from './plan.ts';

const CALENDAR_JOBS: readonly JobName[] = ['agenda', 'absences', 'preparation'];

/** The apps without which a routine would never have anything to do, by name, unless another one serves as well. */
export function missingApps(account: number, plan: RoutinePlan, { calendar }: Pick<ServiceContext, 'calendar'>): string[] {
  const { jobs } = plan;
  const needsCalendar = calendarTimeOf(plan) !== undefined || (jobs.length > 0 && jobs.every((job) => CALENDAR_JOBS.includes(job)));
  return needsCalendar && !calendar.isConnected(account) ? ['googlecalendar'] : [];
}

/** Says what a routine waits for, as a sentence in Markdown; empty where it lacks nothing. */
export const tellMissing = (account: number, plan: RoutinePlan, sources: Pick<ServiceContext, 'calendar'>): string =>
  missingApps(account, plan, sources).length > 0
    ? 'I don’t know your calendar yet, so it waits for one: you can connect it under [Connectors](zelu://settings/connectors).'
    : '';
