import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { SEARCHES } from '../assistant/searches/searches.ts';
import type { Chat } from '../chat/chats.ts';
import { ServiceContext } from '../context.ts';
import { outputsOf } from '../routines/artifacts.ts';
import { Collecting } from './collecting.ts';
import { followUpsOf } from './follow-ups.ts';
import { toTaskCard } from './task-card.ts';
import { openTaskChat } from './task-chat.ts';
import type { Task, Tasks } from './tasks.ts';
import { keepWaitingTodos } from './waiting-todos.ts';

/** One step for each place. */
const PROGRESS = SEARCHES.map((_, at) => `progress ${at + 1}`);

let directory: string;
let account: number;
let context: ServiceContext;
let tasks: Tasks;
let chat: Chat;
let events: string[];
let failures: number;
/** Runs before each step, and answers how long that waits. */
let beforeStep: () => number;

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-30T11:05:00Z') });
  directory = mkdtempSync(join(tmpdir(), 'zelu-tasks-'));
  open();
  account = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email').account;
  context.routines.forTodos(account);
  chat = context.chats.create(account, { type: 'main_chat', title: 'Travel' });
  events = [];
  failures = 0;
  beforeStep = () => 0;
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  context.close();
  rmSync(directory, { recursive: true });
});

function open(): void {
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ tasks } = context);
  keepWaitingTodos(context);
  context.broker.subscribe(1, ({ module, case: $case, objectId, payload }) => {
    const { toStatus, step } = payload as { toStatus?: string; step?: number };
    if (module === 'sidekick') events.push(`${objectId} ${$case}`);
    if (module === 'task') events.push([$case, toStatus ?? step].join(' ').trim());
  });
}

const collecting = () => new Collecting(context, { takeFailure: () => failures-- > 0, pace: () => beforeStep(), pauseMs: 0 });
const suggest = (subject = 'Lisbon') =>
  tasks.suggest(account, { chat: chat.id, routine: chat.routine_id, subject, time_zone: 'Europe/Lisbon' });
function tell(text: string): void {
  vi.setSystemTime(Date.now() + 1000);
  context.chats.messages.add(chat, { role: 'user', text }, true);
}
const current = ({ id }: Task) => tasks.find(account, String(id));

/** Lets a task run until it stops by itself. */
async function run(task: Task, verb: 'accept' | 'respond' | 'retry' | 'resume' = 'accept'): Promise<Task> {
  tasks.act(account, String(task.id), verb);
  await collecting().work(task.id);
  return current(task);
}

async function read({ resource }: Task): Promise<string | undefined> {
  const file = context.files.find(account, resource);
  return file && context.files.readText(account, file);
}

it('goes through all places, and writes a file with each source and date', async () => {
  tell('The Lisbon flight leaves on 12 May at 9:40.');
  tell('We need a *map* of Lisbon.');
  tell('Anna likes tea.');
  context.todos.create(account, { content: 'Book the Lisbon hotel', deadline_at: Date.now() / 1000 + 86_400 });
  const task = suggest();
  expect(suggest()).toEqual(task);
  const done = await run(task);
  expect(events).toEqual(['created', 'statusChanged in_progress', ...PROGRESS, 'artifactAttached', 'statusChanged done']);
  expect(await read(done)).toBe(`# Lisbon

Collected from your messages, your recaps, your meetings, your captures, your files, your to-dos, “About you” and “People” on Wednesday, December 30, 2026.

## From your messages

> The Lisbon flight leaves on 12 May at 9:40.

You, in “Travel”, Wed, Dec 30, 2026

> We need a &#42;map&#42; of Lisbon.

You, in “Travel”, Wed, Dec 30, 2026

## From your to-dos

> Book the Lisbon hotel

[To-dos](zelu://sidekick?id=1) still open, due Thursday, December 31, 2026, at 11:05 am
`);
  // Its own quotes are no news.
  expect(context.files.texts.search(account, ['Lisbon'], 9)).toEqual([]);
  expect(suggest().id).not.toBe(task.id);
});

it('makes what it does in a routine’s chat for that routine, and tells of each piece', async () => {
  const { id, chatId } = context.routines.enable(account, { templateId: 'morning-brief', enableRequestId: 'a' })!;
  tell('The Lisbon flight leaves at 9:40.');
  const elsewhere = suggest();
  chat = context.chats.find(account, chatId)!;
  events = [];
  const task = suggest();
  expect(task.id).not.toBe(elsewhere.id);
  await run(task);
  expect(events.filter((event) => event.endsWith('outputReady'))).toEqual([`${id} outputReady`, `${id} outputReady`]);
  context.routines.setStatus(account, id, 'closed');
  expect(outputsOf(account, id, context)).toMatchObject({
    files: [{ name: 'Lisbon.md', resType: 'md' }],
    tasks: [{ idStr: String(task.id), title: 'Collect everything about Lisbon', status: 'done' }],
  });
});

