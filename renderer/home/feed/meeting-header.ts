import type { HomeMeetingItem } from '../../../common/home-feed.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import type { ListeningState } from '../../../common/listening.ts';
import { lookUp } from '../../../common/loose-values.ts';
import { DAY_SECONDS } from '../../../common/wall-clock.ts';
import { validListeningChatId } from '../../listening/sidebar-control-model.ts';
import { dateFormatter, formatClock, formatClockRange, toMilliseconds } from '../../ui/dates.ts';
import { formatNearDay } from '../../ui/relative-time.ts';
import type { HomeAvatar, HomeCardHeader, HomeStatusTag } from '../records.ts';

/** What meetings and recaps say of themselves above their content: when, with whom, and whether it is time. */

type Header = Pick<HomeCardHeader, 'caption' | 'meta' | 'tag'>;

export function presentHomeMeetingHeader(
  item: HomeMeetingItem,
  locale: string,
  now: number,
  timezone: string,
): { readonly avatar: HomeAvatar; readonly header: Header } {
  const isMeeting = item.kind === 'meeting';
  const { start, end } = spanOf(item);
  const momentOf = (date: Date) => withDay(date, formatClock(date, { timeZone: timezone }), locale, now, timezone);
  const lastsForDays = start && end && end.getTime() - start.getTime() >= DAY_SECONDS * 1000;
  const day = start ?? end;
  const clock = clockText(start, end, timezone);
  const time = lastsForDays ? `${momentOf(start)} – ${momentOf(end)}` : day && clock && withDay(day, clock, locale, now, timezone);
  const header = {
    caption: i18n.t(isMeeting ? 'forYou.feed.calendar' : 'forYou.calendar.file.recap'),
    meta: [time, participantSummary(item), calendarName(item)].filter(Boolean).join(' · ') || null,
    tag: meetingTag(item, now),
  };
  if (!isMeeting) return { avatar: { kind: 'symbol', symbol: 'listeningRecap' }, header };
  return { avatar: { kind: 'calendar', ...calendarLeaf(start ?? dateOf(item.display_at), locale, timezone) }, header };
}

const dateOf = (seconds: number): Date => new Date(toMilliseconds(seconds));
const optionalDate = (seconds: number | null | undefined): Date | undefined => (seconds == null ? undefined : dateOf(seconds));

/** A meeting has its own times. What was heard has those that were listened to. */
function spanOf({ kind, starts_at, ends_at, covered_from, covered_to }: HomeMeetingItem) {
  const isMeeting = kind === 'meeting';
  return {
    start: optionalDate(isMeeting ? (starts_at ?? covered_from) : (covered_from ?? starts_at)),
    end: optionalDate(isMeeting ? (ends_at ?? covered_to) : (covered_to ?? ends_at)),
  };
}

function clockText(start: Date | undefined, end: Date | undefined, timeZone: string): string {
  if (start && end) return formatClockRange(start, end, { timeZone });
  const only = start ?? end;
  return only ? formatClock(only, { timeZone }) : '';
}

function calendarLeaf(date: Date, locale: string, timeZone: string) {
  const days = dateFormatter(locale, { day: 'numeric', timeZone }).formatToParts(date);
  return {
    weekday: dateFormatter(locale, { weekday: 'short', timeZone }).format(date).toLocaleUpperCase(locale),
    day: days.find(({ type }) => type === 'day')?.value ?? '',
  };
}

/** These languages set no comma between day and time. */
const JOINED_BY_BLANK = /^(zh|ja|ko)(-|$)/i;

export const withDay = (date: Date, time: string, locale: string, now: number, timezone: string): string =>
  `${formatNearDay(date, locale, now, timezone)}${JOINED_BY_BLANK.test(locale) ? ' ' : ', '}${time}`;

const SHOWN_PARTICIPANTS = 2;

export function participantSummary({ participant_labels, participant_count = 0 }: Partial<HomeMeetingItem>): string {
  const labels = (participant_labels ?? []).map((label) => label.trim()).filter(Boolean);
  const shown = labels.slice(0, SHOWN_PARTICIPANTS);
  const others = Math.max(participant_count, labels.length) - shown.length;
  return [shown.join(', '), others > 0 && `+${others}`].filter(Boolean).join(' ');
}

const CALENDAR_NAMES: ReadonlyMap<string | undefined, string> = new Map([
  ['google_calendar', 'Google'],
  ['lark_calendar', 'Lark'],
  ['outlook_calendar', 'Outlook'],
  ['apple_calendar', 'Apple'],
]);

export const calendarName = ({ kind, calendar_source }: HomeMeetingItem): string =>
  (kind === 'meeting' && CALENDAR_NAMES.get(calendar_source)) || '';

// What goes on now

export const isHomeMeetingListening = ({ phase }: Pick<HomeMeetingItem, 'phase'>): boolean => phase === 'listening';

/** A meeting whose time nobody knows hasn't begun. */
export const hasStarted = ({ starts_at }: Pick<HomeMeetingItem, 'starts_at'>, now: number): boolean =>
  starts_at != null && toMilliseconds(starts_at) <= now;

/** So long before it begins, a meeting counts down. */
const COUNTDOWN_SECONDS = 1200;

export function meetingTag(item: HomeMeetingItem, now: number): HomeStatusTag | null {
  const { kind, phase, starts_at, ends_at, recording } = item;
  if (isHomeMeetingListening(item))
    return { title: i18n.t('listening.workspace.listeningNow'), tone: 'live', isInteractive: Boolean(recording) };
  if (kind !== 'meeting' || (phase !== 'upcoming' && phase !== 'happening_now')) return null;
  const upcoming = (title: string): HomeStatusTag => ({ title, tone: 'upcoming', isInteractive: false });
  const secondsToStart = starts_at == null ? 0 : (toMilliseconds(starts_at) - now) / 1000;
  if (secondsToStart > COUNTDOWN_SECONDS) return null;
  if (secondsToStart > 0) return upcoming(i18n.t('forYou.feed.meetingStartsIn', { count: Math.ceil(secondsToStart / 60) }));
  const isOver = ends_at != null && toMilliseconds(ends_at) <= now;
  const hasBegun = starts_at != null || phase === 'happening_now';
  return hasBegun && !isOver ? upcoming(i18n.t('forYou.feed.happeningNow')) : null;
}

type LiveSession = Pick<ListeningState, 'phase' | 'session' | 'ownerLinkStage'>;

/** The chat of the session that is going on, if the item is about that one. */
export function homeMeetingListeningChat(item: HomeMeetingItem, { phase, session, ownerLinkStage }: LiveSession): number | null {
  const { recording } = item;
  if (!isHomeMeetingListening(item) || !recording || !session || phase === 'stopping' || ownerLinkStage === 'ended') return null;
  const ids = { listening: [recording.listening_id, session.listening_id], legacy_chat: [recording.listening_chat_id, session.chat_id] };
  const [recorded, current] = lookUp<unknown[]>(ids, recording.namespace) ?? [];
  const isSame = validListeningChatId(recorded) !== undefined && recorded === current;
  return (isSame && validListeningChatId(session.chat_id)) || null;
}
