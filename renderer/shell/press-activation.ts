import { type MouseEvent, type PointerEvent, useRef } from 'react';

/** The handlers of a button that acts on the press and needn't wait for the release. Keys work as ever. */
export function usePressActivation(action: () => void) {
  const isDone = useRef(false);
  return {
    onPointerDown(event: PointerEvent) {
      if (event.button !== 0) return;
      isDone.current = true;
      event.preventDefault();
      event.stopPropagation();
      action();
    },
    onClick({ detail: clickCount }: MouseEvent) {
      const wasPressed = isDone.current && clickCount > 0;
      isDone.current = false;
      if (!wasPressed) action();
    },
  };
}
