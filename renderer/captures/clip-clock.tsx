import { useEffect, useState } from 'react';

const ELAPSED_TICK_MS = 250;

/** "02:05", or with hours "01:02:05". */
export function elapsedCaptureTime(elapsedMs: number): string {
  const total = Math.max(0, Math.floor(elapsedMs / 1000));
  const [hours, ...others] = [Math.floor(total / 3600), Math.floor(total / 60) % 60, total % 60];
  return (hours ? [hours, ...others] : others).map((part) => String(part).padStart(2, '0')).join(':');
}

/** How long a clip is being recorded. It counts from the main process's start, so every window shows the same. */
export function ClipClock({ startedAt }: { startedAt: number }) {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), ELAPSED_TICK_MS);
    return () => clearInterval(timer);
  }, []);
  return <time>{elapsedCaptureTime(now - startedAt)}</time>;
}
