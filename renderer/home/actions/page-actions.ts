import type { HomeArtifact, HomeDetailTarget, HomeFeedAction, HomeFeedActionResult, HomeFeedItem } from '../../../common/home-feed.ts';
import { i18n } from '../../../common/i18n/i18n.ts';
import type { ListeningState } from '../../../common/listening.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import type { SendMessage } from '../../chat/runtime/use-chat-runtime.ts';
import type { SidebarListeningControl } from '../../listening/use-sidebar-listening-control.ts';
import { createShareLink } from '../../server/share-links.ts';
import { currentUser } from '../../store.ts';
import { writeClipboardText } from '../../ui/clipboard.ts';
import { parseDeepLink } from '../../ui/links/deep-link.ts';
import { notify } from '../../ui/notices/notify.ts';
import type { AskZelu, AskZeluOptions, HomeContext } from '../../workspace/ask-zelu.ts';
import { homeRoutineChatOwner } from '../chats/openings.ts';
import { homePreviewAction, homeShareRequest } from '../feed/content-item.ts';
import { homeFailureReason, isHomeAbortError, STALE_TARGET } from '../feed/failures.ts';
import { type HomeFeedStore, homeSelectedFilterId } from '../feed/home-feed-store.ts';
import { homeMeetingListeningChat, isHomeMeetingListening } from '../feed/meeting-header.ts';
import type { HomeListAction } from '../records.ts';
import type { HomeOpenTarget } from '../visit/feed-analytics.ts';
import { HomeChatOpener } from './chat-opener.ts';
import { chatReference, chatSession, isAboutRecap, recapRefer } from './item-chat.ts';
import type { HomeOpener } from './opener.ts';
import { type HomeWays, homeContextOf, openHomeChat } from './ways.ts';

/** What lies around the home page, and what its actions lead to there. */
export interface HomeSurroundings extends HomeWays {
  readonly onAskZelu: AskZelu;
  readonly onSendChatMessage: SendMessage;
  readonly onOpenListening: (listeningChatId: number) => void;
  readonly control: Pick<SidebarListeningControl, 'model' | 'start' | 'openListening' | 'switchHere' | 'stop' | 'toggleMicrophone'>;
  readonly listening: ListeningState;
  enableSuggestion(itemId: string): Promise<void>;
  onOpenGuide(): void;
  onDismissGuide(): void;
}

/** Presses that say that an item was worth looking at, by what they open. */
const OBSERVED: Partial<Record<HomeListAction['type'], HomeOpenTarget>> = {
  ...{ openAvatar: 'detail', openItem: 'detail', tapStatusTag: 'detail', viewDocument: 'detail', viewAllArtifacts: 'detail' },
  ...{ openArtifact: 'artifact', chat: 'chat' },
};

type ActionOf<Type extends HomeListAction['type']> = Extract<HomeListAction, { type: Type }>;

const NOTICE = { id: 'home' };
const SHARE_NOTICE = { id: 'home-share' };

/** Does what users ask for on the home page. */
export class HomePageActions {
  readonly #feed: HomeFeedStore;
  readonly #opener: HomeOpener;
  readonly #chats: HomeChatOpener;
  readonly #around: { readonly current: HomeSurroundings };
  #isSharing = false;

  constructor(feed: HomeFeedStore, opener: HomeOpener, around: { readonly current: HomeSurroundings }) {
    this.#feed = feed;
    this.#opener = opener;
    this.#chats = new HomeChatOpener(feed, opener, around);
    this.#around = around;
  }

  readonly perform = (action: HomeListAction): void => void this.#perform(action).catch(this.reportError);

  readonly openArtifact = (artifact: HomeArtifact): void => void this.#opener.openArtifact(artifact).catch(this.reportError);

  readonly reportError = (failure: unknown): void => {
    if (isHomeAbortError(failure)) return;
    if (homeFailureReason(failure) !== STALE_TARGET) return void notify.error(i18n.t('forYou.feed.loadFailed'), NOTICE);
    void this.#feed.check();
    this.#sayStale();
  };

