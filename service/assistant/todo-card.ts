import type { Todo } from '../../common/server/api/tasks.ts';
import type { Reply } from '../chat/reply.ts';
import type { Request } from './abilities.ts';

/** More is hard to read in one card. */
const MOST_IN_CARD = 10;
const MOST_SHOWN = 50;

/** Shows to-dos in the answer, where the user can work on them. Answers a sentence about those that have no place there. */
export async function showTodos(todos: readonly Pick<Todo, 'id_str'>[], { question }: Request, reply: Reply): Promise<string> {
  const shown = todos.slice(0, MOST_SHOWN).map(({ id_str }) => id_str);
  for (let first = 0; first < shown.length; first += MOST_IN_CARD) {
    const cardId = `todos-${question.message.id}${first === 0 ? '' : `-${first}`}`;
    await reply.add({ cardId, type: 'TodoCard', dataSource: { todo_id_strs: shown.slice(first, first + MOST_IN_CARD) } });
  }
  const rest = todos.length - shown.length;
  if (rest <= 0) return '';
  return rest === 1 ? 'There is one more, which is due later.' : `There are ${rest} others, which are due later.`;
}
