import { type RefObject, useLayoutEffect, useState } from 'react';
import { Store, useStore } from '../store.ts';
import { firstBelow } from './first-below.ts';
import { bottomOf, CHASE_DRIFT_SLACK_PX, distanceFromBottom, PIN_THRESHOLD_PX, stepBottomChase } from './live-edge.ts';
import { prefersReducedMotion } from './reduced-motion.ts';

export interface ScrollPinOptions {
  /** Changes with all content that is to be followed. Without it, only changes of size are. */
  readonly contentKey?: string;
  readonly followEnabled?: boolean;
  /** Away from the end, the row that the user reads keeps its place when the view or a row changes its size. */
  readonly preserveOnResize?: boolean;
}

export interface ScrollPin<E extends HTMLElement> {
  /** Belongs on the scrolling element. Its first child holds the rows. */
  readonly scrollerRef: RefObject<E | null>;
  readonly onScroll: () => void;
  readonly awayFromLiveEdge: boolean;
  readonly scrollToBottom: () => void;
}

/** Keeps a view at its end while content grows there, unless the user has scrolled up to read. */
export function useScrollPinnedToBottom<E extends HTMLElement = HTMLDivElement>({
  contentKey,
  followEnabled = true,
  preserveOnResize = false,
}: ScrollPinOptions): ScrollPin<E> {
  const [view] = useState(() => new PinnedView<E>());
  const awayFromLiveEdge = useStore(view.away);
  useLayoutEffect(() => {
    view.follows = followEnabled;
    view.keepsPlace = preserveOnResize;
    if (contentKey !== undefined && followEnabled) view.pin();
    return view.observe();
  }, [view, contentKey, followEnabled, preserveOnResize]);
  useLayoutEffect(() => view.stopGlide, [view]);
  return { scrollerRef: view.scroller, onScroll: view.onScroll, awayFromLiveEdge, scrollToBottom: view.scrollToBottom };
}

interface Anchor {
  readonly row: Element;
  /** From the view's upper edge. */
  readonly top: number;
}

const topIn = (view: Element, row: Element) => row.getBoundingClientRect().top - view.getBoundingClientRect().top;

class PinnedView<E extends HTMLElement> {
  readonly scroller: RefObject<E | null> = { current: null };
  readonly away = new Store(false);
  follows = true;
  keepsPlace = false;
  #isPinned = true;
  #glide: number | undefined;
  #lastTop = 0;
  /** The last position that this code has set. The browser's event for it comes later, when more content may be there. */
  #ownTop = -1;
  #lastHeight = 0;
  #anchor: Anchor | undefined;
  /** Of the view, when the anchor was taken. */
  #anchorSize = '';

  readonly pin = (): void => {
    const view = this.scroller.current;
    if (view && this.#isPinned) this.#toEnd(view);
  };

  observe(): (() => void) | undefined {
    const view = this.scroller.current;
    if (!view) return;
    // Rows that were added above must not move the row that the user reads.
    this.#keepPlace(view);
    this.#takeAnchor(view);
    this.#lastHeight = view.clientHeight;
    const observer = new ResizeObserver(() => this.#onResize(view));
    observer.observe(view);
    if (view.firstElementChild) observer.observe(view.firstElementChild);
    return () => observer.disconnect();
  }

  #onResize(view: E): void {
    this.#lastHeight = view.clientHeight;
    if (this.#isPinned && this.follows) this.pin();
    else this.#keepPlace(view);
    this.#takeAnchor(view);
    if (this.#glide !== undefined) return;
    const isAtEdge = distanceFromBottom(view) < PIN_THRESHOLD_PX;
    if (isAtEdge) this.#isPinned = true;
    this.away.set(!isAtEdge);
  }

  readonly onScroll = (): void => {
    const view = this.scroller.current;
    if (!view) return;
    const previousTop = this.#lastTop;
    this.#lastTop = view.scrollTop;
    if (this.#glide !== undefined) {
      if (view.scrollTop >= previousTop - CHASE_DRIFT_SLACK_PX) return;
      this.stopGlide();
    }
    const isResized = this.#lastHeight > 0 && this.#lastHeight !== view.clientHeight;
    this.#lastHeight = view.clientHeight;
    // The browser moves a view that it makes larger or smaller. That isn't the user leaving the end, nor the row they read.
    if (this.#isPinned && (isResized || view.scrollTop === this.#ownTop)) return;
    if (this.keepsPlace && sizeOf(view) !== this.#anchorSize) return;
    this.#takeAnchor(view);
    this.#isPinned = distanceFromBottom(view) < PIN_THRESHOLD_PX;
    this.away.set(!this.#isPinned);
  };

  readonly scrollToBottom = (): void => {
    const view = this.scroller.current;
    if (!view) return;
    this.#isPinned = true;
    this.away.set(false);
    this.stopGlide();
    if (prefersReducedMotion()) this.#toEnd(view);
    else this.#glide = requestAnimationFrame(this.#step);
  };

  readonly #step = (): void => {
    this.#glide = undefined;
    const view = this.scroller.current;
    if (!view || !this.#isPinned) return;
    const { scrollTop, done } = stepBottomChase(view.scrollTop, bottomOf(view));
    if (done) return this.#toEnd(view);
    view.scrollTop = scrollTop;
    this.#glide = requestAnimationFrame(this.#step);
  };

  readonly stopGlide = (): void => {
    if (this.#glide !== undefined) cancelAnimationFrame(this.#glide);
    this.#glide = undefined;
  };

  #toEnd(view: E): void {
    view.scrollTop = view.scrollHeight;
    this.#ownTop = view.scrollTop;
  }

  #keepPlace(view: E): void {
    const anchor = this.#anchor;
    const isWanted = this.keepsPlace && !(this.#isPinned && this.follows);
    if (isWanted && anchor?.row.isConnected) view.scrollTop += topIn(view, anchor.row) - anchor.top;
  }

  #takeAnchor(view: E): void {
    if (!this.keepsPlace) return;
    const row = firstBelow(view.firstElementChild?.children ?? [], view.getBoundingClientRect().top);
    this.#anchor = row && { row, top: topIn(view, row) };
    this.#anchorSize = sizeOf(view);
  }
}

const sizeOf = ({ clientWidth, clientHeight }: Element): string => `${clientWidth}×${clientHeight}`;
