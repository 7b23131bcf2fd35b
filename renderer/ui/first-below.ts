/** The first element that reaches below a line. They stand one below the other. */
export function firstBelow(elements: ArrayLike<Element>, line: number): Element | undefined {
  let [start, end] = [0, elements.length];
  while (start < end) {
    const middle = (start + end) >> 1;
    if ((elements[middle] as Element).getBoundingClientRect().bottom > line) end = middle;
    else start = middle + 1;
  }
  return elements[start];
}
