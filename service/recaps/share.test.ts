import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { Broker } from '../broker.ts';
import { Chats } from '../chat/chats.ts';
import type { ServiceContext } from '../context.ts';
import { ListeningSessions, type Session } from '../listening/sessions.ts';
import { openStore, type Store } from '../store.ts';
import { Timelines } from '../timeline/timelines.ts';
import { Recaps } from './recaps.ts';
import { recapSharing, sharedRecap } from './share.ts';

const ADA = 1;
const GRACE = 2;
const DAY_MS = 24 * 60 * 60 * 1000;

let directory: string;
let store: Store;
let sessions: ListeningSessions;
let session: Session;
let share: (account: number, recap: object) => string;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-share-'));
  store = openStore(directory);
  store.exec('CREATE TABLE account (id INTEGER PRIMARY KEY); INSERT INTO account VALUES (1), (2)');
  const broker = new Broker(store, () => {});
  const timelines = new Timelines(store, broker);
  sessions = new ListeningSessions(store, broker, new Chats(store, broker), timelines, () => {});
  const recaps = new Recaps(store, broker, timelines);
  const device = { id: 'd', type: 'desktop', name: 'd' };
  session = sessions.begin({ account: ADA, run: 'a', device, title: '', proactiveVariant: '', meetingOccurrenceId: '' });
  for (const [id, title] of [
    ['', 'The session'],
    ['2', 'An episode'],
  ] as const)
    recaps.change(recaps.begin(session, { id, kind: 'episode', started_at: 1, end_at: 2 }), { status: 'ready', title });
  recaps.begin(session, { id: '3', kind: 'manual', started_at: 1, end_at: 2 });

  const api = {
    on(_: string, _input: unknown, handler: (request: object) => { path: string }) {
      share = (account, body) => handler({ account, body: { type: 'listening_recap', ...body } }).path.replace('/s/', '');
      return api;
    },
    onPrivate: () => api,
  };
  recapSharing({ store, recaps, api } as unknown as ServiceContext);
});
afterEach(() => {
  store.close();
  rmSync(directory, { recursive: true });
});

it('shows the shared recap for seven days, unless its session is deleted', () => {
  const { chat: chat_id } = session;
  const keys = [share(ADA, { chat_id }), share(ADA, { chat_id, recap_id: '2' })];
  const titles = (days: number) => keys.map((key) => sharedRecap(store, key, Date.now() + days * DAY_MS)?.title);
  expect(titles(6.9)).toEqual(['The session', 'An episode']);
  expect(titles(7.1)).toEqual([undefined, undefined]);
  sessions.deleteOfChat(ADA, chat_id);
  expect(titles(0)).toEqual([undefined, undefined]);
});

it('shares nothing of others, and nothing that is still being written', () => {
  const { chat: chat_id } = session;
  expect(() => share(GRACE, { chat_id })).toThrow('there is no such recap');
  expect(() => share(ADA, { chat_id, recap_id: '3' })).toThrow('there is no such recap');
});
