import { useEffect } from 'react';
import { durationMs, tween } from '../../../common/motion.ts';
import { prefersReducedMotion } from '../../ui/reduced-motion.ts';
import { scrollParent } from '../../ui/scroll-parent.ts';

/** Between a line that is shown and the edges of what scrolls. */
export const NEW_FACT_SCROLL_MARGIN = 24;

/** Brings the first new fact into sight, and then has the style sheet draw a stroke through each of them. */
export function useNewFactReveal(container: HTMLElement | null, active: boolean): void {
  useEffect(() => {
    if (!container || !active) return;
    let isCancelled = false;
    const timer = setTimeout(async () => {
      const line = container.querySelector('[data-new-fact]');
      const scroller = line && scrollParent(line);
      const target = line && scroller ? scrollTarget(scroller, line) : null;
      if (scroller && target !== null) {
        if (prefersReducedMotion()) scroller.scrollTop = target;
        else await glide(scroller, target);
      }
      if (!isCancelled) container.dataset.newFactsDrawn = 'true';
    }, durationMs('newFactDelay'));
    return () => {
      isCancelled = true;
      clearTimeout(timer);
      delete container.dataset.newFactsDrawn;
    };
  }, [container, active]);
}

/** Where the scroller has to stand for the line to be seen; null when it is in sight. */
export function scrollTarget(scroller: Element, line: Element): number | null {
  const view = scroller.getBoundingClientRect();
  const { top, bottom } = line.getBoundingClientRect();
  if (bottom <= view.bottom - NEW_FACT_SCROLL_MARGIN) return null;
  const target = scroller.scrollTop + top - view.top - NEW_FACT_SCROLL_MARGIN;
  return Math.max(0, Math.min(target, scroller.scrollHeight - scroller.clientHeight));
}

export function glide(scroller: Element, target: number): Promise<void> {
  const { durationMs, ease } = tween('newFactScroll');
  const [from, start] = [scroller.scrollTop, performance.now()];
  return new Promise((resolve) => {
    const step = () => {
      const progress = Math.min((performance.now() - start) / durationMs, 1);
      scroller.scrollTop = from + (target - from) * ease(progress);
      if (progress < 1) requestAnimationFrame(step);
      else resolve();
    };
    requestAnimationFrame(step);
  });
}
