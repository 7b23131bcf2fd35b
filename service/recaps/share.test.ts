/*
 * Runs share links against a service context built anew for each test in a temporary directory.
 * The session and its recaps belong to the first of two accounts. Keys come from shareRecap and
 * are read back through sharedRecap, which takes the moment as an argument, so that a week can
 * pass without waiting.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { ServiceContext } from '../context.ts';
import type { Session } from '../listening/sessions.ts';
import { nativeSharing, sharedRecap, shareRecap } from './share.ts';

const ADA = 1;
const GRACE = 2;
const DAY_MS = 24 * 60 * 60 * 1000;

let directory: string;
let context: ServiceContext;
let session: Session;
/**
 * An empty string stands for a refused link, so refusals can be compared side by side with keys.
 */
const share = (account: number, id?: string) => shareRecap(context, account, { chat: session.chat, id })?.key ?? '';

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
  // Never changed to 'ready', unlike the two above, so this is the recap still being written.
  recaps.begin(session, { id: '3', kind: 'manual', started_at: 1, end_at: 2 });

  // Called for the recap_link table it creates, which sharedRecap queries. The returned handler
  // isn't needed here.
  nativeSharing(context);
});
afterEach(() => {
  context.close();
  rmSync(directory, { recursive: true });
});

it('shows the shared recap for seven days, unless its session is deleted', () => {
  const keys = [share(ADA), share(ADA, '2')];
  // 6.9 and 7.1 days lie 2.4 hours on either side of the limit, so the time the test itself takes
  // can't tip the result.
  const titles = (days: number) => keys.map((key) => sharedRecap(context, key, Date.now() + days * DAY_MS)?.title);
  expect(titles(6.9)).toEqual(['The session', 'An episode']);
  expect(titles(7.1)).toEqual([undefined, undefined]);
  // Afterwards the keys are read at day 0, where expiry can't be what hides them.
  context.listenings.deleteOfChat(ADA, session.chat);
  expect(titles(0)).toEqual([undefined, undefined]);
});

it('shares nothing of others, and nothing that is still being written', () => {
  expect([share(GRACE), share(ADA, '3')]).toEqual(['', '']);
});
