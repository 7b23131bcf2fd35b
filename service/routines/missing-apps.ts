import type { ServiceContext } from '../context.ts';
import type { JobName, RoutinePlan } from './plan.ts';

const CALENDAR_JOBS: readonly JobName[] = ['agenda', 'preparation'];

/** The apps without which a routine would never have anything to do, by name, unless another one serves as well. */
export function missingApps(account: number, { jobs }: RoutinePlan, { calendar }: Pick<ServiceContext, 'calendar'>): string[] {
  const needsCalendar = jobs.length > 0 && jobs.every((job) => CALENDAR_JOBS.includes(job));
  return needsCalendar && !calendar.isConnected(account) ? ['googlecalendar'] : [];
}
