import { useEffect, useState } from 'react';

/** Two thousand rows at once would keep the page from answering. */
const ROWS_PER_FRAME = 100;

/** How many rows of a list to draw: it reaches a larger number step by step, one with each picture. */
export function useGrowingCount(wanted: number, initial = wanted): number {
  const [count, setCount] = useState(initial);
  useEffect(() => {
    if (count >= wanted) return;
    const frame = requestAnimationFrame(() => setCount((count) => count + ROWS_PER_FRAME));
    return () => cancelAnimationFrame(frame);
  }, [count, wanted]);
  return count;
}
