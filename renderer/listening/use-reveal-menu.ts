import { type FocusEvent, type KeyboardEvent, useCallback, useEffect, useRef, useState } from 'react';

/** So long, the pointer may be on its way from the button to the menu. */
const POINTER_CLOSE_DELAY_MS = 120;

/**
 * A menu that shows while the pointer is over its button or over itself, or while the keyboard focus is in either.
 * Give the properties to the element around the button and to the menu, which must be its child in React's tree.
 */
export function useRevealMenu() {
  const [pointerOpen, setPointerOpen] = useState(false);
  const [keyboardOpen, setKeyboardOpen] = useState(false);
  const triggerRef = useRef<HTMLButtonElement>(null);
  const closing = useRef<ReturnType<typeof setTimeout>>(undefined);
  const isPointerFocus = useRef(false);
  const ignoresNextFocus = useRef(false);
  const open = pointerOpen || keyboardOpen;

  const keepOpen = useCallback(() => clearTimeout(closing.current), []);
  useEffect(() => keepOpen, [keepOpen]);
  const reveal = () => {
    keepOpen();
    setPointerOpen(true);
  };

  const close = () => {
    keepOpen();
    setPointerOpen(false);
    setKeyboardOpen(false);
  };

  const containerProps = {
    onPointerEnter: reveal,
    onPointerOver: reveal,
    onPointerLeave() {
      keepOpen();
      closing.current = setTimeout(() => setPointerOpen(false), POINTER_CLOSE_DELAY_MS);
    },
    onPointerDownCapture() {
      isPointerFocus.current = true;
    },
    onPointerUpCapture() {
      isPointerFocus.current = false;
    },
    onFocusCapture() {
      if (ignoresNextFocus.current) ignoresNextFocus.current = false;
      else if (!isPointerFocus.current) setKeyboardOpen(true);
      isPointerFocus.current = false;
    },
    onBlurCapture({ currentTarget, relatedTarget }: FocusEvent<HTMLElement>) {
      if (!currentTarget.contains(relatedTarget)) setKeyboardOpen(false);
    },
    onKeyDownCapture(event: KeyboardEvent) {
      if (!open || event.key !== 'Escape') return;
      event.preventDefault();
      event.stopPropagation();
      close();
      const trigger = triggerRef.current;
      // It may have the focus already, and gets no other one then.
      ignoresNextFocus.current = trigger !== document.activeElement;
      trigger?.focus();
    },
  };
  return { open, triggerRef, containerProps, close };
}
