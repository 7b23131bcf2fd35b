/*
 * Checks how server records become the items of the page: first sorting and grouping across a
 * whole list, then the fields of a single item.
 */
import { expect, it } from 'vitest';
import type { Todo } from '../../../common/server/api/tasks.ts';
import { mapTodos } from './todo-items.ts';

/**
 * Noon local time in seconds; months count from zero, so 2 is March.
 */
const MARCH_5 = new Date(2027, 2, 5, 12).getTime() / 1000;

/**
 * The content doubles as the id, and what a case passes overrides the defaults.
 */
const todo = (content: string, more: Partial<Todo> = {}): Todo => ({
  id_str: content,
  stage: 'formal',
  content,
  flagged: false,
  completed: false,
  overdue: false,
  deadline_at: null,
  recurrence: '',
  created_at: 1,
  updated_at: 1,
  ...more,
});

// Zero is a real deadline and comes first. The milliseconds are brought to the same unit as the
// seconds, so March precedes April, which is 40 days later. Both to-dos without a deadline compare
// as equal, so updated_at 2 goes before 1. A blank content or id drops the record.
it('groups to-dos by what is to be done with them, the most urgent first', () => {
  const groups = mapTodos(
    [
      todo('some day'),
      todo('some day, changed later', { updated_at: 2 }),
      todo('in April', { deadline_at: MARCH_5 + 40 * 86_400 }),
      todo('in March, in milliseconds', { deadline_at: MARCH_5 * 1000 }),
      todo('flagged', { flagged: true }),
      todo('flagged and done', { flagged: true, completed: true }),
      todo('at the beginning of time', { deadline_at: 0 }),
      todo(' '),
      todo('without an id', { id_str: ' ' }),
    ],
    'en',
  );
  const titles = (['flagged', 'inbox', 'finished'] as const).map((group) => [group, ...groups[group].map(({ title }) => title)]);
  expect(titles).toEqual([
    ['flagged', 'flagged'],
    ['inbox', 'at the beginning of time', 'in March, in milliseconds', 'in April', 'some day, changed later', 'some day'],
    ['finished', 'flagged and done'],
  ]);
});

// The deadline keeps the unit it came in; only the date is formatted. Zero stays as a deadline but
// gets no date.
it.each([
  [
    { deadline_at: MARCH_5, overdue: true },
    { deadlineAt: MARCH_5, date: 'Mar 5', overdue: true },
  ],
  [{ deadline_at: MARCH_5 * 1000 }, { deadlineAt: MARCH_5 * 1000, date: 'Mar 5' }],
  [{ deadline_at: 0 }, { deadlineAt: 0 }],
  [{ deadline_at: undefined, recurrence: undefined }, {}],
  [{ recurrence: ' every second moon ' }, { repeat: 'every second moon' }],
  [{ source: 'task', source_ref: '7' }, { taskId: '7' }],
  [{ source: 'chat', source_ref: '7' }, {}],
])('shows %j as %j', (record, expected) => {
  expect(mapTodos([todo('Milk', record as Partial<Todo>)], 'en').inbox).toEqual([{ id: 'Milk', title: 'Milk', ...expected }]);
});
