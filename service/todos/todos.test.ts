import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { Todo, TodoStage } from '../../common/server/api/tasks.ts';
import { Accounts } from '../accounts/accounts.ts';
import { Broker, type BrokerEvent } from '../broker.ts';
import { Banners } from '../events/banners.ts';
import { AccountLanguages, speakAsAsked } from '../i18n/spoken-language.ts';
import { openStore, type Store } from '../store.ts';
import { Todos } from './todos.ts';

let directory: string;
let store: Store;
let broker: Broker;
let accounts: Accounts;
let languages: AccountLanguages;
let todos: Todos;
let reminders: BrokerEvent[];

/**
 * In seconds, as deadlines are; the fake clock takes milliseconds, hence the factors of 1000
 * below.
 */
const NOW = Date.parse('2026-12-30T10:00:00Z') / 1000;

beforeEach(() => {
  // Only `Date` is faked, and it stands still until a test moves it.
  vi.useFakeTimers({ toFake: ['Date'], now: NOW * 1000 });
  directory = mkdtempSync(join(tmpdir(), 'zelu-todos-'));
  store = openStore(directory);
  broker = new Broker(store, () => {});
  accounts = new Accounts(store);
  // The tests count on this order: ada is account 1, ben is account 2.
  for (const name of ['ada', 'ben']) accounts.enter({ email: `${name}@example.com` }, 'email');
  languages = new AccountLanguages(store);
  todos = new Todos(store, broker, new Banners(broker, accounts), languages);
  reminders = [];
});
afterEach(() => {
  vi.useRealTimers();
  // Closed before its directory goes, so that nothing is removed beneath an open store.
  store.close();
  rmSync(directory, { recursive: true });
});

/** All that the first account's devices are told, in words. */
function hearAll(): string[] {
  // The array goes on filling after it was returned, so callers read it at the end.
  const events: string[] = [];
  broker.subscribe(1, ({ case: $case, objectId }) => events.push(`${objectId} ${$case}`));
  return events;
}

it('keeps each account’s to-dos by their deadline, and tells every change', () => {
  const events = hearAll();
  // Ids are shared by the accounts, so the to-do of account 2 gets 3.
  const add = (account: number, content: string, deadline_at: number | null = null) =>
    todos.create(account, { content, deadline_at, type: 'complete', flagged: 0, recurrence: '', stage: 'formal' });
  add(1, 'some day');
  add(1, 'late', 1000);
  add(2, 'of another account');
  expect(todos.list(1, { limit: 10, offset: 0 })).toMatchObject([
    { id_str: '2', content: 'late', overdue: true, deadline_at: 1000 },
    { id_str: '1', content: 'some day', overdue: false, deadline_at: null },
  ]);
  // A completed to-do isn't overdue, though its deadline is long past.
  expect(todos.update(1, '2', { completed: 1 })).toMatchObject({ completed: true, overdue: false, content: 'late' });
  todos.update(1, '2', { content: 'done' });
  todos.delete(1, '1');
  // A to-do of another account gives the same error as one that doesn't exist.
  expect(() => todos.update(1, '3', { completed: 1 })).toThrow('there is no such to-do');
  expect(() => todos.delete(2, '2')).toThrow('there is no such to-do');
  // Neither the to-do of account 2 nor the refused calls show up here, and ticking is told as
  // "completed" rather than "updated".
  expect(events).toEqual(['1 created', '2 created', '2 completed', '2 updated', '1 deleted']);
});

it('makes a suggestion the user’s own once, and lists the to-dos of one stage', () => {
  const events = hearAll();
  const add = (content: string, stage: TodoStage) =>
    todos.create(1, { content, stage, deadline_at: null, type: 'complete', flagged: 0, recurrence: '' });
  add('proposed', 'suggestion');
  add('taken over', 'suggestion');
  add('own', 'formal');
  expect(todos.promote(1, '2')).toEqual(todos.find(1, '2'));
  expect(todos.promote(1, '2')).toMatchObject({ stage: 'formal', content: 'taken over' });
  const contents = (stage?: TodoStage) => todos.list(1, { limit: 10, offset: 0, order: 'created', stage }).map(({ content }) => content);
  // By creation, the newest comes first.
  expect([contents('suggestion'), contents('formal'), contents()]).toEqual([
    ['proposed'],
    ['own', 'taken over'],
    ['own', 'taken over', 'proposed'],
  ]);
  // The first three events are the creations. The second `promote` returns the to-do but tells
  // nothing, as nothing changed.
  expect(events.slice(3)).toEqual(['2 updated']);
});

const follow = () => broker.subscribe(1, (event) => event.module === 'push' && reminders.push(event));
const remindAt = (time: number) => {
  vi.setSystemTime(time * 1000);
  todos.remind();
  // `splice` empties the list, so each call returns just what its own round has sent.
  return reminders.splice(0).map(({ payload }) => (payload as { body: string }).body);
};

