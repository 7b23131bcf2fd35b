import type { AgendaDay, AgendaListening, AgendaMeeting, AgendaRecap } from '../../common/calendar/agenda.ts';
import { dayOf, fromWall } from '../../common/wall-clock.ts';
import type { KnownMeeting } from '../calendar/calendars.ts';
import { handOffOf } from '../calendar/day.ts';
import { meetingOf, sessionsOf } from '../calendar/held-meetings.ts';
import type { ServiceContext } from '../context.ts';
import { markdownLines } from '../language/read-markdown.ts';
import { type Recap, titleOf } from '../recaps/recaps.ts';
import { now } from '../store.ts';

/** The meetings of a day, each with what was prepared for it and what came of it. */

type Sources = Pick<ServiceContext, 'calendar' | 'chats' | 'files' | 'listenings' | 'preparations' | 'recaps'>;

const KINDS: Readonly<Record<Recap['kind'], string>> = {
  session_full: 'session',
  session_rollup: 'session',
  episode: 'episode',
  manual: 'manual',
};

const toRecap = ({ key, account, chat, id, kind, status, title, summary }: Recap, { chats }: Sources): AgendaRecap => ({
  ...{ listening_chat_id: chat, recap_kind: KINDS[kind], recap_id: id || null, status, object_id: String(key) },
  title: titleOf({ title: title || (chats.find(account, chat)?.title ?? '') }),
  summary: markdownLines(summary)
    .map(({ text }) => text)
    .join('\n'),
  retryable: status === 'failed',
});

/** The recap of a session, or those of its parts while it goes on. Where nobody spoke, there is nothing to read. */
function recapsOf(account: number, chat: number, sources: Sources): AgendaRecap[] {
  const all = sources.recaps.list(account, chat).filter(({ content_state }) => content_state !== 'no_signal');
  const whole = all.filter(({ id }) => id === '');
  return (whole.length > 0 ? whole : all).map((recap) => toRecap(recap, sources));
}

function preparationOf(account: number, { occurrenceId }: KnownMeeting, { files, preparations }: Sources): AgendaMeeting['prep'] {
  const prepared = preparations.find(account, occurrenceId);
  const file = prepared && files.find(account, prepared.resource);
  return file ? { state: 'ready', resource: { resource_id: file.id, title: file.name } } : null;
}

function toMeeting(account: number, meeting: KnownMeeting, timezone: string, sources: Sources): AgendaMeeting {
  const { occurrenceId, title, startsAt, endsAt, isAllDay } = meeting;
  const at = (time: number) => (isAllDay ? fromWall(new Date(time * 1000), timezone) : time);
  return {
    ...{ occurrence_key: occurrenceId, title, is_all_day: isAllDay, starts_at: at(startsAt), ends_at: at(endsAt) },
    prep: preparationOf(account, meeting, sources),
    recaps: isAllDay ? [] : sessionsOf(account, meeting, sources).flatMap(({ chat }) => recapsOf(account, chat, sources)),
    ...handOffOf(meeting, timezone),
  };
}

/** The sessions that were held for no meeting of the calendar. */
function listenedTo(account: number, from: number, to: number, sources: Sources): AgendaListening[] {
  const { listenings, recaps } = sources;
  return recaps.within(account, from, to).flatMap((recap) => {
    const session = listenings.find(account, { listeningId: recap.listening });
    if (!session || meetingOf(session, sources)) return [];
    return { recap: toRecap(recap, sources), starts_at: recap.started_at, ends_at: recap.end_at };
  });
}

/** `date` is written "2026-12-31". */
export function agendaDay(account: number, date: string, timezone: string, sources: Sources): AgendaDay {
  const { calendar } = sources;
  const [first, end] = [new Date(date), dayOf(new Date(date), 1)];
  const failed = calendar.unreadable(account).length;
  const status = failed === 0 ? 'ok' : failed < calendar.sources(account).length ? 'partial' : 'failed';
  return {
    ...{ date, timezone, generated_at: now(), source_watermarks: {}, calendar_status: status },
    events: calendar.ofDays(account, first, end, timezone).map((meeting) => toMeeting(account, meeting, timezone, sources)),
    listening_entries: listenedTo(account, fromWall(first, timezone), fromWall(end, timezone), sources),
  };
}
