import type {
  HomeArtifact,
  HomeDeliveryAnswer,
  HomeDetailTarget,
  HomeFeedActionRequest,
  HomeFeedItem,
  HomeRecapReference,
  HomeRoutineOwner,
} from '../../../common/home-feed.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { validListeningChatId } from '../../listening/sidebar-control-model.ts';
import { Store } from '../../store.ts';
import { followExternalUrl } from '../../ui/links/external-links.ts';
import { type HandoffPage, type HomeDetailHandoff, offerHomeDetailHandoff } from '../../workspace/home-handoff.ts';
import type { WorkspaceOpenTarget } from '../../workspace/navigation/targets.ts';
import { homeRoutineChatDetailTarget, homeRoutineChatOwner } from '../chats/openings.ts';
import { homeRecapChatId } from '../feed/content-item.ts';
import { homeFailureReason, homeStaleTargetError, isHomeAbortError, STALE_TARGET } from '../feed/failures.ts';
import type { HomeFeedStore } from '../feed/home-feed-store.ts';
import { type HomeWays, homeContextOf, openHomeChat } from './ways.ts';

type Target<Kind extends HomeDetailTarget['kind']> = Extract<HomeDetailTarget, { kind: Kind }>;

interface OpenOptions {
  /** In whose chat it belongs, where it isn't the item's own routine. */
  readonly owner?: HomeRoutineOwner | null;
  /** False where the user wants to see something else than the item itself. */
  readonly countsAsRead?: boolean;
}

/**
 * Opens what the home page shows: on its own page, or else in a dialog above it, which has what this store holds.
 * It counts as opened once the user has seen it.
 */
export class HomeOpener extends Store<HomeDeliveryAnswer | null> {
  readonly #feed: HomeFeedStore;
  readonly #ways: { readonly current: HomeWays };
  /** Of several presses, the last one counts. */
  #reading = new AbortController();
  #onSeen: (() => unknown) | undefined;

  constructor(feed: HomeFeedStore, ways: { readonly current: HomeWays }) {
    super(null);
    this.#feed = feed;
    this.#ways = ways;
  }

  /** What belongs to a routine opens beside the routine's chat. */
  async open(
    given: HomeDetailTarget,
    item?: HomeFeedItem,
    { owner = item ? homeRoutineChatOwner(item) : null, countsAsRead = true }: OpenOptions = {},
  ): Promise<void> {
    const target = homeRoutineChatDetailTarget(item, given, owner);
    if (owner && (await this.#openBesideChat(target, item, owner, countsAsRead))) return;
    switch (target.kind) {
      case 'delivery':
        return this.#openDelivery(target, item);
      case 'task':
        return this.#go({ routeId: 'task', taskId: target.task_id });
      case 'resource':
        return this.#go({ routeId: 'resource', resourceId: target.resource_id });
      case 'insight': {
        const origin = item && this.#ways.current.visit?.origin(item.item_id);
        const insight = { displayRevision: Number(target.display_revision), ...(origin && { origin }) };
        return this.openPage({ routeId: 'insight', insightId: target.insight_id }, this.receiptFor(target, item), { insight });
      }
      case 'routine_info':
        return this.#go({ routeId: 'sidekick-template', templateId: target.template_id });
      case 'recap':
        return this.#openRecap(target, item);
      case 'recap_routines':
        return this.#openRecapRoutines(target.recap);
      default:
        return this.#go({ routeId: 'recap-list' });
    }
  }

  async openArtifact({ target }: HomeArtifact): Promise<void> {
    switch (target.kind) {
      case 'external_link':
        return void (await followExternalUrl(target.url));
      case 'resource':
      case 'task':
        return this.open(target);
      case 'todo':
        return this.#ways.current.openMyTodos();
      default: {
        const anchor = { kind: 'artifact', artifact_id: target.artifact_id } as const;
        return this.open({ kind: 'delivery', delivery: target.delivery, tab: 'artifacts', anchor });
      }
    }
  }

  /** For the dialog, as soon as there is something in it to read. */
  readonly seen = (): void => {
    const onSeen = this.#onSeen;
    this.#onSeen = undefined;
    onSeen?.();
  };

  readonly close = (): void => {
    this.#reading.abort();
    this.#onSeen = undefined;
    this.set(null);
  };

  /** Nobody is told when it fails: the item then stays unread. */
  async sendReceipt(receipt: HomeFeedActionRequest): Promise<void> {
    await this.#feed.act(receipt).catch(() => {});
  }

  /** Answers false for what belongs elsewhere, and where no chat can be shown now. */
  async #openBesideChat(
    target: HomeDetailTarget,
    item: HomeFeedItem | undefined,
    { routine_id, chat_id }: HomeRoutineOwner,
    countsAsRead: boolean,
  ): Promise<boolean> {
    if (target.kind !== 'delivery' && target.kind !== 'task' && target.kind !== 'resource') return false;
    const home = homeContextOf(this.#ways.current, routine_id);
    const isReadHere = countsAsRead && item?.kind === 'routine_delivery' && target.kind !== 'task';
    const receipt = isReadHere ? this.receiptFor(target, item) : null;
    const detail = { title: item?.title || home.title, target, receipt };
    return openHomeChat(this.#ways.current, { routineId: routine_id, chatId: chat_id, home, detail });
  }

  async #openDelivery(target: Target<'delivery'>, item: HomeFeedItem | undefined): Promise<void> {
    const { delivery, anchor } = target;
    const receipt = this.receiptFor(target, item);
    const taskId = delivery.kind === 'task_result' && delivery.task_id.trim();
    if (taskId) return this.openPage({ routeId: 'task', taskId }, receipt);
    const answer = await this.read((signal) => zeluServerSdk.forYou.homeDelivery({ delivery, ...(anchor && { anchor }) }, { signal }));
    if (answer) this.#show(answer, receipt && (() => this.sendReceipt(receipt)));
  }

  async #openRecap(target: HomeRecapReference, item: HomeFeedItem | undefined): Promise<void> {
    const receipt = this.receiptFor(target, item);
    const known = homeRecapChatId(target);
    if (known) return this.openPage(recapPage(known, target), receipt);
    const answer = await this.#readRecap(target);
    if (!answer) return;
    const { recap, listeningChatId } = answer;
    if (recap.display_revision !== target.display_revision) throw homeStaleTargetError();
    if (listeningChatId) return this.openPage(recapPage(listeningChatId, target), receipt);
    const content = { title: recap.title, body: recap.body, artifacts: [], resolved_artifact: null };
    this.#show(content, receipt ? () => this.sendReceipt(receipt) : () => this.#markRecapRead(target));
  }

  async #openRecapRoutines(recap: HomeRecapReference): Promise<void> {
    let listeningChatId = homeRecapChatId(recap);
    if (!listeningChatId) {
      const answer = await this.#readRecap(recap);
      if (!answer) return;
      listeningChatId = answer.listeningChatId;
    }
    this.#go(listeningChatId ? { ...recapPage(listeningChatId, recap), initialTab: 'routine' } : { routeId: 'recap-list' });
  }

