import { useCallback, useEffect, useMemo, useState } from 'react';
import { asRecord } from '../../../common/loose-values.ts';
import type { TaskRecord } from '../../../common/server/api/tasks.ts';
import { Store, useStore } from '../../store.ts';

/**
 * What the page knows of tasks before the list of tasks shows it: what an action has answered, and which tasks the user has
 * dismissed. Each counts for as long as the task's row is what it was when the action began.
 */

type Tasks = readonly TaskRecord[] | undefined;

/** Another text whenever the row changes, and the empty text where there is none. */
export function taskRowFingerprint(tasks: readonly TaskRecord[], id: string): string {
  const row = tasks.find(({ id_str }) => id_str === id);
  return row ? JSON.stringify(Object.entries(row).sort(([one], [other]) => (one < other ? -1 : 1))) : '';
}

interface Overlay {
  /** The row's fingerprint when the action began. */
  readonly before: string;
}

function useOverlays<T extends Overlay>(tasks: Tasks, isOver: (now: string, before: string) => boolean) {
  const [store] = useState(() => new Store<ReadonlyMap<string, T>>(new Map()));
  const overlays = useStore(store);
  useEffect(() => {
    if (!tasks || overlays.size === 0) return;
    const current = [...overlays].filter(([id, { before }]) => !isOver(taskRowFingerprint(tasks, id), before));
    if (current.length < overlays.size) store.set(new Map(current));
  }, [tasks, overlays, store, isOver]);
  const set = useCallback((id: string, overlay: T) => store.set(new Map(store.getSnapshot()).set(id, overlay)), [store]);
  const clear = useCallback(
    (id: string) => {
      if (store.getSnapshot().has(id)) store.set(new Map([...store.getSnapshot()].filter(([other]) => other !== id)));
    },
    [store],
  );
  return { overlays, set, clear };
}

// Answers of actions

export interface CommittedUpdate extends Overlay {
  readonly task: TaskRecord;
}

export function tasksWithCommittedUpdates(tasks: Tasks, updates: ReadonlyMap<string, CommittedUpdate>): Tasks {
  if (!tasks || updates.size === 0) return tasks;
  return tasks.map((row) => {
    const update = updates.get(row.id_str);
    return update && taskRowFingerprint([row], row.id_str) === update.before ? update.task : row;
  });
}

/** The list may lack a task that has just been made. */
const hasMovedOn = (now: string, before: string) => now !== '' && now !== before;

export function useTaskCommittedUpdates(tasks: Tasks) {
  const { overlays, set } = useOverlays<CommittedUpdate>(tasks, hasMovedOn);
  const committedTaskList = useMemo(() => tasksWithCommittedUpdates(tasks, overlays), [tasks, overlays]);
  const commit = useCallback((task: TaskRecord, before: string) => set(task.id_str, { task, before }), [set]);
  return { committedTaskList, commit };
}

/** Whether an action has answered the whole task. */
export function isCommittedTaskResult(result: unknown): result is TaskRecord {
  const { id_str, status, target, title, updated_at, refer_ids } = asRecord(result) ?? {};
  const areTexts = [id_str, status, target, title].every((text) => typeof text === 'string');
  return areTexts && typeof updated_at === 'number' && typeof refer_ids === 'object' && refer_ids !== null;
}

// Dismissed tasks

const hasChanged = (now: string, before: string) => now !== before;

export function useTaskOptimisticDismissal(tasks: Tasks) {
  const { overlays, set, clear } = useOverlays(tasks, hasChanged);
  const dismissedTaskIds = useMemo<ReadonlySet<string>>(() => new Set(overlays.keys()), [overlays]);
  const begin = useCallback((taskId: string, before: string) => set(taskId, { before }), [set]);
  return { dismissedTaskIds, begin, clear };
}
