/** An element's place in a container, as the layout has it: no transform of a page that slides in or out counts. */
export function offsetWithin(element: HTMLElement, container: Element): { readonly left: number; readonly top: number } | null {
  let [left, top] = [0, 0];
  for (let at: Element | null = element; at; ) {
    if (at === container) return { left, top };
    const { offsetLeft = 0, offsetTop = 0, offsetParent = null }: Partial<HTMLElement> = at as HTMLElement;
    left += offsetLeft;
    top += offsetTop;
    at = offsetParent ?? at.parentElement;
  }
  return null;
}
