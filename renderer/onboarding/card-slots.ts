import type { Disposer } from '../../common/concurrency/disposers.ts';
import type { PageFrame } from '../../common/permissions.ts';

/** Finds the places over which the system lays its own cards, once nothing moves there any more. */

/** By the slots' ids, in their order. */
export type SlotFrames = ReadonlyMap<string, PageFrame>;

const SETTLED_FRAME_COUNT = 3;

/** Slots that take no room have no place yet. */
export function measureSlots(slots: readonly HTMLElement[]): SlotFrames {
  const frames = new Map<string, PageFrame>();
  for (const slot of slots) {
    const { x, y, width, height } = slot.getBoundingClientRect();
    if (slot.dataset.slot && width > 0 && height > 0) frames.set(slot.dataset.slot, { x, y, width, height });
  }
  return frames;
}

export function sameFrames(next: SlotFrames, previous: SlotFrames | undefined): boolean {
  if (next.size !== previous?.size) return false;
  return [...next].every(([id, { x, y, width, height }]) => {
    const last = previous.get(id);
    return last?.x === x && last.y === y && last.width === width && last.height === height;
  });
}

const isIdentity = (transform: string) => !transform || transform === 'none' || new DOMMatrixReadOnly(transform).isIdentity;

/** Whether nothing around the slots moves, or is about to. An animation without an end is part of the picture. */
function isAtRest(element: HTMLElement | null): boolean {
  for (let around = element; around; around = around.parentElement) {
    if (!isIdentity(getComputedStyle(around).transform)) return false;
    const isMoving = around.getAnimations().some(({ playState, pending, effect }) => {
      const end = effect?.getComputedTiming().endTime;
      return (playState === 'running' || pending) && typeof end === 'number' && Number.isFinite(end);
    });
    if (isMoving) return false;
  }
  return true;
}

/** Tells where the list's items are: first when they have come to rest, then with every change. */
export function watchSlots(list: HTMLElement, onChange: (frames: SlotFrames) => void): Disposer {
  const slots = [...list.children].filter((child) => child instanceof HTMLElement);
  let frames: SlotFrames | undefined;
  let unchanged = 0;
  let hasSettled = false;
  let request: number | undefined;

  const look = () => {
    request = undefined;
    const next = measureSlots(slots);
    const isSame = sameFrames(next, frames);
    frames = next;
    unchanged = isSame ? unchanged + 1 : 0;
    const isDone = unchanged >= SETTLED_FRAME_COUNT && isAtRest(list);
    if (hasSettled ? !isSame : isDone) onChange(next);
    hasSettled ||= isDone;
    if (!isDone) request = requestAnimationFrame(look);
  };
  const begin = () => {
    if (request !== undefined) return;
    unchanged = 0;
    request = requestAnimationFrame(look);
  };

  const observer = new ResizeObserver(begin);
  for (const slot of slots) observer.observe(slot);
  const events = ['resize', 'scroll', 'transitionend', 'animationend'];
  for (const event of events) window.addEventListener(event, begin, true);
  begin();
  return () => {
    if (request !== undefined) cancelAnimationFrame(request);
    observer.disconnect();
    for (const event of events) window.removeEventListener(event, begin, true);
  };
}
