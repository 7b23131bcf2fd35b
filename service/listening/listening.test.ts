import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Accounts } from '../accounts/accounts.ts';
import { Broker } from '../broker.ts';
import { Chats } from '../chat/chats.ts';
import { openStore, type Store } from '../store.ts';
import { OwnerLinks } from './owner-links.ts';
import { ListeningSessions } from './sessions.ts';

const HOUR = 60 * 60 * 1000;

let directory: string;
let store: Store;
let account: number;
let chats: Chats;
let sessions: ListeningSessions;
let links: OwnerLinks;
let events: string[];

function startService(): void {
  store = openStore(directory);
  const broker = new Broker(store, () => {});
  account = new Accounts(store, Date.now).enter({ email: 'ada@example.com' }, 'email').account;
  chats = new Chats(store, broker);
  sessions = new ListeningSessions(store, broker, chats, () => {});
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
  store.close();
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
const store3s = (run: string, number: number, startedAt = number * 3000) =>
  sessions.store({ account, run, number, startedAt, pcm: new Uint8Array(96_000), waiting: 0 });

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
  store3s('a', 1);
  sessions.close(sessions.open(account)!);
  store3s('a', 0);
  store3s('a', 0);
  expect(sessions.recording(account, id).map(({ startedAt }) => startedAt)).toEqual([0, 3000]);
  expect(sessions.ofRun(account, 'a')).toMatchObject({ stored_ms: 6000 });
  expect(store3s('unknown', 0)).toBe(false);
  expect(sessions.store({ account: account + 1, run: 'a', number: 9, startedAt: 0, pcm: new Uint8Array(2), waiting: 0 })).toBe(false);

  // The clock was set back meanwhile.
  store3s('a', 2, -9000);
  expect(sessions.recording(account, id).map(({ startedAt }) => startedAt)).toEqual([0, 3000, -9000]);

  sessions.deleteOfChat(account, chat);
  expect(sessions.recording(account, id)).toEqual([]);
  expect(store3s('a', 2)).toBe(false);
});

it('takes back what a cancelled start has made, and nothing that others use', () => {
  chats.onDeleted(({ id }) => sessions.deleteOfChat(account, id));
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
});

it('leaves nothing of a deleted account', () => {
  const { id } = begin('a');
  store3s('a', 0);
  new Accounts(store, Date.now).delete(account);
  expect(sessions.allOpen()).toEqual([]);
  expect(sessions.recording(account, id)).toEqual([]);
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
  store.close();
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
