import type { HomeMeetingItem, HomeMeetingPhase, HomePreviewGroup } from '../../common/home-feed.ts';
import type { KnownMeeting } from '../calendar/calendars.ts';
import { type FindMeeting, findOnce, isHeld, recapOf, runningMeeting } from '../calendar/held-meetings.ts';
import { othersOf } from '../calendar/people.ts';
import { DAY_SECONDS } from '../language/wall-clock.ts';
import { now } from '../store.ts';
import { endedSessions } from './ended-sessions.ts';
import type { HomeEntry, HomeSource, HomeSources, Shown } from './source.ts';

/** The user's meetings: from a day before they begin, and afterwards as long as something came of them. */

export const NAME = 'meeting';

const itemIdOf = ({ occurrenceId }: KnownMeeting) => `${NAME}-${occurrenceId}`;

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

type MeetingEntry = HomeEntry & { readonly item_id: string };

/** A meeting of which nothing has come yet. It is there from a day before. */
function toEntry(account: number, meeting: KnownMeeting, sources: HomeSources): MeetingEntry {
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
  return { time: meeting.startsAt - DAY_SECONDS, id: 0, item_id: itemIdOf(meeting), show };
}

/** The session's own entry, with the meeting that it was held for. A name that the user has given to it stays. */
function asHeld(account: number, meeting: KnownMeeting, entry: HomeEntry, sources: HomeSources): HomeEntry {
  const show = () => {
    const told = entry.show();
    if (!told) return undefined;
    const { title, ...planned } = ofCalendar(account, meeting, sources);
    const recap = sources.recaps.findByKey(account, entry.id);
    const isNamed = !title || (recap && sources.chats.find(account, recap.chat)?.named_by === 'user');
    return { ...told, shown: { ...told.shown, ...planned, ...(!isNamed && { title }) } as Shown };
  };
  return { ...entry, show };
}

/** What the meeting's own item becomes with its last session, so that it stays where it is on the page. */
const asMeeting = (meeting: KnownMeeting, entry: HomeEntry): HomeEntry => ({
  ...entry,
  item_id: itemIdOf(meeting),
  // Who has put the meeting aside may still want to know what came of it.
  lifecycle_id: `${endedSessions.name}-${entry.id}`,
});

export interface ComingMeeting {
  readonly meeting: KnownMeeting;
  readonly isListenedTo: boolean;
  readonly entry: MeetingEntry;
}

const isNear = ({ startsAt, endsAt }: KnownMeeting) => startsAt <= now() + DAY_SECONDS && endsAt > now();

/** The meetings of the next day, and the one that is listened to, as long as nothing has come of them. */
export function comingMeetings(account: number, sources: HomeSources, find: FindMeeting): ComingMeeting[] {
  if (!sources.calendar.isConnected(account)) return [];
  const running = runningMeeting(account, sources, find)?.meeting;
  const near = sources.calendar.between(account, now(), now() + DAY_SECONDS);
  const others = near.filter(
    (meeting) => isHeld(meeting) && meeting.occurrenceId !== running?.occurrenceId && !recapOf(account, meeting, sources, find),
  );
  return [...(running ? [running] : []), ...others].map((meeting) => {
    return { meeting, isListenedTo: meeting === running, entry: toEntry(account, meeting, sources) };
  });
}

/** One meeting, by the end of its item's id. */
export function findMeeting(account: number, occurrenceId: string, sources: HomeSources): HomeEntry | undefined {
  const meeting = sources.calendar.find(account, occurrenceId);
  if (!meeting || !isHeld(meeting)) return undefined;
  const find = findOnce(sources);
  const isRunning = runningMeeting(account, sources, find)?.meeting.occurrenceId === occurrenceId;
  const recap = isRunning ? undefined : recapOf(account, meeting, sources, find);
  const held = recap && endedSessions.find(account, String(recap.key), sources);
  if (held) return asMeeting(meeting, asHeld(account, meeting, held, sources));
  return isRunning || isNear(meeting) ? toEntry(account, meeting, sources) : undefined;
}

/** Sessions with the meetings that they were held for, if there were any. */
export function heldSessions(find: FindMeeting): HomeSource {
  const withMeeting = (account: number, entry: HomeEntry, sources: HomeSources): HomeEntry => {
    const listeningId = sources.recaps.findByKey(account, entry.id)?.listening;
    const session = listeningId && sources.listenings.find(account, { listeningId });
    const meeting = session ? find(session) : undefined;
    if (!meeting) return entry;
    const held = asHeld(account, meeting, entry, sources);
    const isRunning = runningMeeting(account, sources, find)?.meeting.occurrenceId === meeting.occurrenceId;
    return !isRunning && recapOf(account, meeting, sources, find)?.key === entry.id ? asMeeting(meeting, held) : held;
  };
  return {
    ...endedSessions,
    list: (scope, after, limit, sources) =>
      endedSessions.list(scope, after, limit, sources).map((entry) => withMeeting(scope.account, entry, sources)),
    find: (account, id, sources) => {
      const entry = endedSessions.find(account, id, sources);
      return entry && withMeeting(account, entry, sources);
    },
  };
}
