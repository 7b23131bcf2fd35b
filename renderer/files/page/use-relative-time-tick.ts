import { useEffect, useState } from 'react';

const RELATIVE_TIME_TICK_MS = 60_000;

/** The present time, for what a page says of how long ago something was. */
export function useRelativeTimeTick(): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const update = () => setNow(Date.now());
    // The page may have been hidden for long.
    update();
    const timer = setInterval(update, RELATIVE_TIME_TICK_MS);
    return () => clearInterval(timer);
  }, []);
  return now;
}
