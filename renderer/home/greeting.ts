import { useEffect, useState } from 'react';
import { i18n } from '../../common/i18n/i18n.ts';
import { normalizeUiLanguage } from '../../common/i18n/languages.ts';
import { onReturnToWindow } from '../on-return.ts';
import { dateFormatter } from '../ui/dates.ts';

/** One line for the time of the day, which stays the same until the next part of it. */

export interface GreetingClock {
  readonly hour: number;
  /** 0 is Sunday. */
  readonly weekday: number;
  /** As "2026-05-06". */
  readonly date: string;
}

export type Daypart = 'morning' | 'midday' | 'afternoon' | 'evening' | 'night';

const HOUR_MINUTES = 60;
const MINUTE_MS = 60_000;
const DAY_MS = 24 * HOUR_MINUTES * MINUTE_MS;

/** The greeting is read when the page is shown and when the user returns to it, never under their eyes. */
export function useForYouGreeting({ timezone, userName = '' }: { timezone: string; userName?: string | undefined }): string {
  const [clock, setClock] = useState(() => zonedClock(Date.now(), timezone));
  useEffect(() => {
    const read = () => setClock(zonedClock(Date.now(), timezone));
    read();
    return onReturnToWindow(read);
  }, [timezone]);
  return formatGreeting(clock, userName);
}

const SITUATION_KEYS = {
  weekend: 'forYou.home.localGreeting.weekend',
  mondayMorning: 'forYou.home.localGreeting.mondayMorning',
  friday: 'forYou.home.localGreeting.friday',
} as const;

const VARIANTS = {
  morning: ['forYou.home.localGreeting.morning.0', 'forYou.home.localGreeting.morning.1', 'forYou.home.localGreeting.morning.2'],
  midday: ['forYou.home.localGreeting.midday.0', 'forYou.home.localGreeting.midday.1', 'forYou.home.localGreeting.midday.2'],
  afternoon: ['forYou.home.localGreeting.afternoon.0', 'forYou.home.localGreeting.afternoon.1', 'forYou.home.localGreeting.afternoon.2'],
  evening: ['forYou.home.localGreeting.evening.0', 'forYou.home.localGreeting.evening.1', 'forYou.home.localGreeting.evening.2'],
  night: ['forYou.home.localGreeting.night.0', 'forYou.home.localGreeting.night.1'],
} as const;

const NAME_FIELD = '{{name}}';

export function formatGreeting(clock: GreetingClock, userName: string): string {
  const lng = normalizeUiLanguage(i18n.language);
  const name = userName.trim();
  const situation = greetingSituation(clock);
  if (situation === 'friday' && !name) return i18n.t('forYou.home.localGreeting.fridayNoName', { lng });
  if (situation) return i18n.t(SITUATION_KEYS[situation], { lng, name });

  const daypart = greetingDaypart(clock.hour);
  const templates = new Set(VARIANTS[daypart].map((key) => i18n.t(key, { lng, name: NAME_FIELD })));
  const candidates = [...templates].filter((template) => name || !template.includes(NAME_FIELD));
  if (candidates.length === 0) return i18n.t(`forYou.home.localGreeting.${daypart}.noName`, { lng });
  const day = Math.floor(Date.parse(clock.date) / DAY_MS);
  return (candidates.at(day % candidates.length) ?? '').replaceAll(NAME_FIELD, () => name);
}

const [SUNDAY, MONDAY, FRIDAY, SATURDAY] = [0, 1, 5, 6];
const NOON = 12;

export function greetingSituation({ hour, weekday }: GreetingClock): keyof typeof SITUATION_KEYS | undefined {
  if (greetingDaypart(hour) === 'night') return undefined;
  if (weekday === SATURDAY || weekday === SUNDAY) return 'weekend';
  if (weekday === MONDAY && hour < NOON) return 'mondayMorning';
  return weekday === FRIDAY ? 'friday' : undefined;
}

/** The hours at which the parts of the day begin, the last first. Before the first of them it is still night. */
const DAYPARTS: readonly (readonly [number, Daypart])[] = [
  [22, 'night'],
  [18, 'evening'],
  [14, 'afternoon'],
  [11, 'midday'],
  [5, 'morning'],
];

export const greetingDaypart = (hour: number): Daypart => DAYPARTS.find(([from]) => hour >= from)?.[1] ?? 'night';

export function zonedClock(instant: number, timezone: string): GreetingClock {
  const there = new Date(instant + timezoneOffsetMs(instant, timezone));
  return { hour: there.getUTCHours(), weekday: there.getUTCDay(), date: there.toISOString().slice(0, 10) };
}

/** How far the zone's clocks are ahead of UTC at that instant. */
export function timezoneOffsetMs(instant: number, timezone: string): number {
  const name = dateFormatter('en-US', { timeZone: timezone || undefined, timeZoneName: 'longOffset' }).format(instant);
  const [, sign, hours, minutes = 0] = /GMT([+-])(\d{2}):?(\d{2})?/.exec(name) ?? [];
  if (!sign) return 0;
  return (sign === '-' ? -1 : 1) * (Number(hours) * HOUR_MINUTES + Number(minutes)) * MINUTE_MS;
}
