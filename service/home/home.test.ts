import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { HomeDeliveryItem, HomeFeedItem, HomeFeedSnapshot, HomeRoutineArtifact } from '../../common/home-feed.ts';
import type { BrokerEvent } from '../broker.ts';
import { ServiceContext } from '../context.ts';
import type { RoutinePlan } from '../routines/plan.ts';
import { cardsOfTodos, tellResult } from '../routines/tell-result.ts';
import { HomeActions } from './actions.ts';
import { home } from './api.ts';
import { routineArtifacts } from './artifacts.ts';
import { type DeliveryContent, findDelivery, findHomeContent } from './content.ts';
import { readDelivery } from './delivery.ts';
import { HomeDismissals } from './dismissals.ts';
import { HomeFeed } from './home-feed.ts';
import { HomeObservations } from './observations.ts';
import { HomeSnapshots } from './snapshots.ts';

const NOON = 1_800_000_000;

let directory: string;
let context: ServiceContext;
let account: number;
let snapshots: HomeSnapshots;
let feed: HomeFeed;
let actions: HomeActions;
let events: BrokerEvent[];

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-home-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email'));
  snapshots = new HomeSnapshots(context.store);
  const dismissals = new HomeDismissals(context.store);
  feed = new HomeFeed(context, snapshots, dismissals);
  actions = new HomeActions(context, feed, dismissals);
  events = [];
  context.broker.subscribe(account, (event) => events.push(event));
});
afterEach(() => {
  context.close();
  rmSync(directory, { recursive: true });
});

const plan = { when: 'after-meetings', jobs: [] } as const;
const addRoutine = (name: string) =>
  context.routines.create(account, { name, tagline: '', goal: '', icon: '', plan }, crypto.randomUUID(), 'active');

/** Has a routine find something, with the to-dos that it shows. */
function find(id: string, text: string, time: number, todos: readonly string[] = [], file?: string): void {
  const { broker, routines, routineRuns } = context;
  const routine = routines.find(account, id)!;
  const chat = routines.openChat(account, id)!;
  broker.commit(() => {
    const run = routineRuns.end({ account, routine: Number(id), cause: text + time, planned_at: time, attempts: 0 });
    const cardsJson = cardsOfTodos(todos, run);
    tellResult({ chat, routine, triggerKind: 'schedule' }, run, { message: { text, cardsJson }, words: text, time, file }, context);
  });
}

function addSession(title: string, endAt: number) {
  const session = context.listenings.addEnded(account, title, endAt - 600, 600);
  return context.recaps.begin(session, { id: '', kind: 'session_full', started_at: session.started_at, end_at: endAt });
}

const addTask = (subject: string) => context.tasks.suggest(account, { chat: 0, routine: '', subject, time_zone: '' });
const titles = ({ items }: Pick<HomeFeedSnapshot, 'items'>) => items.map(({ title }) => title);
const itemOf = ({ items }: HomeFeedSnapshot, title: string): HomeFeedItem => items.find((item) => item.title === title)!;
const act = (snapshot: HomeFeedSnapshot, action: object, request_id: string = crypto.randomUUID()) =>
  actions.act(account, { presented_snapshot_id: snapshot.snapshot_id, request_id, ...action } as Parameters<HomeActions['act']>[1]);
const naming = ({ item_id, content_revision: expected_content_revision }: HomeFeedItem) => ({ item_id, expected_content_revision });

it('composes the feed from what is stored, the newest first', () => {
  const { recaps, tasks, todos } = context;
  expect(feed.read({ account })).toMatchObject({ items: [], next_cursor: null, pinned: { need_you: null } });
  const { id } = addRoutine('News');
  const bank = todos.create(account, { content: 'Call the bank' });
  find(id, 'This was meant for today.\n\nThis was decided in [Weekly](zelu://listening/recap?id=1):\n\n- <quote>Go</quote>', NOON);
  find(id, 'One thing is due.', NOON + 2, [bank.id_str]);
  recaps.change(addSession('Weekly', NOON + 1), { status: 'ready', summary: 'We **go**.', next_steps: ['Who drives?'] });
  recaps.change(addSession('Silence', NOON + 1), { status: 'ready', content_state: 'no_signal' });
  addSession('Standup', NOON + 2);
  tasks.setStatus(addTask('hotels'), 'needs_you');
  const snapshot = feed.read({ account });
  expect(snapshot.items).toMatchObject([
    { title: 'One thing is due.', summary: null, primary_artifact: { kind: 'todo', title: 'Call the bank' }, unread_delivery_count: 1 },
    { title: 'Standup', phase: 'recap_processing', preview: [] },
    {
      ...{ title: 'Weekly', phase: 'recap_ready' },
      preview: [{ text: 'We go.' }, { items: [{ label: 'Who drives?', action: 'zelu://action/message?text=Who+drives%3F' }] }],
    },
    { title: 'This was decided in Weekly', summary: 'Go', owner_routine: { routine_id: id } },
  ]);
  expect(snapshot).toMatchObject({
    pinned: { need_you: [{ title: 'Collect everything about hotels' }] },
    ...{ entries: { new_recaps: 1 }, routine_filter_options: [{ name: 'News' }], next_cursor: null },
  });
  todos.delete(account, bank.id_str);
  expect(feed.read({ account, routine: id }).items).toMatchObject([{ primary_artifact: null }, {}]);
});

