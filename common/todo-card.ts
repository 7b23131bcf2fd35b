import type { Todo, TodoStage } from './server/api/tasks.ts';

/** What a card of to-dos shows. The service answers it, and the pages keep it current between two answers. */

/** The most to-dos that one card holds. */
export const MAX_TODO_ROWS = 50;

export interface TodoCardData {
  readonly shell: { readonly todos: readonly Todo[]; readonly stage: TodoStage; readonly headline: string };
}

/** One suggestion among them makes the card a suggestion. It has no headline: the page names it in the user's language. */
export function todoCardData(todos: readonly Todo[]): TodoCardData {
  const stage = todos.some((todo) => todo.stage === 'suggestion') ? 'suggestion' : 'formal';
  return { shell: { todos, stage, headline: '' } };
}
