import { AppleCalendarEvent } from '../services/apple-calendar.ts';
import type { CalendarEntry, MeetingPerson } from './meeting.ts';

/** Entries as the device's calendar hands them on. Its times are in seconds. */

/** The status of a cancelled event. */
const CANCELLED = 3;
/** That of somebody who won't come. */
const DECLINED = 3;

const toParticipant = ({ name, email }: MeetingPerson, status = 0) => ({ name, email, status, role: 0, type: 0, currentUser: false });
const toPerson = ({ name, email }: MeetingPerson): MeetingPerson => ({ name, email });
const dateOf = (seconds: number) => new Date(seconds * 1000).toISOString().slice(0, 10);

export function toDeviceEvent(entry: CalendarEntry, calendarId: string): AppleCalendarEvent {
  const { uid, plannedAt, startsAt, endsAt, isAllDay } = entry;
  return AppleCalendarEvent.create({
    key: `${calendarId}/${uid}/${plannedAt ?? ''}`,
    externalId: uid,
    calendarId,
    title: entry.title,
    startAt: startsAt,
    endAt: endsAt,
    allDay: isAllDay,
    startDate: isAllDay ? dateOf(startsAt) : '',
    endDate: isAllDay ? dateOf(endsAt) : '',
    timeZone: entry.zone,
    recurring: plannedAt !== null,
    originalStartAt: plannedAt ?? 0,
    detached: plannedAt !== null && plannedAt !== startsAt,
    status: entry.isCancelled ? CANCELLED : 0,
    organizer: entry.organiser ? toParticipant(entry.organiser) : undefined,
    attendees: [
      ...entry.people.map((person) => toParticipant(person)),
      ...(entry.declined ?? []).map((person) => toParticipant(person, DECLINED)),
    ],
    location: entry.place,
    notes: entry.notes,
    lastModifiedAt: entry.changedAt,
  });
}

export const toCalendarEntry = (event: AppleCalendarEvent): CalendarEntry => ({
  uid: event.externalId,
  plannedAt: event.recurring ? event.originalStartAt : null,
  title: event.title,
  startsAt: event.startAt,
  endsAt: event.endAt,
  isAllDay: event.allDay,
  zone: event.timeZone,
  people: event.attendees.filter(({ status }) => status !== DECLINED).map(toPerson),
  declined: event.attendees.filter(({ status }) => status === DECLINED).map(toPerson),
  organiser: event.organizer ? toPerson(event.organizer) : null,
  place: event.location,
  notes: event.notes,
  isCancelled: event.status === CANCELLED,
  changedAt: event.lastModifiedAt,
});