it('reminds of a to-do at its time, once, and again when it is put off', () => {
  follow();
  todos.create(1, { content: 'Call Anna', deadline_at: NOW + 60 });
  // Its time had gone when it was created, so no reminder is expected for it.
  todos.create(1, { content: 'Long past', deadline_at: NOW - 60 });
  todos.create(1, { content: 'Only proposed', deadline_at: NOW + 60, stage: 'suggestion' });
  const { id_str: done } = todos.create(1, { content: 'Done', deadline_at: NOW + 60 });
  todos.update(1, done, { completed: 1 });
  // The calls run from left to right, so the clock only moves forward. A to-do is due in the very
  // second of its deadline.
  expect([remindAt(NOW + 59), remindAt(NOW + 60), remindAt(NOW + 61)]).toEqual([[], ['Call Anna'], []]);
  // New words don't bring back a reminder that was sent; a new deadline does.
  todos.update(1, '1', { content: 'Call Anna again' });
  expect(remindAt(NOW + 62)).toEqual([]);
  todos.update(1, '1', { deadline_at: NOW + 90 });
  expect([remindAt(NOW + 89), remindAt(NOW + 95)]).toEqual([[], ['Call Anna again']]);
  accounts.edit(1, { permissions: { notifications_enabled: false } });
  todos.create(1, { content: 'Nobody wants to know', deadline_at: NOW + 100 });
  expect(remindAt(NOW + 100)).toEqual([]);
});

// Times already gone are skipped: the daily one, due on the 28th, goes on with the 31st and not
// the 29th. The yearly one of 29 February falls on the 28th in 2027.
it.each([
  ['daily', '2026-12-28T09:00', '2026-12-31T09:00'],
  ['weekdays', '2027-01-01T09:00', '2027-01-04T09:00'],
  ['weekly', '2027-01-05T09:00', '2027-01-12T09:00'],
  ['monthly', '2027-01-31T18:30', '2027-02-28T18:30'],
  ['yearly', '2024-02-29T09:00', '2027-02-28T09:00'],
])('puts the next one of a %s to-do on the list when it is ticked, once', (recurrence, due, next) => {
  const seconds = (time: string) => new Date(time).getTime() / 1000;
  const { id_str } = todos.create(1, { content: 'Water the plants', recurrence, deadline_at: seconds(due) });
  // Ticked, unticked and ticked again, it must still leave one successor, not two.
  for (const completed of [1, 0, 1]) todos.update(1, id_str, { completed });
  expect(todos.open(1)).toMatchObject([{ content: 'Water the plants', recurrence, deadline_at: seconds(next) }]);
});

it('repeats a to-do without a deadline from its tick on, and takes the next one back with the tick unless somebody has changed it', () => {
  const { id_str } = todos.create(1, { content: 'Call Anna', recurrence: 'weekly' });
  const tick = (completed: number) => {
    todos.update(1, id_str, { completed });
    return todos.open(1).map(({ content, deadline_at }) => [content, deadline_at]);
  };
  // Without a deadline, the week is counted from the moment of the tick.
  const next = ['Call Anna', NOW + 7 * 86_400];
  expect([tick(1), tick(0), tick(1)]).toEqual([[next], [['Call Anna', null]], [next]]);
  // Flagging the successor makes it somebody's own. Unticking then leaves it beside the reopened
  // to-do, and the next tick adds no second one.
  todos.update(1, todos.open(1)[0]!.id_str, { flagged: 1 });
  expect([tick(0), tick(1)]).toEqual([[next, ['Call Anna', null]], [next]]);
});

it('lets a to-do of the 31st come back to that day after a shorter month, unless it is put off', () => {
  const dayOf = ({ deadline_at }: Pick<Todo, 'deadline_at'>) => new Date((deadline_at ?? 0) * 1000).toLocaleDateString('sv');
  const tick = () => {
    todos.update(1, todos.open(1)[0]?.id_str ?? '', { completed: 1 });
    return todos.open(1).map(dayOf);
  };
  todos.create(1, { content: 'Rent', recurrence: 'monthly', deadline_at: new Date(2027, 0, 31, 9).getTime() / 1000 });
  expect([tick(), tick(), tick()]).toEqual([['2027-02-28'], ['2027-03-31'], ['2027-04-30']]);
  // Until here the 31st was remembered through the shorter months. Putting it off to the 29th
  // makes that the new day, so May gives the 29th and not the 31st.
  todos.update(1, todos.open(1)[0]?.id_str ?? '', { deadline_at: new Date(2027, 3, 29, 9).getTime() / 1000 });
  expect(tick()).toEqual(['2027-05-29']);
});

