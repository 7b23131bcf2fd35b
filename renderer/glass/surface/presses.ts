import type { Disposer } from '../../../common/concurrency/disposers.ts';

/** Presses of what lies on glass. It works as it would without the glass: nothing is captured or cancelled. */

/** A card over the glass belongs to it only in the document. */
const NOT_PRESSED = ':disabled, [aria-disabled="true"], [popover]';
const CONTROL = 'button, a[href], [role="button"]';

export const startsPress = ({ isPrimary, button, target, defaultPrevented }: PointerEvent): boolean =>
  isPrimary && button === 0 && !defaultPrevented && !(target as Element).closest(NOT_PRESSED);

export interface ScreenPoint {
  readonly clientX: number;
  readonly clientY: number;
}

export interface PressFollower {
  /** Answers whether it wants to hear more of this press. */
  begin(point: ScreenPoint): boolean;
  move(point: ScreenPoint): void;
  end(): void;
}

/** Follows one press after the other, by a pointer or a key. Answers what ends that. */
export function followPresses(host: HTMLElement, follower: PressFollower): Disposer {
  const listening = new AbortController();
  const options = { capture: true, passive: true, signal: listening.signal };
  /** The pointer or the key that presses. */
  let pressing: number | string | undefined;

  const begin = (by: number | string, point: ScreenPoint) => {
    if (pressing === undefined && follower.begin(point)) pressing = by;
  };
  const end = () => {
    if (pressing === undefined) return;
    pressing = undefined;
    follower.end();
  };
  const endOf = (by: number | string) => by === pressing && end();

  host.addEventListener('pointerdown', (event) => startsPress(event) && begin(event.pointerId, event), options);
  document.addEventListener('pointermove', (event) => event.pointerId === pressing && follower.move(event), options);
  for (const type of ['pointerup', 'pointercancel'] as const) document.addEventListener(type, ({ pointerId }) => endOf(pointerId), options);

  const pressKey = ({ key, repeat, target }: KeyboardEvent) => {
    const control = (target as Element).closest(CONTROL);
    if (repeat || (key !== ' ' && key !== 'Enter') || !control || !host.contains(control) || control.closest(NOT_PRESSED)) return;
    const { left, top, width, height } = control.getBoundingClientRect();
    begin(key, { clientX: left + width / 2, clientY: top + height / 2 });
  };
  host.addEventListener('keydown', pressKey, options);
  document.addEventListener('keyup', ({ key }) => endOf(key), options);
  window.addEventListener('blur', end, { signal: listening.signal });
  return () => {
    listening.abort();
    end();
  };
}
