import { type MouseEvent, type PointerEvent, useRef } from 'react';

/** The pointer moves less far than this in an ordinary click. */
const LEAST_DRAG_PX = 5;

/** Tells the click event at the end of a drag from a real click: selecting text on a card must not open the card. */
export function useDragEnd() {
  const start = useRef<Pick<PointerEvent, 'clientX' | 'clientY'>>(null);
  return {
    onPointerDown: ({ clientX, clientY }: PointerEvent): void => {
      start.current = { clientX, clientY };
    },
    isDragEnd: ({ clientX, clientY }: MouseEvent): boolean => {
      const { current: from } = start;
      start.current = null;
      return from !== null && Math.hypot(clientX - from.clientX, clientY - from.clientY) >= LEAST_DRAG_PX;
    },
  };
}
