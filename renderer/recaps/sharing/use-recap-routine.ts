import { useCallback, useEffect, useMemo, useState } from 'react';
import { failure } from '../../../common/bridge-result.ts';
import { mapRecapRoutineGroups, type RecapRoutineGroup } from './routine-results.ts';

const ROUTINE_REFRESH_MS = 5000;
/** More results may come. */
const POLLING_SETTLEMENTS: readonly string[] = ['settling'];

export interface RecapRoutineResults {
  readonly status: 'idle' | 'loading' | 'ready' | 'error';
  readonly groups: readonly RecapRoutineGroup[];
}

interface State extends RecapRoutineResults {
  /** The recap that the results belong to. */
  readonly identity: string;
}

const NO_GROUPS: readonly RecapRoutineGroup[] = [];

/** What routines have made in the session or episode. While `enabled`, it is read again until nothing more can come. */
export function useRecapRoutine(
  chatId: number | null,
  recapId: string | undefined,
  enabled: boolean,
): { readonly routine: RecapRoutineResults; readonly retry: () => void } {
  const identity = `${chatId ?? ''}:${recapId ?? 'session'}`;
  const [state, setState] = useState<State>();
  const [attempt, setAttempt] = useState(0);
  const retry = useCallback(() => setAttempt((last) => last + 1), []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt begins anew
  useEffect(() => {
    if (!enabled || chatId === null) return;
    let isWanted = true;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let listeningId: string | undefined;
    const load = async () => {
      const request = { chatId: String(chatId), ...(listeningId && { listeningId }), ...(recapId && { recapId }) };
      const answer = (await window.zelu?.recap.fetchRoutineResults(request).catch(() => undefined)) ?? failure('unavailable', '');
      if (!isWanted) return;
      if (!answer.ok) return setState({ identity, status: 'error', groups: NO_GROUPS });
      ({ listeningId } = answer);
      setState({ identity, status: 'ready', groups: mapRecapRoutineGroups(answer.groups, chatId) });
      if (POLLING_SETTLEMENTS.includes(answer.settlementStatus)) timer = setTimeout(load, ROUTINE_REFRESH_MS);
    };
    // What is known of this recap stays on the screen meanwhile.
    setState((last) => (last?.identity === identity && last.groups.length > 0 ? last : { identity, status: 'loading', groups: NO_GROUPS }));
    void load();
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [enabled, chatId, recapId, identity, attempt]);

  const routine = useMemo<RecapRoutineResults>(
    () => (state?.identity === identity ? state : { status: enabled ? 'loading' : 'idle', groups: NO_GROUPS }),
    [state, identity, enabled],
  );
  return { routine, retry };
}
