import type {
  HomeAnchor,
  HomeDelivery,
  HomeDeliveryItem,
  HomeDetailTarget,
  HomeFeedActionRequest,
  HomeFeedItem,
  HomeFeedReadRequest,
  HomeFeedSnapshot,
  HomeFilter,
  HomeRoutineOwner,
} from '../../../common/home-feed.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import type { HomeContext, HomeReference } from '../../workspace/ask-zelu.ts';
import type { HomeChatOpening } from './navigation.ts';

/** In which chat an item of the home page belongs, and where in it. */

type RoutineDelivery = Extract<HomeDelivery, { kind: 'routine_delivery' }>;
type ListeningNavigation = HomeDeliveryItem['listening_navigation'];

/** The server sends 0 where it knows nothing. */
const positive = (value: number | null | undefined): number | undefined =>
  Number.isSafeInteger(value) && Number(value) > 0 ? Number(value) : undefined;

const deliveryChatOf = ({ chat }: HomeFeedItem) => (chat?.kind === 'delivery' ? chat : undefined);

// Routines

/** The routine in whose chat the item belongs. */
export function homeRoutineChatOwner(item: HomeFeedItem): HomeRoutineOwner | null {
  const routine_id = owningRoutine(item);
  if (!routine_id || !('owner_routine' in item)) return null;
  return { routine_id, chat_id: item.owner_routine?.chat_id ?? deliveryChatOf(item)?.chat_id ?? null };
}

function owningRoutine(item: HomeFeedItem): string | undefined {
  if (item.kind === 'task_result') return deliveryChatOf(item)?.owner_routine_id ?? item.owner_routine?.routine_id;
  if (item.kind !== 'routine_delivery' || !item.routine_chat_navigation) return undefined;
  return item.delivery.kind === 'routine_delivery' ? item.delivery.routine_id : undefined;
}

/** What came of a routine's task is the task itself, but for its files. */
export function homeRoutineChatDetailTarget(
  item: HomeFeedItem | undefined,
  target: HomeDetailTarget,
  owner: HomeRoutineOwner | null,
): HomeDetailTarget {
  if (!owner || item?.kind !== 'task_result' || item.delivery.kind !== 'task_result' || target.kind !== 'delivery') return target;
  const { task_id } = item.delivery;
  const isSame = target.delivery.kind === 'task_result' && target.delivery.task_id === task_id && task_id.trim() !== '';
  return isSame && target.anchor?.kind !== 'artifact' ? { kind: 'task', task_id } : target;
}

export function homeRoutineChatReference(item: HomeFeedItem, { routine_id }: HomeRoutineOwner): HomeReference | undefined {
  const chat = deliveryChatOf(item);
  if (!chat) return undefined;
  const { delivery, anchor } = chat;
  const home_content = { ...delivery, anchor, ...(delivery.kind === 'task_result' && { owner_routine_id: routine_id }) };
  return { title: item.title, refer: { home_content } };
}

/** Reads the item again, wherever in the feed it stands by now. What home shows stays the same. */
export async function refreshReference(
  { item_id }: HomeFeedItem,
  owner: HomeRoutineOwner,
  scope: HomeFilter,
): Promise<HomeReference | undefined> {
  const read = (request: HomeFeedReadRequest) => zeluServerSdk.forYou.homeFeed(request) as Promise<Partial<HomeFeedSnapshot>>;
  const followed = new Set<string>();
  let page = await read({ mode: 'snapshot', reason: 'user_refresh', ...scope });
  const { snapshot_id } = page;
  while (snapshot_id && page.snapshot_id === snapshot_id) {
    const item = page.items?.find((each) => each.item_id === item_id);
    if (item) return homeRoutineChatOwner(item)?.routine_id === owner.routine_id ? homeRoutineChatReference(item, owner) : undefined;
    const cursor = page.next_cursor;
    if (!cursor || followed.has(cursor)) return undefined;
    followed.add(cursor);
    page = await read({ mode: 'snapshot', cursor });
  }
  return undefined;
}

