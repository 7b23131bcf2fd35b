import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { CalendarEntry } from '../../common/calendar/meeting.ts';
import { ServiceContext } from '../context.ts';
import { agendaDay } from './agenda.ts';
import { desktopHome } from './desktop-home.ts';

const at = (time: string) => Date.parse(`2026-12-31T${time}Z`) / 1000;

let directory: string;
let context: ServiceContext;
let account: number;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: at('12:00') * 1000 });
  directory = mkdtempSync(join(tmpdir(), 'zelu-desktop-home-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email'));
});
afterEach(() => {
  vi.useRealTimers();
  context.close();
  rmSync(directory, { recursive: true });
});

const meet = (title: string, startsAt: number, endsAt: number): CalendarEntry => ({
  ...{ uid: title, plannedAt: null, title, startsAt, endsAt, isAllDay: false, zone: '', people: [], organiser: null },
  ...{ place: '', notes: '', isCancelled: false, changedAt: 0 },
});
const show = (source: string, ...entries: readonly CalendarEntry[]) => {
  const calendar = context.calendar.begin({ account, source, device: '' });
  calendar.add(entries);
  calendar.finish();
};
function hold(title: string, start: number, end: number, status: 'ready' | 'failed' = 'ready') {
  const session = context.listenings.addEnded(account, title, start, end - start);
  const recap = context.recaps.begin(session, { id: '', kind: 'session_full', started_at: start, end_at: end });
  return context.recaps.change(recap, { status, title, summary: 'We **go**.', content_state: 'substantive' });
}

it('tells a day with what came of its meetings, and what can be done for those to come', async () => {
  show('googlecalendar', meet('Review', at('09:00'), at('10:00')), meet('Hiring', at('12:20'), at('13:00')));
  show('outlook', meet('Lunch', at('13:00'), at('14:00')));
  hold('Review', at('09:05'), at('09:55'));
  hold('A walk', at('10:30'), at('11:00'), 'failed');
  const read = () => agendaDay(account, '2026-12-31', 'UTC', context);
  expect(read()).toMatchObject({
    calendar_status: 'ok',
    events: [
      { title: 'Review', recaps: [{ recap_kind: 'session', recap_id: null, status: 'ready', summary: 'We go.' }], available_actions: [] },
      { title: 'Hiring', recaps: [], prep: null, available_actions: ['prepare_with_zelu'] },
      { title: 'Lunch' },
    ],
    listening_entries: [{ recap: { title: 'A walk', status: 'failed', retryable: true } }],
  });

  const file = { name: 'Hiring.md', type: 'md', source: 'meetings', source_id: '', tag: '', content: Buffer.from('# Hiring') };
  const resource = await context.files.add(account, file);
  context.preparations.put(account, read().events[1]!.occurrence_key, { resource, gist: '' });
  expect(read().events[1]?.prep).toEqual({ state: 'ready', resource: { resource_id: resource, title: 'Hiring.md' } });

  const { agenda } = await desktopHome(account, 'UTC', context, () => false);
  expect(agenda).toMatchObject({ date: '2026-12-31', items: read().events });
  context.control.get = <T>(name: string) => (name === 'unreadableCalendar' ? ('outlook' as T) : undefined);
  expect(read()).toMatchObject({ calendar_status: 'partial', events: [{ title: 'Review' }, { title: 'Hiring' }] });
});

it('shows the tasks, results and insights of the feed, but for those that were put aside', async () => {
  const { insights, tasks } = context;
  const suggest = (subject: string) => tasks.suggest(account, { chat: 0, routine: '', subject, time_zone: '' });
  tasks.setStatus(suggest('hotels'), 'needs_you');
  tasks.setStatus(suggest('flights'), 'done');
  const texts = {
    name: '',
    title: 'Twice',
    summary: 'Said twice.',
    why_now: { content: '' },
    hero: { content: '' },
    thinking: [],
    next_actions: [],
  };
  const [one] = ['a b', 'c d'].map((name) =>
    insights.write(account, { type: 'signals', subject: name.split(' '), news_at: 0, bases: [], texts: { ...texts, title: name } }),
  );
  const home = await desktopHome(account, 'UTC', context, (item) => item === `insight-${one?.id}`);
  expect(home).toMatchObject({
    tasks: {
      items: [
        { title: expect.stringContaining('hotels'), kind: 'needs_you' },
        { kind: 'completed', task: { status: 'done' } },
      ],
    },
    insights: { items: [{ title: 'c d', is_read: false }] },
    routine_updates: { groups: [] },
  });
});
