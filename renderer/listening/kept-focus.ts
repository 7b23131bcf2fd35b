import { type FocusEvent, useLayoutEffect, useRef } from 'react';
import { moveFocus } from '../ui/move-focus.ts';

/**
 * Keeps the focus on a control whose buttons come and go. Give the properties to its root, and to each button
 * its action as `data-action`: when the face changes, the focus returns to the same action, or else to the first button.
 * It is never taken from another element.
 */
export function useKeptFocus<Root extends HTMLElement = HTMLDivElement>(face: string) {
  const ref = useRef<Root>(null);
  /** Null while the focus is elsewhere. */
  const action = useRef<string | null>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: only a change of the face can have lost the focus.
  useLayoutEffect(() => {
    const root = ref.current;
    const { activeElement } = document;
    if (action.current === null || !root || root.contains(activeElement)) return;
    if (activeElement && activeElement !== document.body) {
      action.current = null;
      return;
    }
    const buttons = [...root.querySelectorAll<HTMLButtonElement>('button')];
    const same = buttons.find(({ dataset }) => dataset.action === action.current);
    // While the same action is disabled, no button gets the focus. The next face tries again.
    if (!same?.disabled) moveFocus(same ?? buttons.find(({ disabled }) => !disabled));
  }, [face]);

  return {
    ref,
    onFocus({ target }: FocusEvent<HTMLElement>) {
      action.current = target.dataset.action ?? '';
    },
    /** Without a `relatedTarget`, the focus wasn't moved: the focused button was removed. */
    onBlur({ relatedTarget, currentTarget }: FocusEvent<HTMLElement>) {
      if (relatedTarget && !currentTarget.contains(relatedTarget)) action.current = null;
    },
  };
}