  async #perform(action: HomeListAction): Promise<void> {
    const { control, onOpenGuide, onDismissGuide, openMyTodos } = this.#around.current;
    switch (action.type) {
      case 'selectFilter':
        if (action.filterId === homeSelectedFilterId(this.#snapshot)) return;
        return this.#refresh(action.filterId);
      case 'tapNewContent':
      case 'retryLoading':
        return this.#refresh();
      case 'startListening':
        return control.start();
      case 'openListening':
        return control.openListening();
      case 'takeOverListening':
        return control.switchHere();
      case 'toggleListeningMicrophone':
        return control.toggleMicrophone();
      case 'stopListening':
        return control.stop();
      case 'dismissPinned':
        return this.#tellIfStale(await this.#feed.dismissNeedYou());
      case 'tapPinned':
        return openMyTodos();
      case 'openReminder': {
        const reminder = this.#snapshot?.pinned.need_you?.find(({ reminder_id }) => reminder_id === action.reminderId);
        return reminder && this.#opener.open(reminder.target, undefined, { owner: reminder.owner_routine });
      }
      case 'openCalendar':
        return this.#opener.open({ kind: 'recap_history' });
      case 'openGuide':
        return onOpenGuide();
      case 'dismissBanner':
        return onDismissGuide();
      case 'adoptSuggestion': {
        const { visit, enableSuggestion } = this.#around.current;
        visit?.observe(action.suggestionId, { target: 'adopt' });
        return enableSuggestion(action.suggestionId);
      }
      default: {
        const item = this.#snapshot?.items.find(({ item_id }) => item_id === action.itemId);
        return item && this.#performOn(item, action);
      }
    }
  }

  get #snapshot() {
    return this.#feed.getSnapshot().snapshot;
  }

