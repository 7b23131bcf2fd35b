import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ServiceContext } from '../context.ts';
import { sessionResults } from './session-results.ts';
import { cardsOfTodos, tellResult } from './tell-result.ts';

const NOON = 1_800_000_000;

let directory: string;
let context: ServiceContext;
let account: number;

/** Begins where the last service has ended. */
function startService(): void {
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email'));
}

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-session-results-'));
  startService();
});
afterEach(() => {
  context.close();
  rmSync(directory, { recursive: true });
});

function hold(title: string) {
  const session = context.listenings.addEnded(account, title, NOON, 600);
  return context.recaps.begin(session, { id: '', kind: 'session_full', started_at: NOON, end_at: NOON + 600 });
}

/** Has a routine tell something after a session, in a file as well. */
async function tellAfter(id: string, recap: number, text: string): Promise<string> {
  const { broker, files, routines, routineRuns } = context;
  const routine = routines.find(account, id)!;
  const fields = { name: `${text}.md`, type: 'md', source: 'routines', source_id: '', tag: '', content: Buffer.from(text) };
  const file = await files.add(account, fields);
  broker.commit(() => {
    const run = routineRuns.end({ account, routine: Number(id), cause: `recap ${recap}`, planned_at: NOON, attempts: 0 });
    const telling = { chat: routines.openChat(account, id)!, routine, triggerKind: 'event' } as const;
    tellResult(telling, run, { message: { text, cardsJson: cardsOfTodos([], run) }, words: text, file }, context);
  });
  return file;
}

const make = () =>
  context.routines.create(
    ...([account, { name: 'Notes', tagline: '', goal: '', icon: '', plan: { when: 'after-meetings', jobs: [] } }, 'r', 'active'] as const),
  ).id;
const chatOf = (id: string) => context.chats.findOfRoutine(account, id)!;
const textsIn = (id: string) => context.chats.messages.recent(chatOf(id), 9).map(({ text }) => text);
const results = (id: string) => context.routines.outputs.runsOf(account, id, 9, 0).length;

it('takes with a session what routines have told about it, also where somebody reads that', async () => {
  sessionResults(context);
  const { chats, conversations, files, listenings, routines } = context;
  chats.clearAlso(({ id }) => listenings.deleteOfChat(account, id));
  const id = make();
  const [weekly, hiring] = [hold('Weekly'), hold('Hiring')];
  const kept = await tellAfter(id, weekly.key, 'We go.');
  const gone = await tellAfter(id, hiring.key, 'We hire Ben.');
  const shown = vi.fn();
  const [last] = chats.messages.recent(chatOf(id), 1);
  // Whoever has only the last message gets those before it.
  conversations.open(chatOf(id), 'page', 1, shown);
  shown.mockClear();

  chats.delete(chats.find(account, hiring.chat)!);
  expect([textsIn(id), results(id)]).toEqual([['We go.'], 1]);
  expect([files.find(account, kept)?.id, files.find(account, gone)]).toEqual([kept, undefined]);
  expect(JSON.stringify(shown.mock.calls)).toContain(`"messageRemoved":{"id":"${last?.id}"}`);
  expect(chatOf(id).is_unread).toBe(1);
  chats.delete(chats.find(account, weekly.chat)!);
  expect([textsIn(id), routines.find(account, id)?.unviewed, chatOf(id).is_unread]).toEqual([[], false, 0]);
});

it('finds at its start what was told of a session that has gone', async () => {
  const id = make();
  const { key, chat } = hold('Hiring');
  await tellAfter(id, key, 'We hire Ben.');
  context.listenings.deleteOfChat(account, chat);
  context.close();
  startService();
  expect(textsIn(id)).toEqual(['We hire Ben.']);
  sessionResults(context);
  expect([textsIn(id), results(id)]).toEqual([[], 0]);
});
