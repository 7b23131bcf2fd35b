import type { CalendarMonthEvent, HomeCalendarListening, HomeCalendarMeeting } from '../../common/calendar/home-calendar.ts';
import { preparingAddress } from '../assistant/orders/prepare-meeting.ts';
import type { ServiceContext } from '../context.ts';
import { referenceOf } from '../home/ended-sessions.ts';
import { type Recap, titleOf } from '../recaps/recaps.ts';
import { now } from '../store.ts';
import type { KnownMeeting } from './calendars.ts';

/** What Zelu adds to a day of the calendar: what was listened to, and what can be done for each meeting. */

type Sources = Pick<ServiceContext, 'chats' | 'listenings' | 'preparations' | 'recaps'>;

function toEntry(recap: Recap, { chats }: Sources): HomeCalendarListening {
  const title = titleOf({ title: recap.title || (chats.find(recap.account, recap.chat)?.title ?? '') });
  return { recap: referenceOf(recap), title, covered_from: recap.started_at, covered_to: recap.end_at };
}

/** The recaps of a span. Those of the parts of a session stand with that of the whole one, once it is there. */
export function listenedTo(account: number, from: number, to: number, sources: Sources): HomeCalendarListening[] {
  const { listenings, recaps } = sources;
  const partsOf = (chat: number) =>
    recaps
      .list(account, chat)
      .filter(({ id }) => id !== '')
      .map((part) => toEntry(part, sources));
  const whole = recaps.within(account, from, to).map((recap) => {
    const segments = partsOf(recap.chat);
    return { ...toEntry(recap, sources), ...(segments.length > 0 && { segments }) };
  });
  const open = listenings.open(account);
  const running = open ? partsOf(open.chat).filter(({ covered_from, covered_to }) => covered_from < to && covered_to > from) : [];
  return [...whole, ...running];
}

const canPrepare = ({ isAllDay, startsAt }: KnownMeeting): boolean => !isAllDay && startsAt > now();

/** The page that was written for a meeting, or the way to have one written. */
export function preparationOf(
  account: number,
  meeting: KnownMeeting,
  { preparations }: Pick<Sources, 'preparations'>,
): Pick<HomeCalendarMeeting, 'prep' | 'prepare'> {
  const prepared = preparations.find(account, meeting.occurrenceId);
  return {
    prep: prepared ? { kind: 'resource', resource_id: prepared.resource } : null,
    prepare: !prepared && canPrepare(meeting) ? { kind: 'prepare_meeting', occurrence_id: meeting.occurrenceId } : null,
  };
}

/** What the assistant can do for a meeting. */
export const handOffOf = (meeting: KnownMeeting, timezone: string): Pick<CalendarMonthEvent, 'handoff_action' | 'available_actions'> =>
  canPrepare(meeting)
    ? { handoff_action: preparingAddress(meeting, now(), timezone), available_actions: ['prepare_with_zelu'] }
    : { handoff_action: '', available_actions: [] };
