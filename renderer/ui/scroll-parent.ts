/** The nearest element around this one whose content scrolls. */
export function scrollParent(element: Element): HTMLElement | undefined {
  for (let area = element.parentElement; area; area = area.parentElement) {
    if (['auto', 'scroll'].includes(getComputedStyle(area).overflowY)) return area;
  }
}
