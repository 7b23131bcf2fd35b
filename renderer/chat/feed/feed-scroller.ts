import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { UpdateDepthDiagnostics } from '../../analytics/update-depth.ts';
import { bottomOf, CHASE_DRIFT_SLACK_PX, distanceFromBottom, PIN_THRESHOLD_PX, stepBottomChase } from '../../ui/live-edge.ts';
import { prefersReducedMotion } from '../../ui/reduced-motion.ts';
import { ChatValue } from '../chat-value.ts';
import type { ChatMessageVM } from '../messages/message.ts';
import { type ReadingPlace, readingPlaceOf, shiftOf, topIn } from './reading-place.ts';

const EDGE_THRESHOLD_PX = 1;
/** Nothing else moves the view while the user turns the wheel. */
const MANUAL_WHEEL_GRACE_MS = 300;
/** What grows so soon after a press was opened by it, and must not take the pressed control from under the pointer. */
const PRESS_GRACE_MS = 300;

/** They scroll the view that was last clicked, wherever the focus is. */
const UPWARD_KEYS: readonly string[] = ['PageUp', 'ArrowUp', 'Home'];

/** What is drawn of the scrolling. */
export interface FeedScrollView {
  readonly atLiveEdge: boolean;
  /** Something is hidden above. */
  readonly canScrollUp: boolean;
  readonly canScrollDown: boolean;
}

export interface DrawnFeed {
  /** The keys of the messages, oldest first. */
  readonly keys: readonly string[];
  readonly newest?: Pick<ChatMessageVM, 'text' | 'trace' | 'isStreaming'> | undefined;
  /** A message of the user waits for the first sign of its answer. */
  readonly sendInFlight: boolean;
}

/**
 * Scrolls a conversation: to its end and along with it as long as the user is there; once they read further up,
 * what they read stays where it is, whatever comes above or below.
 */
export class FeedScroller {
  readonly view = new ChatValue<FeedScrollView>({ atLiveEdge: true, canScrollUp: false, canScrollDown: false });
  /** Its steps, for the report of a feed that never comes to rest. */
  readonly diagnostics = new UpdateDepthDiagnostics();
  onLiveEdgeChange: ((atLiveEdge: boolean) => void) | undefined;
  readonly #feed: { readonly current: HTMLElement | null };
  /** Follows the end. */
  #isPinned = true;
  /** The frame of the running glide to the end. */
  #chase: number | undefined;
  #wheelTime = Number.NEGATIVE_INFINITY;
  #pressTime = Number.NEGATIVE_INFINITY;
  #lastTop = 0;
  /** What is held in place. It changes with the user's own scrolling, and with all that moves the view while it follows the end. */
  #place: ReadingPlace = [];
  #drawn: DrawnFeed = { keys: [], sendInFlight: false };
  /** The feed has not been shown yet, or not since it was hidden. */
  #isNew = true;

  constructor(feed: { readonly current: HTMLElement | null }) {
    this.#feed = feed;
  }

