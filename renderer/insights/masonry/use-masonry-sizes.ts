import { type RefObject, startTransition, useLayoutEffect, useState } from 'react';
import { MAX_COLUMN_COUNT, masonryColumnCount } from './distribute.ts';

type Heights = ReadonlyMap<string, number>;

/** Begins to follow the height of an insight's card, and answers how to end it. */
export type ObserveCard = (card: Element, insightId: string) => () => void;

/**
 * The sizes that the masonry goes by. One observer follows all cards: whatever changes in a frame gives one new distribution.
 * Before the first painting, all is measured at once.
 */
export function useMasonrySizes(box: RefObject<HTMLElement | null>) {
  const [columnCount, setColumnCount] = useState(MAX_COLUMN_COUNT);
  const [heights, setHeights] = useState<Heights>(new Map());

  const [cards] = useState(() => {
    const ids = new Map<Element, string>();
    const measure = (elements: Iterable<Element>) => {
      const measured = [...elements].flatMap((element) => {
        const id = ids.get(element);
        const height = Math.ceil(element.getBoundingClientRect().height);
        // While the page isn't shown, nothing has a height.
        return id !== undefined && height > 0 ? [[id, height] as const] : [];
      });
      setHeights((last) => (measured.some(([id, height]) => last.get(id) !== height) ? new Map([...last, ...measured]) : last));
    };
    // Cards that change their column are drawn anew, which may take its time.
    const observer = new ResizeObserver((entries) => startTransition(() => measure(entries.map(({ target }) => target))));
    const observe: ObserveCard = (card, insightId) => {
      ids.set(card, insightId);
      observer.observe(card);
      return () => {
        observer.unobserve(card);
        ids.delete(card);
      };
    };
    return { observe, measureAll: () => measure(ids.keys()) };
  });

  useLayoutEffect(() => {
    const element = box.current;
    if (!element) return;
    const follow = (width: number) => setColumnCount((last) => masonryColumnCount(width) ?? last);
    follow(element.clientWidth);
    cards.measureAll();
    const observer = new ResizeObserver(([entry]) => entry && startTransition(() => follow(entry.contentRect.width)));
    observer.observe(element);
    return () => observer.disconnect();
  }, [box, cards]);

  return { columnCount, heights, observe: cards.observe };
}
