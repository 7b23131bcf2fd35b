import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { StoreSoundRequest } from '../../common/listening-line.ts';
import { Accounts } from '../accounts/accounts.ts';
import { Broker } from '../broker.ts';
import { Chats } from '../chat/chats.ts';
import { openStore, type Store } from '../store.ts';
import { Timelines } from '../timeline/timelines.ts';
import { OwnerLinks } from './owner-links.ts';
import { ListeningSessions } from './sessions.ts';
import { Sounds } from './sounds.ts';

const HOUR = 60 * 60 * 1000;

let directory: string;
let database: Store;
let account: number;
let chats: Chats;
let timelines: Timelines;
let sessions: ListeningSessions;
let links: OwnerLinks;
let events: string[];

function startService(): void {
  database = openStore(directory);
  const broker = new Broker(database, () => {});
  account = new Accounts(database, Date.now).enter({ email: 'ada@example.com' }, 'email').account;
  chats = new Chats(database, broker);
  timelines = new Timelines(database, broker);
  sessions = new ListeningSessions(database, broker, chats, timelines);
  links = new OwnerLinks(sessions);
  events = [];
  broker.subscribe(account, ({ module, case: $case, payload }) => {
    const { action, stage } = payload as { action?: string; stage?: string };
    events.push([module, $case, action ?? stage].filter(Boolean).join(' '));
  });
}

beforeEach(() => {
  vi.useFakeTimers();
  directory = mkdtempSync(join(tmpdir(), 'zelu-listening-'));
  startService();
});
afterEach(() => {
  vi.useRealTimers();
  database.close();
  rmSync(directory, { recursive: true });
});

const begin = (run: string, device = 'desktop') =>
  sessions.begin({
    account,
    run,
    device: { id: device, type: device, name: device },
    title: 'Today',
    proactiveVariant: '',
    meetingOccurrenceId: '',
  });
const SECOND = 32_000;
/** Part of a segment, in seconds. */
const store = (run: string, number: number, { from = 0, to = 3, startedAt = number * 3000, of = account } = {}) =>
  sessions.store({
    ...StoreSoundRequest.create({ account: of, run, number, startedAt, isLast: to === 3 }),
    offset: from * SECOND,
    pcm: new Uint8Array((to - from) * SECOND).fill(to),
  });
const times = (id: number) => new Sounds(database).of(account, id).map(({ time }) => time);

it('makes one session with its chat, which other runs go on with', () => {
  const { id, chat } = begin('a');
  expect(begin('a').id).toBe(id);
  expect(begin('b').id).toBe(id);
  expect(begin('c', 'watch')).toMatchObject({ id, device_id: 'watch', previous_device_id: 'desktop' });
  expect(chats.list(account, 10)).toMatchObject([{ id: chat, type: 'listening_chat', title: 'Today' }]);
  sessions.close(sessions.open(account)!);
  expect(events).toEqual([
    'chat created',
    'listening sessionStarted',
    'listening statusChanged resume',
    'listening statusChanged take_over',
    'chat closed',
    'listening sessionClosed',
  ]);
  expect(begin('d').id).not.toBe(id);
});

it('keeps what comes late, and each piece once', () => {
  const { id, chat } = begin('a');
  store('a', 1);
  sessions.close(sessions.open(account)!);
  store('a', 0);
  store('a', 0);
  expect(times(id)).toEqual([0, 3000]);
  expect(sessions.ofRun(account, 'a')).toMatchObject({ stored_ms: 6000 });
  expect([store('unknown', 0), store('a', 9, { of: account + 1 })]).toEqual([undefined, undefined]);

  // The clock was set back meanwhile.
  store('a', 2, { startedAt: -9000 });
  expect(times(id)).toEqual([0, 3000, -9000]);

  sessions.deleteOfChat(account, chat);
  expect(times(id)).toEqual([]);
  expect(store('a', 2)).toBeUndefined();
});