  /** The feed while it can be seen. A hidden one reads 0 for every height. */
  get #visible(): HTMLElement | undefined {
    return this.#feed.current?.clientHeight ? this.#feed.current : undefined;
  }

  /** Follows the sizes of the feed and its content, for as long as it is shown. */
  attach(): Disposer {
    const feed = this.#feed.current;
    const observer = new ResizeObserver(() => this.#onResize());
    // The composer that grows takes from the feed's inside, not from its size.
    if (feed) observer.observe(feed, { box: 'content-box' });
    for (const child of feed?.children ?? []) observer.observe(child, { box: 'border-box' });
    window.addEventListener('keydown', this.#onKeyDown, true);
    feed?.addEventListener('click', this.#onClick, true);
    this.#note('effect-setup');
    return () => {
      this.#note('effect-cleanup');
      window.removeEventListener('keydown', this.#onKeyDown, true);
      feed?.removeEventListener('click', this.#onClick, true);
      observer.disconnect();
      this.#stopChase();
      this.#isNew = true;
    };
  }

  /** Comes after each drawing of the component, whatever it was for. */
  committed(onLiveEdgeChange: FeedScroller['onLiveEdgeChange']): void {
    this.diagnostics.markRender();
    this.onLiveEdgeChange = onLiveEdgeChange;
    this.#note('commit');
  }

  /** Comes after each drawing that can have changed the height, before anybody sees it. */
  settle(drawn: DrawnFeed): void {
    const last = this.#drawn;
    this.#drawn = drawn;
    this.#note('layout', {
      has_previous_layout: !this.#isNew,
      first_key_changed: drawn.keys[0] !== last.keys[0],
      message_count_changed: drawn.keys.length !== last.keys.length,
      send_in_flight_changed: drawn.sendInFlight !== last.sendInFlight,
      is_ask_panel: this.#isWithin('[data-ask-zelu-panel="true"]'),
      is_listening_feed: this.#isWithin('[data-transparent-background="true"]'),
    });
    if (drawn.sendInFlight && !last.sendInFlight) {
      this.#wheelTime = Number.NEGATIVE_INFINITY;
      this.#isPinned = true;
    }
    // The running glide sees what has grown with its next step. To measure it for each word would lay it out for each.
    if (this.#chase !== undefined && this.#isPinned && drawn.keys[0] === last.keys[0]) return;
    const feed = this.#visible;
    if (!feed) return;
    const [first] = last.keys;
    const hasOlder = first !== undefined && first !== drawn.keys[0] && drawn.keys.includes(first);
    if (!this.#isPinned || hasOlder) this.#keepPlace(feed);
    else this.#follow(this.#isNew ? 'instant' : 'smooth');
    if (drawn.keys.length > 0) this.#isNew = false;
    this.#updateEdges(feed, 'layout-edges');
    if (this.#isPinned) this.#takePlace(feed);
    this.onLiveEdgeChange?.(isAtLiveEdge(feed));
  }

  readonly onScroll = (): void => {
    const feed = this.#visible;
    if (!feed) return;
    const { scrollTop } = feed;
    const isOwnMove = scrollTop === this.#lastTop;
    if (scrollTop < this.#lastTop - CHASE_DRIFT_SLACK_PX) this.#stopChase();
    this.#lastTop = scrollTop;
    this.#updateEdges(feed, 'scroll');
    if (!isOwnMove || this.#isPinned) this.#takePlace(feed);
    const isAt = isAtLiveEdge(feed);
    // A glide or jump to the end is no reason to stop following, even if more has come there before it is told.
    if (isAt || (this.#chase === undefined && !isOwnMove)) this.#pin(isAt);
  };

  readonly onWheel = ({ deltaY }: Pick<WheelEvent, 'deltaY'>): void => {
    if (deltaY === 0) return;
    this.#note('wheel', { wheel_up: deltaY < 0 });
    this.#wheelTime = performance.now();
    this.#stopChase();
    if (deltaY > 0) return;
    this.#isPinned = false;
    this.onLiveEdgeChange?.(false);
  };

  /** By mouse or keyboard, on anything in the feed. */
  readonly #onClick = (): void => {
    this.#pressTime = performance.now();
  };

  /** The browser moves the view bit by bit for a key, and gives up when somebody else moves it, too. */
  readonly #onKeyDown = ({ key }: KeyboardEvent): void => {
    if (!UPWARD_KEYS.includes(key)) return;
    this.#wheelTime = performance.now();
    this.#stopChase();
  };

  readonly scrollToBottom = (): void => {
    this.#note('scroll-to-bottom');
    this.#wheelTime = Number.NEGATIVE_INFINITY;
    this.#isPinned = true;
    this.#follow('smooth');
  };

  /** Brings the turn with that message to the top. Answers whether there is one. */
  readonly scrollToMessage = (messageId: string): boolean => {
    const feed = this.#visible;
    const id = CSS.escape(messageId);
    const turn = feed?.querySelector(`[data-chat-message-id="${id}"], [data-chat-turn-message-ids~="${id}"]`);
    if (!feed || !turn) return false;
    // Only what is laid out has its real place in its chapter.
    turn.parentElement?.style.setProperty('content-visibility', 'visible');
    this.#stopChase();
    this.#wheelTime = Number.NEGATIVE_INFINITY;
    this.#moveTo(feed, feed.scrollTop + topIn(feed, turn) - feed.clientTop, 'scroll');
    this.#pin(isAtLiveEdge(feed));
    // What is around it gets its real height only now that it is in sight.
    this.#place = [{ element: turn, top: topIn(feed, turn) }];
    return true;
  };

  #onResize(): void {
    const feed = this.#visible;
    if (!feed) return;
    if (performance.now() - this.#pressTime < PRESS_GRACE_MS) this.#takePlace(feed);
    else if (this.#isPinned) this.#follow('smooth');
    else this.#keepPlace(feed);
    this.#updateEdges(feed, 'resize');
    if (this.#chase !== undefined) return;
    const isAt = isAtLiveEdge(feed);
    this.#pin(isAt || this.#isPinned, isAt);
  }

  #pin(isPinned: boolean, atLiveEdge = isPinned): void {
    this.#isPinned = isPinned;
    this.view.set({ ...this.view.getSnapshot(), atLiveEdge });
    this.onLiveEdgeChange?.(atLiveEdge);
  }

  #follow(behaviour: 'instant' | 'smooth'): void {
    const feed = this.#visible;
    if (!feed || this.#isWheelTurning) return;
    if (behaviour === 'instant' || prefersReducedMotion()) {
      this.#stopChase();
      this.#moveTo(feed, bottomOf(feed), 'follow-instant');
    } else if (distanceFromBottom(feed) > 0) this.#chase ??= requestAnimationFrame(this.#step);
  }

  readonly #step = (): void => {
    this.#chase = undefined;
    const feed = this.#visible;
    if (!feed || !this.#isPinned) return;
    const { scrollTop, done } = stepBottomChase(feed.scrollTop, bottomOf(feed));
    this.#moveTo(feed, scrollTop, 'follow-frame');
    if (!done) this.#chase = requestAnimationFrame(this.#step);
  };

  #stopChase(): void {
    if (this.#chase !== undefined) cancelAnimationFrame(this.#chase);
    this.#chase = undefined;
  }

  #moveTo(feed: HTMLElement, scrollTop: number, step: string): void {
    feed.scrollTop = scrollTop;
    this.#lastTop = feed.scrollTop;
    this.#updateEdges(feed, step);
  }

  #takePlace(feed: HTMLElement): void {
    this.#place = readingPlaceOf(feed, feed.firstElementChild?.children ?? []);
  }

  #keepPlace(feed: HTMLElement): void {
    const shift = shiftOf(feed, this.#place);
    if (Math.abs(shift) >= 1) this.#moveTo(feed, feed.scrollTop + shift, 'keep-place');
  }

  #updateEdges(feed: HTMLElement, step: string): void {
    const canScrollUp = feed.scrollTop > EDGE_THRESHOLD_PX;
    const canScrollDown = distanceFromBottom(feed) > EDGE_THRESHOLD_PX;
    const last = this.view.getSnapshot();
    this.#note(step, {
      next_can_scroll_up: canScrollUp,
      next_can_scroll_down: canScrollDown,
      expected_edge_change: canScrollUp !== last.canScrollUp || canScrollDown !== last.canScrollDown,
      scroll_top_px: feed.scrollTop,
      scroll_height_px: feed.scrollHeight,
      client_height_px: feed.clientHeight,
      client_width_px: feed.clientWidth,
    });
    this.view.set({ ...last, canScrollUp, canScrollDown });
  }

  #isWithin(selector: string): boolean {
    return !!this.#feed.current?.closest(selector);
  }

  get #isWheelTurning(): boolean {
    return performance.now() - this.#wheelTime < MANUAL_WHEEL_GRACE_MS;
  }

  /** Measures nothing, which would have the browser lay out the page: only steps that have measured it tell sizes. */
  #note(step: string, metrics: Readonly<Record<string, boolean | number>> = {}): void {
    const { atLiveEdge, canScrollUp, canScrollDown } = this.view.getSnapshot();
    const { keys, newest, sendInFlight } = this.#drawn;
    this.diagnostics.record(step, {
      at_live_edge: atLiveEdge,
      can_scroll_up: canScrollUp,
      can_scroll_down: canScrollDown,
      message_count: keys.length,
      last_message_text_length: newest?.text.length ?? 0,
      last_trace_step_count: newest?.trace?.steps.length ?? 0,
      last_message_streaming: newest?.isStreaming ?? false,
      send_in_flight: sendInFlight,
      has_container: this.#feed.current !== null,
      is_pinned: this.#isPinned,
      has_follow_frame: this.#chase !== undefined,
      has_live_edge_callback: this.onLiveEdgeChange !== undefined,
      manual_wheel_active: this.#isWheelTurning,
      ...metrics,
    });
  }
}

const isAtLiveEdge = (feed: HTMLElement) => distanceFromBottom(feed) <= PIN_THRESHOLD_PX;