it('brings the to-dos that are due until they are done', () => {
  const { routines, todos } = context;
  const ids = ['Call the bank', 'Feed the cat'].map((content) => todos.create(account, { content }).id_str);
  find(routines.forTodos(account).id, '2 to-dos were due in the meantime.', NOON, ids);
  const items = () => feed.read({ account }).items;
  expect(items()).toMatchObject([{ title: '2 things are due.', artifact_count: 2 }]);
  todos.update(account, ids[0]!, { completed: 1 });
  expect(items()).toMatchObject([{ title: 'One thing is due.', primary_artifact: { title: 'Feed the cat' } }]);
  todos.update(account, ids[1]!, { completed: 1 });
  expect(items()).toEqual([]);
});

it('no longer calls due what was put off, and shows it once when its time comes again', () => {
  const { routines, todos } = context;
  const [maria, cat] = ['Call Maria', 'Feed the cat'].map((content) => todos.create(account, { content, deadline_at: NOON - 1 }).id_str);
  const { id } = routines.forTodos(account);
  find(id, '2 things are due.', NOON, [maria!, cat!]);
  todos.update(account, maria!, { deadline_at: NOON + 100 });
  expect(feed.read({ account }).items).toMatchObject([{ title: 'One thing is due.', primary_artifact: { title: 'Feed the cat' } }]);
  find(id, 'One thing is due.', NOON + 101, [maria!]);
  expect(feed.read({ account }).items).toMatchObject([
    { title: 'One thing is due.', primary_artifact: { title: 'Call Maria' } },
    { title: 'One thing is due.', primary_artifact: { title: 'Feed the cat' } },
  ]);
});

it('brings of a routine that works at set times only the newest result, and counts what is due now', async () => {
  const { routines, todos } = context;
  const brief: RoutinePlan = { when: { weekdays: [0, 1, 2, 3, 4, 5, 6], times: [480] }, jobs: ['todos', 'agenda'] };
  const { id } = routines.create(account, { name: 'Brief', tagline: '', goal: '', icon: '', plan: brief }, 'r', 'active');
  const [bank, cat] = ['Call the bank', 'Feed the cat'].map((content) => todos.create(account, { content }).id_str) as [string, string];
  const agenda = 'This is in your calendar:\n\n- <quote>Lunch</quote>';
  find(id, `2 things are due.\n\n${agenda}`, NOON, [bank, cat]);
  find(id, `2 things are due.\n\n${agenda}`, NOON + 1, [bank, cat]);
  find(addRoutine('News').id, 'It rains.', NOON);
  const told = () => titles(feed.read({ account }));
  expect(told()).toEqual(['2 things are due.', 'It rains.']);
  todos.update(account, bank, { completed: 1 });
  expect(told()).toEqual(['One thing is due.', 'It rains.']);
  todos.update(account, cat, { completed: 1 });
  expect(told()).toEqual(['This is in your calendar', 'It rains.']);

  const snapshot = feed.read({ account });
  await act(snapshot, { action: 'remove', ...naming(snapshot.items[0]!) });
  expect(told()).toEqual(['It rains.']);
  expect(feed.read({ account, routine: id }).items).toHaveLength(1);
  find(id, 'One thing is due.', NOON + 2, [cat]);
  expect(told()).toEqual(['It rains.']);
  expect(titles(feed.read({ account, routine: id }))).toEqual(['Nothing is due.', 'This is in your calendar']);
  // Today, there was nothing to tell.
  find(id, `One thing is due.\n\n${agenda}`, NOON + 3);
  expect(told()).toEqual(['One thing is due.', 'It rains.']);
  routines.noteRun(routines.findActive(account, id)!, NOON + 4);
  expect(told()).toEqual(['It rains.']);
});

