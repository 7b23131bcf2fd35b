import type { ServiceContext } from '../context.ts';
import type { Session } from '../listening/sessions.ts';
import type { Recap } from '../recaps/recaps.ts';
import { now } from '../store.ts';
import type { KnownMeeting } from './calendars.ts';

/** Which sessions belong to which meeting. Calendars change at any time, so nothing of this is kept. */

export type MeetingSources = Pick<ServiceContext, 'calendar' | 'listenings' | 'recaps'>;

/**
 * The meeting that a session was begun for, or else the one that covers most of it. A week of being on call covers
 * everything, so the shortest one counts.
 */
export function meetingOf(session: Session, { calendar }: Pick<MeetingSources, 'calendar'>): KnownMeeting | undefined {
  const { account, started_at, meeting_occurrence_id } = session;
  const named = meeting_occurrence_id === '' ? undefined : calendar.find(account, meeting_occurrence_id);
  if (named && !named.isCancelled && !named.isAllDay) return named;
  const end = Math.max(session.end_at || now(), started_at + 1);
  const covered = ({ startsAt, endsAt }: KnownMeeting) => Math.min(endsAt, end) - Math.max(startsAt, started_at);
  const lengthOf = ({ startsAt, endsAt }: KnownMeeting) => endsAt - startsAt;
  const [most] = calendar
    .between(account, started_at, end)
    .toSorted((one, other) => covered(other) - covered(one) || lengthOf(one) - lengthOf(other));
  return most && covered(most) * 2 > end - started_at ? most : undefined;
}

export function sessionsOf(account: number, meeting: KnownMeeting, sources: MeetingSources): Session[] {
  const { occurrenceId, startsAt, endsAt } = meeting;
  const near = sources.listenings.duringMeeting(account, occurrenceId, startsAt, endsAt);
  return near.filter((session) => meetingOf(session, sources)?.occurrenceId === occurrenceId);
}

/** What came of a meeting: of several sessions, the longest one tells most. Where nobody spoke, that is nothing. */
export function recapOf(account: number, meeting: KnownMeeting, sources: MeetingSources): Recap | undefined {
  const recaps = sessionsOf(account, meeting, sources).flatMap(({ chat }) => sources.recaps.find(account, { chat }) ?? []);
  const lengthOf = ({ started_at, end_at }: Recap) => end_at - started_at;
  const told = recaps.filter(({ end_at, content_state }) => end_at > 0 && content_state !== 'no_signal');
  return told.toSorted((one, other) => lengthOf(other) - lengthOf(one))[0];
}

/** The session that is going on, where it belongs to a meeting. */
export function runningMeeting(account: number, sources: MeetingSources): { session: Session; meeting: KnownMeeting } | undefined {
  const session = sources.listenings.open(account);
  const meeting = session && meetingOf(session, sources);
  return meeting && { session, meeting };
}
