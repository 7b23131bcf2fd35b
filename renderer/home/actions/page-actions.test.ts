// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import type { HomeDeliveryAnswer, HomeFeedActionResult, HomeFeedItem, HomeFeedSnapshot } from '../../../common/home-feed.ts';
import { idleListeningState } from '../../../common/listening.ts';
import { ZeluApiError } from '../../../common/server/errors.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { startI18n } from '../../i18n/language.ts';
import { toastQueue } from '../../ui/notices/toast-queue.ts';
import type { AskZeluOptions } from '../../workspace/ask-zelu.ts';
import { type HandoffPage, peekHomeDetailHandoff } from '../../workspace/home-handoff.ts';
import type { HomeChatOpening, HomeChatOutcome } from '../chats/navigation.ts';
import { HomeFeedStore } from '../feed/home-feed-store.ts';
import type { HomeListAction } from '../records.ts';
import { HomeOpener } from './opener.ts';
import { HomePageActions, type HomeSurroundings } from './page-actions.ts';

startI18n();

const body = { kind: 'body' } as const;
const news = { kind: 'routine_delivery', routine_id: 'news', delivery_id: 'd1' } as const;
const errand = { kind: 'task_result', task_id: 't1' } as const;
const recap = { kind: 'recap', recording: { namespace: 'listening', listening_chat_id: 7 }, recap_id: '', display_revision: 3 } as const;
const file = { artifact_id: 'f1', kind: 'file', title: 'Plan.md', target: { kind: 'resource', resource_id: 'r1' } } as const;
const todo = { artifact_id: 'todo-1', kind: 'todo', title: 'Call', target: { kind: 'todo' } } as const;
const question = { label: 'Who drives?', action: 'zelu://action/message?text=Who+drives%3F' };

const item = (item_id: string, fields: object) =>
  ({ item_id, title: item_id, content_revision: 1, lifecycle_id: 'l', ...fields }) as unknown as HomeFeedItem;
const deliveryItem = (id: string, delivery: typeof news | typeof errand, chat: object, fields: object = {}) =>
  item(id, {
    ...{ kind: delivery.kind, delivery, detail: { kind: 'delivery', delivery, tab: 'body' } },
    ...{ chat: { kind: 'delivery', delivery, anchor: body, chat_id: null, ...chat }, ...fields },
  });
const owned = { owner_routine: { routine_id: 'news', chat_id: 5 }, routine_chat_navigation: true };
const output = {
  routine_id: 'news',
  title: 'Rain',
  icon_url: null,
  target: { delivery: news, anchor: body, chat_id: null, message_id: null },
};
const snapshot = {
  ...{ snapshot_id: 's1', filter: 'all', next_cursor: null, entries: {}, routine_filter_options: null },
  pinned: {
    need_you: [{ reminder_id: 'n1', title: '', target: { kind: 'task', task_id: 't9' }, owner_routine: null }],
    dismiss_scope: null,
  },
  items: [
    deliveryItem('found', news, { chat_id: 5, chat_type: 'routine_chat' }, { primary_artifact: file }),
    deliveryItem('told', news, { chat_id: 5, message_id: 12 }, { ...owned, primary_artifact: file }),
    deliveryItem('heard', news, {}, { listening_navigation: { listening_chat_id: 7 } }),
    deliveryItem('due', news, {}, { primary_artifact: todo }),
    deliveryItem('done', errand, {}, { primary_artifact: file }),
    item('met', { kind: 'listening', detail: recap, chat: { kind: 'recap', recap }, preview: [{ kind: 'next_steps', items: [question] }] }),
    item('session', { kind: 'listening', phase: 'recap_ready', chat: null, routine_outputs: [output] }),
    item('live', { kind: 'listening', phase: 'listening', detail: recap, recording: recap.recording, chat: null }),
  ],
} as unknown as HomeFeedSnapshot;

const { forYou } = zeluServerSdk;
const read = vi.spyOn(forYou, 'homeFeed');
const act = vi.spyOn(forYou, 'homeFeedAction');
const deliver = vi.spyOn(forYou, 'homeDelivery');
const calls: unknown[] = [];
const note =
  (name: string) =>
  (...args: unknown[]) =>
    void calls.push([name, ...args]);

const observe = vi.fn();
const openChat = vi.fn(async (_opening: HomeChatOpening): Promise<HomeChatOutcome> => 'opened');

let feed: HomeFeedStore;
let opener: HomeOpener;
let actions: HomePageActions;
const settle = () => new Promise((resolve) => setTimeout(resolve));
const perform = async (action: HomeListAction) => {
  actions.perform(action);
  await settle();
};
const notices = () => toastQueue.getSnapshot().map(({ content }) => content.title);
const answer = (status: string) => ({ status, base_snapshot_id: 's1', item_patches: [] }) as HomeFeedActionResult;

