import type { FocusEvent } from 'react';
import type { Disposer } from '../../../common/concurrency/disposers.ts';

/** Longer than most cards are busy. */
const REST_DELAY_MS = 500;

/** Not a checkbox: who presses the key once more would tick it. */
const CONTROLS = 'button:not([role=checkbox]), a[href], input:not([type=checkbox]), textarea';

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

/** Ends the watch over the card that had the focus last. A page has only one focus. */
let forget: Disposer = () => {};

/**
 * The `onFocus` of a card whose controls come and go. A pressed button is disabled while its card is busy, and afterwards
 * others may stand in its place: then the focus returns to it, or else to the nearest control. While all are disabled,
 * the card itself has it. It is never taken from elsewhere.
 */
export function keepCardFocus({ target, currentTarget: card }: FocusEvent<HTMLElement>): void {
  if (target === card) return;
  forget();
  // A menu of the card stands elsewhere in the page.
  if (!card.contains(target)) return;
  const place = placeIn(card, target);
  const focusVisible = target.matches(':focus-visible');
  const takesFocus = card.hasAttribute('tabindex');
  let resting: ReturnType<typeof setTimeout>;
  const isLost = () => document.activeElement === document.body || document.activeElement === card;
  const observer = new MutationObserver(() => {
    if (!isLost()) return;
    // A disabled control can't take the focus, and is asked again once it is enabled.
    (target.isConnected ? target : nearest(card, place))?.focus({ preventScroll: true });
    clearTimeout(resting);
    resting = setTimeout(() => {
      if (!isLost()) return;
      card.tabIndex = -1;
      card.focus({ preventScroll: true, focusVisible } as FocusOptions);
    }, REST_DELAY_MS);
  });
  observer.observe(card, { subtree: true, childList: true, attributeFilter: ['disabled'] });
  const elsewhere = new AbortController();
  forget = () => {
    observer.disconnect();
    clearTimeout(resting);
    if (!takesFocus) card.removeAttribute('tabindex');
    elsewhere.abort();
  };
  const options = { capture: true, signal: elsewhere.signal };
  document.addEventListener('pointerdown', forget, options);
  document.addEventListener('focusin', ({ target: next }) => next !== target && next !== card && forget(), options);
}
