import { type RefObject, useLayoutEffect, useState } from 'react';
import { Generation } from '../../../common/concurrency/generation.ts';

const CONTROL = '[data-shell-part="sidebar-listening-control"]';
const SIDEBAR = '[data-shell-part="primary-sidebar"]';
/** The property by which the sidebar comes and goes. */
const SLIDE = 'translate';

/** Where the guide points, relative to its layer. */
export interface GuideAnchor {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
  readonly radius: string;
}

const isSliding = (animation: Animation) =>
  animation instanceof CSSTransition && animation.transitionProperty === SLIDE && !['finished', 'idle'].includes(animation.playState);

/** Follows the listening control. There is no anchor while the sidebar slides. */
export function useGuideAnchor(enabled: boolean, layerRef: RefObject<HTMLElement | null>): GuideAnchor | undefined {
  const [anchor, setAnchor] = useState<GuideAnchor>();
  useLayoutEffect(() => {
    const layer = layerRef.current;
    const control = document.querySelector(CONTROL);
    if (!enabled || !layer || !control) return;
    const sidebar = control.closest(SIDEBAR);
    const measurements = new Generation();

    const measure = () => {
      // A measurement plans the next one only if no newer one has begun.
      const isNewest = measurements.next();
      const pill = control.firstElementChild;
      const slides = sidebar?.getAnimations().filter(isSliding) ?? [];
      setAnchor(pill && slides.length === 0 ? place(pill, layer) : undefined);
      if (slides.length > 0) void Promise.allSettled(slides.map(({ finished }) => finished)).then(() => isNewest() && measure());
    };
    const measureSlide = (event: Event) => {
      if (event.target === sidebar && (event as TransitionEvent).propertyName === SLIDE) measure();
    };

    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(control);
    observer.observe(layer);
    const events = ['transitionrun', 'transitionend', 'transitioncancel'];
    for (const event of events) sidebar?.addEventListener(event, measureSlide);
    return () => {
      measurements.next();
      observer.disconnect();
      for (const event of events) sidebar?.removeEventListener(event, measureSlide);
      setAnchor(undefined);
    };
  }, [enabled, layerRef]);
  return anchor;
}

function place(pill: Element, layer: Element): GuideAnchor {
  const { left, top, width, height } = pill.getBoundingClientRect();
  const origin = layer.getBoundingClientRect();
  return { left: left - origin.left, top: top - origin.top, width, height, radius: getComputedStyle(pill).borderRadius };
}
