import type { Disposer } from '../../../common/concurrency/disposers.ts';

const watched = new WeakMap<Element, () => void>();
let observer: ResizeObserver | undefined;

/** Calls at once and with each other size of the element. One observer sees to all of them, so that thousands cost little. */
export function watchSize(element: Element, onSize: () => void): Disposer {
  observer ??= new ResizeObserver((changes) => {
    for (const { target } of changes) watched.get(target)?.();
  });
  watched.set(element, onSize);
  observer.observe(element);
  return () => {
    observer?.unobserve(element);
    watched.delete(element);
  };
}
