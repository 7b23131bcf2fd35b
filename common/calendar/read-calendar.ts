import ICAL from 'ical.js';
import { withoutDirectionSigns } from '../visible-text.ts';
import { DAY_SECONDS, fromWall, toWall } from '../wall-clock.ts';
import type { CalendarEntry, MeetingPerson } from './meeting.ts';
import { NoCalendar, type ReadingOptions } from './no-calendar.ts';

/** Reads iCalendar files (RFC 5545). Each part of one is read for itself, so that a broken event costs no other. */

/** Rules may repeat every second, or never again: after so many steps, a meeting has no more dates. */
const MAX_STEPS = 20_000;
const MAX_DATES = 2000;
/** To go from one date to the next can take long as well. */
const MAX_INTERVAL = 100_000;
/** Later ones are no dates any more. */
const LONGEST_SECONDS = 1000 * 366 * DAY_SECONDS;
const MAX_PEOPLE = 200;
const MAX_LENGTH = { title: 500, place: 500, notes: 10_000, name: 200 };

const partsOf = (text: string, name: string): string[] => text.match(new RegExp(`^BEGIN:${name}\\s*$[^]*?^END:${name}\\s*$`, 'gim')) ?? [];

/** What repeats stands before the dates that were moved. */
export function* readCalendar(text: string, options: ReadingOptions): Generator<CalendarEntry> {
  if (!/^\s*BEGIN:VCALENDAR\s*$/im.test(text.slice(0, 1000)) || !/END:VCALENDAR\s*$/i.test(text.slice(-1000))) throw new NoCalendar();
  const zones = new Zones(text, options.zone);
  const series = new Map<string, Event[]>();
  const events = partsOf(text, 'VEVENT');
  let failure: unknown;
  for (const part of events) {
    try {
      const event = readEvent(new ICAL.Component(ICAL.parse(part)), zones);
      series.set(event.uid, [...(series.get(event.uid) ?? []), event]);
    } catch (cause) {
      failure = cause;
    }
  }
  if (events.length > 0 && series.size === 0) throw new NoCalendar('no event can be read', { cause: failure });
  for (const events of series.values()) {
    try {
      yield* datesOf(events, zones, options);
    } catch {
      // Its zone may be described wrongly.
    }
  }
}

// Times

/** A time as a file writes it: what the clock shows, and where it hangs. */
interface WrittenTime {
  /** Its UTC fields are those of the clock. */
  readonly wall: Date;
  readonly zone: string;
  readonly isDate: boolean;
}

const UTC = 'UTC';
const isKnownZone = (name: string) => {
  try {
    return Boolean(new Intl.DateTimeFormat('en', { timeZone: name }));
  } catch {
    return false;
  }
};

/** The zones of a file. This computer knows most by their names; the others count as the file describes them. */
class Zones {
  readonly #own: string;
  readonly #described = new Map<string, ICAL.Timezone>();
  readonly #isKnown = new Map<string, boolean>();

  constructor(text: string, own: string) {
    const named = /^X-WR-TIMEZONE:(.*)$/im.exec(text)?.[1]?.trim();
    this.#own = named && isKnownZone(named) ? named : own;
    for (const part of partsOf(text, 'VTIMEZONE')) {
      try {
        const zone = new ICAL.Timezone(new ICAL.Component(ICAL.parse(part)));
        this.#described.set(zone.tzid, zone);
      } catch {
        // A zone that is described wrongly counts as one that nobody knows.
      }
    }
  }

  toMoment({ wall, zone, isDate }: WrittenTime): number {
    const shown = wall.getTime() / 1000;
    if (isDate || zone === UTC) return shown;
    const described = this.#describedOnly(zone);
    return described ? shown - described.utcOffset(toTime(wall)) : fromWall(wall, this.#nameOf(zone));
  }

  /** What the clock of a zone shows at that moment. */
  toWall(moment: number, { zone, isDate }: WrittenTime): Date {
    if (isDate || zone === UTC) return new Date(moment * 1000);
    const described = this.#describedOnly(zone);
    if (!described) return toWall(moment, this.#nameOf(zone));
    const time = ICAL.Time.fromJSDate(new Date(moment * 1000), true).convertToZone(described);
    return wallOf(time);
  }

  #describedOnly(zone: string): ICAL.Timezone | undefined {
    return this.#knows(zone) ? undefined : this.#described.get(zone);
  }

  #nameOf(zone: string): string {
    return this.#knows(zone) ? zone : this.#own;
  }

