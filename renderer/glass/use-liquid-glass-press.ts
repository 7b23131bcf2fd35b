import { type RefObject, useEffect } from 'react';
import { durationMs } from '../../common/motion.ts';
import { startsPress } from './surface/presses.ts';

const PASSIVE = { capture: true, passive: true };

/**
 * Marks the element with `data-pressed` while it is pressed, and long enough for a quick click to be seen.
 * What lies inside works as it would without it: nothing is captured or cancelled.
 */
export function useLiquidGlassPress(element: RefObject<HTMLElement | null>, interactive: boolean): void {
  useEffect(() => {
    const surface = element.current;
    if (!surface || !interactive) return;
    let pointer: number | undefined;
    let frame: number | undefined;

    const clear = () => {
      if (frame !== undefined) cancelAnimationFrame(frame);
      frame = pointer = undefined;
      delete surface.dataset.pressed;
    };
    /** Runs until the mark has been seen for as long as a press takes. */
    const show = (start: number | undefined, now: number) => {
      const since = start ?? now;
      if (now - since < durationMs('press')) frame = requestAnimationFrame((next) => show(since, next));
      else frame = undefined;
      if (frame === undefined && pointer === undefined) clear();
    };
    const press = (event: PointerEvent) => {
      if (pointer !== undefined || !startsPress(event)) return;
      clear();
      pointer = event.pointerId;
      surface.dataset.pressed = 'true';
      frame = requestAnimationFrame((now) => show(undefined, now));
    };
    const release = ({ pointerId }: PointerEvent) => {
      if (pointerId !== pointer) return;
      pointer = undefined;
      if (frame === undefined) clear();
    };
    const cancel = ({ pointerId }: PointerEvent) => {
      if (pointerId === pointer) clear();
    };

    surface.addEventListener('pointerdown', press, PASSIVE);
    document.addEventListener('pointerup', release, PASSIVE);
    document.addEventListener('pointercancel', cancel, PASSIVE);
    window.addEventListener('blur', clear);
    return () => {
      clear();
      surface.removeEventListener('pointerdown', press, PASSIVE);
      document.removeEventListener('pointerup', release, PASSIVE);
      document.removeEventListener('pointercancel', cancel, PASSIVE);
      window.removeEventListener('blur', clear);
    };
  }, [element, interactive]);
}
