import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ServiceContext } from '../context.ts';
import { now } from '../store.ts';
import { RoutineClock } from './clock.ts';
import type { RoutinePlan } from './plan.ts';
import { sessionResults } from './session-results.ts';
import { cardsOfTodos, tellResult } from './tell-result.ts';

const NOON = 1_800_000_000;
const BY_USER = { cause: 'user_edit', turns: 0, chat: null } as const;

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

const make = (plan: RoutinePlan = { when: 'after-meetings', jobs: [] }) =>
  context.routines.create(account, { name: 'Notes', tagline: '', goal: '', icon: '', plan }, crypto.randomUUID(), 'active').id;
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
  const edited = await tellAfter(id, hiring.key, 'We hire Ben soon.');
  await files.publish(account, edited, Buffer.from('We do.'), BY_USER, () => {});
  const shown = vi.fn();
  const [last] = chats.messages.recent(chatOf(id), 1);
  // Whoever has only the last message gets those before it.
  conversations.open(chatOf(id), 'page', 1, shown);
  shown.mockClear();

  chats.delete(chats.find(account, hiring.chat)!);
  expect([textsIn(id), results(id)]).toEqual([['We go.'], 1]);
  expect([kept, gone, edited].map((file) => files.find(account, file)?.id)).toEqual([kept, undefined, edited]);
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

const EACH_DAY = { weekdays: [0, 1, 2, 3, 4, 5, 6], times: [8 * 60] };

/** Answers the chat of a session with that summary. */
function sumUp(title: string, summary: string) {
  const recap = hold(title);
  context.recaps.change(recap, { status: 'ready', summary });
  return context.chats.find(account, recap.chat)!;
}

/** Has a routine tell now of all meetings since it was made. */
async function tellMeetings(): Promise<string> {
  const id = make({ when: EACH_DAY, jobs: ['meetings'] });
  context.routines.setNextTime(account, now(), id);
  new RoutineClock(context);
  await expect.poll(() => textsIn(id)).toHaveLength(1);
  return id;
}

const deletesSessions = () => context.chats.clearAlso(({ id }) => context.listenings.deleteOfChat(account, id));
const wordsIn = (id: string) => context.routines.outputs.ofRoutine(account, id, 9).map(({ words }) => words);

it('takes a session out of what tells of others as well, also one that was deleted before', async () => {
  const [hiring, weekly, budget] = [sumUp('Hiring', 'We hire Ben.'), sumUp('Weekly', 'We go.'), sumUp('Budget', 'We save.')];
  const id = await tellMeetings();
  const told = () => textsIn(id)[0]?.replace(/\]\(.*/g, ']');
  expect([told(), wordsIn(id)]).toEqual([expect.stringMatching(/^These were your meetings:.*Ben.*go.*save/s), ['We hire Ben.']]);
  context.listenings.deleteOfChat(account, hiring.id);
  context.close();

  startService();
  sessionResults(context);
  deletesSessions();
  await expect.poll(() => wordsIn(id)).toEqual(['We go.']);
  context.chats.delete(budget);
  const left = 'This was your meeting:\n\n> <quote>We go.</quote>  \n> [Weekly]';
  await expect.poll(told).toBe(left);
  context.chats.delete(weekly);
  await expect.poll(() => [textsIn(id), results(id)]).toEqual([[], 0]);
});

it('writes files anew that tell of a deleted session, but none in which the user has written', async () => {
  sessionResults(context);
  deletesSessions();
  const { chats, files, routines } = context;
  const sessions = Array.from({ length: 22 }, (_, each) => sumUp(`Talk ${each}`, `We said ${each}.`));
  const ids = [await tellMeetings(), await tellMeetings()] as const;
  const [file, edited] = ids.map((id) => routines.outputs.filesOf(account, id)[0]!) as [string, string];
  await files.publish(account, edited, Buffer.from('We said 0. I know.'), BY_USER, () => {});
  const textOf = (id: string) => files.readText(account, files.find(account, id)!);

  chats.delete(sessions[0]!);
  await expect.poll(() => textsIn(ids[0])[0]).toMatch(/^I’ve found 21 things\. They are in \[/);
  expect(await textOf(file)).toMatch(/^# Notes\n\nThese were your meetings:\n\n- We said 1\..*We said 21\..*\n$/s);
  for (const session of sessions.slice(1)) chats.delete(session);
  await expect.poll(() => [textsIn(ids[0]), files.find(account, file)]).toEqual([[], undefined]);
  expect([textsIn(ids[1]), await textOf(edited)]).toEqual([[expect.stringContaining('22 things')], 'We said 0. I know.']);
});

it('quotes no page for a meeting any more that told of a deleted session', async () => {
  sessionResults(context);
  deletesSessions();
  const { calendar, chats, recaps, listenings } = context;
  const session = listenings.addEnded(account, 'Offer', now() - 7200, 600);
  const times = { started_at: session.started_at, end_at: session.end_at };
  recaps.change(recaps.begin(session, { id: '', kind: 'session_full', ...times }), { status: 'ready', summary: 'Ben is ill.' });
  const plan = calendar.begin({ account, source: 'googlecalendar', device: '' });
  const [startsAt, endsAt] = [now() + 1800, now() + 3600];
  const meeting = {
    uid: 'Offer',
    plannedAt: null,
    title: 'Offer',
    startsAt,
    endsAt,
    isAllDay: false,
    zone: '',
    people: [],
    organiser: null,
  };
  plan.add([{ ...meeting, place: '', notes: '', isCancelled: false, changedAt: 0 }]);
  plan.finish();
  const id = make({ when: 'before-meetings', jobs: ['preparation'] });
  new RoutineClock(context);
  await expect.poll(() => textsIn(id)).toEqual([expect.stringContaining('Ben is ill.')]);
  chats.delete(chats.find(account, session.chat)!);
  await expect.poll(() => [textsIn(id), results(id)]).toEqual([[], 0]);
});
