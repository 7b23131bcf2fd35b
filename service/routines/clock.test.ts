import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { BrokerEvent } from '../broker.ts';
import { ServiceContext } from '../context.ts';
import { RecapTodos } from '../recaps/recap-todos.ts';
import { RecapWriter } from '../recaps/writer.ts';
import { RoutineClock } from './clock.ts';
import type { RoutinePlan } from './plan.ts';

const ZONE = 'Europe/Lisbon';
const WEEKDAYS = { weekdays: [1, 2, 3, 4, 5], times: [9 * 60] };
const seconds = (time: string) => Date.parse(time) / 1000;

let directory: string;
let context: ServiceContext;
let clock: RoutineClock;
let account: number;
let failures: number;
let events: BrokerEvent[];

/** Begins where the last service has ended. */
function startService(): void {
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com', name: 'Ada' }, 'email'));
  clock = new RoutineClock(context, () => failures-- > 0);
  context.broker.subscribe(account, (event) => events.push(event));
}

beforeEach(() => {
  // A Wednesday, in the morning in Lisbon.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-30T08:30:00Z') });
  directory = mkdtempSync(join(tmpdir(), 'zelu-clock-'));
  failures = 0;
  events = [];
  startService();
  context.routines.setTimeZone(account, ZONE);
});
afterEach(() => {
  context.close();
  vi.useRealTimers();
  rmSync(directory, { recursive: true });
});

const create = (plan: RoutinePlan, name = 'My routine') =>
  context.routines.create(account, { name, tagline: '', goal: '', icon: '', plan }, crypto.randomUUID(), 'active').id;
const texts = (id: string) =>
  context.chats.messages
    .recent(context.chats.findOfRoutine(account, id)!, 99)
    .map(({ text }) => text)
    .reverse();
const setClock = (time: string) => {
  vi.setSystemTime(new Date(time));
  clock.look();
};
const expectTexts = (id: string, expected: readonly unknown[]) => vi.waitFor(() => expect(texts(id)).toEqual(expected));

it('tells at its time what is due until it works again, and clears its mark when that was read', async () => {
  context.todos.create(account, { content: 'Call the bank', deadline_at: seconds('2026-12-30T22:00Z') });
  context.todos.create(account, { content: 'Pay the rent', deadline_at: seconds('2026-12-31T12:00Z') });
  const id = create({ when: WEEKDAYS, jobs: ['todos'] });
  const entry = () => context.routines.find(account, id);
  expect(entry()).toMatchObject({ triggerText: 'Weekdays at 9:00 am', nextRunAt: Date.parse('2026-12-30T09:00Z'), unviewed: false });

  setClock('2026-12-30T09:00:01Z');
  await expectTexts(id, ['One thing is due.']);
  expect(entry()).toMatchObject({ nextRunAt: Date.parse('2026-12-31T09:00Z'), unviewed: true });
  expect(events.filter(({ module }) => module === 'push')).toMatchObject([{ payload: { title: 'My routine', body: 'Call the bank' } }]);
  context.routines.markRead(account, id);
  expect(entry()?.unviewed).toBe(false);

  setClock('2026-12-31T09:00:01Z');
  await expectTexts(id, ['One thing is due.', '2 things are due.']);
});
