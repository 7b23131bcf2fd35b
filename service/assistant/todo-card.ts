import type { Todo } from '../../common/server/api/tasks.ts';
import type { Reply } from '../chat/reply.ts';
import type { Request } from './abilities.ts';
import { TODOS_LINK } from './links.ts';

const MOST_IN_CARD = 10;

/** Shows to-dos in the answer, where the user can work on them. Answers a sentence about those that have no place there. */
export async function showTodos(todos: readonly Pick<Todo, 'id_str'>[], { question }: Request, reply: Reply): Promise<string> {
  if (todos.length === 0) return '';
  const todo_id_strs = todos.slice(0, MOST_IN_CARD).map(({ id_str }) => id_str);
  await reply.add({ cardId: `todos-${question.message.id}`, type: 'TodoCard', dataSource: { todo_id_strs } });
  const rest = todos.length - MOST_IN_CARD;
  if (rest <= 0) return '';
  return rest === 1 ? `The other one is on your ${TODOS_LINK}.` : `The other ${rest} are on your ${TODOS_LINK}.`;
}
