import { useCallback, useMemo } from 'react';
import { asRecord, cleanText, parseRecord } from '../../../common/loose-values.ts';
import { defineZeluQueryOperation } from '../../../common/server/operations.ts';
import type { RoutineListeningResultGroup } from '../../../common/services/recap.ts';
import { outputFileIconKind } from '../../chat/outputs/output-file-icon.tsx';
import type { OutputFileRow } from '../../chat/outputs/output-sections.tsx';
import { groupOutputTasks } from '../../chat/outputs/output-tasks.ts';
import type { ChatArtifacts } from '../../chat/outputs/use-chat-artifacts.ts';
import { useZeluQuery, zeluQueryOptions } from '../../server/query.ts';
import { listeningOutputsRevalidation } from '../../server/revalidation-options.ts';

/** What the user's routines have made during a listening. */

/** A refusal is final. A service that isn't there looks like a lost connection, so it is asked again. */
class ListeningOutputsError extends Error {
  constructor(reason: string, message: string) {
    super(message);
    this.name = reason === 'unavailable' ? 'Error' : 'ZeluApiError';
  }
}

const listeningOutputResultsQuery = defineZeluQueryOperation('listening.outputResults', async (chatId: string) => {
  const answer = await window.zelu?.recap.fetchRoutineResults({ chatId });
  if (!answer) throw new ListeningOutputsError('rejected', 'Listening outputs are unavailable.');
  if (!answer.ok) throw new ListeningOutputsError(answer.reason, answer.message);
  return answer.groups;
});

type Outputs = Pick<ChatArtifacts, 'files' | 'activeTasks' | 'completedTasks'>;
type TaskRecord = Parameters<typeof groupOutputTasks>[0][number];

/** Of what was made more than once, the newest counts; of tasks, the newest that says how the task stands. */
export function mapListeningOutputResults(groups: readonly RoutineListeningResultGroup[]): Outputs {
  const files = new Map<string, OutputFileRow>();
  const tasks = new Map<string, TaskRecord>();
  const items = groups.flatMap(({ items }) => items).toSorted((a, b) => b.createdAt - a.createdAt);
  for (const { id: givenId, type, title, detailJson } of items) {
    const id = givenId.trim();
    const detail = parseRecord(detailJson);
    if (id && type === 'artifact' && !files.has(id))
      files.set(id, { id, title: title.trim() || id, iconKind: outputFileIconKind(detail?.res_type, title) });
    const shell = asRecord(detail?.shell);
    const status = cleanText(shell?.status);
    if (id && type === 'task' && status && !tasks.has(id))
      tasks.set(id, { idStr: id, title: cleanText(shell?.headline), target: title, status });
  }
  const { active, completed } = groupOutputTasks([...tasks.values()]);
  return { files: [...files.values()], activeTasks: active, completedTasks: completed };
}

/** Nothing is read while the panel is closed. */
export function useListeningOutputResults(chatId: number | null, open: boolean): ChatArtifacts {
  const { data, error, mutate } = useZeluQuery(
    listeningOutputResultsQuery,
    `${chatId}`,
    zeluQueryOptions({
      enabled: open && chatId !== null,
      // The outputs of another listening are none of this one's.
      cacheSettings: { keepPreviousData: false },
      revalidate: listeningOutputsRevalidation(chatId ?? 0),
    }),
  );
  // The query itself reports what fails.
  const retry = useCallback(() => void mutate().catch(() => {}), [mutate]);
  const outputs = useMemo(() => mapListeningOutputResults(data ?? []), [data]);
  return { ...outputs, status: data || chatId === null ? 'ready' : error ? 'error' : 'loading', retry };
}