it('puts a segment together from parts that come twice, overlap, or were lost with the power', () => {
  const { id } = begin('a');
  const held = [
    store('a', 0, { to: 1 }),
    store('a', 0, { to: 1 }),
    store('a', 0, { to: 2 }),
    // The part between was lost.
    store('a', 0, { from: 2.5, to: 3 }),
    store('a', 0, { from: 2, to: 3 }),
    store('a', 0, { from: 2, to: 3 }),
  ];
  expect(held.map((bytes) => bytes! / SECOND)).toEqual([1, 1, 2, 2, 3, 3]);
  const pcm = Buffer.concat(new Sounds(database).of(account, id).map(({ pcm }) => pcm));
  expect([pcm.length, pcm[0], pcm[SECOND], pcm[2 * SECOND]]).toEqual([3 * SECOND, 1, 2, 3]);
  expect(sessions.open(account)).toMatchObject({ stored_ms: 3000 });
  expect(new Sounds(database).after('a', { number: 0, offset: 1.5 * SECOND })).toMatchObject({ time: 1500, offset: 1.5 * SECOND });
});

it('takes back what a cancelled start has made, and nothing that others use', () => {
  chats.clearAlso(({ id }) => sessions.deleteOfChat(account, id));
  begin('a');
  sessions.cancel(account + 1, 'a');
  expect(sessions.open(account)).toBeDefined();
  sessions.cancel(account, 'a');
  expect([sessions.open(account), chats.list(account, 10)]).toEqual([undefined, []]);

  const { id, chat } = begin('b');
  begin('c', 'watch');
  sessions.cancel(account, 'c');
  expect(sessions.open(account)).toMatchObject({ id });
  expect(chats.list(account, 10)).toMatchObject([{ id: chat }]);

  sessions.close(sessions.open(account)!);
  const noted = begin('d');
  timelines.put(noted, { id: 'note', objectType: 'capture', objectId: 'note' });
  sessions.cancel(account, 'd');
  expect(sessions.open(account)).toBeUndefined();
  expect(timelines.rows(noted)).toHaveLength(1);
});

it('leaves nothing of a deleted account', () => {
  const { id } = begin('a');
  store('a', 0);
  new Accounts(database, Date.now).delete(account);
  expect(sessions.allOpen()).toEqual([]);
  expect(times(id)).toEqual([]);
});

it('waits for an owner without a line, also over a restart, and takes it back when it went on', () => {
  const disconnect = links.connect(account, 'desktop');
  begin('a');
  disconnect();
  vi.advanceTimersByTime(9000);
  expect(sessions.open(account)).toMatchObject({ link_stage: 'online' });
  vi.advanceTimersByTime(1000);
  expect(sessions.open(account)).toMatchObject({ link_stage: 'offline_paused' });
  links.connect(account, 'desktop')();
  expect(sessions.open(account)).toMatchObject({ link_stage: 'online' });

  vi.advanceTimersByTime(HOUR);
  const time = Date.now();
  vi.clearAllTimers();
  vi.setSystemTime(time);
  database.close();
  startService();
  vi.advanceTimersByTime(HOUR - 11_000);
  expect(sessions.open(account)).toBeDefined();
  vi.advanceTimersByTime(11_000);
  expect(sessions.open(account)).toBeUndefined();

  sessions.reopen(sessions.ofRun(account, 'a')!);
  expect(sessions.open(account)).toMatchObject({ run: 'a' });
  sessions.close(sessions.open(account)!);
  sessions.reopen(sessions.ofRun(account, 'a')!);
  expect(sessions.open(account)).toBeUndefined();
});

it('goes on when there was no room to note that an owner is away', () => {
  const disconnect = links.connect(account, 'desktop');
  begin('a');
  disconnect();
  vi.spyOn(sessions, 'setLinkStage').mockImplementationOnce(() => {
    throw new Error('database or disk is full');
  });
  vi.advanceTimersByTime(10_000);
  expect(sessions.open(account)).toMatchObject({ link_stage: 'online' });
  vi.advanceTimersByTime(10_000);
  expect(sessions.open(account)).toMatchObject({ link_stage: 'offline_paused' });
});