  #knows(zone: string): boolean {
    const known = this.#isKnown.get(zone) ?? (zone !== '' && isKnownZone(zone));
    this.#isKnown.set(zone, known);
    return known;
  }
}

const wallOf = ({ year, month, day, hour, minute, second }: ICAL.Time) => new Date(Date.UTC(year, month - 1, day, hour, minute, second));

/** On no clock in particular, so that nothing converts it. */
const toTime = (wall: Date, isDate = false) =>
  new ICAL.Time(
    {
      year: wall.getUTCFullYear(),
      month: wall.getUTCMonth() + 1,
      day: wall.getUTCDate(),
      ...(isDate ? {} : { hour: wall.getUTCHours(), minute: wall.getUTCMinutes(), second: wall.getUTCSeconds() }),
      isDate,
    },
    ICAL.Timezone.localTimezone,
  );

function timesOf(property: ICAL.Property): WrittenTime[] {
  const named = property.getFirstParameter('tzid') ?? '';
  return property.getValues().flatMap((value) => {
    // An additional date can be a period.
    const time = value instanceof ICAL.Period ? value.start : value;
    if (!(time instanceof ICAL.Time)) return [];
    return { wall: wallOf(time), zone: time.zone === ICAL.Timezone.utcTimezone ? UTC : named, isDate: time.isDate };
  });
}

// Events

interface Event {
  readonly uid: string;
  readonly component: ICAL.Component;
  readonly start: WrittenTime;
  readonly startsAt: number;
  readonly length: number;
  /** For a single date of a meeting that repeats: when it was planned at first. */
  readonly plannedAt: number | null;
}

function readEvent(component: ICAL.Component, zones: Zones): Event {
  const timeOf = (name: string) => component.getAllProperties(name).flatMap(timesOf)[0];
  const written = timeOf('dtstart');
  if (!written || Number.isNaN(written.wall.getTime())) throw new Error('an event has no time');
  // Some calendars write whole days as times.
  const isDate = written.isDate || textOf(component, 'x-microsoft-cdo-alldayevent').toUpperCase() === 'TRUE';
  const start = { ...written, isDate };
  const end = timeOf('dtend');
  const duration = component.getFirstPropertyValue('duration');
  const startsAt = zones.toMoment(start);
  const length = () => {
    if (end) return zones.toMoment({ ...end, isDate }) - startsAt;
    if (duration instanceof ICAL.Duration) return duration.toSeconds();
    return isDate ? DAY_SECONDS : 0;
  };
  const planned = timeOf('recurrence-id');
  return {
    uid: textOf(component, 'uid') || `${textOf(component, 'summary')} ${startsAt}`,
    ...{ component, start, startsAt },
    length: Math.min(Math.max(0, length()), LONGEST_SECONDS),
    plannedAt: planned ? zones.toMoment({ ...planned, isDate: isDate || planned.isDate }) : null,
  };
}

/** The entries of one meeting, from its events: one says how it repeats, the others are single dates that differ. */
function* datesOf(events: readonly Event[], zones: Zones, { from, to }: ReadingOptions): Generator<CalendarEntry> {
  const isWithin = ({ startsAt, endsAt }: CalendarEntry) => startsAt < to && endsAt >= from;
  const single = new Set(events.map(({ plannedAt }) => plannedAt));
  for (const event of events) {
    const content = contentOf(event);
    const entryAt = (startsAt: number, plannedAt: number | null): CalendarEntry => ({
      ...content,
      ...{ startsAt, plannedAt },
      endsAt: startsAt + event.length,
    });
    const repeats = event.plannedAt === null && ['rrule', 'rdate'].some((name) => event.component.hasProperty(name));
    const starts = repeats ? startsOf(event, zones, from - event.length, to).filter((start) => !single.has(start)) : [event.startsAt];
    for (const start of starts) {
      const entry = entryAt(start, repeats ? start : event.plannedAt);
      if (isWithin(entry)) yield entry;
    }
  }
}

const dayOf = (wall: Date) => wall.toISOString().slice(0, 10);

