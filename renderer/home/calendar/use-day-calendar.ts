import { useMemo, useState } from 'react';
import type { HomeCalendarDay } from '../../../common/calendar/home-calendar.ts';
import { homeMeetingReminder } from '../../../common/calendar/meeting-reminder.ts';
import { defineZeluQueryOperation } from '../../../common/server/operations.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { settingsConnectorListQuery } from '../../connectors/connectors.ts';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { dayOf } from '../../ui/relative-time.ts';
import { type HomeCalendarCard, type HomeCalendarIcon, presentHomeCalendar, presentHomeCalendarPending } from './present-day.ts';

const homeCalendarQuery = defineZeluQueryOperation('home.calendar', async (date: string, timezone: string): Promise<HomeCalendarDay> => {
  const day = await zeluServerSdk.forYou.homeCalendar({ scope: 'day', date, timezone });
  const isMeant = day.scope === 'day' && day.date === date && day.timezone === timezone;
  if (!isMeant) throw Object.assign(new Error('The calendar has answered another day.'), { name: 'ZeluApiError' });
  return day;
});

/** Home itself says when to look again. Another day's meetings never stand under a date. */
const cacheSettings = { keepPreviousData: false, revalidateOnFocus: false };

function useCalendarDay(enabled: boolean, date: string, timezone: string) {
  const { data, error, isLoading, mutate } = useZeluQuery(homeCalendarQuery, date, timezone, zeluQueryOptions({ enabled, cacheSettings }));
  const read = () => void mutate().catch(() => {});
  return { data, failed: error !== undefined && !isLoading, read };
}

const toDate = (day: Date): string => day.toISOString().slice(0, 10);

export interface DayCalendarOptions {
  readonly enabled: boolean;
  /** It may come soon, and keeps its room until then: what stands below it would move away from under the pointer. */
  readonly isAwaited: boolean;
  readonly timezone: string;
  readonly locale: string;
  readonly now: number;
}

/** The day that the user looks at, and today, whose next meeting the listening control names. */
export function useDayCalendar({ enabled, isAwaited, timezone, locale, now }: DayCalendarOptions) {
  const today = toDate(dayOf(now, timezone));
  const [picked, setPicked] = useState<string>();
  const date = picked ?? today;
  const present = useCalendarDay(enabled, today, timezone);
  const shown = useCalendarDay(enabled, date, timezone);
  const { data: day, failed } = shown;
  const card = useMemo(
    () => (day ? presentHomeCalendar(day, locale, now) : presentHomeCalendarPending(date, locale, failed)),
    [day, date, locale, now, failed],
  );
  return {
    day,
    card: useConnectorIcons(enabled || isAwaited ? card : undefined, locale),
    reminder: homeMeetingReminder(present.data?.meetings ?? [], now),
    retry: shown.read,
    refresh() {
      present.read();
      if (date !== today) shown.read();
    },
    /** Another day, so many later. */
    move(days: number) {
      const moved = new Date(`${date}T12:00:00Z`);
      moved.setUTCDate(moved.getUTCDate() + days);
      const next = toDate(moved);
      setPicked(next === today ? undefined : next);
    },
    showToday: () => setPicked(undefined),
  };
}

/** The apps whose calendars Zelu can read, in the order in which it offers them. */
const CALENDAR_CONNECTORS = ['googlecalendar', 'outlook'];

/** Adds the marks of these apps to the invitation to connect one. */
function useConnectorIcons(card: HomeCalendarCard | undefined, locale: string): HomeCalendarCard | undefined {
  const { data: connectors } = useZeluQuery(settingsConnectorListQuery, locale, zeluQueryOptions({ enabled: Boolean(card?.connect) }));
  return useMemo(() => {
    if (!card?.connect) return card;
    const icons = CALENDAR_CONNECTORS.flatMap((id): HomeCalendarIcon | [] => {
      const connector = connectors?.find(({ name }) => name.toLowerCase().replace(/[^a-z\d]/g, '') === id);
      return connector ? { id, imageUrl: connector.logo_url.trim() } : [];
    });
    return { ...card, connect: { ...card.connect, icons } };
  }, [card, connectors]);
}
