import { lastsForDays } from '../../common/calendar/meeting-reminder.ts';
import type { ServiceContext } from '../context.ts';
import type { Session } from '../listening/sessions.ts';
import type { Recap } from '../recaps/recaps.ts';
import { now } from '../store.ts';
import type { KnownMeeting } from './calendars.ts';

/** Which sessions belong to which meeting. Calendars change at any time, so nothing of this is kept. */

export type MeetingSources = Pick<ServiceContext, 'calendar' | 'listenings' | 'recaps'>;

export type FindMeeting = (session: Session) => KnownMeeting | undefined;

/** Whether people come together for it. */
export const isHeld = ({ isCancelled, isAllDay, startsAt, endsAt }: KnownMeeting): boolean =>
  !isCancelled && !isAllDay && !lastsForDays(startsAt, endsAt);

/**
 * The meeting that a session was begun for, or else, of those that cover most of it, the one whose times fit best: a call in the
 * middle of a morning kept free is the call.
 */
export function meetingOf(session: Session, { calendar }: Pick<MeetingSources, 'calendar'>): KnownMeeting | undefined {
  const { account, started_at, meeting_occurrence_id } = session;
  const named = meeting_occurrence_id === '' ? undefined : calendar.find(account, meeting_occurrence_id);
  if (named && isHeld(named)) return named;
  const end = Math.max(session.end_at || now(), started_at + 1);
  const shared = ({ startsAt, endsAt }: KnownMeeting) => Math.min(endsAt, end) - Math.max(startsAt, started_at);
  const likeness = (meeting: KnownMeeting) => shared(meeting) / (Math.max(meeting.endsAt, end) - Math.min(meeting.startsAt, started_at));
  const covering = calendar
    .between(account, started_at, end)
    .filter((meeting) => isHeld(meeting) && shared(meeting) * 2 > end - started_at);
  return covering.toSorted((one, other) => likeness(other) - likeness(one))[0];
}

/** For whoever asks about many sessions at a time: each one's meeting is looked for once. */
export function findOnce(sources: Pick<MeetingSources, 'calendar'>): FindMeeting {
  const found = new Map<number, KnownMeeting | undefined>();
  return (session) => {
    if (!found.has(session.id)) found.set(session.id, meetingOf(session, sources));
    return found.get(session.id);
  };
}

export function sessionsOf(
  account: number,
  meeting: KnownMeeting,
  sources: MeetingSources,
  find: FindMeeting = (session) => meetingOf(session, sources),
): Session[] {
  const { occurrenceId, startsAt, endsAt } = meeting;
  const near = sources.listenings.duringMeeting(account, occurrenceId, startsAt, endsAt);
  return near.filter((session) => find(session)?.occurrenceId === occurrenceId);
}

/** What came of a meeting; of several sessions, that of the last one. Where nobody spoke, that is nothing. */
export function recapOf(account: number, meeting: KnownMeeting, sources: MeetingSources, find?: FindMeeting): Recap | undefined {
  const recaps = sessionsOf(account, meeting, sources, find).flatMap(({ chat }) => sources.recaps.find(account, { chat }) ?? []);
  const told = recaps.filter(({ end_at, content_state }) => end_at > 0 && content_state !== 'no_signal');
  return told.toSorted((one, other) => other.end_at - one.end_at || other.key - one.key)[0];
}

/** The session that is going on, where it belongs to a meeting. */
export function runningMeeting(
  account: number,
  sources: MeetingSources,
  find: FindMeeting = (session) => meetingOf(session, sources),
): { session: Session; meeting: KnownMeeting } | undefined {
  const session = sources.listenings.open(account);
  const meeting = session && find(session);
  return meeting && { session, meeting };
}
