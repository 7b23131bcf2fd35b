import { useCallback, useEffect, useState } from 'react';
import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { Retry } from '../../../common/concurrency/retry.ts';
import type { ZeluPreferences } from '../../../common/preferences.ts';
import { captureRendererException } from '../../analytics/analytics.ts';

const PREFERENCE_RETRY_MS = 10_000;

export interface GuideCompletion {
  /** The user hasn't seen the guide to its end on this computer. False while that isn't known. */
  readonly pending: boolean;
  readonly complete: () => void;
}

/** Whether this user still gets the guide. A computer keeps that for each of its users, and for good. */
export function useGuideCompletion(userId: number): GuideCompletion {
  const [isCompleted, setIsCompleted] = useState<boolean>();
  const [isUnsaved, setIsUnsaved] = useState(false);

  useEffect(() => {
    const preferences = window.zelu?.preferences;
    if (!preferences) return;
    const take = ({ listeningGuideCompletedUserIds }: ZeluPreferences) =>
      setIsCompleted((last) => last || listeningGuideCompletedUserIds.includes(userId));
    const unlisten = preferences.onChanged(take);
    const end = insist(() => preferences.get().then(take), 'listening-guide-preference-read');
    return () => {
      unlisten();
      end();
    };
  }, [userId]);

  useEffect(() => {
    const preferences = window.zelu?.preferences;
    if (!isUnsaved || !preferences) return;
    return insist(() => preferences.update({ listeningGuideCompletedUserIds: [userId] }), 'listening-guide-preference-write');
  }, [isUnsaved, userId]);

  const complete = useCallback(() => {
    setIsCompleted(true);
    setIsUnsaved(true);
  }, []);
  return { pending: isCompleted === false, complete };
}

/** Tries until it succeeds, and reports the first failure only. */
function insist(run: () => Promise<unknown>, origin: string): Disposer {
  const retry = new Retry([PREFERENCE_RETRY_MS]);
  let isOver = false;
  let isReported = false;
  const attempt = () => {
    run().catch((failure) => {
      if (!isReported) captureRendererException(failure, { error_origin: origin });
      isReported = true;
      if (!isOver) retry.plan(attempt);
    });
  };
  attempt();
  return () => {
    isOver = true;
    retry.cancel();
  };
}
