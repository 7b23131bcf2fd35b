import type { ModuleEvents } from '../../common/agent-events.ts';
import { holdsCapture } from '../../common/capture.ts';
import { Disposers } from '../../common/disposers.ts';
import { isEqual } from '../../common/equal.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { Paced } from '../../common/paced.ts';
import { isRecord } from '../../common/server/answers.ts';
import type { ListeningTarget } from '../../common/server/api/chat.ts';
import { ERROR_NOT_FOUND, ZeluApiError } from '../../common/server/errors.ts';
import { captureRendererException } from '../analytics/analytics.ts';
import { subscribeBeforeInitialSnapshot } from '../listening/pushed-values.ts';
import { getZeluEventHub } from '../server/event-hub.ts';
import { listeningEventChatId, listeningEventRecapId } from '../server/listening-events.ts';
import { Store } from '../store.ts';
import { recapCardPart } from './recap-content.ts';
import type { LoadState, PageLoad, RecapStoreState, SavedRecapText } from './recap-state.ts';
import type { TranscriptPage } from './transcript-page.ts';
import { buildTranscriptRows, type RecapTranscriptRow } from './transcript-rows.ts';
import { fetchTranscriptWindow, type ListeningArtifact, TRANSCRIPT_PAGE_SIZE, type TranscriptRange } from './transcript-window.ts';

const TAIL_POLL_MS = 3000;
const RETRY_MS = 5000;
const EVENT_INTERVAL_MS = 2000;

const INITIAL_STATE: RecapStoreState = {
  ...recapCardPart({ card: undefined, status: 'loading', live: false, isRetrying: false, isEpisode: false }),
  fishbone: { status: 'loading', groups: [] },
  transcript: { status: 'loading', segments: [], total: 0, hasMore: false, loadingMore: false, live: false },
};

const EMPTY_PAGE: TranscriptPage = {
  ...{ offset: 0, items: [], total: 0, revision: undefined },
  ...{ speakers: new Map(), speakerBindings: new Map() },
};

const SKIPPED: PageLoad = { status: 'skipped' };

/** After these, the transcript may be another one, or its session may have begun or ended. */
const TELLING_EVENTS = new Set<string | undefined>([
  ...['sessionStarted', 'statusChanged', 'sessionClosed'],
  ...['messageReady', 'summaryReady', 'topicCard', 'sweepContext', 'livePointsSediment'],
]);

/** The end of the transcript to which the loaded stretch reaches. */
type Anchor = 'start' | 'end';

/**
 * What a listening has brought forth: in all of its chat, or in the one recap that is named. So far that is the transcript,
 * of which it holds one stretch, always as the server gave it. It works between `start` and `stop`, and keeps what it holds after that.
 */
export class RecapStore extends Store<RecapStoreState> {
  readonly #chatId: number;
  readonly #recapId: string | undefined;
  readonly #readsFromStart: boolean;

  #page = EMPTY_PAGE;
  #pageAnchor: Anchor = 'end';
  #status: LoadState = 'loading';
  #isLoaded = false;
  #isLoadingMore = false;
  /** In seconds; 0 where there is none, or none is known. */
  #session = { startAt: 0, endAt: 0 };
  #isRecordedHere = false;
  #rows: { readonly from: readonly unknown[]; readonly rows: readonly RecapTranscriptRow[] } = { from: [], rows: [] };

