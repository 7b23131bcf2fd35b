import { type FocusEvent, type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { useScreenActive } from '../../ui/transitions/screen-stack.tsx';

/** What lies over all else gives the focus back to where it was: a dialog or menu, and the listening page over the workspace. */
const isCovered = (element: HTMLElement): boolean => element.closest('[data-aria-hidden="true"], main[inert]') !== null;

/** Whether the user could see the element, and work with it. */
const isWithinReach = (element: HTMLElement): boolean =>
  element.closest('[inert], [aria-hidden="true"]') === null && element.checkVisibility({ opacityProperty: true, visibilityProperty: true });

/** A menu would close if the page that it was opened on took the focus once it has loaded. */
const isInMenu = (): boolean => document.activeElement?.closest('[role="menu"]:not([data-state="closed"])') != null;

/**
 * Gives the field the focus with each new nonce, and `onSight` also whenever it comes into sight. One that is hidden, such
 * as in a closed panel, never takes it from where the user works.
 */
export function useComposerFocus(field: RefObject<HTMLTextAreaElement | null>, focusNonce: number | undefined, onSight = true): void {
  const isActive = useScreenActive();
  const seenNonce = useRef(focusNonce);
  useEffect(() => {
    const element = field.current;
    const isAsked = seenNonce.current !== focusNonce;
    seenNonce.current = focusNonce;
    if (!isActive || !element) return;
    if (!onSight) return isAsked && isWithinReach(element) ? focusAtEnd(element) : undefined;
    let wasWithinReach = false;
    const check = () => {
      if (isCovered(element)) return;
      const isReached = isWithinReach(element);
      if (isReached && !wasWithinReach && !isInMenu()) focusAtEnd(element);
      wasWithinReach = isReached;
    };
    const attributes = new MutationObserver(check);
    const sizes = new ResizeObserver(check);
    for (let ancestor = element as Element | null; ancestor; ancestor = ancestor.parentElement) {
      attributes.observe(ancestor, { attributes: true });
      sizes.observe(ancestor);
    }
    const onEnd = ({ target }: Event) => target instanceof Node && target.contains(element) && check();
    const ends = ['transitionend', 'animationend'] as const;
    for (const end of ends) document.addEventListener(end, onEnd);
    check();
    return () => {
      attributes.disconnect();
      sizes.disconnect();
      for (const end of ends) document.removeEventListener(end, onEnd);
    };
  }, [field, isActive, focusNonce, onSight]);
}

/** Gives the field the focus of a control beside it that is removed or disabled. The properties belong on the element around both. */
export function useInheritedFocus(field: RefObject<HTMLElement | null>) {
  const isWithin = useRef(false);
  useLayoutEffect(() => {
    const { activeElement, body } = document;
    if (isWithin.current && (activeElement === body || activeElement?.matches(':disabled'))) field.current?.focus({ preventScroll: true });
  });
  return {
    onFocus() {
      isWithin.current = true;
    },
    /** A control that can still be used loses the focus only because the user moves it elsewhere. */
    onBlur({ target }: FocusEvent) {
      if (target.isConnected && !target.matches(':disabled')) isWithin.current = false;
    },
  };
}

function focusAtEnd(field: HTMLTextAreaElement): void {
  field.focus({ preventScroll: true });
  // The user continues an unsent text at its end.
  if (field.selectionEnd === 0) field.setSelectionRange(field.value.length, field.value.length);
}
