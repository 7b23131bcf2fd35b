import { type RefObject, useLayoutEffect, useRef } from 'react';
import { easingCss, timing } from '../../../common/motion.ts';
import { prefersReducedMotion } from '../../ui/reduced-motion.ts';

/** Lets the children of a container slide to their new places when one of them comes or goes. */

export interface Place {
  readonly left: number;
  readonly top: number;
}

const MIN_DELTA_PX = 1;
const MOTION = timing('chatObject');

/** The slide that each element is in. */
const activeObjectAnimations = new WeakMap<Element, Animation>();

/** Children are known by their attribute "data-chat-motion-key". The signature changes with whatever may move them. */
export function useObjectTrackingMotion(container: RefObject<HTMLElement | null>, signature: string): void {
  const last = useRef<{ readonly places: ReadonlyMap<string, Place>; readonly signature: string }>(undefined);
  // Each time anew, as the places also change with the window's width.
  useLayoutEffect(() => {
    const children = [...(container.current?.children ?? [])].filter((child) => child instanceof HTMLElement);
    if (children.length === 0) {
      last.current = undefined;
      return;
    }
    const isMoved = last.current !== undefined && last.current.signature !== signature && !prefersReducedMotion();
    const places = new Map<string, Place>();
    for (const child of children) {
      const key = child.dataset.chatMotionKey;
      if (key === undefined) continue;
      places.set(key, placeOf(child));
      if (!isMoved) continue;
      const previous = last.current?.places.get(key);
      if (previous) animateFromPrevious(child, previous);
      else animateObject(child, { opacity: [0, 1], scale: [0.94, 1] });
    }
    last.current = { places, signature };
  });
}

/** In the layout, wherever a slide draws the element just now. */
const placeOf = ({ offsetLeft: left, offsetTop: top }: HTMLElement): Place => ({ left, top });

/** A child that moves again while it slides goes on from where it is drawn. */
export function animateFromPrevious(element: HTMLElement, previous: Place): void {
  const { left, top } = placeOf(element);
  const carried = currentTranslate(element);
  const x = previous.left - left + carried.x;
  const y = previous.top - top + carried.y;
  if (Math.abs(x) < MIN_DELTA_PX && Math.abs(y) < MIN_DELTA_PX) activeObjectAnimations.get(element)?.cancel();
  else animateObject(element, { translate: [`${x}px ${y}px`, '0px 0px'] });
}

function currentTranslate(element: HTMLElement): { readonly x: number; readonly y: number } {
  if (!activeObjectAnimations.has(element)) return { x: 0, y: 0 };
  const [x = 0, y = 0] = getComputedStyle(element)
    .translate.split(' ')
    .map((length) => Number.parseFloat(length) || 0);
  return { x, y };
}

function animateObject(element: HTMLElement, keyframes: PropertyIndexedKeyframes): void {
  activeObjectAnimations.get(element)?.cancel();
  const animation = element.animate(keyframes, { duration: MOTION.durationMs, easing: easingCss(MOTION.easing) });
  activeObjectAnimations.set(element, animation);
  const forget = () => {
    if (activeObjectAnimations.get(element) === animation) activeObjectAnimations.delete(element);
  };
  animation.onfinish = forget;
  animation.oncancel = forget;
}