  async #refresh(filterId?: string): Promise<void> {
    const outcome = await this.#feed.refresh(filterId);
    const { snapshot, disabled } = this.#feed.getSnapshot();
    if (outcome === 'failed' && snapshot && !disabled) notify.error(i18n.t('forYou.feed.refreshFailed'), NOTICE);
  }

  #sayStale(): void {
    notify.error(i18n.t('forYou.feed.stale'), NOTICE);
  }

  #tellIfStale(result: HomeFeedActionResult | null): void {
    if (result?.status === STALE_TARGET) this.#sayStale();
  }

  async #act(action: HomeFeedAction, { item_id }: HomeFeedItem): Promise<void> {
    const request = this.#feed.capture(action, item_id);
    if (request) this.#tellIfStale(await this.#feed.act(request));
  }

  // Items

  async #performOn(item: HomeFeedItem, action: Extract<HomeListAction, { itemId: string }>): Promise<void> {
    const { item_id, content_revision: expected_content_revision, lifecycle_id, commands = [] } = item;
    const target = OBSERVED[action.type];
    if (target) this.#around.current.visit?.observe(item_id, { target });
    switch (action.type) {
      case 'openAvatar':
      case 'openItem':
      case 'tapStatusTag':
        if ((item.kind === 'meeting' || item.kind === 'listening') && isHomeMeetingListening(item)) return this.#openSession(item);
        return action.type === 'tapStatusTag' ? undefined : this.#open(item);
      case 'viewDocument':
        return item.detail ? this.#opener.open(item.detail, item) : undefined;
      case 'viewAllArtifacts':
        return this.#openAll(item);
      case 'openArtifact':
        return this.#openArtifact(item, action.artifactId);
      case 'chat':
        return (await this.#chats.openRoutineChat(item, true)) ? undefined : this.#chat(item, action);
      case 'performPreviewAction':
        return this.#askNextStep(item, action.actionId);
      case 'remove':
        return this.#act({ action: 'remove', item_id, expected_content_revision, lifecycle_id }, item);
      case 'markAllRead': {
        const routine_id = routineOf(item);
        return routine_id ? this.#act({ action: 'mark_routine_read', routine_id, trigger: 'mark_all' }, item) : undefined;
      }
      case 'retry': {
        const command = commands.find(({ kind }) => kind === 'retry_recap');
        if (command?.kind !== 'retry_recap') return;
        await zeluServerSdk.forYou.homeRetryRecap(command);
        return this.#feed.check();
      }
      case 'share':
        return this.#share(item);
      case 'openMoreRoutineReferences':
        return 'more_target' in item && item.more_target ? this.#opener.open(item.more_target, item) : undefined;
      case 'openRoutineReference':
        return this.#chats.openRoutineOutput(item, action.routineId);
    }
  }

  #openSession(item: Parameters<typeof homeMeetingListeningChat>[0]): void {
    const { listening, onOpenListening } = this.#around.current;
    const listeningChatId = homeMeetingListeningChat(item, listening);
    if (listeningChatId) onOpenListening(listeningChatId);
    else notify.error(i18n.t('forYou.feed.contentUnavailable'), NOTICE);
  }

  /** A result opens where it was told. */
  async #open(item: HomeFeedItem): Promise<void> {
    if (item.kind === 'routine_delivery' && (await this.#chats.openRoutineChat(item, false))) return;
    if (await this.#chats.openListeningChat(item)) return;
    if (item.detail) await this.#opener.open(item.detail, item);
  }

  async #openAll(item: HomeFeedItem): Promise<void> {
    const owner = item.kind === 'routine_delivery' && homeRoutineChatOwner(item);
    if (owner) {
      const { routine_id: routineId, chat_id: chatId } = owner;
      const home = homeContextOf(this.#around.current, routineId);
      if (await openHomeChat(this.#around.current, { routineId, chatId, home, artifacts: true })) return;
    }
    if (item.detail) await this.#opener.open(withArtifacts(item.detail), item, { countsAsRead: false });
  }

  async #openArtifact(item: HomeFeedItem, artifact_id: string): Promise<void> {
    const artifact = 'primary_artifact' in item && item.primary_artifact?.artifact_id === artifact_id && item.primary_artifact;
    if (artifact) {
      const { kind, target } = artifact;
      const isElsewhere = target.kind === 'resource' || target.kind === 'external_link';
      if (isElsewhere && !homeRoutineChatOwner(item)) return this.#opener.openArtifact(artifact);
      if (target.kind === 'todo') return this.#opener.openArtifact(artifact);
      if (target.kind === 'task') return this.#opener.open(target, item);
      if (kind === 'task' || kind === 'todo') return item.detail ? this.#opener.open(item.detail, item) : undefined;
    }
    if (item.detail) await this.#opener.open(withArtifacts(item.detail, { kind: 'artifact', artifact_id }), item);
  }

  #chat(item: HomeFeedItem, { anchor }: ActionOf<'chat'>): void {
    const reference = chatReference(item);
    if (!reference) return;
    const home: HomeContext = {
      ...homeContextOf(this.#around.current, routineOf(item), item.title),
      ...(anchor && { anchor }),
      ...((item.chat?.kind === 'delivery' || item.chat?.kind === 'recap') && { refreshReference: () => this.#refreshReference(item) }),
    };
    this.#around.current.onAskZelu('', {
      ...chatSession(item),
      ...{ ensureOpen: true, sendImmediately: false, refer: reference.refer, referenceTitle: reference.title, home },
      ...this.#readReceipt(item),
    });
  }

  async #refreshReference({ item_id, chat }: HomeFeedItem) {
    const latest = await this.#feed.readLatestChatItem(item_id);
    return latest && latest.chat?.kind === chat?.kind ? chatReference(latest) : undefined;
  }

  /** Whoever sees the routine's chat has seen what it brought. The chat says so each time it is drawn. */
  #readReceipt(item: HomeFeedItem): Pick<AskZeluOptions, 'onPresented'> {
    let receipt = this.#chats.readReceipt(item);
    if (!receipt) return {};
    const onPresented = () => {
      if (receipt) void this.#opener.sendReceipt(receipt);
      receipt = null;
    };
    return { onPresented };
  }

  #askNextStep(item: HomeFeedItem, actionId: string): void {
    if (!isAboutRecap(item)) return;
    const link = parseDeepLink(homePreviewAction(item.preview, actionId)?.action);
    if (link?.kind !== 'message') return;
    const { text, hiddenText } = link;
    const refer = recapRefer(item.chat.recap, item.title);
    this.#around.current.onSendChatMessage(text, { ...(hiddenText && { hiddenText }), refer, newSession: true });
  }

  async #share(item: HomeFeedItem): Promise<void> {
    const request = homeShareRequest(item);
    if (!request || this.#isSharing) return;
    this.#isSharing = true;
    const isSameUser = currentUser();
    try {
      const url = await createShareLink(request);
      // After another user has signed in, the link must not get into their clipboard.
      if (!isSameUser()) return;
      await writeClipboardText(url);
      notify.success(i18n.t('recap.share.copied'), SHARE_NOTICE);
    } catch {
      if (isSameUser()) notify.error(i18n.t('recap.share.failed'), SHARE_NOTICE);
    } finally {
      this.#isSharing = false;
    }
  }
}

const routineOf = (item: HomeFeedItem): string | undefined =>
  item.kind === 'routine_delivery' && item.delivery.kind === 'routine_delivery' ? item.delivery.routine_id : undefined;

type DeliveryTarget = Extract<HomeDetailTarget, { kind: 'delivery' }>;

const withArtifacts = (target: HomeDetailTarget, anchor?: DeliveryTarget['anchor']): HomeDetailTarget =>
  target.kind === 'delivery' ? { ...target, tab: 'artifacts', ...(anchor && { anchor }) } : target;