/** Begins at a message. What it said opens beside the chat where the message has gone. */
export const locateDelivery = (
  messageId: number | null | undefined,
  title: string,
  delivery: HomeDelivery,
  anchor: HomeAnchor = { kind: 'body' },
): NonNullable<HomeChatOpening['locate']> => ({
  messageId: messageId ? String(messageId) : null,
  fallback: { title, receipt: null, target: { kind: 'delivery', delivery, tab: 'body', anchor } },
});

interface RoutineChatOptions {
  readonly item: HomeFeedItem;
  readonly owner: HomeRoutineOwner;
  /** The next message is about the item. */
  readonly quote: boolean;
  readonly receipt: HomeFeedActionRequest | null;
  readonly home: HomeContext;
  /** What home shows. */
  readonly scope: HomeFilter;
}

export function homeRoutineChatOpening(options: RoutineChatOptions): HomeChatOpening {
  const { item, owner, quote, receipt, home, scope } = options;
  const chat = item.kind === 'routine_delivery' ? deliveryChatOf(item) : undefined;
  return {
    routineId: owner.routine_id,
    chatId: owner.chat_id,
    reference: quote ? homeRoutineChatReference(item, owner) : undefined,
    ...(chat && { locate: locateDelivery(chat.message_id, item.title, chat.delivery, chat.anchor) }),
    home: { ...home, refreshReference: () => refreshReference(item, owner, scope) },
    onPresented: sendingOf(receipt),
  };
}

/** Not through the feed, which rests while the chat covers the home page. */
const sendingOf = (receipt: HomeFeedActionRequest | null): HomeChatOpening['onPresented'] =>
  receipt ? (signal) => zeluServerSdk.forYou.homeFeedAction(receipt, { signal }) : undefined;

// Listening sessions

/** Something that a routine has found while Zelu listened. */
export function homeListeningDelivery(item: HomeFeedItem): RoutineDelivery | null {
  if (item.kind !== 'routine_delivery' || item.routine_chat_navigation || item.delivery.kind !== 'routine_delivery') return null;
  const { listening_chat_id, listening_id } = item.listening_navigation ?? {};
  return positive(listening_chat_id) || positive(listening_id) ? item.delivery : null;
}

/** Where in a session something was found: on its timeline, or else in its chat. */
export type HomeListeningPlace =
  | { readonly kind: 'timeline'; readonly listeningChatId: number; readonly seq: number | null }
  | { readonly kind: 'chat'; readonly listeningChatId: number; readonly messageId: number | null };

export function homeListeningPlace(navigation: ListeningNavigation): HomeListeningPlace | null {
  const listeningChatId = positive(navigation?.listening_chat_id);
  if (!navigation || !listeningChatId) return null;
  const seq = positive(navigation.timeline_seq);
  const messageId = positive(navigation.message_id);
  if (seq || (!messageId && positive(navigation.listening_id))) return { kind: 'timeline', listeningChatId, seq: seq ?? null };
  return { kind: 'chat', listeningChatId, messageId: messageId ?? null };
}

interface ListeningChatOptions {
  readonly item: HomeFeedItem;
  readonly place: Extract<HomeListeningPlace, { kind: 'chat' }>;
  readonly receipt: HomeFeedActionRequest | null;
}

export function homeListeningChatOpening({ item, place, receipt }: ListeningChatOptions): HomeChatOpening | null {
  const delivery = homeListeningDelivery(item);
  return delivery && { ...listeningChatOpening(delivery, place, item.title), onPresented: sendingOf(receipt) };
}

export const listeningChatOpening = (
  delivery: RoutineDelivery,
  { listeningChatId, messageId }: ListeningChatOptions['place'],
  title: string,
  anchor?: HomeAnchor,
): HomeChatOpening => ({
  ...{ routineId: delivery.routine_id, chatId: listeningChatId, chatType: 'listening_chat' },
  ...(messageId && { locate: locateDelivery(messageId, title, delivery, anchor) }),
});
