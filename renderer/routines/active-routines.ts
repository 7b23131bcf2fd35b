import { i18n } from '../../common/i18n/i18n.ts';
import { dateFormatter, formatClock } from '../ui/dates.ts';
import { calendarDaysAgo } from '../ui/relative-time.ts';
import type { SidekickEntry, SidekickList } from './models.ts';

/** The user's active routines, each with the line that says when it runs. */

export interface ActiveRoutine {
  readonly sidekick: SidekickEntry;
  readonly metadata: string;
  /** It has outputs that the user hasn't seen. */
  readonly hasUpdate: boolean;
}

/** In the list's order. The lines are those of `now`; nothing renews them. */
export function activeRoutines({ sidekicks }: SidekickList, locale: string, now = new Date()): ActiveRoutine[] {
  return sidekicks
    .filter(({ status }) => status === 'active')
    .map((sidekick) => ({
      sidekick,
      metadata: sidekick.nextRunAt ? nextRunLabel(new Date(sidekick.nextRunAt), locale, now) : sidekickTriggerLabel(sidekick.triggerText),
      hasUpdate: sidekick.hasUpdate ?? false,
    }));
}

export const sidekickTriggerLabel = (triggerText: string): string => triggerText || i18n.t('sidekick.trigger.listening');

export function nextRunLabel(date: Date, locale: string, now: Date): string {
  const days = -calendarDaysAgo(date, now.getTime());
  const time = formatClock(date);
  const when = () => {
    if (days <= 0) return i18n.t('sidekick.nextRun.today', { time });
    if (days === 1) return i18n.t('sidekick.nextRun.tomorrow', { time });
    if (days < 7) return `${dateFormatter(locale, { weekday: 'short' }).format(date)} ${time}`;
    return dateFormatter(locale, { month: 'short', day: 'numeric' }).format(date);
  };
  return i18n.t('sidekick.nextRun.label', { when: when() });
}
