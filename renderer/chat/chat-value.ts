import { Store } from '../store.ts';

/** Whether two records hold the same values under the same keys. What they hold is compared by identity. */
export function shallowEqual(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false;
  const keys = Object.keys(a);
  return (
    keys.length === Object.keys(b).length &&
    keys.every((key) => Object.hasOwn(b, key) && Object.is(a[key as keyof typeof a], b[key as keyof typeof b]))
  );
}

/** A store of one record that tells its listeners only of a real change. */
export class ChatValue<T> extends Store<T> {
  override set(next: T): void {
    if (!shallowEqual(this.getSnapshot(), next)) super.set(next);
  }
}