it.each<[string, RoutinePlan['when'], string[], RoutinePlan['jobs'][number]?]>([
  ['after each meeting of a kind', { side: 'after', about: 'design' }, ['Third', 'Second', 'First']],
  ['half an hour before each meeting', { side: 'before', lead: 30 }, ['Third', 'Second']],
  ['before meetings', 'before-meetings', ['Third', 'Second', 'First']],
  ['to prepare a meeting, whose own row says it,', 'before-meetings', [], 'preparation'],
])('brings what a routine tells %s as long as that counts', (_, when, expected, job = 'reminder') => {
  const plan: RoutinePlan = { when, jobs: [job], words: 'Smile' };
  const { id } = context.routines.create(account, { name: 'Beside', tagline: '', goal: '', icon: '', plan }, 'r', 'active');
  const time = Math.floor(Date.now() / 1000);
  for (const [title, minutes] of [
    ['First', 40],
    ['Second', 20],
    ['Third', 1],
  ] as const)
    find(id, title, time - minutes * 60);
  expect(titles(feed.read({ account }))).toEqual(expected);
  expect(titles(feed.read({ account, routine: id }))).toHaveLength(3);
});

it('reminds of one thing in one row, however often it came', () => {
  const { routines, todos } = context;
  const { id_str } = todos.create(account, { content: 'Take the pills', deadline_at: NOON - 1 });
  const { id } = routines.forTodos(account);
  for (const day of [0, 1, 2]) find(id, 'This is due now.', NOON + day, [id_str]);
  expect(titles(feed.read({ account }))).toEqual(['One thing is due.']);
});

it('opens a long result as the file that holds it', async () => {
  const { id } = addRoutine('News');
  const content = Buffer.from('# News\n\n- It rains');
  const file = await context.files.add(account, { name: 'News.md', type: 'md', source: 'routines', source_id: '', tag: '', content });
  find(id, `I’ve found 25 things. They are in [News.md](zelu://resource?id=${file}).`, NOON, [], file);
  const [item] = feed.read({ account }).items;
  expect(item).toMatchObject({ title: 'I’ve found 25 things. They are in News.md.', primary_artifact: { kind: 'file', title: 'News.md' } });
  const opened = findDelivery(account, (item as HomeDeliveryItem).delivery, context)!;
  const anchor = { kind: 'artifact', artifact_id: file } as const;
  const whole = { body: expect.stringContaining('It rains') };
  expect(await readDelivery(account, opened, undefined, context)).toMatchObject({
    ...whole,
    artifacts: [{ title: 'News.md' }],
    resolved_artifact: null,
  });
  expect(await readDelivery(account, opened, anchor, context)).toMatchObject({ resolved_artifact: { title: 'News.md', ...whole } });
});

it('lists the files that a routine has written, page by page, but for those that were deleted', async () => {
  const { id } = addRoutine('News');
  const ids: string[] = [];
  for (let each = 0; each < 21; each++) {
    const content = Buffer.from(`News ${each}`);
    ids.push(await context.files.add(account, { name: `${each}.md`, type: 'md', source: 'routines', source_id: '', tag: '', content }));
    find(id, `The news of day ${each}`, NOON + each, [], ids[each]);
    find(id, `Nothing on day ${each}`, NOON + each);
    if (each === 0) expect(feed.read({ account }).items[1]).toMatchObject({ artifact_count: 1 });
  }
  expect(feed.read({ account }).items[1]).toMatchObject({ artifact_count: 2 });
  context.files.delete(account, ids[20] ?? '');
  const first = routineArtifacts(account, id, undefined, context);
  const rest = routineArtifacts(account, id, first.next_cursor ?? '', context);
  const names = [...first.items, ...rest.items].map(({ artifact }) => artifact.title);
  expect(names).toEqual(Array.from({ length: 20 }, (_, each) => `${19 - each}.md`));
  expect([first.items.length, rest.next_cursor]).toEqual([19, null]);
  const [{ delivery, viewed_target }] = rest.items as [HomeRoutineArtifact];
  expect(findDelivery(account, delivery, context)).toMatchObject({ result: { title: 'The news of day 0' } });
  expect(context.routines.markViewed(account, id, viewed_target?.run_id ?? '', viewed_target?.output_id ?? '')).toBe(true);
});

