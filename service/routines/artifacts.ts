import { type FetchRoutineArtifactsResponse, RoutineArtifactTask } from '../../common/services/routine/routine.ts';
import type { ServiceContext } from '../context.ts';
import { toFileRecord } from '../files/api.ts';
import { type Task, titleOfTask } from '../tasks/tasks.ts';

function toRecord(task: Task): RoutineArtifactTask {
  const title = titleOfTask(task);
  return RoutineArtifactTask.create({
    id: String(task.id),
    idStr: String(task.id),
    status: task.status,
    title,
    target: title,
    createScene: 'normal',
    outputResourceIdStrs: task.resource ? [task.resource] : [],
    createdAt: task.created_at,
    updatedAt: task.updated_at,
  });
}

/** All that was made in a routine's chat, the tasks and what came of them, and what it noted in listenings. The newest come first. */
export function outputsOf(
  account: number,
  routine: string,
  { tasks, files, routines }: Pick<ServiceContext, 'tasks' | 'files' | 'routines'>,
): Pick<FetchRoutineArtifactsResponse, 'files' | 'tasks'> {
  const made = tasks.ofRoutine(account, routine);
  const ids = [...made.map(({ resource }) => resource), ...routines.outputs.filesOf(account, routine)];
  const found = ids.flatMap((id) => (id ? (files.find(account, id) ?? []) : []));
  return { tasks: made.map(toRecord), files: found.toSorted((a, b) => b.created_at - a.created_at).map(toFileRecord) };
}
