import { type MouseEvent, type PointerEvent, useRef } from 'react';

/** A hand that clicks moves the pointer less far. */
const LEAST_DRAG_PX = 5;

/** Tells the click that ends a drag from others: who selects a text doesn't want to open what it stands on. */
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