  async #readRecap(reference: HomeRecapReference) {
    const answer = await this.read((signal) => zeluServerSdk.forYou.homeRecap(reference, { signal }));
    if (!answer) return undefined;
    return { recap: answer.recap, listeningChatId: validListeningChatId(answer.chat?.chat_id) ?? null };
  }

  /** Answers nothing when something else was opened meanwhile. */
  async read<T>(read: (signal: AbortSignal) => Promise<T>): Promise<T | undefined> {
    this.#reading.abort();
    this.#reading = new AbortController();
    const { signal } = this.#reading;
    try {
      const answer = await read(signal);
      return signal.aborted ? undefined : answer;
    } catch (failure) {
      if (signal.aborted || isHomeAbortError(failure)) return undefined;
      throw failure;
    }
  }

  #show(content: HomeDeliveryAnswer, onSeen: (() => unknown) | null): void {
    this.#onSeen = onSeen ?? undefined;
    this.set(content);
  }

  #go(target: WorkspaceOpenTarget): void {
    this.#ways.current.onOpenRoute(target);
  }

  /** `route` says more than the page's name, such as a tab of it. */
  openPage(
    page: HandoffPage,
    receipt: HomeFeedActionRequest | null,
    handoff: HomeDetailHandoff = {},
    route: WorkspaceOpenTarget = page,
  ): void {
    // Not through the feed, which rests while another page is shown.
    const onShown = receipt && (() => void zeluServerSdk.forYou.homeFeedAction(receipt).catch(() => {}));
    offerHomeDetailHandoff(page, { ...handoff, ...(onShown && { onShown }) });
    this.#go(route);
  }

  receiptFor(target: HomeDetailTarget, item: HomeFeedItem | undefined): HomeFeedActionRequest | null {
    if (!item) return null;
    const { item_id, content_revision: expected_content_revision } = item;
    const anchor = target.kind === 'delivery' && target.anchor;
    const action = { action: 'opened', item_id, expected_content_revision, target, ...(anchor && { anchor }) } as const;
    return this.#feed.capture(action, item_id);
  }

  async #markRecapRead(recap: HomeRecapReference): Promise<void> {
    try {
      await zeluServerSdk.forYou.homeRecapViewed(recap);
    } catch (failure) {
      if (homeFailureReason(failure) === STALE_TARGET) void this.#feed.check();
    }
  }
}

const recapPage = (listeningChatId: number, { recap_id }: HomeRecapReference) =>
  ({ routeId: 'recap', listeningChatId, ...(recap_id && { recapId: recap_id }) }) as const;
