import type { MouseEvent } from 'react';

/** So long, a press in the same place may still be meant for what stood there. */
const UNSEEN_MS = 2000;
/** A hand that rests on the mouse moves it by less. */
const RESTING_PX = 8;

let last: { readonly target: Element; readonly x: number; readonly y: number; readonly at: number } | undefined;

/**
 * The `onClickCapture` of a card that changes when it is answered. The second click on "Yes" mustn't tick off the to-do that has
 * taken its place. Other controls may follow each other there: "Pause" and "Resume".
 */
export function ignoreSecondPress(event: MouseEvent): void {
  const { clientX: x, clientY: y, timeStamp: at } = event;
  const target = event.target as Element;
  // Keys press where the focus is, whatever stands under the pointer.
  if (event.detail === 0) return;
  const isNew = last && !last.target.isConnected && at - last.at < UNSEEN_MS && Math.hypot(x - last.x, y - last.y) < RESTING_PX;
  if (isNew && target.closest('[role=checkbox]')) {
    event.preventDefault();
    event.stopPropagation();
    return;
  }
  last = { target, x, y, at };
}
