import { useRef } from 'react';

/** The longest pause within a series of presses. */
const TAP_RESET_MS = 1500;

/** A press handler that runs `onReach` at the end of each series of so many quick presses. */
export function useMultiTap(taps: number, onReach: () => void): () => void {
  const series = useRef({ count: 0, last: 0 });
  return () => {
    const now = performance.now();
    const { count, last } = series.current;
    const next = now - last > TAP_RESET_MS ? 1 : count + 1;
    series.current = { count: next >= taps ? 0 : next, last: now };
    if (next >= taps) onReach();
  };
}
