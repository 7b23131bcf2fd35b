import { useCallback, useEffect, useRef, useState } from 'react';

/** Counts whole seconds down to a deadline. It follows the clock, not the number of ticks. */
export function useCooldown(): { readonly remaining: number; readonly start: (seconds: number) => void } {
  const [remaining, setRemaining] = useState(0);
  const timer = useRef<ReturnType<typeof setInterval>>(undefined);

  const start = useCallback((seconds: number) => {
    clearInterval(timer.current);
    const whole = Math.max(0, Math.ceil(seconds));
    setRemaining(whole);
    if (whole === 0) return;
    const deadline = Date.now() + whole * 1000;
    timer.current = setInterval(() => {
      const left = Math.max(0, Math.ceil((deadline - Date.now()) / 1000));
      setRemaining(left);
      if (left === 0) clearInterval(timer.current);
    }, 1000);
  }, []);

  useEffect(() => () => clearInterval(timer.current), []);
  return { remaining, start };
}
