import type { HomeDetailTarget, HomeFeedActionRequest, HomeViewedTarget } from '../../../common/home-feed.ts';
import { ChatValue } from '../../chat/chat-value.ts';
import type { HomeContext, HomeReference } from '../../workspace/ask-zelu.ts';
import type { RouteDetailTarget } from '../../workspace/navigation/targets.ts';
import { routeDetailTargetToUrl } from '../../workspace/navigation/urls.ts';

/** What the workspace shows. */
export interface HomeChatLocation {
  /** Names the page. */
  readonly key: number;
  readonly url: string;
  /** Nothing covers the whole workspace. */
  readonly visible: boolean;
  readonly askPanelOpen: boolean;
}

/** Something of the home page that is shown beside a chat. Two of them are never the same, however much they are alike. */
export interface HomeChatDetail {
  readonly title: string;
  readonly target: Extract<HomeDetailTarget, { kind: 'delivery' | 'task' | 'resource' }>;
  /** Is sent once the user has seen it. */
  readonly receipt: HomeFeedActionRequest | null;
  /** Is sent in place of the receipt. */
  readonly viewedTarget?: HomeViewedTarget;
}

export interface HomeChatOpening {
  readonly routineId: string;
  /** Without it, the routine gets a new chat. */
  readonly chatId?: number | null;
  readonly chatType?: 'routine_chat' | 'listening_chat';
  /** What the next message is about. */
  readonly reference?: HomeReference | undefined;
  /** The message to begin at; where the chat has no such message, the fallback opens beside it. */
  readonly locate?: { readonly messageId: string | null; readonly fallback: HomeChatDetail };
  readonly detail?: HomeChatDetail;
  /** Shows all that the routine has made. */
  readonly artifacts?: boolean;
  readonly home?: HomeContext;
  /** Is called once, when the user sees the chat. */
  readonly onPresented?: ((signal: AbortSignal) => Promise<unknown>) | undefined;
}

/** A chat that the home page has opened. */
export interface HomeChatEntry {
  readonly id: number;
  readonly opening: HomeChatOpening;
  readonly chatId: number;
  readonly destinationUrl: string;
}

/** The chat as its page shows it. */
export interface HomeShownChat {
  readonly chatId: number | null;
  /** Its messages are there. */
  readonly ready: boolean;
}

export interface HomeChatPorts {
  create(routineId: string): Promise<number>;
  navigate(target: RouteDetailTarget): void;
  closeAskPanel(): void;
  onFailure(failure: unknown): void;
}

export type HomeChatOutcome = 'unavailable' | 'cancelled' | 'opened' | 'failed';

interface Attempt {
  /** The page from which it began. */
  readonly sourceKey: number | undefined;
  readonly destinationKey?: number;
  readonly presented?: boolean;
}

/** Opens chats from the home page, one at a time, and follows the user there until they leave. */
export class HomeRoutineChatNavigation {
  readonly entry = new ChatValue<HomeChatEntry | null>(null);
  /** Whether the user sees the pages, with no panel for questions beside them. */
  readonly visible = new ChatValue(false);
  readonly #ports: HomeChatPorts;
  readonly #receipts = new Set<AbortController>();
  #isActive = false;
  #isClosingAskPanel = false;
  #count = 0;
  #location: HomeChatLocation | undefined;
  #attempt: Attempt | undefined;

  constructor(ports: HomeChatPorts) {
    this.#ports = ports;
  }

  start(): void {
    this.#isActive = true;
  }

  stop(): void {
    this.#isActive = false;
    this.#cancel();
    for (const receipt of this.#receipts) receipt.abort();
    this.#receipts.clear();
  }

  setLocation(location: HomeChatLocation): void {
    this.#location = location;
    const { key, url, visible, askPanelOpen } = location;
    if (!askPanelOpen) this.#isClosingAskPanel = false;
    this.visible.set(visible && !askPanelOpen);
    const attempt = this.#attempt;
    if (!attempt) return;
    const { sourceKey, destinationKey = key } = attempt;
    // Also while settings cover it: the user comes back to the same chat.
    if (url === this.entry.getSnapshot()?.destinationUrl && destinationKey === key) {
      this.#attempt = { ...attempt, destinationKey };
    } else if (key !== sourceKey || !visible || attempt.destinationKey !== undefined) {
      this.#cancel();
    }
  }

  async open(opening: HomeChatOpening): Promise<HomeChatOutcome> {
    if (!this.#isActive || !this.#location?.visible) return 'unavailable';
    if (this.#location.askPanelOpen && !this.#isClosingAskPanel) {
      this.#isClosingAskPanel = true;
      this.#ports.closeAskPanel();
    }
    this.#cancel();
    const attempt: Attempt = { sourceKey: this.#location.key };
    this.#attempt = attempt;
    // Whoever goes elsewhere meanwhile doesn't want it any more: `setLocation` has ended the attempt.
    const isCurrent = () => this.#attempt === attempt;
    try {
      const chatId = opening.chatId ?? (await this.#ports.create(opening.routineId));
      if (!isCurrent()) return 'cancelled';
      if (!Number.isSafeInteger(chatId) || chatId <= 0) throw new Error('Invalid Routine Chat session');
      const target = { routeId: 'chat', chatId, chatType: opening.chatType ?? 'routine_chat' } as const;
      this.entry.set({ id: ++this.#count, opening, chatId, destinationUrl: routeDetailTargetToUrl(target) });
      this.#ports.navigate(target);
      return 'opened';
    } catch (failure) {
      if (!isCurrent()) return 'cancelled';
      this.#cancel();
      this.#ports.onFailure(failure);
      return 'failed';
    }
  }

  /** Whether the user has arrived in the entry's chat, and it shows its messages. */
  isVisible(entry: HomeChatEntry, { chatId, ready }: HomeShownChat): boolean {
    const hasArrived = this.#attempt?.destinationKey !== undefined && this.#attempt.destinationKey === this.#location?.key;
    return this.#isCurrent(entry) && hasArrived && this.visible.getSnapshot() && ready && chatId === entry.chatId;
  }

  /** Does once what belongs to the opening. Answers whether this was the time for it. */
  present(entry: HomeChatEntry, chat: HomeShownChat, stageReference: (reference: HomeReference) => void): boolean {
    if (!this.isVisible(entry, chat) || !this.#attempt || this.#attempt.presented) return false;
    this.#attempt = { ...this.#attempt, presented: true };
    const { reference, onPresented } = entry.opening;
    if (reference) stageReference(reference);
    if (onPresented) void this.sendReceipt(entry, onPresented);
    return true;
  }

  /** Answers whether it has arrived. It goes on when the user leaves the chat: what they have seen counts as seen. */
  async sendReceipt(entry: HomeChatEntry, send: (signal: AbortSignal) => Promise<unknown>): Promise<boolean> {
    if (!this.#isCurrent(entry)) return false;
    const receipt = new AbortController();
    this.#receipts.add(receipt);
    try {
      await send(receipt.signal);
      return this.#isActive && !receipt.signal.aborted;
    } catch {
      return false;
    } finally {
      this.#receipts.delete(receipt);
    }
  }

  #isCurrent(entry: HomeChatEntry): boolean {
    return this.#isActive && entry === this.entry.getSnapshot();
  }

  #cancel(): void {
    this.#attempt = undefined;
    this.entry.set(null);
  }
}
