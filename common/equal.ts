/** Whether two plain values hold the same. Everything but lists and plain records is compared by identity. */
export function isEqual(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false;
  const kind = Object.getPrototypeOf(a);
  if (kind !== Object.getPrototypeOf(b)) return false;
  if (Array.isArray(a))
    return a.length === (b as unknown[]).length && a.every((element, index) => isEqual(element, (b as unknown[])[index]));
  if (kind !== Object.prototype && kind !== null) return false;
  const entries = Object.entries(a);
  return (
    entries.length === Object.keys(b).length && entries.every(([key, value]) => key in b && isEqual(value, (b as typeof a)[key as never]))
  );
}
