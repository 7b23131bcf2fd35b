import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { ServiceContext } from '../context.ts';
import type { Session } from '../listening/sessions.ts';
import { recapSharing, sharedRecap } from './share.ts';

const ADA = 1;
const GRACE = 2;
const DAY_MS = 24 * 60 * 60 * 1000;

let directory: string;
let context: ServiceContext;
let session: Session;
let share: (account: number, recap: object) => string;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-share-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  const { recaps, listenings, identity } = context;
  for (const name of ['ada', 'grace']) identity.accounts.enter({ email: `${name}@example.com` }, 'email');
  const device = { id: 'd', type: 'desktop', name: 'd' };
  session = listenings.begin({ account: ADA, run: 'a', device, title: '', proactiveVariant: '', meetingOccurrenceId: '' });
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
  recapSharing({ ...context, api } as unknown as ServiceContext);
});
afterEach(() => {
  context.close();
  rmSync(directory, { recursive: true });
});

it('shows the shared recap for seven days, unless its session is deleted', () => {
  const { chat: chat_id } = session;
  const keys = [share(ADA, { chat_id }), share(ADA, { chat_id, recap_id: '2' })];
  const titles = (days: number) => keys.map((key) => sharedRecap(context, key, Date.now() + days * DAY_MS)?.title);
  expect(titles(6.9)).toEqual(['The session', 'An episode']);
  expect(titles(7.1)).toEqual([undefined, undefined]);
  context.listenings.deleteOfChat(ADA, chat_id);
  expect(titles(0)).toEqual([undefined, undefined]);
});

it('shares nothing of others, and nothing that is still being written', () => {
  const { chat: chat_id } = session;
  expect(() => share(GRACE, { chat_id })).toThrow('there is no such recap');
  expect(() => share(ADA, { chat_id, recap_id: '3' })).toThrow('there is no such recap');
});
