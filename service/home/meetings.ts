import { createHash } from 'node:crypto';
import type { HomeMeetingItem, HomeMeetingPhase, HomePreviewGroup } from '../../common/home-feed.ts';
import type { KnownMeeting } from '../calendar/calendars.ts';
import { meetingOf, recapOf, runningMeeting } from '../calendar/held-meetings.ts';
import { othersOf } from '../calendar/people.ts';
import { DAY_SECONDS } from '../language/wall-clock.ts';
import { now, type Position } from '../store.ts';
import { endedSessions } from './ended-sessions.ts';
import type { HomeEntry, HomeSource, HomeSources, Shown } from './source.ts';

/** The user's meetings: from a day before they begin, and afterwards as long as something came of them. */

const NAME = 'meeting';

const itemIdOf = ({ occurrenceId }: KnownMeeting) => `${NAME}-${occurrenceId}`;

/** Orders meetings that begin in the same second. */
const numberOf = ({ occurrenceId }: KnownMeeting): number => createHash('sha1').update(occurrenceId).digest().readUIntBE(0, 6);

const CALENDAR_NAMES: Readonly<Record<string, string>> = { googlecalendar: 'google_calendar', outlook: 'outlook_calendar' };

/** What its calendar says of it. */
function ofCalendar(account: number, meeting: KnownMeeting, sources: HomeSources) {
  const { title, startsAt, endsAt, source } = meeting;
  const labels = othersOf(account, meeting, sources).map(({ name, email }) => name || email);
  return {
    ...{ kind: 'meeting' as const, title, starts_at: startsAt, ends_at: endsAt, calendar_source: CALENDAR_NAMES[source] ?? source },
    ...{ participant_labels: labels, participant_count: labels.length },
  };
}

const PREPARED: Pick<HomePreviewGroup, 'kind'> = { kind: 'preparation' };
/** Home leads to the page only below a text. */
const NOTHING_EARLIER = 'No earlier session tells anything about it.';

/** A meeting of which nothing has come yet. */
function toEntry(account: number, meeting: KnownMeeting, sources: HomeSources): HomeEntry {
  const show = () => {
    const running = runningMeeting(account, sources);
    const session = running?.meeting.occurrenceId === meeting.occurrenceId ? running.session : undefined;
    const prepared = sources.preparations.find(account, meeting.occurrenceId);
    const hasBegun = meeting.startsAt <= now();
    const phase: HomeMeetingPhase = session ? 'listening' : hasBegun ? 'happening_now' : 'upcoming';
    const recording = session && { namespace: 'listening', listening_id: session.id, listening_chat_id: session.chat };
    const page = prepared && { resource_id: prepared.resource };
    const shown = {
      ...ofCalendar(account, meeting, sources),
      ...{ phase, covered_from: null, covered_to: null, recording: recording ?? null, recap: null },
      ...{ preview: prepared ? [{ ...PREPARED, text: prepared.gist || NOTHING_EARLIER }] : [], prep_resource: page ?? null },
      ...{ routine_outputs: [], more_count: 0, more_target: null },
      detail: page ? { kind: 'resource', ...page } : null,
      chat: page ? { kind: 'prep', ...page } : null,
      commands: prepared || hasBegun ? [] : [{ kind: 'prepare_meeting', occurrence_id: meeting.occurrenceId }],
    } satisfies Omit<Partial<HomeMeetingItem>, 'kind'> & { kind: 'meeting' };
    return { shown: shown as Shown, marks: {} };
  };
  return { time: meeting.startsAt, id: numberOf(meeting), item_id: itemIdOf(meeting), show };
}

/** The session's own entry, with the meeting that it was held for. */
const asHeld = (account: number, meeting: KnownMeeting, entry: HomeEntry, sources: HomeSources): HomeEntry => ({
  ...entry,
  item_id: itemIdOf(meeting),
  // Who has put the meeting aside may still want to know what came of it.
  lifecycle_id: `${endedSessions.name}-${entry.id}`,
  show: () => {
    const told = entry.show();
    return told && { ...told, shown: { ...told.shown, ...ofCalendar(account, meeting, sources) } as Shown };
  },
});

const isNear = ({ startsAt, endsAt }: KnownMeeting) => startsAt <= now() + DAY_SECONDS && endsAt > now();

const isAfter = (entry: Position, { time, id }: Position) => entry.time < time || (entry.time === time && entry.id < id);

export const comingMeetings: HomeSource = {
  name: NAME,
  list: ({ account, routine }, after, limit, sources) => {
    if (routine !== undefined || !sources.calendar.isConnected(account)) return [];
    const running = runningMeeting(account, sources)?.meeting;
    const near = sources.calendar.between(account, now(), now() + DAY_SECONDS);
    const others = near.filter((meeting) => meeting.occurrenceId !== running?.occurrenceId && !recapOf(account, meeting, sources));
    return [...(running ? [running] : []), ...others]
      .map((meeting) => toEntry(account, meeting, sources))
      .filter((entry) => isAfter(entry, after))
      .sort((one, other) => other.time - one.time || other.id - one.id)
      .slice(0, limit);
  },
  find: (account, id, sources) => {
    const meeting = sources.calendar.find(account, id);
    if (!meeting || meeting.isCancelled || meeting.isAllDay) return undefined;
    const isRunning = runningMeeting(account, sources)?.meeting.occurrenceId === id;
    const recap = isRunning ? undefined : recapOf(account, meeting, sources);
    const held = recap && endedSessions.find(account, String(recap.key), sources);
    if (held) return asHeld(account, meeting, held, sources);
    return isRunning || isNear(meeting) ? toEntry(account, meeting, sources) : undefined;
  },
};

/** Sessions stand under the name of their meeting, if they had one. */
export const heldSessions: HomeSource = {
  ...endedSessions,
  list: (scope, after, limit, sources) => {
    const entries = endedSessions.list(scope, after, limit, sources);
    const { account } = scope;
    if (!sources.calendar.isConnected(account)) return entries;
    const running = runningMeeting(account, sources)?.meeting.occurrenceId;
    return entries.map((entry) => {
      const listeningId = sources.recaps.findByKey(account, entry.id)?.listening;
      const session = listeningId && sources.listenings.find(account, { listeningId });
      const meeting = session ? meetingOf(session, sources) : undefined;
      if (!meeting) return entry;
      // One item is enough for each meeting.
      const isShown = meeting.occurrenceId !== running && recapOf(account, meeting, sources)?.key === entry.id;
      return isShown ? asHeld(account, meeting, entry, sources) : { ...entry, show: () => undefined };
    });
  },
};
