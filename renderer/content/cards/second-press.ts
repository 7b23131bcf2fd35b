import type { MouseEvent } from 'react';

/** So long, a press in the same place may still be meant for what stood there. */
const UNSEEN_MS = 2000;
/** A hand that rests on the mouse moves it by less. */
const RESTING_PX = 8;

/** The last press in a card, until the pointer goes elsewhere. */
let last: { readonly target: Node; readonly at: number } | undefined;

function forgetElsewhere({ clientX, clientY }: MouseEvent): void {
  const elsewhere = new AbortController();
  const options = { capture: true, passive: true, signal: elsewhere.signal };
  const forget = ({ clientX: x, clientY: y }: PointerEvent) => {
    if (Math.hypot(x - clientX, y - clientY) < RESTING_PX) return;
    last = undefined;
    elsewhere.abort();
  };
  for (const type of ['pointermove', 'pointerdown'] as const) document.addEventListener(type, forget, options);
}

/**
 * The `onClickCapture` of a card that changes when it is answered. The second click on "Yes" mustn't tick off the to-do that has
 * taken its place.
 */
export function ignoreSecondPress(event: MouseEvent): void {
  // Keys press where the focus is, whatever stands under the pointer.
  if (event.detail === 0) return;
  if (last && !last.target.isConnected && event.timeStamp - last.at < UNSEEN_MS) {
    event.preventDefault();
    event.stopPropagation();
    return;
  }
  if (!last) forgetElsewhere(event);
  last = { target: event.target as Node, at: event.timeStamp };
}
