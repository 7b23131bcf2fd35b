import { useEffect, useState } from 'react';
import { onReturnToWindow } from '../on-return.ts';

const MINUTE_MS = 60_000;

/** The time, told anew on every full minute, or whatever the interval is. */
export function useForYouLocalTime(intervalMs = MINUTE_MS): Date {
  const [time, setTime] = useState(() => new Date());
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>;
    const refresh = () => {
      clearTimeout(timer);
      const now = new Date();
      setTime(now);
      timer = setTimeout(refresh, intervalMs - (now.getTime() % intervalMs));
    };
    refresh();
    const stopListening = onReturnToWindow(refresh);
    return () => {
      clearTimeout(timer);
      stopListening();
    };
  }, [intervalMs]);
  return time;
}
