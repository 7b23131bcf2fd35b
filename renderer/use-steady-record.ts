import { useState } from 'react';
import { useLatest } from './use-latest.ts';

type Members = Readonly<Record<string, unknown>>;

const isSame = (a: unknown, b: unknown) => Object.is(a, b) || (typeof a === 'function' && typeof b === 'function');

function hasSameMembers(a: Members, b: Members): boolean {
  const names = Object.keys(a);
  return names.length === Object.keys(b).length && names.every((name) => name in b && isSame(a[name], b[name]));
}

/**
 * The same record for as long as its values are the same, so that components which get it are drawn anew only when there is
 * something new to see. Its functions are called as they are in the last drawing.
 */
export function useSteadyRecord<T extends object>(record: T): T {
  const latest = useLatest(record as Members);
  const steady = () =>
    Object.fromEntries(
      Object.entries(record).map(([name, value]) => [
        name,
        typeof value === 'function' ? (...args: unknown[]) => (latest.current[name] as typeof value)(...args) : value,
      ]),
    ) as T;
  const [shown, setShown] = useState(steady);
  if (hasSameMembers(shown as Members, record as Members)) return shown;
  const next = steady();
  setShown(next);
  return next;
}
