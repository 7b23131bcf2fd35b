/** How much two texts or lists have in common at the beginning, and how much of the rest at the end. */
export function sameEnds<T>(a: ArrayLike<T>, b: ArrayLike<T>): [start: number, end: number] {
  const most = Math.min(a.length, b.length);
  let start = 0;
  while (start < most && a[start] === b[start]) start++;
  let end = 0;
  while (end < most - start && a[a.length - 1 - end] === b[b.length - 1 - end]) end++;
  return [start, end];
}

/** The longest list of lines that both have in the same order, as pairs of their places. */
export function commonLines(a: readonly string[], b: readonly string[]): [number, number][] {
  const [start] = sameEnds(a, b);
  const pairs = Array.from({ length: start }, (_, at): [number, number] => [at, at]);
  // There are millions of comparisons in a long document, and numbers are compared faster than texts.
  const numbers = new Map<string, number>();
  const numberOf = (line: string) => numbers.get(line) ?? numbers.set(line, numbers.size).size - 1;
  const [left, right] = [Uint32Array.from(a, numberOf), Uint32Array.from(b, numberOf)];
  const width = b.length - start + 1;
  // For each two places, how many lines are common from there on.
  const counts = new Uint32Array((a.length - start + 1) * width);
  const count = (i: number, j: number) => counts[(i - start) * width + j - start] as number;
  for (let i = a.length - 1; i >= start; i--) {
    let at = (i - start + 1) * width - 2;
    for (let j = b.length - 1; j >= start; j--, at--) {
      const below = counts[at + width] as number;
      const beside = counts[at + 1] as number;
      counts[at] = left[i] === right[j] ? (counts[at + width + 1] as number) + 1 : Math.max(below, beside);
    }
  }
  for (let i = start, j = start; i < a.length && j < b.length; ) {
    if (a[i] === b[j]) pairs.push([i++, j++]);
    else if (count(i + 1, j) >= count(i, j + 1)) i++;
    else j++;
  }
  return pairs;
}
