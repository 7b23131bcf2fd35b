import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { isByKey, moveFocus } from '../ui/move-focus.ts';

/** Where the focus goes on a page that scrolls by itself. */

/**
 * The workspace gives the focus to the whole page. Keys would not scroll a part of it, unless that has the focus itself.
 * Another `occasion` means that the part is drawn anew.
 */
export function useScrollingByKeys(scroller: RefObject<HTMLElement | null>, occasion: unknown): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the occasion stands for the element
  useEffect(() => {
    if (scroller.current && document.activeElement?.contains(scroller.current)) scroller.current.focus({ preventScroll: true });
  }, [scroller, occasion]);
}

const EDIT_BUTTON = '[data-detail-page-action=edit]';
const SHOWN_SCREEN = '[data-screen-key][data-role="enter"]';

const LONGEST_WAIT_MS = 500;

/** Answers whether something has it now that had lost it. */
function giveFocusBack(): boolean {
  const { activeElement, body } = document;
  const isLost = activeElement === body;
  const isForButton = isByKey() && (isLost || activeElement?.matches('[data-screen-key] [tabindex="-1"]') === true);
  const target = isForButton || isLost ? document.querySelector<HTMLElement>(isForButton ? EDIT_BUTTON : SHOWN_SCREEN) : null;
  if (target && !isForButton) target.tabIndex = -1;
  moveFocus(target);
  return target !== null;
}

/** After editing, the page has the focus, so that keys scroll it. For a user of the keyboard, it goes back to the button "Edit". */
export function useFocusAfterEditing(isEditing: boolean): void {
  const wasEditing = useRef(isEditing);
  useEffect(() => {
    const hasEnded = wasEditing.current && !isEditing;
    wasEditing.current = isEditing;
    if (!hasEnded) return;
    // The button comes back, and a question closes, only after this, and on a busy computer later still.
    const end = performance.now() + LONGEST_WAIT_MS;
    const look = () => {
      if (!giveFocusBack() && performance.now() < end) frame = requestAnimationFrame(look);
    };
    let frame = requestAnimationFrame(look);
    return () => cancelAnimationFrame(frame);
  }, [isEditing]);
}

/** When a panel goes with the focus in it, the element that had the focus before gets it back. */
export function useFocusAfterPanel(panel: RefObject<Element | null>, isShown: boolean): void {
  // Read before anything in the panel takes it.
  const [origin] = useState(() => document.activeElement);
  useLayoutEffect(() => {
    const element = panel.current;
    const giveBack = () => {
      if (origin instanceof HTMLElement && element?.contains(document.activeElement)) moveFocus(origin);
    };
    if (!isShown) giveBack();
    return giveBack;
  }, [panel, origin, isShown]);
}
