import type { ModuleEvents } from '../../common/agent-events.ts';
import { holdsCapture } from '../../common/capture.ts';
import { Disposers } from '../../common/concurrency/disposers.ts';
import { Paced } from '../../common/concurrency/paced.ts';
import { isEqual } from '../../common/equal.ts';
import { i18n, onLanguageChange } from '../../common/i18n/i18n.ts';
import { isRecord } from '../../common/server/answers.ts';
import { ERROR_NOT_FOUND, ZeluApiError } from '../../common/server/errors.ts';
import { captureRendererException } from '../analytics/analytics.ts';
import { subscribeSpeakerBindingMutations } from '../people/speaker-bindings.ts';
import { subscribeBeforeInitialSnapshot } from '../pushed-values.ts';
import { getZeluEventHub } from '../server/event-hub.ts';
import { Store } from '../store.ts';
import type { TranscriptPage } from '../transcript/transcript-page.ts';
import { buildTranscriptRows, type RecapTranscriptRow } from '../transcript/transcript-rows.ts';
import {
  extendTranscriptWindow,
  fetchTranscriptWindow,
  type ListeningArtifact,
  TRANSCRIPT_PAGE_SIZE,
  type TranscriptRange,
  type TranscriptReading,
} from '../transcript/transcript-window.ts';
import { recapRequest } from './cards/recap-request.ts';
import { normalizeFishboneTree } from './fishbone-groups.ts';
import { RecapCardStore } from './recap-card-store.ts';
import { recapCardPart } from './recap-content.ts';
import { type Outdated, outdatedBy } from './recap-news.ts';
import { type KeptRecap, persistRecapSnapshot, restoreRecapSnapshot } from './recap-snapshot.ts';
import type { LoadState, PageLoad, RecapStoreState, SavedRecapText } from './recap-state.ts';

const TAIL_POLL_MS = 3000;
const RETRY_MS = 5000;
const EVENT_INTERVAL_MS = 1000;

const EMPTY_PAGE: TranscriptPage = {
  ...{ offset: 0, items: [], total: 0, revision: undefined },
  ...{ speakers: new Map(), speakerBindings: new Map() },
};

/** Of a chat that was deleted, nothing stays on the device. */
const NOTHING: KeptRecap = { recapCard: undefined, fishboneGroups: [] };

const SKIPPED: PageLoad = { status: 'skipped' };

/** The end of the transcript to which the loaded stretch reaches. */
type Anchor = 'start' | 'end';

/** "all" is the transcript, and the summary as a tree. */
type ReadScope = 'transcript' | 'all';

export interface RecapStoreOptions {
  /** A finished session is read from its first paragraph on. */
  readonly readsFromStart?: boolean;
  /** The account for which the recap is kept on the device. Without one, it isn't kept. */
  readonly accountId?: number | null;
}

/**
 * What a listening has brought forth, in all of its chat or in the one recap that is named: the recap, the summary as a tree,
 * and the transcript, of which it holds one stretch. All is always as the server gave it.
 * It works between `start` and `stop`, and keeps what it holds after that.
 */
export class RecapStore extends Store<RecapStoreState> {
  readonly #chatId: number;
  readonly #recapId: string | undefined;
  readonly #readsFromStart: boolean;
  /** The account for which the recap is kept on the device. Only recaps of whole sessions are. */
  readonly #keeper: number | undefined;

  readonly #card: RecapCardStore;
  #fishbone: RecapStoreState['fishbone'] = { status: 'loading', groups: [] };
  #page = EMPTY_PAGE;
  #pageAnchor: Anchor = 'end';
  #status: LoadState = 'loading';
  #isLoaded = false;
  #isLoadingMore = false;
  /** In seconds; 0 where there is none, or none is known. Paragraphs of an episode count from the start of its session, too. */
  #session = { startAt: 0, endAt: 0 };
  #isRecordedHere = false;
  #rows: { readonly from: readonly unknown[]; readonly rows: readonly RecapTranscriptRow[] } = { from: [], rows: [] };
  #kept: KeptRecap | undefined;

