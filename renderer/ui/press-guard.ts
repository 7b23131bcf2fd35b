import { type MouseEvent, useRef } from 'react';

/** In pixels. A resting hand moves the pointer a little. */
const SAME_PLACE = 12;

/**
 * For controls that a press can put in each other's place, with what tells one from another. Who presses again there without having
 * moved means the first, so nothing happens.
 */
export function usePressGuard(idOf: (target: Element) => string | undefined) {
  const last = useRef<{ id: string; x: number; y: number }>(undefined);
  return {
    onMouseMove({ clientX, clientY }: MouseEvent) {
      if (last.current && Math.hypot(clientX - last.current.x, clientY - last.current.y) > SAME_PLACE) last.current = undefined;
    },
    onClickCapture(event: MouseEvent) {
      const id = idOf(event.target as Element);
      const isByKey = event.detail === 0;
      if (!id || isByKey) return;
      if (last.current && last.current.id !== id) event.stopPropagation();
      else last.current = { id, x: event.clientX, y: event.clientY };
    },
  };
}