it('hears only of what an account has really been shown', () => {
  const { snapshot_id } = feed.read({ account });
  const observations = new HomeObservations(snapshots);
  const row = { feed_session_id: 'f', snapshot_id, candidate_id: 'result-1', candidate_version: 1, impression_at: NOON };
  observations.add(account, [row, { ...row, snapshot_id: 'other' }]);
  observations.add(account + 1, [row]);
  expect(observations.last).toEqual([{ ...row, account }]);
});

it('reads on where the list stood, whatever came meanwhile', async () => {
  const [one, other] = [addRoutine('One').id, addRoutine('Other').id];
  // Several of the same second, of several sources.
  for (let each = 0; each < 45; each++) find(each % 3 ? one : other, `Result ${each}`, NOON + Math.floor(each / 4));
  for (let each = 0; each < 5; each++) addSession(`Session ${each}`, NOON + each);
  const first = feed.read({ account });
  find(one, 'News', NOON + 100);
  const pages = [first];
  for (let last = first; last.next_cursor; last = pages.at(-1)!) pages.push(feed.readOn(account, last.next_cursor)!);
  expect(pages.map(({ items }) => items.length)).toEqual([20, 20, 10]);
  expect(new Set(pages.flatMap(titles)).size).toBe(50);
  expect(feed.readOn(account, first.next_cursor!)?.items).toEqual(pages[1]?.items);
  expect(await feed.check({ account }, first.snapshot_id)).toMatchObject({ item_patches: [], has_new_content: true });
  expect(titles(feed.read({ account, routine: other }))).toHaveLength(15);
  snapshots.expire(Date.now());
  expect(feed.readOn(account, first.next_cursor!)).toBeUndefined();
  expect(await feed.check({ account }, first.snapshot_id)).toMatchObject({ replacement_snapshot: { items: { length: 20 } } });
});

it('tells what has changed in the list, again until the page reads a new one', async () => {
  const { recaps } = context;
  const empty = feed.read({ account });
  expect(await feed.check({ account }, empty.snapshot_id)).toMatchObject({ has_new_content: false });
  const recap = recaps.change(addSession('Standup', NOON), { status: 'failed' });
  const snapshot = (await feed.check({ account }, empty.snapshot_id)).replacement_snapshot!;
  expect(snapshot.items).toMatchObject([{ phase: 'recap_failed', commands: [{ kind: 'retry_recap' }] }]);
  const check = async () => (await feed.check({ account }, snapshot.snapshot_id)).item_patches;
  const { content_revision: expected_content_revision } = snapshot.items[0]!;
  recaps.change(recap, { status: 'processing' });
  expect(await check()).toMatchObject([{ kind: 'presentation', expected_content_revision, item: { phase: 'recap_processing' } }]);
  // It looks again as it did when the list was read, but the page shows something else by now.
  recaps.change(recap, { status: 'failed' });
  expect(await check()).toMatchObject([{ kind: 'presentation', expected_content_revision, item: { phase: 'recap_failed' } }]);
  recaps.change(recap, { status: 'ready', content_state: 'no_signal' });
  expect(await check()).toMatchObject([{ kind: 'remove', expected_content_revision }]);
});