  /** What ends with the next stop; nothing while it is stopped. */
  #work: Disposers | undefined;
  /** The server doesn't know the chat. Nobody asks again. */
  #isMissing = false;
  #reading: AbortController | undefined;
  #isReadOwed = false;
  /** Requests are numbered, so that no answer takes the place of a later one. */
  #lastRequest = 0;
  #shownRequest = 0;
  #tailTimer: ReturnType<typeof setInterval> | undefined;
  #retryTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(chatId: number, recapId?: string, readsFromStart = false) {
    super(INITIAL_STATE);
    this.#chatId = chatId;
    this.#recapId = recapId;
    this.#readsFromStart = readsFromStart;
  }

  start(): void {
    if (this.#work) return;
    const work = new Disposers();
    this.#work = work;
    const paced = new Paced(this.#read, EVENT_INTERVAL_MS);
    const hub = getZeluEventHub();
    work.add(hub.onListening((event) => this.#concerns(event) && paced.request()));
    work.add(hub.onReconnected(() => paced.request()));
    work.add(() => paced.cancel());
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
    void this.#read();
    this.#update();
  }

  stop(): void {
    this.#work?.dispose();
    this.#work = undefined;
    this.#isReadOwed = false;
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

  /** The user's wish to try again. */
  readonly retry = (): void => void this.#read();

  /** Shows what an edit has just saved, until the service answers with it. */
  readonly applySavedEdit = (_saved: SavedRecapText): void => {};

  /** The user has said who a speaker is: all names are read again, and no answer counts that was asked for earlier. */
  readonly applySpeakerBinding = (): void => {
    if (!this.#work) return;
    this.#shownRequest = ++this.#lastRequest;
    void this.#read();
  };

  // Whether the session runs, and what follows from it

  get #isLive(): boolean {
    const { startAt, endAt } = this.#session;
    // Another device may record it.
    return !this.#recapId && (this.#isRecordedHere || (startAt > 0 && endAt === 0));
  }

  get #anchor(): Anchor {
    return this.#readsFromStart && !this.#isLive ? 'start' : 'end';
  }

  #concerns(event: ModuleEvents['listening']): boolean {
    const isOwn = listeningEventChatId(event) === this.#chatId && listeningEventRecapId(event) === this.#recapId;
    return isOwn && TELLING_EVENTS.has(event.kind?.$case);
  }

  /** Follows whatever has changed. */
  #update(): void {
    this.#publish();
    this.#pollWhileLive();
    if (this.#isLoaded && this.#pageAnchor !== this.#anchor) void this.#read();
  }

  #pollWhileLive(): void {
    if (this.#work && this.#isLive && !this.#isMissing) {
      this.#tailTimer ??= setInterval(this.#read, TAIL_POLL_MS);
      return;
    }
    clearInterval(this.#tailTimer);
    this.#tailTimer = undefined;
  }

  // Reading

  /** Reads what is to be shown now. All who ask during a read share one more after it. */
  readonly #read = async (): Promise<void> => {
    const work = this.#work;
    if (!work || this.#isMissing) return;
    if (this.#reading || this.#isLoadingMore) {
      this.#isReadOwed = true;
      return;
    }
    this.#reading = new AbortController();
    const request = ++this.#lastRequest;
    const anchor = this.#anchor;
    if (!this.#isLoaded) {
      this.#status = 'loading';
      this.#publish();
    }
    try {
      const artifact = await fetchTranscriptWindow(this.#target, this.#rangeAt(anchor), this.#page, this.#reading.signal);
      if (this.#work === work && request >= this.#shownRequest) this.#show(artifact, anchor, request);
    } catch (error) {
      if (this.#work === work) this.#fail(error);
    }
    this.#reading = undefined;
    this.#readIfOwed();
  };

  #readIfOwed(): void {
    if (!this.#isReadOwed || this.#reading || this.#isLoadingMore) return;
    this.#isReadOwed = false;
    void this.#read();
  }

  get #target(): ListeningTarget {
    return this.#recapId ? { listening_chat_id: this.#chatId, recap_id: this.#recapId } : this.#chatId;
  }

  /** As much as is loaded already, unless that hangs on the other end. */
  #rangeAt(anchor: Anchor): TranscriptRange {
    const { offset, items } = this.#page;
    const isKept = this.#isLoaded && this.#pageAnchor === anchor;
    if (anchor === 'end') return isKept ? { start: offset } : {};
    return { start: 0, end: Math.max(TRANSCRIPT_PAGE_SIZE, isKept ? items.length : 0) };
  }

  #show({ page, chat }: ListeningArtifact, anchor: Anchor, request: number): void {
    this.#shownRequest = request;
    this.#isLoaded = true;
    this.#status = 'ready';
    clearTimeout(this.#retryTimer);
    if (!isSamePage(page, this.#page)) this.#page = page;
    this.#pageAnchor = anchor;
    if (isRecord(chat)) this.#session = { startAt: Number(chat.start_at) || 0, endAt: Number(chat.end_at) || 0 };
    this.#update();
  }

  /** What is shown stays, and the next poll or event tries again. */
  #fail(error: unknown): void {
    if (error instanceof ZeluApiError && error.code === ERROR_NOT_FOUND) {
      this.#isMissing = true;
      this.#pollWhileLive();
      captureRendererException(error, { chat_id: this.#chatId, reason: 'permanent_load_failure' });
    }
    if (this.#isLoaded) return;
    this.#status = 'error';
    this.#publish();
    clearTimeout(this.#retryTimer);
    this.#retryTimer = setTimeout(this.#read, RETRY_MS);
  }

  async #loadLater(): Promise<PageLoad> {
    const end = this.#page.items.length;
    if (end >= this.#page.total) return SKIPPED;
    return this.#loadPage('start', { start: 0, end: end + TRANSCRIPT_PAGE_SIZE }, (page) => page.items.length - end);
  }

  /** Reads the whole longer stretch, so that it stays one piece also when the transcript has changed. */
  async #loadPage(anchor: Anchor, range: TranscriptRange, countAdded: (page: TranscriptPage) => number): Promise<PageLoad> {
    if (this.#isLoadingMore) return SKIPPED;
    const request = ++this.#lastRequest;
    this.#isLoadingMore = true;
    this.#publish();
    try {
      const artifact = await fetchTranscriptWindow(this.#target, range, this.#page);
      if (!this.#work || request < this.#shownRequest || this.#pageAnchor !== anchor) return SKIPPED;
      this.#show(artifact, anchor, request);
      return { status: 'loaded', addedRows: Math.max(0, countAdded(artifact.page)) };
    } catch {
      return this.#work ? { status: 'failed' } : SKIPPED;
    } finally {
      this.#isLoadingMore = false;
      if (this.#work) this.#publish();
      this.#readIfOwed();
    }
  }

  // What pages see

  #publish(): void {
    const { offset, items, total } = this.#page;
    const state: RecapStoreState = {
      ...recapCardPart({
        card: undefined,
        status: 'loading',
        live: this.#isLive,
        isRetrying: false,
        isEpisode: this.#recapId !== undefined,
      }),
      fishbone: { status: 'loading', groups: [] },
      transcript: {
        status: this.#status,
        segments: this.#transcriptRows(),
        total,
        hasMore: this.#anchor === 'start' ? items.length < total : offset > 0,
        loadingMore: this.#isLoadingMore,
        live: this.#isLive,
      },
    };
    if (!isEqual(state, this.getSnapshot())) this.set(state);
  }

  /** The same list as long as it says the same, so that nobody draws it again. */
  #transcriptRows(): readonly RecapTranscriptRow[] {
    const from = [this.#page, this.#session.startAt, i18n.language];
    if (from.some((part, index) => part !== this.#rows.from[index]))
      this.#rows = { from, rows: buildTranscriptRows(this.#page, this.#session.startAt) };
    return this.#rows.rows;
  }
}

const isSamePage = (a: TranscriptPage, b: TranscriptPage): boolean =>
  a.items === b.items && isEqual([...a.speakers], [...b.speakers]) && isEqual([...a.speakerBindings], [...b.speakerBindings]);