it('looks only where the user wants, and asks for other words when nothing is there', async () => {
  tell('Porto is sunny.');
  const task = suggest('Atlantis');
  tasks.answer(account, String(task.id), { places: ['search_todos'] });
  const asking = await run(task);
  expect(asking).toMatchObject({ status: 'needs_you', questions: 1, found: [{ place: 'your to-dos', findings: [] }] });
  expect(toTaskCard(asking, undefined).slots.form?.fields).toMatchObject([{ id: 'words-1', mode: 'text' }]);
  tasks.answer(account, String(task.id), { places: ['search_messages'], subject: 'Porto' });
  const done = await run(task, 'respond');
  // From a window that still shows the question.
  expect(tasks.answer(account, String(task.id), { subject: 'Rome' }).answers).toEqual({});
  expect(done).toMatchObject({ status: 'done', subject: 'Porto' });
  expect(await read(done)).toContain('> Porto is sunny.');
});

it('stops when it is told to, and goes on where it was', async () => {
  tell('The Lisbon flight leaves at 9:40.');
  const task = suggest();
  const id = String(task.id);
  beforeStep = () => {
    if (events.at(-1) === 'progress 1') tasks.act(account, id, 'pause');
    return 0;
  };
  expect(await run(task)).toMatchObject({ status: 'paused', found: [{ place: 'your messages' }] });
  expect(() => tasks.act(account, id, 'retry')).toThrow('can\'t be done to a task whose status is "paused"');
  expect((await run(task, 'resume')).status).toBe('done');
  expect(events.filter((event) => event.startsWith('progress'))).toHaveLength(PROGRESS.length);
});

it('leaves no file when it is cancelled while that is written', async () => {
  tell('The Lisbon flight leaves at 9:40.');
  const task = suggest();
  const add = context.files.add.bind(context.files);
  vi.spyOn(context.files, 'add').mockImplementation((...args) => {
    const adding = add(...args);
    tasks.act(account, String(task.id), 'cancel');
    return adding;
  });
  expect(await run(task)).toMatchObject({ status: 'cancelled', resource: '' });
  expect(context.files.recent(account, 9)).toEqual([]);
});

it('fails with the step that fails, and tries that again', async () => {
  tell('The Lisbon flight leaves at 9:40.');
  const task = suggest();
  failures = 1;
  expect(await run(task)).toMatchObject({ status: 'failed', found: [] });
  expect((await run(task, 'retry')).status).toBe('done');
});

it('waits for room when not even the failure can be stored', async () => {
  tell('The Lisbon flight leaves at 9:40.');
  const task = suggest();
  tasks.act(account, String(task.id), 'accept');
  context.store.exec("CREATE TEMP TRIGGER full BEFORE UPDATE ON task BEGIN SELECT RAISE(ABORT, 'database or disk is full'); END");
  const work = collecting().work(task.id);
  await vi.waitUntil(() => vi.mocked(console.error).mock.calls.length > 2);
  expect(current(task).status).toBe('in_progress');
  context.store.exec('DROP TRIGGER full');
  await work;
  expect(current(task).status).toBe('done');
});

it('goes on after a restart, and ends with its account', async () => {
  tell('The Lisbon flight leaves at 9:40.');
  const task = suggest();
  tasks.act(account, String(task.id), 'accept');
  beforeStep = () => (events.at(-1) === 'progress 1' ? 1e9 : 0);
  void collecting().work(task.id);
  await vi.waitUntil(() => events.includes('progress 1'));
  context.close();
  open();
  beforeStep = () => 0;
  collecting().resumeAll();
  await vi.waitUntil(() => current(task).status === 'done');
  expect(events.filter((event) => event.startsWith('progress'))).toEqual(PROGRESS);

  const other = suggest('Lisbon again');
  tasks.act(account, String(other.id), 'accept');
  const last = collecting().work(other.id);
  context.identity.accounts.delete(account);
  await last;
  expect(tasks.running()).toEqual([]);
});

const activity = (task: Task) => tasks.activities.recent(task, 20).map(({ status, text }) => [status, text].filter(Boolean).join(': '));
const waiting = () => context.todos.list(account, { limit: 9, offset: 0 }).map(({ content, completed }) => [content, completed]);

