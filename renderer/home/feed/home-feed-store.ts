import type {
  HomeConfirmRequest,
  HomeConfirmResult,
  HomeFeedAction,
  HomeFeedActionRequest,
  HomeFeedActionResult,
  HomeFeedCheck,
  HomeFeedItem,
  HomeFeedReadRequest,
  HomeFeedSnapshot,
  HomeFilter,
} from '../../../common/home-feed.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { Store } from '../../store.ts';
import type { HomeFeedValue } from '../records.ts';
import { homeFailureReason, isHomeAbortError, STALE_TARGET } from './failures.ts';
import { applyHomePatch, baselinesOf } from './patch.ts';
import { captureReview, type HomeRoutineReview } from './review.ts';

type Answer = HomeFeedSnapshot | HomeFeedCheck;

export interface HomeFeedTransport {
  read(request: HomeFeedReadRequest, signal: AbortSignal): Promise<Answer>;
  act(request: HomeFeedActionRequest, signal: AbortSignal): Promise<HomeFeedActionResult>;
  confirmRoutine?(request: HomeConfirmRequest, signal: AbortSignal): Promise<HomeConfirmResult>;
}

/** A server that says nothing for so long has failed. */
const PATIENCE_MS = 30_000;

const patiently = (signal: AbortSignal) => ({ signal: AbortSignal.any([signal, AbortSignal.timeout(PATIENCE_MS)]) });

/** The server, which tells times as the clock on this device shows them. */
export const homeFeedServer = (timezone?: string): HomeFeedTransport => ({
  read: (request, signal) => zeluServerSdk.forYou.homeFeed({ ...request, timezone }, patiently(signal)),
  act: (request, signal) => zeluServerSdk.forYou.homeFeedAction(request, patiently(signal)),
  confirmRoutine: (request, signal) => zeluServerSdk.forYou.homeConfirmRoutine(request, patiently(signal)),
});

const SNAPSHOT_LIFETIME_SECONDS = 86_400;

export const initialHomeFeed: HomeFeedValue = {
  snapshot: null,
  presentations: new Map(),
  loading: false,
  paging: false,
  hasNewContent: false,
  disabled: false,
  error: null,
  scrollResetId: 0,
};

const isSnapshot = (answer: Answer): answer is HomeFeedSnapshot => !!answer && 'snapshot_id' in answer;
const isCheck = (answer: Answer): answer is HomeFeedCheck => !!answer && 'base_snapshot_id' in answer;

const filterOf = (id: string): HomeFilter => (id === 'all' ? { filter: 'all' } : { filter: 'routine', routine_id: id });

/** "all", or the id of the routine whose results are shown. */
export const homeSelectedFilterId = (snapshot: HomeFeedSnapshot | null): string =>
  (snapshot?.filter === 'routine' && snapshot.routine_id) || 'all';

/**
 * The feed of the home page. The list that the user sees stays as it is while the server's moves on: it takes in what has changed
 * in its own items, and only says that there is more. All that users do is sent with the snapshot that they have seen.
 */
export class HomeFeedStore extends Store<HomeFeedValue> {
  readonly #transport: HomeFeedTransport;
  readonly #now: () => number;
  /** All reads for the list as it is. A refresh ends them, and so does leaving. */
  #reads = new AbortController();
  /** All that the user does while the page is shown. Without it, the page isn't. */
  #visit: AbortController | undefined;
  readonly #actions = new Set<Promise<unknown>>();
  /** What was sent, or is to be, by its content. Sent again, it keeps its id, and so counts once. */
  readonly #pendingActions = new Map<string, HomeFeedActionRequest>();
  readonly #pendingConfirmations = new Map<string, HomeConfirmRequest>();
  #isReadingAnew = false;
  #isChecking = false;
  #isCheckRequested = false;
  /** Counts what users did. A check that was asked for before doesn't know of it. */
  #settledActions = 0;

  constructor(transport: HomeFeedTransport = homeFeedServer(), now: () => number = Date.now) {
    super(initialHomeFeed);
    this.#transport = transport;
    this.#now = now;
  }

  // Showing and leaving the page

