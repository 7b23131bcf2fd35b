import { type RefCallback, useCallback } from 'react';
import { ANALYTICS_EVENTS, trackEvent } from '../analytics/analytics.ts';

/** Reports that the user has seen what a listening has made of a task or to-do. */

export interface ShownItem {
  readonly type: 'task' | 'todo';
  readonly id: string;
}

const VISIBLE_RATIO = 0.5;
const DWELL_MS = 1000;

const reported = new Set<string>();

/** Once for as long as the page lives. */
export function reportListeningItemShown({ type, id }: ShownItem): void {
  const key = `${type}:${id}`;
  if (reported.has(key)) return;
  reported.add(key);
  trackEvent(ANALYTICS_EVENTS.LISTENING_ITEM_SHOWN, { item_type: type, item_id: id, surface: 'listening_timeline' });
}

/** Belongs on the element that shows the item. */
export function useListeningItemImpression(item: ShownItem | undefined): RefCallback<Element> {
  const { type, id } = item ?? {};
  return useCallback(
    (element) => {
      if (!element || !type || !id || !('IntersectionObserver' in window)) return;
      let timer: ReturnType<typeof setTimeout> | undefined;
      const observer = new IntersectionObserver(
        (entries) => {
          clearTimeout(timer);
          if (entries.at(-1)?.isIntersecting) timer = setTimeout(() => reportListeningItemShown({ type, id }), DWELL_MS);
        },
        { threshold: VISIBLE_RATIO },
      );
      observer.observe(element);
      return () => {
        clearTimeout(timer);
        observer.disconnect();
      };
    },
    [type, id],
  );
}