it('keeps what it has done, with the newest first', async () => {
  tell('The Lisbon flight leaves at 9:40.');
  const task = suggest();
  tasks.answer(account, String(task.id), { places: ['search_messages', 'search_todos'] });
  failures = 1;
  await run(task);
  await run(task, 'retry');
  expect(activity(task)).toEqual([
    'done: Found one thing in your messages',
    'in_progress: Searched your to-dos for “Lisbon”, found nothing',
    'in_progress: Searched your messages for “Lisbon”, found 1',
    'in_progress: Looking for “Lisbon”',
    'failed: Couldn’t search your messages',
    'in_progress: Looking for “Lisbon”',
    'suggested',
  ]);
  expect(tasks.activities.recent(task, 1)).toMatchObject([{ status: 'done' }]);
});

it('has its question stand among the to-dos while it waits for the user', async () => {
  const task = suggest('Atlantis');
  const id = String(task.id);
  await run(task);
  const question = 'I found nothing about “Atlantis”. Which other words should I look for?';
  expect(waiting()).toEqual([[question, false]]);
  const [todo] = context.todos.open(account);
  expect(todo).toMatchObject({ source: 'task', source_ref: id });
  context.todos.update(account, todo!.id_str, { completed: 1 });
  expect(current(task).status).toBe('needs_you');

  // It asks anew, and doesn't find its own question.
  tasks.answer(account, id, { subject: 'Ys' });
  await run(task, 'respond');
  expect(waiting()).toEqual([[question.replace('Atlantis', 'Ys'), false]]);
  expect(await run(suggest('other words'))).toMatchObject({ status: 'needs_you' });
  tasks.act(account, id, 'cancel');
  expect(waiting()).toContainEqual([question.replace('Atlantis', 'Ys'), true]);
  tasks.delete(account, id);
  expect(waiting()).toEqual([[question.replace('Atlantis', 'other words'), false]]);
});

it('takes over tasks from before there was anything kept of what they did', async () => {
  const task = await run(suggest('Atlantis'));
  context.store.exec(
    "DROP TABLE task_activity; DELETE FROM todo; DELETE FROM migration WHERE feature IN ('task activities', 'waiting todos')",
  );
  context.close();
  open();
  expect(activity(task)).toEqual(['needs_you']);
  expect(waiting()).toEqual([['I found nothing about “Atlantis”. Which other words should I look for?', false]]);
  tasks.act(account, String(task.id), 'cancel');
  expect(context.todos.open(account)).toEqual([]);
});

it('takes no other words for those that it looks for', async () => {
  tell('The department moves in May.');
  tell('The team likes tea.');
  const task = await run(suggest('department'));
  expect(task.found[0]?.findings.map(({ text }) => text)).toEqual(['The department moves in May.']);
});

it('offers no search for a greeting', async () => {
  tell('Good morning let us talk about the trip to Lisbon.');
  expect(followUpsOf(await run(suggest()), context)[1]?.title).toBe('Collect everything about trip');
});

it('leads to another search, which is made once and names it', async () => {
  tell('The Lisbon flight leaves at 9:40.');
  tell('Porto needs no flight.');
  const task = await run(suggest());
  expect(followUpsOf(task, context)).toMatchObject([{ id: 'reading' }, { title: 'Collect everything about flight', status: 'suggested' }]);
  const next = tasks.followUp(task);
  expect(tasks.followUp(task)).toEqual(next);
  expect(next).toMatchObject({ status: 'in_progress', parent: task.id });
  expect(followUpsOf(task, context)[1]).toMatchObject({ status: 'created', created_task_id: String(next.id) });
  tasks.delete(account, String(next.id));
  expect(followUpsOf(task, context)[1]).toMatchObject({ status: 'suggested' });
  const other = tasks.followUp(task);
  tasks.delete(account, String(task.id));
  expect(current(other).parent).toBeNull();
});

it('leaves its file and its one chat when it is deleted', async () => {
  tell('The Lisbon flight leaves at 9:40.');
  const task = await run(suggest());
  const id = String(task.id);
  const own = openTaskChat(account, id, context);
  expect(openTaskChat(account, id, context)).toEqual(own);
  expect(own).toMatchObject({ type: 'task_chat', title: 'Collect everything about Lisbon' });
  tasks.delete(account, id);
  expect(events.at(-1)).toBe('deleted');
  expect(activity(task)).toEqual([]);
  expect(() => tasks.delete(account, id)).toThrow('there is no such task');
  expect(openTaskChat(account, id, context)).toBeUndefined();
  expect(context.chats.findOfTask(account, id)).toEqual(own);
  expect(await read(task)).toContain('flight');
});