/** When a meeting that repeats begins, within a span. */
function startsOf({ component, start, startsAt }: Event, zones: Zones, from: number, to: number): number[] {
  const { zone, isDate } = start;
  const timesIn = (name: string) =>
    component.getAllProperties(name).flatMap((property) => timesOf(property).map((time) => ({ ...time, isDate: isDate || time.isDate })));
  const starts = new Set(timesIn('rdate').map((time) => zones.toMoment(time)));
  const rules = component.getAllProperties('rrule').map((property) => property.getFirstValue());
  if (rules.length === 0) starts.add(startsAt);
  for (const rule of rules) {
    if (!(rule instanceof ICAL.Recur)) continue;
    if (rule.until) rule.until = lastTimeOf(rule.until, start, zones);
    for (const wall of walk(rule, toTime(start.wall, isDate))) {
      const moment = zones.toMoment({ wall, zone, isDate });
      if (moment >= to || starts.size >= MAX_DATES) break;
      if (moment >= from) starts.add(moment);
    }
  }
  // A date without a time takes out whatever begins on that day.
  const excluded = new Set(timesIn('exdate').map((time) => (time.isDate ? dayOf(time.wall) : zones.toMoment(time))));
  if (excluded.size === 0) return [...starts];
  return [...starts].filter((moment) => !excluded.has(moment) && !excluded.has(dayOf(zones.toWall(moment, start))));
}

/** A rule counts by the clock on the wall, but says in UTC when it ends, or only on which day. */
function lastTimeOf(until: ICAL.Time, start: WrittenTime, zones: Zones): ICAL.Time {
  const wall = wallOf(until);
  if (until.isDate) return toTime(new Date(wall.getTime() + (DAY_SECONDS - 1) * 1000), start.isDate);
  return toTime(until.zone === ICAL.Timezone.utcTimezone ? zones.toWall(wall.getTime() / 1000, start) : wall, start.isDate);
}

/** The dates of a rule, as far as it can be followed. The first one always counts. */
function* walk(rule: ICAL.Recur, start: ICAL.Time): Generator<Date> {
  let found = 0;
  try {
    if (rule.interval > MAX_INTERVAL) throw new Error('the rule leaves out too much');
    const iterator = rule.iterator(start);
    // Looks at each candidate, also at those that never come up to the rule.
    const check = iterator.check_contracting_rules.bind(iterator);
    let steps = 0;
    iterator.check_contracting_rules = () => {
      if (++steps > MAX_STEPS) throw new Error('the rule takes too many steps');
      return check();
    };
    for (let next = iterator.next(); next; next = iterator.next()) {
      found += 1;
      yield wallOf(next);
    }
  } catch {}
  if (found === 0) yield wallOf(start);
}

// What an event says

const textOf = (component: ICAL.Component, name: string) =>
  withoutDirectionSigns(String(component.getFirstPropertyValue(name) ?? '')).trim();

function contentOf({ uid, component, start }: Event) {
  const isPerson = (property: ICAL.Property) => !['ROOM', 'RESOURCE'].includes(property.getFirstParameter('cutype')?.toUpperCase());
  const hasDeclined = (property: ICAL.Property) => property.getFirstParameter('partstat')?.toUpperCase() === 'DECLINED';
  const invited = component.getAllProperties('attendee').filter(isPerson);
  const organiser = component.getFirstProperty('organizer');
  const changed = component.getFirstPropertyValue('last-modified') ?? component.getFirstPropertyValue('dtstamp');
  return {
    uid,
    title: textOf(component, 'summary').slice(0, MAX_LENGTH.title),
    isAllDay: start.isDate,
    zone: start.isDate ? '' : start.zone,
    people: invited
      .filter((property) => !hasDeclined(property))
      .slice(0, MAX_PEOPLE)
      .map(personOf),
    declined: invited.filter(hasDeclined).slice(0, MAX_PEOPLE).map(personOf),
    organiser: organiser ? personOf(organiser) : null,
    place: textOf(component, 'location').slice(0, MAX_LENGTH.place),
    notes: textOf(component, 'description').slice(0, MAX_LENGTH.notes),
    isCancelled: textOf(component, 'status').toUpperCase() === 'CANCELLED',
    changedAt: changed instanceof ICAL.Time ? wallOf(changed).getTime() / 1000 : 0,
  };
}

function personOf(property: ICAL.Property): MeetingPerson {
  const email =
    /^mailto:(.+)/i
      .exec(String(property.getFirstValue() ?? ''))?.[1]
      ?.trim()
      .slice(0, MAX_LENGTH.name)
      .toLowerCase() ?? '';
  const name = withoutDirectionSigns(property.getFirstParameter('cn') ?? '')
    .trim()
    .slice(0, MAX_LENGTH.name);
  return { name: name.toLowerCase() === email ? '' : name, email };
}
