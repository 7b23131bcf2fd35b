import type { HomeDeliveryAnswer, HomeFeedItem, HomeRoutineOutput } from '../../../common/home-feed.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import type { HomeChatOpening } from '../chats/navigation.ts';
import {
  type HomeListeningPlace,
  homeListeningChatOpening,
  homeListeningDelivery,
  homeListeningPlace,
  homeRoutineChatOpening,
  homeRoutineChatOwner,
  listeningChatOpening,
  locateDelivery,
} from '../chats/openings.ts';
import type { HomeFeedStore } from '../feed/home-feed-store.ts';
import type { HomeOpener } from './opener.ts';
import { type HomeWays, homeContextOf, openHomeChat } from './ways.ts';

const BODY = { kind: 'body' } as const;

/** Opens what routines have found where they have said it: in their own chats, or in the session in which they listened. */
export class HomeChatOpener {
  readonly #feed: HomeFeedStore;
  readonly #opener: HomeOpener;
  readonly #ways: { readonly current: HomeWays };

  constructor(feed: HomeFeedStore, opener: HomeOpener, ways: { readonly current: HomeWays }) {
    this.#feed = feed;
    this.#opener = opener;
    this.#ways = ways;
  }

  /** With `quote`, the next message there is about the item. Answers false where the item must open elsewhere. */
  async openRoutineChat(item: HomeFeedItem, quote: boolean): Promise<boolean> {
    const owner = homeRoutineChatOwner(item);
    const { snapshot } = this.#feed.getSnapshot();
    if (!owner || !snapshot) return false;
    const { filter, routine_id = '' } = snapshot;
    return this.#open(
      homeRoutineChatOpening({
        ...{ item, owner, quote, receipt: this.readReceipt(item), home: homeContextOf(this.#ways.current, owner.routine_id) },
        scope: filter === 'routine' ? { filter, routine_id } : { filter: 'all' },
      }),
    );
  }

  /** Answers false where the item wasn't found in a session. */
  async openListeningChat(item: HomeFeedItem): Promise<boolean> {
    const delivery = homeListeningDelivery(item);
    if (!delivery) return false;
    const answer = await this.#readDelivery(delivery);
    // Something else was opened meanwhile.
    if (!answer) return true;
    const place = homeListeningPlace(answer.listening_navigation);
    if (!place) return false;
    const receipt = this.#opener.receiptFor({ kind: 'delivery', delivery, tab: 'body', anchor: BODY }, item);
    if (place.kind === 'timeline') {
      this.#openTimeline(place, receipt);
      return true;
    }
    const opening = homeListeningChatOpening({ item, place, receipt });
    return opening !== null && this.#open(opening);
  }

  /** Opens what a routine has found in a session that is an item itself. */
  async openRoutineOutput(item: HomeFeedItem, routineId: string): Promise<void> {
    const outputs = 'routine_outputs' in item ? item.routine_outputs : [];
    const output = outputs.find(({ routine_id }) => routine_id === routineId);
    if (output?.target.delivery.kind !== 'routine_delivery') return;
    const { delivery, anchor, chat_id, message_id } = output.target;
    if (chat_id !== null) return void (await this.#openOutput(output, chat_id, message_id));
    const answer = await this.#readDelivery(delivery);
    if (!answer) return;
    const place = homeListeningPlace(answer.listening_navigation);
    if (place?.kind === 'timeline') this.#openTimeline(place, null);
    else if (place) await this.#open(listeningChatOpening(delivery, place, output.title, anchor));
    else await this.#openOutput(output, answer.chat_id, message_id ?? answer.message_id);
  }

  /** Says that the user has seen the result in its routine's chat. */
  readReceipt({ kind, item_id, ...item }: HomeFeedItem) {
    if (kind !== 'routine_delivery' || !('delivery' in item) || item.delivery.kind !== 'routine_delivery') return null;
    const { routine_id, delivery_id } = item.delivery;
    return this.#feed.capture({ action: 'mark_routine_read', routine_id, trigger: 'routine_chat_opened', delivery_id }, item_id);
  }

  #open(opening: HomeChatOpening): Promise<boolean> {
    return openHomeChat(this.#ways.current, opening);
  }

  #openOutput({ routine_id, title, icon_url, target }: HomeRoutineOutput, chatId: number | null | undefined, messageId?: number | null) {
    const home = homeContextOf(this.#ways.current, routine_id, title);
    return this.#open({
      ...{ routineId: routine_id, chatId: chatId ?? null, home: icon_url ? { iconUrl: icon_url, ...home } : home },
      locate: locateDelivery(messageId, title, target.delivery, target.anchor),
    });
  }

  #openTimeline({ listeningChatId, seq }: Extract<HomeListeningPlace, { kind: 'timeline' }>, receipt: HomeReceipt): void {
    const page = { routeId: 'recap', listeningChatId } as const;
    this.#opener.openPage(page, receipt, { timeline: seq === null ? {} : { seq } }, { ...page, initialTab: 'timeline' });
  }

  #readDelivery(delivery: HomeRoutineOutput['target']['delivery']): Promise<HomeDeliveryAnswer | undefined> {
    return this.#opener.read((signal) => zeluServerSdk.forYou.homeDelivery({ delivery, anchor: BODY }, { signal }));
  }
}

type HomeReceipt = ReturnType<HomeOpener['receiptFor']>;
