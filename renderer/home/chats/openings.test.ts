import { afterEach, expect, it, vi } from 'vitest';
import type { HomeDeliveryItem, HomeFeedSnapshot } from '../../../common/home-feed.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { homeListeningPlace, homeRoutineChatDetailTarget, homeRoutineChatOwner, refreshReference } from './openings.ts';

const timeline = (seq: number | null) => ({ kind: 'timeline', listeningChatId: 5, seq });
const chat = (messageId: number | null) => ({ kind: 'chat', listeningChatId: 5, messageId });

it.each<[HomeDeliveryItem['listening_navigation'], unknown]>([
  [undefined, null],
  [{ listening_id: 3, timeline_seq: 9 }, null],
  [{ listening_chat_id: 5, listening_id: 3, timeline_seq: 9, message_id: 4 }, timeline(9)],
  [{ listening_chat_id: 5, listening_id: 3, timeline_seq: 0, message_id: 4 }, chat(4)],
  [{ listening_chat_id: 5, listening_id: 3 }, timeline(null)],
  [{ listening_chat_id: 5 }, chat(null)],
])('finds the place in a session: %o', (navigation, place) => {
  expect(homeListeningPlace(navigation)).toEqual(place);
});

const result = (owner_routine: object, fields: object = {}) =>
  ({
    ...{ kind: 'task_result', item_id: 'i', title: 'Trip', delivery: { kind: 'task_result', task_id: 't' }, owner_routine },
    ...{ chat: { kind: 'delivery', delivery: { kind: 'task_result', task_id: 't' }, anchor: { kind: 'body' }, chat_id: 4 }, ...fields },
  }) as HomeDeliveryItem;

it('shows a routine’s task itself beside the routine’s chat, but its files as they were told', () => {
  const item = result({ routine_id: 'r', chat_id: null });
  const owner = homeRoutineChatOwner(item);
  expect(owner).toEqual({ routine_id: 'r', chat_id: 4 });
  const body = { kind: 'delivery', delivery: item.delivery, tab: 'body' } as const;
  const file = { ...body, anchor: { kind: 'artifact', artifact_id: 'a' } } as const;
  expect(homeRoutineChatDetailTarget(item, body, owner)).toEqual({ kind: 'task', task_id: 't' });
  expect(homeRoutineChatDetailTarget(item, file, owner)).toBe(file);
  expect(homeRoutineChatDetailTarget(item, body, null)).toBe(body);
});

afterEach(() => void vi.restoreAllMocks());

it('reads an item again wherever it stands by now, unless it is another routine’s', async () => {
  const owner = { routine_id: 'r', chat_id: null };
  const pages = new Map<string, object>([
    ['', { items: [], next_cursor: 'a' }],
    ['a', { items: [], next_cursor: 'b' }],
    ['b', { items: [result(owner)], next_cursor: null }],
  ]);
  const read = vi.spyOn(zeluServerSdk.forYou, 'homeFeed').mockImplementation(async (request) => {
    const cursor = 'cursor' in request ? request.cursor : '';
    return { snapshot_id: 's', ...pages.get(cursor) } as HomeFeedSnapshot;
  });
  expect(await refreshReference(result(owner), owner, { filter: 'all' })).toMatchObject({ title: 'Trip' });
  expect(await refreshReference(result(owner), { ...owner, routine_id: 'other' }, { filter: 'all' })).toBeUndefined();
  pages.set('b', { items: [], next_cursor: 'a' });
  read.mockClear();
  expect(await refreshReference(result(owner), owner, { filter: 'all' })).toBeUndefined();
  expect(read).toHaveBeenCalledTimes(3);
});
