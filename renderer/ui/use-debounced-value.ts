import { useEffect, useState } from 'react';

/** The value once it has stayed the same for a while; until then the one before, which at first is `initialValue`. */
export function useDebouncedValue<T>(value: T, delayMs: number, initialValue = value): T {
  const [settled, setSettled] = useState(initialValue);
  useEffect(() => {
    const timer = setTimeout(() => setSettled(value), delayMs);
    return () => clearTimeout(timer);
  }, [value, delayMs]);
  return settled;
}
