// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import type { HomeCalendarDay } from '../../../common/calendar/home-calendar.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import type { HomeFeedStore } from '../feed/home-feed-store.ts';
import type { HomeCalendarAction } from '../records.ts';
import { type CalendarSurroundings, HomeCalendarActions } from './calendar-actions.ts';

const STARTS_AT = Date.parse('2027-01-31T23:30:00Z') / 1000;
const prepare = { kind: 'prepare_meeting', occurrence_id: 'm' } as const;
const prep = { kind: 'resource', resource_id: 'r' } as const;
const recap = { kind: 'recap', recording: { namespace: 'listening', listening_id: '7' }, recap_id: '', display_revision: 1 } as const;
const meeting = { title: '', all_day: false, starts_at: STARTS_AT, ends_at: STARTS_AT + 60 };
const day = {
  meetings: [
    { ...meeting, occurrence_id: 'm', prep: null, prepare },
    { ...meeting, occurrence_id: 'ready', prep, prepare },
  ],
  listening: [{ recap, title: '', covered_from: 0, covered_to: 60 }],
} as unknown as HomeCalendarDay;

const month = (available_actions: readonly string[]) => {
  const handoff_action = 'zelu://action/message?text=Prepare+me&hidden_text=m';
  const event = { occurrence_key: 'm', title: '', starts_at: STARTS_AT, ends_at: STARTS_AT, handoff_action, available_actions };
  return { month: '2027-02', timezone: 'Europe/Berlin', days: [{ date: '', events: [event] }] };
};

const read = vi.spyOn(zeluServerSdk.forYou, 'calendar');
const [open, send] = [vi.fn(async () => {}), vi.fn()];
const item = { item_id: 'i', kind: 'meeting', starts_at: STARTS_AT, display_at: 0, commands: [prepare] };
const feed = { getSnapshot: () => ({ snapshot: { items: [item] } }) } as unknown as HomeFeedStore;
const around = { timezone: 'Europe/Berlin', calendar: { day }, open, onSendChatMessage: send } as unknown as CalendarSurroundings;
let actions: HomeCalendarActions;

beforeEach(() => {
  for (const mock of [open, send]) mock.mockClear();
  read.mockReset().mockResolvedValue(month(['prepare_with_zelu']));
  actions = new HomeCalendarActions(feed, { current: around });
});

it.each([
  ['ready', prep],
  ['recap:listening:7:', recap],
])('opens %s', async (eventId, target) => {
  await actions.perform({ type: 'openCalendarEvent', eventId });
  expect(open.mock.calls).toEqual([[target]]);
});

it.each<HomeCalendarAction>([
  { type: 'openCalendarEvent', eventId: 'm' },
  { type: 'prepWithZelu', itemId: 'i' },
])('has a meeting prepared in a new chat, once: $type', async (action) => {
  await Promise.all([actions.perform(action), actions.perform(action)]);
  // In Berlin it is February already.
  expect(read.mock.calls.map(([request]) => request)).toEqual([{ month: '2027-02', timezone: 'Europe/Berlin' }]);
  expect(send.mock.calls).toEqual([['Prepare me', { hiddenText: 'm', newSession: true }]]);
});

it('says that a meeting can’t be prepared any more, and nothing once home was left', async () => {
  read.mockResolvedValue(month([]));
  await expect(actions.perform({ type: 'prepWithZelu', itemId: 'i' })).rejects.toThrow('stale_target');
  read.mockResolvedValue(month(['prepare_with_zelu']));
  const preparing = actions.perform({ type: 'prepWithZelu', itemId: 'i' });
  actions.cancel();
  await preparing;
  expect(send).not.toHaveBeenCalled();
});