it('carries out what users do, once for each request, and refuses what is about an older version', async () => {
  const { chats, routines, recaps } = context;
  const { id } = addRoutine('News');
  find(id, 'First', NOON);
  find(id, 'Second', NOON + 1);
  const recap = recaps.change(addSession('Standup', NOON), { status: 'ready', title: 'Standup', summary: 'All is well.' });
  const snapshot = feed.read({ account });
  const [second, first, standup] = ['Second', 'First', 'Standup'].map((title) => itemOf(snapshot, title)) as [
    HomeFeedItem,
    HomeFeedItem,
    HomeFeedItem,
  ];

  events = [];
  expect(await act(snapshot, { action: 'remove', ...naming(second) })).toMatchObject({
    status: 'applied',
    item_patches: [{ kind: 'remove' }],
  });
  // Other windows follow by this.
  expect(events).toMatchObject([{ module: 'insight' }]);
  expect(titles(feed.read({ account }))).toEqual(['First', 'Standup']);

  expect(await act(snapshot, { action: 'opened', ...naming(standup) })).toMatchObject({
    item_patches: [{}, { kind: 'read_state', read_state: 'read' }],
  });
  recaps.edit(account, recap, recap.updated_at, { title: 'Monday', summary: 'All is well.', body: '' });
  expect(await act(snapshot, { action: 'remove', ...naming(standup) })).toMatchObject({ status: 'stale_target' });

  // The sidebar shows the routine's chat as unread as long as it holds something new.
  const isChatUnread = () => chats.findOfRoutine(account, id)?.is_unread === 1;
  const markAll = { action: 'mark_routine_read', routine_id: id };
  await act(snapshot, { action: 'opened', ...naming(first) });
  expect(isChatUnread()).toBe(true);
  await act(snapshot, markAll, 'once');
  expect([routines.find(account, id)?.unviewed, isChatUnread()]).toEqual([false, false]);
  find(id, 'Third', NOON + 2);
  await act(snapshot, markAll, 'once');
  expect(routines.find(account, id)?.unviewed).toBe(true);
  expect(first).toMatchObject({ read_state: 'unread' });

  const latest = feed.read({ account });
  await act(latest, { action: 'opened', ...naming(itemOf(latest, 'Third')) });
  expect(isChatUnread()).toBe(false);
});

it('puts reminders aside until their task needs the user anew', async () => {
  const { tasks } = context;
  const task = tasks.setStatus(addTask('hotels'), 'needs_you', { questions: 1 });
  tasks.setStatus(addTask('trains'), 'needs_you', { questions: 1 });
  const snapshot = feed.read({ account });
  const { dismiss_scope, need_you } = snapshot.pinned;
  expect(need_you).toHaveLength(2);
  expect(await act(snapshot, { action: 'dismiss_need_you', dismiss_scope })).toMatchObject({
    status: 'applied',
    pinned: { need_you: null },
  });
  expect(await act(snapshot, { action: 'dismiss_need_you', dismiss_scope })).toMatchObject({ status: 'stale_target' });
  tasks.setStatus(tasks.setStatus(task, 'in_progress'), 'needs_you', { questions: 2 });
  expect(feed.read({ account }).pinned.need_you).toMatchObject([{ target: { task_id: String(task.id) } }]);
});

it('finds what a message is about only while that says the same', async () => {
  const { recaps, chats } = context;
  const { id } = addRoutine('News');
  find(id, 'This is new:\n\n- <quote>Rain</quote>', NOON);
  const recap = recaps.change(addSession('Standup', NOON), { status: 'ready', summary: 'All is well.' });
  const { items } = feed.read({ account });
  const [result, about] = items.map(({ chat }) =>
    JSON.stringify(chat?.kind === 'recap' ? chat.recap : chat?.kind === 'delivery' && chat.delivery),
  );
  const findNamed = (json = '') => findHomeContent(account, json, context);
  expect([findNamed(result)?.kind, findNamed(about)?.kind, findNamed('{"kind":"recap"}'), findNamed('{')]).toEqual([
    'result',
    'recap',
    undefined,
    undefined,
  ]);
  const opened = findNamed(result) as DeliveryContent;
  expect(await readDelivery(account, opened, undefined, context)).toMatchObject({ title: 'This is new', body: '- <quote>Rain</quote>' });
  recaps.change(recap, { summary: 'Nothing is well.' });
  chats.delete(chats.findOfRoutine(account, id)!);
  expect([findNamed(result), findNamed(about)]).toEqual([undefined, undefined]);
});

it('has pages look again when something that it shows was changed elsewhere', async () => {
  home(context);
  const { todos, chats } = context;
  const isTold = () => vi.waitFor(() => expect(events.map(({ module }) => module)).toContain('insight'), { timeout: 5000 });
  feed.read({ account });
  const todo = todos.create(account, { content: 'Call the bank' });
  todos.update(account, todo.id_str, { content: 'Call Anna' });
  await isTold();
  events = [];
  chats.delete(chats.create(account, { type: 'listening_chat' }));
  await isTold();
});

it('can be read while the disk is full', async () => {
  find(addRoutine('News').id, 'It rains.', NOON);
  context.store.pragma('max_page_count = 1');
  for (let count = 0; count < 100; count++) expect(titles(feed.read({ account }))).toEqual(['It rains.']);
  const lost = feed.read({ account }).snapshot_id;
  expect(await feed.check({ account }, lost)).toMatchObject({ replacement_snapshot: { items: [{}] } });
});