beforeEach(async () => {
  calls.length = 0;
  toastQueue.clear();
  read.mockReset().mockResolvedValue(snapshot);
  openChat.mockReset();
  observe.mockReset();
  act.mockReset().mockResolvedValue(answer('applied'));
  deliver.mockReset().mockResolvedValue({ title: 'Found', artifacts: [], resolved_artifact: null });
  const around = {
    ...{ onOpenRoute: note('open'), onAskZelu: note('ask'), onSendChatMessage: note('send'), onOpenListening: note('listen') },
    ...{ openMyTodos: async () => note('todos')(), listening: idleListeningState, routines: new Map([['news', { name: 'News' }]]) },
    ...{ navigation: { open: openChat }, visit: { observe }, enableSuggestion: async (id: string) => note('enable')(id) },
  } as unknown as HomeSurroundings;
  feed = new HomeFeedStore();
  opener = new HomeOpener(feed, { current: around });
  actions = new HomePageActions(feed, opener, { current: around });
  feed.start();
  await settle();
});

const recapPage = { routeId: 'recap', listeningChatId: 7 } as const;
it.each<[HomeListAction, unknown[]]>([
  [{ type: 'openItem', itemId: 'done' }, ['open', { routeId: 'task', taskId: 't1' }]],
  [{ type: 'openArtifact', itemId: 'done', artifactId: 'f1' }, ['open', { routeId: 'resource', resourceId: 'r1' }]],
  [{ type: 'openArtifact', itemId: 'due', artifactId: 'todo-1' }, ['todos']],
  [{ type: 'viewDocument', itemId: 'met' }, ['open', recapPage]],
  [{ type: 'openReminder', reminderId: 'n1' }, ['open', { routeId: 'task', taskId: 't9' }]],
  [{ type: 'tapPinned', pinnedId: 'n1' }, ['todos']],
  [{ type: 'openCalendar' }, ['open', { routeId: 'recap-list' }]],
  [
    { type: 'performPreviewAction', itemId: 'met', actionId: '0:0' },
    ['send', 'Who drives?', expect.objectContaining({ newSession: true, refer: expect.objectContaining({ home_content: recap }) })],
  ],
])('%o leads there', async (action, call) => {
  await perform(action);
  expect(calls).toEqual([call]);
});

it('tells which items were worth a press', async () => {
  await perform({ type: 'openItem', itemId: 'done' });
  await perform({ type: 'adoptSuggestion', suggestionId: 'draft' });
  expect(observe.mock.calls).toEqual([
    ['done', { target: 'detail' }],
    ['draft', { target: 'adopt' }],
  ]);
});

it('counts what it opens as opened once the user has seen it', async () => {
  await perform({ type: 'openItem', itemId: 'found' });
  expect(deliver.mock.calls[0]?.[0]).toEqual({ delivery: news });
  expect([opener.getSnapshot()?.title, act.mock.calls.length]).toEqual(['Found', 0]);
  opener.seen();
  opener.seen();
  expect(act.mock.calls.map(([request]) => request)).toMatchObject([{ action: 'opened', item_id: 'found', target: { tab: 'body' } }]);
  await perform({ type: 'openItem', itemId: 'met' });
  peekHomeDetailHandoff(recapPage as HandoffPage)?.onShown?.();
  expect(act.mock.lastCall?.[0]).toMatchObject({ action: 'opened', item_id: 'met', target: recap });
});

const newsChat = { routineId: 'news', chatId: 5, home: { title: 'News' } };
const atMessage = { messageId: '12', fallback: { title: 'told', receipt: null, target: { delivery: news, anchor: body } } };
const artifact = { kind: 'artifact', artifact_id: 'f1' } as const;
it.each<[HomeListAction, object]>([
  [
    { type: 'openAvatar', itemId: 'told' },
    { ...newsChat, reference: undefined, locate: atMessage },
  ],
  [
    { type: 'openItem', itemId: 'told' },
    { ...newsChat, reference: undefined, locate: atMessage },
  ],
  [
    { type: 'chat', itemId: 'told' },
    { ...newsChat, reference: { title: 'told' }, locate: atMessage },
  ],
  [
    { type: 'viewAllArtifacts', itemId: 'told' },
    { ...newsChat, artifacts: true },
  ],
  [
    { type: 'openArtifact', itemId: 'told', artifactId: 'f1' },
    { ...newsChat, detail: { title: 'told', target: { anchor: artifact } } },
  ],
])('%o opens the routine’s chat, or else what there is without it', async (action, opening) => {
  await perform(action);
  expect(openChat.mock.calls).toMatchObject([[opening]]);
  expect([calls, deliver.mock.calls]).toEqual([[], []]);
  openChat.mockResolvedValueOnce('unavailable').mockResolvedValueOnce('unavailable');
  await perform(action);
  expect(calls.length + deliver.mock.calls.length).toBe(1);
});

