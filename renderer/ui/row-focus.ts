import { firstTabbable } from './first-tabbable.ts';
import { moveFocus } from './move-focus.ts';

/** Whoever works by keys goes on in a list whose row has gone, and doesn't start again at the top of the page. */

const ROW = ':is(ul, ol, tbody, [role="list"], [role="group"]) > *';
const TICK = '[role="checkbox"]';

/**
 * Remembers where the focus is. The answered function finds what has it then: the same element, the one that has its id since it
 * moved to another list, or a row beside the one that has gone.
 */
export function rememberFocus(element: Element | null): () => HTMLElement | null {
  const places: { row: Element; next: Element | null; previous: Element | null }[] = [];
  for (let row = element?.closest(ROW); row; row = row.parentElement?.closest(ROW))
    places.push({ row, next: row.nextElementSibling, previous: row.previousElementSibling });
  return () => {
    if (!(element instanceof HTMLElement) || element.isConnected) return element as HTMLElement | null;
    const moved = element.id && document.getElementById(element.id);
    if (moved) return moved;
    const place = places.find(({ row }) => row.parentElement === null);
    const beside = [place?.next, place?.previous].filter((row) => row?.isConnected) as Element[];
    // Who ticks one row after the other goes on ticking.
    const nextIn = (row: Element) => (element.matches(TICK) && row.querySelector<HTMLElement>(TICK)) || firstTabbable(row);
    return beside.map(nextIn).find((found) => found !== null) ?? null;
  };
}

/**
 * Gives the focus to what `find` answers. While that is a button that works and can't have it, it waits, unless the user goes on
 * elsewhere. The button may go with its work, as that of a to-do that is done.
 */
export function returnFocus(find: () => HTMLElement | null): void {
  const element = find();
  if (!element?.matches(':disabled')) return element?.focus({ preventScroll: true });
  const before = document.activeElement;
  const observer = new MutationObserver(() => {
    if (element.isConnected && element.matches(':disabled')) return;
    observer.disconnect();
    if ([before, document.body].includes(document.activeElement)) moveFocus(find());
  });
  observer.observe(element, { attributeFilter: ['disabled'] });
  observer.observe(document.body, { subtree: true, childList: true });
}

/** Moves the focus on when the row that has it goes, and back to a button that had it before it began to work. */
export function keepFocus(): void {
  document.addEventListener('focusout', ({ target, relatedTarget }) => {
    if (relatedTarget !== null || !(target instanceof Element)) return;
    const find = rememberFocus(target);
    // The element is about to go, if it does.
    queueMicrotask(() => {
      if (document.activeElement !== document.body) return;
      const found = find();
      if (found?.matches(':disabled')) returnFocus(find);
      else if (!target.isConnected) moveFocus(found);
    });
  });
}
