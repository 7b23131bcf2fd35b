import type { Chat } from '../chat/chats.ts';
import type { ServiceContext } from '../context.ts';
import { titleOfTask } from './tasks.ts';

type Sources = Pick<ServiceContext, 'broker' | 'chats' | 'tasks'>;

/** The chat in which the user asks about a task. It is made when they first do, and there is none for a task that is gone. */
export function openTaskChat(account: number, taskId: string, { broker, chats, tasks }: Sources): Chat | undefined {
  const [task] = tasks.some(account, [taskId]);
  if (!task) return undefined;
  return (
    chats.findOfTask(account, taskId) ??
    broker.commit(() => {
      const title = titleOfTask(task);
      // The task's page then knows its chat.
      broker.emit(account, 'task', 'updated', taskId, { target: title });
      return chats.create(account, { type: 'task_chat', title, taskId });
    })
  );
}