it('tells by its time which of two changes within a second is the newer one', () => {
  const { id_str } = todos.create(1, { content: 'Tea' });
  const times = [1, 0, 1].map((completed) => todos.update(1, id_str, { completed }).updated_at);
  // The clock stands still here, so equal times would collapse in the set and unsorted ones would
  // differ: the list passes only if each time is greater than the one before.
  expect(times).toEqual([...new Set(times)].sort((a, b) => a - b));
});

it('reminds of what repeats at each of its times until it is ticked, and once of those that were missed together', () => {
  follow();
  const day = 86_400;
  const { id_str } = todos.create(1, { content: 'Pills', recurrence: 'daily', deadline_at: NOW + 60 });
  expect([remindAt(NOW + 60), remindAt(NOW + 61)]).toEqual([['Pills'], []]);
  todos.update(1, id_str, { flagged: 1 });
  // The first look is 60 seconds before the second time. The flag set above must neither cause a
  // reminder nor hold one back.
  expect([remindAt(NOW + day), remindAt(NOW + day + 60)]).toEqual([[], ['Pills']]);
  // Until it is ticked, the to-do keeps its first deadline, however many reminders have gone out.
  expect(todos.open(1)).toMatchObject([{ deadline_at: NOW + 60, overdue: true }]);
  // Two times have passed unseen by now, at 2 and at 3 days and 60 seconds; they share one banner.
  vi.setSystemTime((NOW + 4 * day) * 1000);
  todos.remind();
  // Its id is that of the last one missed, so that no banner passes for an older one.
  expect(reminders.splice(0)).toMatchObject([{ payload: { notificationId: `todo-1-${NOW + 3 * day + 60}`, eventType: 'missed' } }]);
  expect([remindAt(NOW + 4 * day + 1), remindAt(NOW + 4 * day + 60)]).toEqual([[], ['Pills']]);
  // Ticked at its time on day 4, it is followed by one due on day 5, which reminds in its turn.
  todos.update(1, id_str, { completed: 1 });
  expect([remindAt(NOW + 5 * day), remindAt(NOW + 5 * day + 60)]).toEqual([[], ['Pills']]);
  expect(todos.open(1)).toHaveLength(1);
});

it('moves what is due at a weekend to Monday when it is to repeat on weekdays', () => {
  const [saturday, monday] = ['2027-01-02T17:00', '2027-01-04T17:00'].map((time) => Date.parse(time) / 1000);
  const { id_str } = todos.create(1, { content: 'Call Dana', deadline_at: saturday! });
  // 2 January 2027 is a Saturday. Choosing the recurrence moves the deadline to the first day that
  // fits.
  expect(todos.update(1, id_str, { recurrence: 'weekdays' }).deadline_at).toBe(monday);
  // Whoever chooses a day means it.
  expect(todos.update(1, id_str, { deadline_at: saturday! }).deadline_at).toBe(saturday);
});

it('keeps a reminder that nobody would hear', () => {
  todos.create(1, { content: 'Call Anna', deadline_at: NOW + 60 });
  // With no subscriber the reminder stays pending instead of counting as sent, so it still comes
  // an hour later.
  expect(remindAt(NOW + 60)).toEqual([]);
  follow();
  expect(remindAt(NOW + 3600)).toEqual(['Call Anna']);
});

it.each([
  ['en', 'Reminders', 'Call 1, Call 2, Call 3, Call 4, and 2 more'],
  ['de', 'Erinnerungen', 'Call 1, Call 2, Call 3, Call 4 und noch 2'],
  ['ja', 'リマインダー', 'Call 1、Call 2、Call 3、Call 4、ほか2件'],
])('names in one banner what was missed, in %s', (language, title, body) => {
  // The language is noted for the account here, because `remind` runs later, outside of any
  // request that could tell it.
  speakAsAsked(language, () => languages.note(1));
  // Six are missed: the banner names four and counts the other 2.
  for (const day of [1, 2, 3, 4, 5, 6]) todos.create(1, { content: `Call ${day}`, deadline_at: NOW + day * 60 });
  follow();
  vi.setSystemTime((NOW + 3600) * 1000);
  todos.remind();
  expect(reminders.splice(0)).toMatchObject([{ payload: { title, body, eventType: 'missed' } }]);
});

it('finds the to-dos of a card in its order, and none of others', () => {
  const ids = ['First', 'Second', 'Gone'].map((content) => todos.create(1, { content }).id_str);
  todos.delete(1, ids[2] as string);
  const { id_str: foreign } = todos.create(2, { content: 'Foreign' });
  // Reversed, the ids ask for "x", the foreign one, the deleted one, Second and First. The first
  // three are passed over without an error.
  expect(todos.some(1, [...ids, foreign, 'x'].reverse()).map(({ content }) => content)).toEqual(['Second', 'First']);
});
