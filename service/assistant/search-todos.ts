import type { Search } from './abilities.ts';
import { withRelated } from './language.ts';
import { TODOS_LINK } from './markdown.ts';
import { describeDay, describeMoment } from './wall-clock.ts';

const LIMIT = 30;

export const searchTodos: Search = {
  name: 'search_todos',
  place: 'your to-dos',
  find: ({ account, words, now, timeZone }, { todos }) =>
    todos.search(account, withRelated(words), LIMIT).map(({ content, completed, deadline_at, created_at }) => {
      const due = deadline_at === null ? '' : `, due ${describeMoment(deadline_at, now, timeZone)}`;
      const state = completed ? 'which is done' : `added on ${describeDay(created_at, now, timeZone)}${due}`;
      return { text: content, source: `One of your ${TODOS_LINK}, ${state}.`, createdAt: created_at };
    }),
};
