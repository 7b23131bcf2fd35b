import type { HomeCalendarDay } from '../../../common/calendar/home-calendar.ts';
import type { HomeDetailTarget } from '../../../common/home-feed.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import type { SendMessage } from '../../chat/runtime/use-chat-runtime.ts';
import { parseDeepLink } from '../../ui/links/deep-link.ts';
import { dayOf } from '../../ui/relative-time.ts';
import { homeStaleTargetError } from '../feed/failures.ts';
import type { HomeFeedStore } from '../feed/home-feed-store.ts';
import type { HomeCalendarAction } from '../records.ts';
import { homeCalendarRecap } from './present-day.ts';

const CALENDAR_ACTIONS: ReadonlySet<string> = new Set<HomeCalendarAction['type']>([
  ...(['calendarDay', 'calendarToday', 'retryCalendar', 'connectCalendar', 'openCalendarEvent', 'prepWithZelu'] as const),
]);

export const isCalendarAction = (action: { readonly type: string }): action is HomeCalendarAction => CALENDAR_ACTIONS.has(action.type);

/** What lies around the day's calendar. */
export interface CalendarSurroundings {
  readonly timezone: string;
  readonly calendar: {
    readonly day: HomeCalendarDay | undefined;
    move(days: number): void;
    showToday(): void;
    retry(): void;
  };
  readonly onSendChatMessage: SendMessage;
  readonly onConnectCalendar: () => void;
  readonly open: (target: HomeDetailTarget) => Promise<void>;
}

/** Does what users ask for on the day's calendar, and prepares meetings. */
export class HomeCalendarActions {
  readonly #feed: HomeFeedStore;
  readonly #around: { readonly current: CalendarSurroundings };
  #preparing: AbortController | undefined;

  constructor(feed: HomeFeedStore, around: { readonly current: CalendarSurroundings }) {
    this.#feed = feed;
    this.#around = around;
  }

  async perform(action: HomeCalendarAction): Promise<void> {
    const { calendar, onConnectCalendar } = this.#around.current;
    switch (action.type) {
      case 'calendarDay':
        return calendar.move(action.direction);
      case 'calendarToday':
        return calendar.showToday();
      case 'retryCalendar':
        return calendar.retry();
      case 'connectCalendar':
        return onConnectCalendar();
      case 'openCalendarEvent':
        return this.#openEvent(action.eventId);
      case 'prepWithZelu': {
        const item = this.#feed.getSnapshot().snapshot?.items.find(({ item_id }) => item_id === action.itemId);
        const command = item?.commands?.find(({ kind }) => kind === 'prepare_meeting');
        if (item?.kind !== 'meeting' || command?.kind !== 'prepare_meeting') return;
        return this.#prepare(command.occurrence_id, item.starts_at ?? item.display_at);
      }
    }
  }

  /** For when home is left. */
  readonly cancel = (): void => {
    this.#preparing?.abort();
    this.#preparing = undefined;
  };

  async #openEvent(id: string): Promise<void> {
    const { calendar, open } = this.#around.current;
    if (!calendar.day) return;
    const meeting = calendar.day.meetings.find(({ occurrence_id }) => occurrence_id === id);
    const target = meeting ? meeting.prep : homeCalendarRecap(calendar.day, id);
    if (target) return open(target);
    if (meeting?.prepare) await this.#prepare(meeting.prepare.occurrence_id, meeting.starts_at);
  }

  /** Has the assistant prepare a meeting, in the words that the server has for it. */
  async #prepare(occurrenceId: string, startsAt: number): Promise<void> {
    if (this.#preparing) return;
    const reading = new AbortController();
    this.#preparing = reading;
    const { timezone, onSendChatMessage } = this.#around.current;
    try {
      const month = dayOf(startsAt * 1000, timezone)
        .toISOString()
        .slice(0, 7);
      const { days } = await zeluServerSdk.forYou.calendar({ month, timezone }, { signal: reading.signal });
      if (reading.signal.aborted) return;
      const event = days.flatMap(({ events }) => events).find(({ occurrence_key }) => occurrence_key === occurrenceId);
      const link = event?.available_actions.includes('prepare_with_zelu') ? parseDeepLink(event.handoff_action) : undefined;
      if (link?.kind !== 'message') throw homeStaleTargetError();
      const { text, hiddenText } = link;
      onSendChatMessage(text, { ...(hiddenText && { hiddenText }), newSession: true });
    } finally {
      if (this.#preparing === reading) this.#preparing = undefined;
    }
  }
}
