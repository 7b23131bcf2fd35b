import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { Accounts } from '../accounts/accounts.ts';
import { Broker } from '../broker.ts';
import { Chats } from '../chat/chats.ts';
import { openStore, type Store } from '../store.ts';
import { Timelines } from '../timeline/timelines.ts';
import { ListeningEfforts } from './effort.ts';
import { ListeningSessions, type Session } from './sessions.ts';

let directory: string;
let store: Store;
let account: number;
let sessions: ListeningSessions;
let efforts: ListeningEfforts;
let events: unknown[];

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-effort-'));
  store = openStore(directory);
  const broker = new Broker(store, () => {});
  account = new Accounts(store, Date.now).enter({ email: 'ada@example.com' }, 'email').account;
  sessions = new ListeningSessions(store, broker, new Chats(store, broker), new Timelines(store, broker));
  efforts = new ListeningEfforts(store, broker, sessions);
  events = [];
  broker.subscribe(account, ({ case: $case, payload }) => $case === 'effort' && events.push(payload));
});
afterEach(() => {
  store.close();
  rmSync(directory, { recursive: true });
});

function begin(run: string): Session {
  const device = { id: 'desktop', type: 'desktop', name: 'desktop' };
  const session = sessions.begin({ account, run, device, title: 'Today', proactiveVariant: '', meetingOccurrenceId: '' });
  efforts.begin(session);
  return session;
}

it('begins each session with what was chosen last, and keeps it there', () => {
  expect(efforts.of(account)).toMatchObject({ level: 'balanced', model: 'thorough', revision: 0 });
  const first = begin('a');
  expect(efforts.change(account, { level: 'silent' }, first)).toMatchObject({ effectiveLevel: 'silent', model: 'thorough', revision: 2 });
  sessions.close(first);
  expect(efforts.change(account, { model: 'quick' })).toMatchObject({ level: 'silent', model: 'quick', revision: 0 });
  expect(efforts.of(account, first)).toMatchObject({ level: 'silent', model: 'thorough', revision: 2 });
  expect(efforts.of(account, begin('b'))).toMatchObject({ level: 'silent', model: 'quick', revision: 1 });
  // Another device goes on with it.
  expect(efforts.of(account, begin('c'))).toMatchObject({ revision: 1 });
});

it('tells a change of a session once', () => {
  const session = begin('a');
  for (const level of ['active', 'active']) efforts.change(account, { level }, session);
  efforts.change(account, { level: 'light' });
  expect(events).toEqual([{ listeningId: '1', chatId: '1', cause: 'user', effort: efforts.of(account, session) }]);
});

it('tells the pace of a session', () => {
  const session = begin('a');
  expect(efforts.paceOf(session.id)).toBe(45);
  efforts.change(account, { level: 'silent' }, session);
  expect(efforts.paceOf(session.id)).toBe(Infinity);
  efforts.change(account, { level: 'active' }, session);
  sessions.close(session);
  expect([efforts.paceOf(session.id), efforts.paceOf(99)]).toEqual([0, Infinity]);
});

it('leaves nothing of a deleted chat or account', () => {
  const { chat } = begin('a');
  efforts.change(account, { level: 'active' });
  const rows = () => store.prepare('SELECT * FROM listening_effort').all().length;
  expect(rows()).toBe(2);
  sessions.deleteOfChat(account, chat);
  expect(rows()).toBe(1);
  new Accounts(store, Date.now).delete(account);
  expect(rows()).toBe(0);
});
