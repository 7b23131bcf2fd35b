// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type ChatListBatch, ChatReplyState, ChatSummary } from '../../common/services/chat/chat.ts';
import { FakeChatBridge } from '../../tests/support/chat-bridge.ts';
import { applyChatListBatch, ChatListStore, toSummaryVM } from './chat-list.ts';

const changed = (chatId: string, others: Partial<ChatSummary> = {}): ChatListBatch['events'][number] => ({
  kind: { $case: 'summaryChanged', summaryChanged: { summary: ChatSummary.create({ chatId, ...others }) } },
});
const removed = (chatId: string): ChatListBatch['events'][number] => ({ kind: { $case: 'summaryRemoved', summaryRemoved: { chatId } } });
const { CHAT_REPLY_STATE_UNREAD: UNREAD } = ChatReplyState;

let bridge: FakeChatBridge;
let list: ChatListStore;
const ids = () => list.getSnapshot().sessions.map(({ chatId }) => chatId);

beforeEach(() => {
  vi.useFakeTimers();
  // Installed before the list opens, because the store looks for the bridge in window.zelu when
  // its stream calls for it.
  bridge = new FakeChatBridge().install();
  list = new ChatListStore();
  list.open();
});
afterEach(() => {
  list.close();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

it('lists pinned chats first, then by activity, then by id', () => {
  const events = [
    changed('1', { lastActiveAt: 9 }),
    changed('2', { lastActiveAt: 9 }),
    changed('3', { pinned: true }),
    changed('4'),
    changed('abc'),
  ];
  const entries = applyChatListBatch([], { events });
  // Chat 3 is pinned. Chats 2 and 1 tie at 9, so the higher id leads, and 4 has no activity. "abc"
  // is no number and gets no row.
  expect(entries.map(({ chatId }) => chatId)).toEqual([3, 2, 1, 4]);
  const next = applyChatListBatch(entries, {
    events: [removed('3'), removed('99'), changed('4', { title: 'a' }), changed('4', { title: 'b' })],
  });
  // The rows are now 2, 1 and 4. Removing the unlisted 99 changes nothing, and of two changes to
  // chat 4 the later one holds.
  expect(next.map(({ title }) => title)).toEqual(['', '', 'b']);
});

it('names a routine only where it has a name', () => {
  expect(toSummaryVM(ChatSummary.create({ chatId: '1', routineId: 'r' }))).not.toHaveProperty('routine');
  expect(toSummaryVM(ChatSummary.create({ chatId: '1', routineId: 'r', routineName: 'Brief' }))?.routine?.name).toBe('Brief');
});

it('keeps its rows over a lost stream, until the next one tells them anew', async () => {
  bridge.lists.send({ events: [changed('1'), changed('2')] });
  bridge.lists.fail();
  expect(ids()).toEqual([2, 1]);
  // Gives the stream the chance to begin anew. The batch after it counts as a first one, so chat
  // 1, which it doesn't name, is dropped.
  await vi.advanceTimersByTimeAsync(0);
  bridge.lists.send({ events: [changed('2')] });
  expect(ids()).toEqual([2]);
});

it('marks a chat as read once, and again only after a failure or a new answer', async () => {
  bridge.lists.send({ events: [changed('1', { replyState: UNREAD })] });
  const { markRead } = list.getSnapshot();
  bridge.markSessionRead.mockResolvedValueOnce({ ok: false });
  // The second call comes while the first is still waiting. The chat is already marked then, so
  // the bridge hears of it once.
  for (const _ of [1, 2]) markRead(1);
  await vi.advanceTimersByTimeAsync(0);
  expect(bridge.markSessionRead).toHaveBeenCalledTimes(1);
  // The failure has taken the mark away, so this call goes out. Its success keeps the mark, and
  // the next call is ignored although the row still shows as unread.
  markRead(1);
  await vi.advanceTimersByTimeAsync(0);
  markRead(1);
  expect(bridge.markSessionRead).toHaveBeenCalledTimes(2);
  // A batch in which the chat isn't unread clears the mark, so the unread state after it counts as
  // a new answer.
  bridge.lists.send({ events: [changed('1')] });
  bridge.lists.send({ events: [changed('1', { replyState: UNREAD })] });
  markRead(1);
  expect(bridge.markSessionRead).toHaveBeenCalledTimes(3);
});
