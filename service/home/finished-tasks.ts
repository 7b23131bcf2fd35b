import type { HomeDelivery, HomeReminder, HomeRoutineOwner } from '../../common/home-feed.ts';
import { summaryOf } from '../tasks/describe-task.ts';
import { type Task, titleOfTask } from '../tasks/tasks.ts';
import { toFileArtifact } from './results.ts';
import type { HomeEntry, HomeSource, HomeSources } from './source.ts';

/** The routine in whose chat a task was begun. */
const ownerOf = ({ account, routine }: Task, { chats }: HomeSources): HomeRoutineOwner | null =>
  routine ? { routine_id: routine, chat_id: chats.findOfRoutine(account, routine)?.id ?? null } : null;

function toEntry(task: Task, sources: HomeSources): HomeEntry {
  const { account, id, updated_at: time, resource, routine } = task;
  const task_id = String(id);
  const delivery: HomeDelivery = { kind: 'task_result', task_id };
  return {
    ...{ id, time },
    show: () => {
      const file = sources.files.find(account, resource);
      const chat_id = sources.chats.findOfTask(account, task_id)?.id ?? null;
      return {
        shown: {
          ...{ kind: 'task_result', delivery, title: titleOfTask(task), summary: summaryOf(task) || null },
          ...{ primary_artifact: file ? toFileArtifact(file) : null, artifact_count: file ? 1 : 0 },
          owner_routine: ownerOf(task, sources),
          detail: { kind: 'delivery', delivery, tab: 'body' },
          chat: {
            ...{ kind: 'delivery', delivery, anchor: { kind: 'body' } },
            ...{ chat_id, chat_type: 'task_chat', message_id: null, ...(routine && { owner_routine_id: routine }) },
          },
        },
        marks: { unread_delivery_count: 0 },
      };
    },
  };
}

export const finishedTasks: HomeSource = {
  name: 'task',
  list: ({ account, routine }, after, limit, sources) =>
    sources.tasks.finished(account, after, limit, routine).map((task) => toEntry(task, sources)),
  find: (account, id, sources) => {
    const [task] = sources.tasks.some(account, [id]);
    return task?.status === 'done' ? toEntry(task, sources) : undefined;
  },
};

/** The tasks that need the user. One that asks again has another name. */
export const remindersOf = (account: number, sources: HomeSources): HomeReminder[] =>
  sources.tasks.waiting(account).map((task) => ({
    reminder_id: `task-${task.id}-${task.questions}`,
    title: titleOfTask(task),
    target: { kind: 'task', task_id: String(task.id) },
    owner_routine: ownerOf(task, sources),
  }));
