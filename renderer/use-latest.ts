import { useLayoutEffect, useRef } from 'react';

/** The value of the last drawing, for what runs later than that one. */
export function useLatest<T>(value: T): { readonly current: T } {
  const ref = useRef(value);
  useLayoutEffect(() => {
    ref.current = value;
  });
  return ref;
}
