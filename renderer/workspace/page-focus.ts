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

const SHOWN_SCREEN = '[data-screen-key][data-role="enter"]';

/** After editing, the page has the focus, so that keys scroll it. For a user of the keyboard, it goes back to the button "Edit". */
export function useFocusAfterEditing(isEditing: boolean): void {
  const wasEditing = useRef(isEditing);
  useEffect(() => {
    const hasEnded = wasEditing.current && !isEditing;
    wasEditing.current = isEditing;
    if (!hasEnded) return;
    // The button comes back, and a question closes, only after this.
    const frame = requestAnimationFrame(() => {
      const { activeElement, body } = document;
      const isLost = activeElement === body;
      if (!isLost && !activeElement?.matches('[data-screen-key] [tabindex="-1"]')) return;
      if (isByKey()) moveFocus(document.querySelector<HTMLElement>('[data-detail-page-action=edit]'));
      else if (isLost) {
        const screen = document.querySelector<HTMLElement>(SHOWN_SCREEN);
        if (screen) screen.tabIndex = -1;
        moveFocus(screen);
      }
    });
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
