import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { watchPageInFront } from './page-in-front.ts';

/** A row counts as seen once half of it was in sight for a second, without a break. */
const MINIMUM_VISIBLE_RATIO = 0.5;
const MINIMUM_VISIBLE_MS = 1000;

export interface FeedRowMeasurement {
  readonly height: number;
  /** Null for a row without a picture. */
  readonly thumbnailShown: boolean | null;
}

interface FeedVisibilityListeners {
  /** Comes just before `onVisible`, and with every press. */
  onMeasured(id: string, measurement: FeedRowMeasurement): void;
  onVisible(id: string, visibleMs: number): void;
}

export function measureFeedRow(row: Element): FeedRowMeasurement {
  const thumbnail = row.querySelector('[data-feed-thumbnail]');
  const image = thumbnail?.querySelector('img');
  return {
    height: row.getBoundingClientRect().height,
    thumbnailShown: thumbnail && image?.complete === true && image.naturalWidth > 0,
  };
}

/** Tells once of each row below the scroller that the user sees. Rows that come later need another observer. */
export function observeFeedVisibility(root: Element, { onMeasured, onVisible }: FeedVisibilityListeners): Disposer {
  /** The rows in sight that weren't told of, and since when they are seen; null while something is above the page. */
  const inSight = new Map<Element, number | null>();
  let isInFront = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const look = () => {
    clearTimeout(timer);
    const now = performance.now();
    let next = Number.POSITIVE_INFINITY;
    for (const [row, since] of inSight) {
      const start = isInFront ? (since ?? now) : null;
      inSight.set(row, start);
      if (start === null) continue;
      if (now - start >= MINIMUM_VISIBLE_MS) tell(row, now - start);
      else next = Math.min(next, start + MINIMUM_VISIBLE_MS - now);
    }
    if (next < Number.POSITIVE_INFINITY) timer = setTimeout(look, next);
  };
  const tell = (row: Element, visibleMs: number) => {
    inSight.delete(row);
    observer.unobserve(row);
    const id = row.getAttribute('data-home-item-id');
    if (!id) return;
    onMeasured(id, measureFeedRow(row));
    onVisible(id, visibleMs);
  };
  const observer = new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting, intersectionRatio } of entries) {
        if (!isIntersecting || intersectionRatio < MINIMUM_VISIBLE_RATIO) inSight.delete(target);
        else if (!inSight.has(target)) inSight.set(target, null);
      }
      look();
    },
    { root, threshold: MINIMUM_VISIBLE_RATIO },
  );
  for (const row of root.querySelectorAll('[data-home-item-id]')) observer.observe(row);

  const measurePressed = ({ target }: Event) => {
    const row = target instanceof Element ? target.closest('[data-home-item-id]') : null;
    const id = row?.getAttribute('data-home-item-id');
    if (row && id) onMeasured(id, measureFeedRow(row));
  };
  root.addEventListener('click', measurePressed, true);
  const unwatch = watchPageInFront((value) => {
    isInFront = value;
    look();
  });
  return () => {
    unwatch();
    clearTimeout(timer);
    observer.disconnect();
    inSight.clear();
    root.removeEventListener('click', measurePressed, true);
  };
}