  start(): void {
    if (this.#visit) return;
    this.#visit = new AbortController();
    if (!this.getSnapshot().snapshot) return void this.refresh();
    this.#change({ loading: false, paging: false, confirmingSuggestions: new Set() });
    void this.check();
  }

  /** Ends every request. The list stays for the next start. */
  stop(): void {
    this.#visit?.abort();
    this.#visit = undefined;
    this.#isCheckRequested = false;
    this.#endReads();
    for (const pending of [this.#actions, this.#pendingActions, this.#pendingConfirmations]) pending.clear();
  }

  // Reading

  /** Reads the list anew: for a filter, or as it is filtered now. */
  async refresh(filterId?: string): Promise<'accepted' | 'failed' | 'superseded'> {
    const { signal } = this.#endReads();
    const before = this.getSnapshot().snapshot;
    this.#change({ loading: true, paging: false, error: null });
    // The new list then shows what they have done.
    if (before) await Promise.all(this.#actions);
    if (signal.aborted) return 'superseded';
    this.#isReadingAnew = true;
    try {
      const answer = await this.#transport.read(refreshRequest(before, filterId), signal);
      if (signal.aborted) return 'superseded';
      if (!isSnapshot(answer)) throw new Error('Home feed returned no snapshot');
      this.#accept(answer, before !== null);
      return 'accepted';
    } catch (error) {
      if (signal.aborted) return 'superseded';
      this.#change({ loading: false, error, disabled: homeFailureReason(error) === 'feature_disabled' });
      return 'failed';
    } finally {
      if (!signal.aborted) {
        this.#isReadingAnew = false;
        this.#resumeCheck();
      }
    }
  }

  /** Reads on in the snapshot that is shown. */
  async nextPage(): Promise<'loaded' | 'failed' | 'expired' | 'skipped'> {
    const { snapshot, loading, paging } = this.getSnapshot();
    if (!this.#visit || !snapshot?.next_cursor || loading || paging) return 'skipped';
    const { signal } = this.#reads;
    const isShown = () => this.getSnapshot().snapshot?.snapshot_id === snapshot.snapshot_id;
    this.#change({ paging: true });
    try {
      const page = await this.#transport.read({ mode: 'snapshot', cursor: snapshot.next_cursor }, signal);
      if (signal.aborted) return 'skipped';
      if (isSnapshot(page) && page.snapshot_id === snapshot.snapshot_id && isShown()) {
        this.#append(page);
        return 'loaded';
      }
      this.#change({ paging: false });
      return isShown() ? 'failed' : 'skipped';
    } catch (error) {
      if (signal.aborted) return 'skipped';
      const hasExpired = homeFailureReason(error) === 'snapshot_expired';
      const { snapshot: shown } = this.getSnapshot();
      if (hasExpired && shown) this.#change({ snapshot: { ...shown, next_cursor: null }, hasNewContent: true });
      this.#change({ paging: false, error });
      return hasExpired ? 'expired' : 'failed';
    }
  }

  /** Asks what has changed in the list. Who has none yet, and isn't reading, reads it. */
  async check(): Promise<void> {
    if (!this.#visit) return;
    const { snapshot, loading } = this.getSnapshot();
    if (loading || this.#isChecking) {
      this.#isCheckRequested = true;
      return;
    }
    if (!snapshot) return void (await this.refresh());
    this.#isCheckRequested = false;
    this.#isChecking = true;
    const { signal } = this.#reads;
    const settledActions = this.#settledActions;
    try {
      const scope = filterOf(homeSelectedFilterId(snapshot));
      const answer = await this.#transport.read({ mode: 'check', ...scope, presented_snapshot_id: snapshot.snapshot_id }, signal);
      if (!signal.aborted && isCheck(answer) && settledActions === this.#settledActions) this.#reconcile(answer);
    } catch (error) {
      if (!signal.aborted) this.#change({ error });
    } finally {
      if (!signal.aborted) {
        this.#isChecking = false;
        this.#resumeCheck();
      }
    }
  }

  /** The item as it is now. The list stays as it is. */
  readLatestChatItem(itemId: string): Promise<HomeFeedItem | null> {
    const scope = filterOf(homeSelectedFilterId(this.getSnapshot().snapshot));
    return this.#find(scope, ({ items }) => items.find(({ item_id }) => item_id === itemId));
  }

  readLatestRoutineConfirmation(itemId: string): Promise<HomeRoutineReview | null> {
    return this.#find({ filter: 'all' }, (snapshot) => captureReview(snapshot, itemId));
  }

  async #find<T>(scope: HomeFilter, find: (snapshot: HomeFeedSnapshot) => T | null | undefined): Promise<T | null> {
    const { snapshot } = this.getSnapshot();
    if (!this.#visit || !snapshot) return null;
    const { signal } = this.#reads;
    const presented_snapshot_id = snapshot.snapshot_id;
    let page = await this.#transport.read({ mode: 'snapshot', reason: 'user_refresh', ...scope, presented_snapshot_id }, signal);
    const first = isSnapshot(page) ? page.snapshot_id : undefined;
    const cursors = new Set<string>();
    while (!signal.aborted && isSnapshot(page) && page.snapshot_id === first) {
      const found = find(page);
      if (found) return found;
      const cursor = page.next_cursor;
      if (!cursor || cursors.has(cursor)) return null;
      cursors.add(cursor);
      page = await this.#transport.read({ mode: 'snapshot', cursor }, signal);
    }
    return null;
  }

  // Acting

  /** An action as it is to be sent, now or once what it opens has been seen: about what the user sees at this moment. */
  capture(action: HomeFeedAction, itemId = ''): HomeFeedActionRequest | null {
    const { snapshot, presentations } = this.getSnapshot();
    if (!snapshot) return null;
    const { snapshot_id, pinned } = snapshot;
    const target = action.action === 'dismiss_need_you' ? pinned.presentation_snapshot_id : presentations.get(itemId);
    const payload = {
      ...action,
      presented_snapshot_id: snapshot_id,
      ...(target && target !== snapshot_id && { target_snapshot_id: target }),
    };
    const key = JSON.stringify(payload);
    const request = this.#pendingActions.get(key) ?? { ...payload, request_id: crypto.randomUUID() };
    this.#pendingActions.set(key, request);
    return request;
  }

  /** Answers nothing once the page was left. */
  async act(request: HomeFeedActionRequest): Promise<HomeFeedActionResult | null> {
    const result = await this.#send((signal) => this.#transport.act(request, signal));
    if (!result) return null;
    for (const [key, { request_id }] of this.#pendingActions) if (request_id === request.request_id) this.#pendingActions.delete(key);
    if (result.status === STALE_TARGET) await this.check();
    return result;
  }

  /** Empties the bar as it is shown, so that no other reminder takes the place of a dismissed one. */
  async dismissNeedYou(): Promise<HomeFeedActionResult | null> {
    const { need_you, dismiss_scope } = this.getSnapshot().snapshot?.pinned ?? {};
    const meant = dismiss_scope ? [{ dismiss_scope }] : (need_you ?? []).map(({ reminder_id }) => ({ reminder_id }));
    const requests = meant.map((fields) => this.capture({ action: 'dismiss_need_you', ...fields }));
    let result: HomeFeedActionResult | null = null;
    for (const request of requests) {
      result = request && (await this.act(request));
      if (!result || result.status === STALE_TARGET) break;
    }
    return result;
  }

  // Suggested routines

  captureRoutineConfirmation(itemId: string): HomeRoutineReview | null {
    const { snapshot } = this.getSnapshot();
    return this.#visit && snapshot ? captureReview(snapshot, itemId) : null;
  }

  /** Enables a suggested routine, as the user has reviewed it or as it is shown now. */
  async confirmRoutine(itemId: string, reviewed?: HomeConfirmRequest): Promise<HomeConfirmResult | null> {
    const visit = this.#visit;
    const confirming = this.getSnapshot().confirmingSuggestions ?? new Set();
    if (!visit || confirming.has(itemId)) return null;
    const wanted = reviewed ?? this.captureRoutineConfirmation(itemId)?.request;
    const { confirmRoutine } = this.#transport;
    if (wanted?.recommendation_item_id !== itemId || !confirmRoutine) throw new Error('Routine confirmation unavailable');
    const key = JSON.stringify([itemId, wanted.candidate_id, wanted.candidate_version, wanted.suggestion_id]);
    const request = this.#pendingConfirmations.get(key) ?? wanted;
    this.#pendingConfirmations.set(key, request);
    this.#change({ confirmingSuggestions: new Set([...confirming, itemId]) });
    try {
      const result = await this.#send(async (signal) => requireConfirmed(await confirmRoutine(request, signal), request));
      if (result) this.#pendingConfirmations.delete(key);
      return result;
    } catch (error) {
      // The next attempt needs another look at it.
      if ([STALE_TARGET, 'snapshot_expired'].includes(homeFailureReason(error) ?? '')) this.#pendingConfirmations.delete(key);
      throw error;
    } finally {
      if (!visit.signal.aborted) {
        const others = [...(this.getSnapshot().confirmingSuggestions ?? [])].filter((id) => id !== itemId);
        this.#change({ confirmingSuggestions: new Set(others) });
      }
    }
  }

  // Details

  #change(change: Partial<HomeFeedValue>): void {
    this.set({ ...this.getSnapshot(), ...change });
  }

  #endReads(): AbortController {
    this.#reads.abort();
    this.#reads = new AbortController();
    this.#isReadingAnew = false;
    this.#isChecking = false;
    return this.#reads;
  }

  #accept(snapshot: HomeFeedSnapshot, resetsScroll: boolean): void {
    this.#change({
      ...{ snapshot, baselines: baselinesOf(snapshot.items), presentations: new Map() },
      ...{ loading: false, paging: false, hasNewContent: false, disabled: false, error: null },
      scrollResetId: this.getSnapshot().scrollResetId + (resetsScroll ? 1 : 0),
    });
  }

  #append(page: HomeFeedSnapshot): void {
    const { snapshot, baselines } = this.getSnapshot();
    if (!snapshot) return;
    const listed = new Set(snapshot.items.map(({ item_id }) => item_id));
    const items = page.items.filter(({ item_id }) => !listed.has(item_id));
    this.#change({
      snapshot: { ...snapshot, items: [...snapshot.items, ...items], next_cursor: page.next_cursor },
      baselines: new Map([...(baselines ?? baselinesOf(snapshot.items)), ...baselinesOf(items)]),
      ...{ paging: false, error: null },
    });
  }

