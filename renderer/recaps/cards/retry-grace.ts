import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import type { RecapShell } from './recap-data.ts';

const RECAP_OPTIMISTIC_GRACE_MS = 30_000;

type Standing = Pick<RecapShell, 'status' | 'episode_recap_status'>;

const hasFailed = ({ status, episode_recap_status: segment }: Standing) => status === 'failed' || segment === 'failed';

/**
 * The user has asked for a failed recap again, and the service may need a moment to say so: until then its old answer would
 * show the failure once more. Answers the recap as it is to be shown, and what ends the wait.
 */
export function useRetryGrace(shell: RecapShell | undefined): [shown: RecapShell | undefined, end: () => void] {
  const [until, setUntil] = useState(0);
  const before = useRef<Standing>(undefined);
  const { status, episode_recap_status } = shell ?? {};
  useEffect(() => {
    const last = before.current;
    if (!status) return;
    before.current = { status, episode_recap_status };
    if (last && hasFailed(last) && !hasFailed(before.current) && status !== 'ready') setUntil(Date.now() + RECAP_OPTIMISTIC_GRACE_MS);
    else if (status === 'ready') setUntil(0);
  }, [status, episode_recap_status]);
  useEffect(() => {
    if (until === 0) return;
    const timer = setTimeout(setUntil, until - Date.now(), 0);
    return () => clearTimeout(timer);
  }, [until]);
  const shown = useMemo<RecapShell | undefined>(() => {
    if (!shell || until === 0 || !hasFailed(shell)) return shell;
    return { ...shell, status: 'processing', ...(shell.episode_recap_status && { episode_recap_status: 'generating' }) };
  }, [shell, until]);
  return [shown, useCallback(() => setUntil(0), [])];
}
