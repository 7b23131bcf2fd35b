// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { AgendaDay, HomeAgenda } from '../../common/calendar/agenda.ts';
import { zeluServerSdk } from '../../common/server/runtime.ts';
import { startI18n } from '../i18n/language.ts';
import { clearZeluQueryCache } from '../server/query-state.ts';
import { notify } from '../ui/notices/notify.ts';
import { type AgendaOptions, useForYouCalendar } from './use-agenda.ts';

const NOW = new Date('2026-05-06T10:00:00Z');
const refusal = Object.assign(new Error('refused'), { name: 'ZeluApiError' });

const meeting = (title: string) => ({
  ...{ occurrence_key: title, title, starts_at: NOW.getTime() / 1000, ends_at: NOW.getTime() / 1000 + 60, is_all_day: false, recaps: [] },
});
const dayOf = (date: string, fields: Partial<AgendaDay> = {}): AgendaDay => ({
  ...{ date, timezone: 'UTC', events: [meeting(date)], listening_entries: [], generated_at: 0, source_watermarks: {}, ...fields },
});
const home: HomeAgenda = { date: '2026-05-06', items: [meeting('from home')], listening_entries: [] };

const read = vi.spyOn(zeluServerSdk.forYou, 'agendaDay');
const sync = vi.spyOn(zeluServerSdk.forYou, 'retryCalendarSync');
const pass = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms));

beforeAll(startI18n);
beforeEach(() => {
  vi.useFakeTimers({ now: NOW });
  read.mockReset().mockImplementation(async ({ date }) => dayOf(date));
  sync.mockReset();
});
afterEach(async () => {
  cleanup();
  await clearZeluQueryCache();
  vi.useRealTimers();
});

function open(options: Partial<AgendaOptions> = {}) {
  const initialProps = { enabled: true, timezone: 'UTC', locale: 'en', now: NOW, homeAgenda: undefined, homeLoading: false, ...options };
  return renderHook((props: AgendaOptions) => useForYouCalendar(props), { initialProps });
}
const titles = ({ current }: { current: ReturnType<typeof useForYouCalendar> }) => current.day.events.map(({ title }) => title);

it('waits for the day that comes with home, and reads the others by itself', async () => {
  const { result, rerender } = open({ homeLoading: true });
  await pass();
  expect([result.current.loading, read.mock.calls.length]).toEqual([true, 0]);
  rerender({ enabled: true, timezone: 'UTC', locale: 'en', now: NOW, homeAgenda: home, homeLoading: false });
  await pass();
  expect([titles(result), read.mock.calls.length]).toEqual([['from home'], 0]);
  act(() => result.current.onNextDay());
  expect(result.current).toMatchObject({ loading: true, isToday: false, day: { day: '7', events: [] } });
  await pass();
  expect(titles(result)).toEqual(['2026-05-07']);
  act(() => result.current.onToday());
  expect(titles(result)).toEqual(['from home']);
});

it('stays on its date when midnight passes', async () => {
  const { result, rerender } = open();
  await pass();
  rerender({
    enabled: true,
    timezone: 'UTC',
    locale: 'en',
    now: new Date('2026-05-07T00:00:01Z'),
    homeAgenda: undefined,
    homeLoading: false,
  });
  expect(result.current).toMatchObject({ isToday: false, day: { date: '2026-05-06' } });
});

it('reads calendars again once, however often that is pressed, and says what still fails', async () => {
  read.mockImplementationOnce(async ({ date }) => dayOf(date, { calendar_status: 'partial' }));
  sync.mockResolvedValue({ failed: ['outlook'] });
  const { result } = open();
  await pass();
  act(() => {
    result.current.onRetry();
    result.current.onRetry();
  });
  expect(result.current.retrying).toBe(true);
  await pass();
  expect(sync).toHaveBeenCalledOnce();
  expect(result.current).toMatchObject({ retrying: false, day: { calendarStatus: 'partial' } });
  act(() => result.current.onNextDay());
  await pass();
  expect(result.current.day.calendarStatus).toBe('ok');
});

it('keeps what it shows when the day can’t be read again', async () => {
  const error = vi.spyOn(notify, 'error').mockImplementation(() => '');
  read.mockRejectedValueOnce(refusal);
  const { result } = open();
  await pass();
  expect(result.current).toMatchObject({ failed: true, refreshFailed: false, loading: false });
  act(() => result.current.onRetry());
  await pass();
  expect(result.current).toMatchObject({ failed: false, day: { events: [{}] } });
  read.mockRejectedValueOnce(refusal);
  act(() => result.current.onRetry());
  await pass();
  expect(result.current).toMatchObject({ failed: false, refreshFailed: true, day: { events: [{}] } });
  expect(error).toHaveBeenCalledWith('Could not complete this action.');
});