  /** Ends all that runs between `start` and `stop`. Undefined while the store is stopped. */
  #work: Disposers | undefined;
  /** The server doesn't know the chat, so its transcript isn't read again. */
  #isMissing = false;
  #reading: AbortController | undefined;
  #owed: ReadScope | undefined;
  /** Requests are numbered, so that no answer takes the place of a later one. */
  #lastRequest = 0;
  #shownRequest = 0;
  #outdated: Outdated = { card: false, artifact: false };
  #tailTimer: ReturnType<typeof setInterval> | undefined;
  #retryTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(chatId: number, recapId?: string, { readsFromStart = false, accountId }: RecapStoreOptions = {}) {
    const keeper = recapId ? undefined : (accountId ?? undefined);
    const kept = keeper === undefined ? undefined : restoreRecapSnapshot(keeper, chatId);
    const card = new RecapCardStore(recapRequest({ listeningChatId: chatId, ...(recapId && { recapId }) }), kept?.recapCard);
    const fishbone = kept ? ({ status: 'ready', groups: kept.fishboneGroups } as const) : ({ status: 'loading', groups: [] } as const);
    super({
      ...recapCardPart(card.getSnapshot(), { live: false, isEpisode: recapId !== undefined }),
      fishbone,
      transcript: { status: 'loading', segments: [], total: 0, hasMore: false, loadingMore: false, live: false },
    });
    this.#chatId = chatId;
    this.#recapId = recapId;
    this.#readsFromStart = readsFromStart;
    this.#keeper = keeper;
    this.#card = card;
    this.#fishbone = fishbone;
  }

  start(): void {
    if (this.#work) return;
    const work = new Disposers();
    this.#work = work;
    const paced = new Paced(this.#readOutdated, EVENT_INTERVAL_MS);
    const request = ({ card, artifact }: Outdated) => {
      if (!card && !artifact) return;
      this.#outdated = { card: card || this.#outdated.card, artifact: artifact || this.#outdated.artifact };
      paced.request();
    };
    const hub = getZeluEventHub();
    work.add(hub.onListening((event) => request(this.#follow(event))));
    work.add(hub.onReconnected(() => request({ card: true, artifact: true })));
    work.add(() => paced.cancel());
    work.add(subscribeSpeakerBindingMutations(({ chatId }) => chatId === this.#chatId && this.applySpeakerBinding()));
    const listening = window.zelu?.listening;
    if (listening && !this.#recapId) {
      const mirror = subscribeBeforeInitialSnapshot({
        subscribe: listening.onCaptureStatus,
        getSnapshot: listening.getCaptureStatus,
        onValue: (status) => {
          this.#isRecordedHere = holdsCapture(status) && status.chatId === this.#chatId;
          this.#update();
        },
        onError: (error) => captureRendererException(error, { error_origin: 'recap-store' }),
      });
      work.add(mirror);
    }
    work.add(
      this.#card.subscribe(() => {
        this.#update();
        this.#keep();
        const { card, status } = this.#card.getSnapshot();
        // Only the transcript tells whether its chat was deleted, or there is no recap yet.
        if (!card && status === 'ready' && this.#isLoaded) void this.#read('transcript');
      }),
    );
    work.add(onLanguageChange(() => this.#publish()));
    void this.#read('all');
    this.#card.start();
    work.add(() => this.#card.stop());
    this.#update();
  }

  stop(): void {
    this.#work?.dispose();
    this.#work = undefined;
    this.#owed = undefined;
    this.#outdated = { card: false, artifact: false };
    this.#reading?.abort();
    clearTimeout(this.#retryTimer);
    this.#pollWhileLive();
  }

  /** Loads paragraphs beyond the loaded ones: later ones of a transcript that is read from its start, else older ones. */
  readonly loadMore = (): Promise<PageLoad> => (this.#anchor === 'start' ? this.#loadLater() : this.loadOlder());

  readonly loadOlder = async (): Promise<PageLoad> => {
    const { offset } = this.#page;
    if (offset <= 0) return SKIPPED;
    return this.#loadPage('end', { start: Math.max(0, offset - TRANSCRIPT_PAGE_SIZE) }, (page) => offset - page.offset);
  };

  /** The user's wish to try again: with a recap that the service couldn't write, or with what couldn't be read. */
  readonly retry = (): void => {
    const hasFailed = this.#card.getSnapshot().card?.shell.status === 'failed';
    if (!hasFailed || this.#status === 'error') void this.#read('all');
    void (hasFailed ? this.#card.regenerate() : this.#card.read());
  };

  /** Shows what an edit has just saved, until the service answers with it. */
  readonly applySavedEdit = (saved: SavedRecapText): void => {
    if (this.#work) this.#card.applySavedEdit(saved);
  };

  /** The user has said who a speaker is: all names are read again, and no answer counts that was asked for earlier. */
  readonly applySpeakerBinding = (): void => {
    if (!this.#work) return;
    this.#shownRequest = ++this.#lastRequest;
    // The transcript itself may count as the same, although its paragraphs have other names.
    this.#page = { ...this.#page, revision: undefined };
    void this.#read('transcript');
  };

  // Whether the session runs, and what follows from it

  get #isLive(): boolean {
    if (this.#recapId) return false;
    const { startAt, endAt } = this.#session;
    const shell = this.#card.getSnapshot().card?.shell;
    // Another device may record it.
    return this.#isRecordedHere || (startAt > 0 && endAt === 0) || (shell?.status === 'processing' && !shell.end_at);
  }

  get #anchor(): Anchor {
    return this.#readsFromStart && !this.#isLive ? 'start' : 'end';
  }

  /** Follows whatever has changed. */
  #update(): void {
    this.#publish();
    this.#pollWhileLive();
    if (this.#isLoaded && this.#pageAnchor !== this.#anchor) void this.#read('transcript');
  }

  #pollWhileLive(): void {
    if (this.#work && this.#isLive && !this.#isMissing) {
      this.#tailTimer ??= setInterval(this.#read, TAIL_POLL_MS, 'transcript');
      return;
    }
    clearInterval(this.#tailTimer);
    this.#tailTimer = undefined;
  }

  #follow(event: ModuleEvents['listening']): Outdated {
    const outdated = outdatedBy(event, { chatId: this.#chatId, recapId: this.#recapId, live: this.#isLive });
    if (outdated.card && event.kind?.$case === 'summaryReady') this.#card.endGrace();
    return outdated;
  }

  readonly #readOutdated = (): void => {
    const { card, artifact } = this.#outdated;
    this.#outdated = { card: false, artifact: false };
    if (artifact) void this.#read('all');
    if (card) void this.#card.read();
  };

  // Reading the transcript and the tree

  /** Reads what is to be shown now. All who ask during a read share one more after it. */
  readonly #read = async (scope: ReadScope): Promise<void> => {
    const work = this.#work;
    if (!work || this.#isMissing) return;
    if (this.#reading || this.#isLoadingMore) {
      this.#owed = this.#owed === 'all' ? 'all' : scope;
      return;
    }
    const reading = new AbortController();
    this.#reading = reading;
    const request = ++this.#lastRequest;
    const anchor = this.#anchor;
    if (!this.#isLoaded) {
      this.#status = 'loading';
      if (this.#fishbone.status === 'error') this.#fishbone = { status: 'loading', groups: [] };
      this.#publish();
    }
    try {
      const withSummary = scope === 'all' || !this.#isLoaded;
      const artifact = await fetchTranscriptWindow(this.#rangeAt(anchor), { ...this.#basis, withSummary, signal: reading.signal });
      if (this.#work === work && request >= this.#shownRequest) this.#show(artifact, anchor, request);
    } catch (error) {
      if (this.#work === work) this.#fail(error);
    }
    this.#reading = undefined;
    this.#readIfOwed();
  };

  #readIfOwed(): void {
    const scope = this.#owed;
    if (!scope || this.#reading || this.#isLoadingMore) return;
    this.#owed = undefined;
    void this.#read(scope);
  }

  get #basis(): TranscriptReading {
    const target = this.#recapId ? { listening_chat_id: this.#chatId, recap_id: this.#recapId } : this.#chatId;
    return { target, held: this.#page };
  }

  /** What to read at this end of the transcript: as much as is loaded there already, else the first page. */
  #rangeAt(anchor: Anchor): TranscriptRange {
    const { offset, items } = this.#page;
    const isKept = this.#isLoaded && this.#pageAnchor === anchor;
    if (anchor === 'end') return isKept ? { start: offset } : {};
    return { start: 0, end: Math.max(TRANSCRIPT_PAGE_SIZE, isKept ? items.length : 0) };
  }

  #show({ page, chat, summary }: ListeningArtifact, anchor: Anchor, request: number): void {
    this.#shownRequest = request;
    this.#isLoaded = true;
    this.#status = 'ready';
    clearTimeout(this.#retryTimer);
    if (!isSamePage(page, this.#page)) this.#page = page;
    this.#pageAnchor = anchor;
    if (isRecord(chat)) this.#session = { startAt: Number(chat.start_at) || 0, endAt: Number(chat.end_at) || 0 };
    if (isRecord(summary)) {
      const fishbone = { status: 'ready', groups: normalizeFishboneTree(summary.tree) } as const;
      if (!isEqual(fishbone, this.#fishbone)) this.#fishbone = fishbone;
    }
    this.#update();
    this.#keep();
  }

  /** What is shown stays, and the next poll or event tries again. */
  #fail(error: unknown): void {
    if (error instanceof ZeluApiError && error.code === ERROR_NOT_FOUND) {
      this.#isMissing = true;
      this.#pollWhileLive();
      captureRendererException(error, { chat_id: this.#chatId, reason: 'permanent_load_failure' });
      this.#keep();
      this.#publish();
    }
    if (this.#isLoaded) return;
    this.#status = 'error';
    if (this.#fishbone.groups.length === 0) this.#fishbone = { status: 'error', groups: [] };
    this.#publish();
    clearTimeout(this.#retryTimer);
    this.#retryTimer = setTimeout(this.#read, RETRY_MS, 'all');
  }

  async #loadLater(): Promise<PageLoad> {
    const end = this.#page.items.length;
    if (end >= this.#page.total) return SKIPPED;
    return this.#loadPage('start', { start: 0, end: end + TRANSCRIPT_PAGE_SIZE }, (page) => page.items.length - end);
  }

  /** The longer stretch stays one piece also when the transcript has changed. */
  async #loadPage(anchor: Anchor, range: TranscriptRange, countAdded: (page: TranscriptPage) => number): Promise<PageLoad> {
    if (this.#isLoadingMore) return SKIPPED;
    const request = ++this.#lastRequest;
    // When the session begins or ends meanwhile, the user is shown its other end.
    const isWanted = () => this.#work && request >= this.#shownRequest && this.#pageAnchor === anchor && this.#anchor === anchor;
    this.#isLoadingMore = true;
    this.#publish();
    try {
      const artifact = await extendTranscriptWindow(range, this.#basis);
      if (!isWanted()) return SKIPPED;
      this.#show(artifact, anchor, request);
      return { status: 'loaded', addedRows: Math.max(0, countAdded(artifact.page)) };
    } catch {
      return isWanted() ? { status: 'failed' } : SKIPPED;
    } finally {
      this.#isLoadingMore = false;
      if (this.#work) this.#publish();
      this.#readIfOwed();
    }
  }

  // What pages see, and what stays for the next time

  #publish(): void {
    const { offset, items, total } = this.#page;
    const live = this.#isLive;
    const card = this.#card.getSnapshot();
    const state: RecapStoreState = {
      // Where there is no session, no recap will come.
      ...recapCardPart(this.#isMissing && !card.card ? { ...card, status: 'error' } : card, { live, isEpisode: !!this.#recapId }),
      fishbone: this.#fishbone,
      transcript: {
        status: this.#status,
        segments: this.#transcriptRows(),
        total,
        hasMore: this.#anchor === 'start' ? items.length < total : offset > 0,
        loadingMore: this.#isLoadingMore,
        live,
      },
    };
    if (!isEqual(state, this.getSnapshot())) this.set(state);
  }

  /** The same list, and the same rows in it, as long as they say the same: so that nobody draws them again. */
  #transcriptRows(): readonly RecapTranscriptRow[] {
    const from = [this.#page, this.#session.startAt, i18n.language];
    if (from.some((part, index) => part !== this.#rows.from[index])) {
      const last = new Map(this.#rows.rows.map((row) => [row.key, row]));
      const rows = buildTranscriptRows(this.#page, this.#session.startAt).map((row) => {
        const known = last.get(row.key);
        return known && isEqual(known, row) ? known : row;
      });
      this.#rows = { from, rows };
    }
    return this.#rows.rows;
  }

  #keep(): void {
    if (this.#keeper === undefined) return;
    const recap = this.#isMissing ? NOTHING : { recapCard: this.#card.getSnapshot().card, fishboneGroups: this.#fishbone.groups };
    if (recap.recapCard === this.#kept?.recapCard && recap.fishboneGroups === this.#kept?.fishboneGroups) return;
    this.#kept = recap;
    persistRecapSnapshot(this.#keeper, this.#chatId, recap);
  }
}

const isSamePage = (a: TranscriptPage, b: TranscriptPage): boolean =>
  a.items === b.items && isEqual([...a.speakers], [...b.speakers]) && isEqual([...a.speakerBindings], [...b.speakerBindings]);