it('counts a result as read once its chat shows', async () => {
  await perform({ type: 'openItem', itemId: 'told' });
  expect(act).not.toHaveBeenCalled();
  await openChat.mock.calls[0]?.[0].onPresented?.(new AbortController().signal);
  expect(act.mock.calls).toMatchObject([[{ action: 'mark_routine_read', trigger: 'routine_chat_opened', delivery_id: 'd1' }, {}]]);
});

it.each<[string, object, unknown]>([
  ['on its timeline', { listening_chat_id: 7, timeline_seq: 9, message_id: 4 }, { routeId: 'recap', initialTab: 'timeline' }],
  ['in its chat', { listening_chat_id: 7, message_id: 4 }, { chatId: 7, chatType: 'listening_chat', locate: { messageId: '4' } }],
])('opens what was found in a session %s', async (_, listening_navigation, place) => {
  deliver.mockResolvedValue({ title: '', artifacts: [], resolved_artifact: null, listening_navigation });
  for (const action of [
    { type: 'openItem', itemId: 'heard' },
    { type: 'openRoutineReference', itemId: 'session', routineId: 'news' },
  ] as const) {
    await perform(action);
    expect([...calls.splice(0).map((call) => (call as unknown[])[1]), ...openChat.mock.calls.splice(0).flat()]).toMatchObject([place]);
  }
  expect(peekHomeDetailHandoff(recapPage as HandoffPage)?.timeline ?? { seq: 9 }).toEqual({ seq: 9 });
});

it('shows only what was pressed last, and nothing once it was closed', async () => {
  const answers: ((answer: HomeDeliveryAnswer) => void)[] = [];
  deliver.mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
  for (const itemId of ['found', 'due']) await perform({ type: 'openItem', itemId });
  for (const [place, resolve] of answers.entries()) resolve({ title: `${place}`, artifacts: [], resolved_artifact: null });
  await settle();
  expect(opener.getSnapshot()?.title).toBe('1');
  await perform({ type: 'openItem', itemId: 'found' });
  opener.close();
  answers[2]?.({ title: '2', artifacts: [], resolved_artifact: null });
  await settle();
  expect([opener.getSnapshot(), notices()]).toEqual([null, []]);
});

it('asks about a result in its routine’s chat, and counts it as read there once', async () => {
  await perform({ type: 'chat', itemId: 'found', anchor: { left: 1, top: 2 } });
  const [, , options] = calls[0] as [string, string, AskZeluOptions];
  expect(options).toMatchObject({ session: { chatId: 5, chatType: 'routine_chat' }, home: { title: 'News', anchor: { left: 1 } } });
  expect(options.refer).toEqual({ home_content: { ...news, anchor: body } });
  options.onPresented?.();
  options.onPresented?.();
  expect(act.mock.calls.map(([request]) => request)).toMatchObject([{ action: 'mark_routine_read', trigger: 'routine_chat_opened' }]);
  read.mockResolvedValue({ ...snapshot, items: [item('found', { title: 'Newer', chat: { kind: 'recap', recap } })] });
  expect(await options.home?.refreshReference?.()).toBeUndefined();
  for (const itemId of ['due', 'done', 'met']) await perform({ type: 'chat', itemId });
  expect(calls.slice(1).map((call) => (call as [string, string, AskZeluOptions])[2].sessionRequest)).toEqual([
    { chatType: 'routine_chat', routineId: 'news' },
    { chatType: 'task_chat', taskId: 't1' },
    { chatType: 'main_chat' },
  ]);
});

const stale = new ZeluApiError({ code: 1, message: '', status: 200, data: { reason: 'stale_target' } });
it.each<[string, () => void, HomeListAction, string[]]>([
  [
    'changed meanwhile',
    () => act.mockResolvedValue(answer('stale_target')),
    { type: 'remove', itemId: 'met' },
    ['This content has changed. Refresh and open it again.'],
  ],
  [
    'gone',
    () => deliver.mockRejectedValue(stale),
    { type: 'openItem', itemId: 'found' },
    ['This content has changed. Refresh and open it again.'],
  ],
  [
    'out of reach',
    () => deliver.mockRejectedValue(new Error('offline')),
    { type: 'openItem', itemId: 'found' },
    ['Couldn’t load your home'],
  ],
  [
    'not to be refreshed',
    () => read.mockRejectedValue(new Error('offline')),
    { type: 'selectFilter', filterId: 'news' },
    ['Couldn’t refresh. Try again later.'],
  ],
  ['filtered so already', () => read.mockRejectedValue(new Error('offline')), { type: 'selectFilter', filterId: 'all' }, []],
  ['no session of this device', () => {}, { type: 'openItem', itemId: 'live' }, ['Content unavailable']],
])('says what is %s', async (_, prepare, action, said) => {
  prepare();
  await perform(action);
  expect(notices()).toEqual(said);
});