  #reconcile(answer: HomeFeedCheck): void {
    const { snapshot } = this.getSnapshot();
    if (snapshot?.snapshot_id !== answer.base_snapshot_id) return;
    if (answer.replacement_snapshot) return this.#accept(answer.replacement_snapshot, false);
    const isOutlived = saysNothing(answer) && snapshot.generated_at + SNAPSHOT_LIFETIME_SECONDS < this.#now() / 1000;
    const value = applyHomePatch(this.getSnapshot(), answer);
    this.set({ ...value, hasNewContent: answer.has_new_content ?? (isOutlived || value.hasNewContent) });
  }

  /** However many asked for a check during the last one, they share the next. */
  #resumeCheck(): void {
    if (this.#isCheckRequested) void this.check();
  }

  /** Outlasts refreshes, but not the visit. */
  async #send<T extends HomeFeedActionResult>(send: (signal: AbortSignal) => Promise<T>): Promise<T | null> {
    if (!this.#visit) return null;
    const { signal } = this.#visit;
    const sent = send(signal).then((result) => {
      if (signal.aborted) return null;
      this.#settle(result);
      return result;
    });
    const action = sent.catch(() => {});
    this.#actions.add(action);
    try {
      return await sent;
    } catch (error) {
      if (signal.aborted || isHomeAbortError(error)) return null;
      throw error;
    } finally {
      this.#actions.delete(action);
    }
  }

  /** Shows what an action has led to. Lists that are on their way may not know of it, so the server is asked again. */
  #settle(result: HomeFeedActionResult): void {
    this.#settledActions++;
    const isShown = result.base_snapshot_id === this.getSnapshot().snapshot?.snapshot_id;
    if (isShown) this.set(applyHomePatch(this.getSnapshot(), result));
    const isUnderWay = this.#isReadingAnew || this.#isChecking;
    if ((!isShown || isUnderWay) && result.status !== STALE_TARGET) void this.check();
  }
}

function refreshRequest(before: HomeFeedSnapshot | null, filterId: string | undefined): HomeFeedReadRequest {
  if (!before) return { mode: 'snapshot', reason: 'initial', filter: 'all' };
  const reason = filterId === undefined ? 'user_refresh' : 'filter_change';
  return { mode: 'snapshot', reason, ...filterOf(filterId ?? homeSelectedFilterId(before)), presented_snapshot_id: before.snapshot_id };
}

const saysNothing = ({ item_patches, pinned, entry_patch, routine_filter_options_patch }: HomeFeedCheck) =>
  item_patches.length === 0 && [pinned, entry_patch, routine_filter_options_patch].every((part) => part === undefined);

function requireConfirmed(result: HomeConfirmResult, { suggestion_id }: HomeConfirmRequest): HomeConfirmResult {
  const { status, routine_id, chat_id } = result;
  const isConfirmed = status === 'applied' || status === 'already_applied';
  if (isConfirmed && routine_id === suggestion_id && Number.isSafeInteger(chat_id) && chat_id > 0) return result;
  throw new Error('Routine confirmation returned a mismatched destination');
}
