import { useCallback, useEffect, useMemo, useRef } from 'react';
import type { RoutineArtifacts } from '../../../common/routine-records.ts';
import { routineArtifactsData } from '../../routines/routine-data.ts';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { routineArtifactsRevalidation } from '../../server/revalidation-options.ts';
import { outputFileIconKind } from './output-file-icon.tsx';
import type { OutputFileRow } from './output-sections.tsx';
import { groupOutputTasks, type OutputTasks } from './output-tasks.ts';

export interface ChatArtifacts {
  readonly status: 'loading' | 'ready' | 'error';
  readonly files: readonly OutputFileRow[];
  readonly activeTasks: OutputTasks['active'];
  readonly completedTasks: OutputTasks['completed'];
  readonly retry: () => void;
}

export interface ChatArtifactsOptions {
  readonly routineId: string | undefined;
  readonly enabled: boolean;
  /** Counts the runs of the chat that succeeded: each may have made something. */
  readonly refreshNonce: number;
}

const NOTHING: RoutineArtifacts = { files: [], tasks: [] };

/** What a routine has made, kept as it is now. What was read once stays when a later read fails. */
export function useChatArtifacts({ routineId = '', enabled, refreshNonce }: ChatArtifactsOptions): ChatArtifacts {
  const isEnabled = enabled && routineId !== '';
  const { data, error, mutate } = useZeluQuery(
    routineArtifactsData,
    routineId,
    zeluQueryOptions({
      enabled: isEnabled,
      // While a routine's outputs load, those of the last one must not show.
      cacheSettings: { keepPreviousData: false },
      revalidate: routineArtifactsRevalidation(routineId),
    }),
  );
  // The query itself reports what fails.
  const retry = useCallback(() => void mutate().catch(() => {}), [mutate]);
  const lastNonce = useRef(refreshNonce);
  useEffect(() => {
    if (!isEnabled || refreshNonce === lastNonce.current) return;
    lastNonce.current = refreshNonce;
    retry();
  }, [isEnabled, refreshNonce, retry]);

  const rows = useMemo(() => {
    const { files, tasks } = data ?? NOTHING;
    const { active, completed } = groupOutputTasks(tasks);
    return { files: files.filter(({ resourceId }) => resourceId !== '').map(fileRow), activeTasks: active, completedTasks: completed };
  }, [data]);
  return { ...rows, status: data ? 'ready' : error ? 'error' : 'loading', retry };
}

function fileRow({ resourceId, name, semName, resType }: RoutineArtifacts['files'][number]): OutputFileRow {
  const title = semName.trim() || name.trim() || resourceId;
  return { id: resourceId, title, iconKind: outputFileIconKind(resType, name) };
}
