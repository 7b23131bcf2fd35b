import { type KeyboardEvent, type MouseEvent, useCallback, useEffect, useRef, useState } from 'react';
import { startFloatingWindowDrag } from './requests.ts';

/** How far the pointer may move in a press that still counts as a click. */
const DRAG_SLOP_PX = 2;
const MENU = '[data-pill-menu]';

/**
 * Lets the user drag the window by an element, its buttons included. The page only tells a drag from a click;
 * the main process then moves the window until the button is released.
 */
export function useWindowDrag(visible: boolean) {
  const cancelGesture = useRef(() => {});
  /** Set after a drag, whose release the browser reports as a click. */
  const ignoresClick = useRef(false);
  /** What the last click was meant for. */
  const lastAim = useRef<Element | null>(null);
  const [isDragging, setDragging] = useState(false);

  const press = useCallback((event: MouseEvent, canDrag: boolean) => {
    // Another button that is pressed during a drag changes nothing about how it ends.
    if (event.button !== 0) return;
    cancelGesture.current();
    ignoresClick.current = false;
    if (!canDrag || (event.target as Element).closest(MENU)) return;
    const { screenX, screenY } = event;
    const listening = new AbortController();
    const cancel = () => listening.abort();
    cancelGesture.current = cancel;

    const on = <K extends keyof WindowEventMap>(type: K, listener: (event: WindowEventMap[K]) => void) =>
      window.addEventListener(type, listener, { signal: listening.signal });
    on('mousemove', (move) => {
      if (!(move.buttons & 1)) return cancel();
      if (Math.hypot(move.screenX - screenX, move.screenY - screenY) < DRAG_SLOP_PX) return;
      ignoresClick.current = true;
      cancel();
      startFloatingWindowDrag();
      setDragging(true);
      window.addEventListener('mouseup', () => setDragging(false), { once: true });
    });
    on('mouseup', cancel);
    on('pointercancel', cancel);
    on('blur', cancel);
    on('keydown', ({ key }) => {
      if (key === 'Escape') cancel();
    });
  }, []);

  useEffect(() => {
    if (!visible) return;
    return () => {
      cancelGesture.current();
      setDragging(false);
    };
  }, [visible]);

  const shared = {
    onClickCapture(event: MouseEvent) {
      const aim = (event.target as Element).closest('button');
      // After the first click of a double click, another button may stand at the same place, and must not take the second.
      const isStray = event.detail > 1 && aim !== lastAim.current;
      if (!isStray) lastAim.current = aim;
      if (!ignoresClick.current && !isStray) return;
      ignoresClick.current = false;
      event.preventDefault();
      event.stopPropagation();
    },
    onKeyDownCapture(_: KeyboardEvent) {
      ignoresClick.current = false;
    },
  };
  return {
    isDragging,
    /** For the controls: their buttons drag, too. */
    controls: { ...shared, onMouseDown: (event: MouseEvent) => press(event, true) },
    /** For a line of text, whose buttons don't. */
    text: { ...shared, onMouseDown: (event: MouseEvent) => press(event, !(event.target as Element).closest('button')) },
  };
}
