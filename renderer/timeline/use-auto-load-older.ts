import { useEffect, useState } from 'react';

/** The place in the timeline for which older rows were asked for, and who was asked. */
interface Attempt {
  readonly before: number;
  readonly loadOlder: () => void;
}

/** Asks for older rows by itself, once for each place in the timeline. Answers whether that has failed, so that the user must ask. */
export function useAutoLoadOlderTimeline(enabled: boolean, olderBeforeSeq: number, loadOlder: () => void): boolean {
  const [attempt, setAttempt] = useState<Attempt>();
  const isAttempted = attempt?.before === olderBeforeSeq && attempt.loadOlder === loadOlder;
  useEffect(() => {
    if (!enabled || olderBeforeSeq === 0 || isAttempted) return;
    setAttempt({ before: olderBeforeSeq, loadOlder });
    loadOlder();
  }, [enabled, olderBeforeSeq, loadOlder, isAttempted]);
  return enabled && isAttempted;
}
