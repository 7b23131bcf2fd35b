import type { Todo } from '../../common/server/api/tasks.ts';
import type { Card, Reply } from '../chat/reply.ts';
import type { Request } from './searches/searches.ts';

/** More is hard to read in one card. */
const MOST_IN_CARD = 10;
const MOST_SHOWN = 50;

/** Cards of about the same length in which the user can work on to-dos. Each begins its id with `cardId`. */
export function todoCards(todos: readonly string[], cardId: string): Card[] {
  const count = Math.ceil(todos.length / MOST_IN_CARD);
  const startOf = (card: number) => Math.ceil((card * todos.length) / count);
  return Array.from({ length: count }, (_, card) => ({
    cardId: card === 0 ? cardId : `${cardId}-${startOf(card)}`,
    type: 'TodoCard',
    dataSource: { todo_id_strs: todos.slice(startOf(card), startOf(card + 1)) },
  }));
}

/** Shows to-dos in the answer, where the user can work on them. Answers a sentence about those that have no place there. */
export async function showTodos(todos: readonly Pick<Todo, 'id_str'>[], { question }: Request, reply: Reply): Promise<string> {
  const shown = todos.slice(0, MOST_SHOWN).map(({ id_str }) => id_str);
  for (const card of todoCards(shown, `todos-${question.message.id}`)) await reply.add(card);
  const rest = todos.length - shown.length;
  if (rest <= 0) return '';
  return rest === 1 ? 'There is one more, which is due later.' : `There are ${rest} others, which are due later.`;
}
