// @vitest-environment jsdom
import { renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { configureZeluServerSdk, zeluServerSdk } from '../../common/server/runtime.ts';
import { type TodoCardData, todoCardData } from '../../common/todo-card.ts';
import { queryCache } from '../server/query-cache.ts';
import { createZeluQueryKey, serializeKey } from '../server/query-keys.ts';
import { announceAccountChange } from '../store.ts';
import { useTodoCardCache } from './todo-card-cache.ts';
import { todoEditFor, todoUpdateRequestFor } from './todo-edit.ts';
import { createTodoCardActions } from './todo-writes.ts';

interface Call {
  readonly path: string;
  readonly body: Record<string, unknown>;
  answer(data: unknown): Promise<void>;
  fail(): Promise<void>;
}

let calls: Call[];
const onError = vi.fn();
const actions = createTodoCardActions({ onError, onCommitted: renderHook(useTodoCardCache).result.current });

const todo = (id_str: string, more: object = {}) =>
  ({
    id_str,
    content: id_str,
    completed: false,
    flagged: false,
    stage: 'formal',
    deadline_at: null,
    recurrence: '',
    updated_at: 1,
    ...more,
  }) as never;

const CARDS = [['1', '2'], ['2']] as const;
const idOf = (ids: readonly string[]) => serializeKey(createZeluQueryKey(zeluServerSdk.tasks.todoCardData, ids));
const shells = () => CARDS.map((ids) => (queryCache.stateOf(idOf(ids)).data as TodoCardData | undefined)?.shell);
const ticked = () => shells().map((shell) => shell?.todos.map(({ completed }) => completed));
const settle = async () => void (await vi.advanceTimersByTimeAsync(0));
/** Takes the requests that have come since. */
const taken = async () => {
  await settle();
  return calls.splice(0);
};

beforeEach(() => {
  vi.useFakeTimers();
  calls = [];
  configureZeluServerSdk({
    fetch: (url, init) =>
      new Promise((resolve) => {
        const respond = (response: Response) => {
          resolve(response);
          return settle();
        };
        calls.push({
          path: new URL(url).pathname.replace('/agent/', ''),
          body: JSON.parse(String(init?.body)),
          answer: (data) => respond(Response.json({ code: 0, data })),
          fail: () => respond(new Response('{}', { status: 507 })),
        });
      }),
  });
  for (const ids of CARDS) queryCache.write(idOf(ids), todoCardData(ids.map((id) => todo(id))));
});
afterEach(() => {
  announceAccountChange();
  queryCache.clear();
  vi.useRealTimers();
  vi.clearAllMocks();
});

it('sends the changes of one to-do one after another, and those of others beside them', async () => {
  const writes = [actions.onToggleTodo('1', true), actions.onFlagTodo('1', true), actions.onDeleteTodo('2')];
  const [toggle, deletion, ...others] = await taken();
  expect([toggle?.body, deletion?.path, others]).toEqual([{ id_str: '1', completed: true }, 'todo-delete', []]);
  await toggle?.fail();
  await deletion?.answer(null);
  expect(shells().map((shell) => shell?.todos.length)).toEqual([1, 0]);
  const flag = (await taken()).find(({ path }) => path === 'todo-update');
  expect(flag?.body).toEqual({ id_str: '1', flagged: true });
  await flag?.answer(todo('1', { flagged: true }));
  expect(await Promise.all(writes)).toEqual([false, true, true]);
  expect(onError).toHaveBeenCalledOnce();
  expect(shells()[0]?.todos[0]?.flagged).toBe(true);
});

it('shows a change in all cards, and again when the server goes on telling the old state', async () => {
  void actions.onToggleTodo('2', true);
  await (await taken())[0]?.answer(todo('2', { completed: true }));
  expect(ticked()).toEqual([[false, true], [true]]);
  for (const wait of [0, 750, 2500]) {
    await vi.advanceTimersByTimeAsync(wait);
    for (const { body, answer } of await taken()) await answer(todoCardData((body.todo_id_strs as string[]).map((id) => todo(id))));
    if (wait < 2500) expect(ticked()).toEqual([[false, false], [false]]);
  }
  expect(ticked()).toEqual([[false, true], [true]]);
});

it('never brings back a change that the user has undone meanwhile', async () => {
  void actions.onToggleTodo('2', true);
  await (await taken())[0]?.answer(todo('2', { completed: true }));
  void actions.onToggleTodo('2', false);
  const requests = await taken();
  for (const { path, body, answer } of requests) {
    await answer(path === 'todo-update' ? todo('2') : todoCardData((body.todo_id_strs as string[]).map((id) => todo(id))));
  }
  for (let wait = 0; wait < 5; wait++) {
    await vi.advanceTimersByTimeAsync(1000);
    for (const { body, answer } of await taken()) await answer(todoCardData((body.todo_id_strs as string[]).map((id) => todo(id))));
    expect(ticked()).toEqual([[false, false], [false]]);
  }
});

it('neither sends nor reports in the name of the next user', async () => {
  const writes = [actions.onToggleTodo('1', true), actions.onFlagTodo('1', true)];
  const [toggle] = await taken();
  announceAccountChange();
  await toggle?.fail();
  expect(await Promise.all(writes)).toEqual([false, false]);
  expect([await taken(), onError.mock.calls]).toEqual([[], []]);
});

it.each([
  ['clears what was taken away', { deadlineAt: 5, recurrence: 'daily' }, {}, { clear_deadline: true, clear_recurrence: true }],
  ['keeps a repetition that it can’t show', { recurrence: 'every second moon' }, {}, { clear_deadline: true }],
  ['sends what was chosen', {}, { deadlineAt: 7, recurrence: 'weekly' }, { deadline_at: 7, recurrence: 'weekly' }],
] as const)('an edit %s', (_, before, after, expected) => {
  const edit = todoEditFor({ id: '1', content: 'Milk', flagged: false, ...before });
  expect(todoUpdateRequestFor(edit, { text: ' Oat milk ', flagged: true, ...after })).toEqual({
    id_str: '1',
    content: 'Oat milk',
    flagged: true,
    ...expected,
  });
});
