import type { FocusEvent } from 'react';
import type { Disposer } from '../../../common/disposers.ts';

const CONTROLS = 'button, a[href], input, textarea';

interface Place {
  readonly x: number;
  readonly y: number;
}

const placeIn = (card: Element, control: Element): Place => {
  const [outer, { left, top }] = [card.getBoundingClientRect(), control.getBoundingClientRect()];
  return { x: left - outer.left, y: top - outer.top };
};

function nearest(card: Element, { x, y }: Place): HTMLElement | undefined {
  const distance = (control: Element) => {
    const place = placeIn(card, control);
    return Math.hypot(place.x - x, place.y - y);
  };
  return [...card.querySelectorAll<HTMLElement>(CONTROLS)].sort((a, b) => distance(a) - distance(b))[0];
}

/** There is one focus in a page. */
let forget: Disposer = () => {};

/**
 * The `onFocus` of a card whose controls come, go and rest. A pressed button is off while its card is busy, and afterwards
 * others may stand in its place: then the focus returns to it, or else to what is nearest. It is never taken from elsewhere.
 */
export function keepCardFocus({ target, currentTarget: card }: FocusEvent<HTMLElement>): void {
  forget();
  // A menu of the card stands elsewhere in the page.
  if (!card.contains(target)) return;
  const place = placeIn(card, target);
  const observer = new MutationObserver(() => {
    if (document.activeElement !== document.body) return;
    // One that rests can't take it, and is asked again when it is on.
    (target.isConnected ? target : nearest(card, place))?.focus({ preventScroll: true });
  });
  observer.observe(card, { subtree: true, childList: true, attributeFilter: ['disabled'] });
  const elsewhere = new AbortController();
  forget = () => {
    observer.disconnect();
    elsewhere.abort();
  };
  const options = { capture: true, signal: elsewhere.signal };
  document.addEventListener('pointerdown', forget, options);
  document.addEventListener('focusin', ({ target: next }) => next !== target && forget(), options);
}
