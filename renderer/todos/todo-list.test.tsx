// @vitest-environment jsdom
import { act, cleanup, render, renderHook, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import type { CardContext } from '../content/cards/card-context.ts';
import { startI18n } from '../i18n/language.ts';
import { useTodoOptimisticFlag } from './optimistic-flag.ts';
import { TodoList } from './todo-list.tsx';

startI18n();
afterEach(cleanup);

/** A write that the test answers by hand. */
function manual() {
  let resolve: (answer: unknown) => void = () => {};
  const write = () => new Promise((done) => (resolve = done));
  return { write, answer: (answer?: unknown) => act(async () => resolve(answer)) };
}

const renderFlag = (initial = false) => {
  const { result, rerender } = renderHook(useTodoOptimisticFlag, { initialProps: initial });
  return {
    shown: () => result.current[0],
    apply: (value: boolean, write: () => unknown) => act(() => result.current[1](value, write)),
    setServer: (value: boolean) => rerender(value),
  };
};

it.each([
  ['accepted', true, true],
  ['accepted without a word', undefined, true],
  ['refused', false, false],
])('shows a change at once, and what the server says when it is %s', async (_, answer, expected) => {
  const flag = renderFlag();
  const write = manual();
  flag.apply(true, write.write);
  expect(flag.shown()).toBe(true);
  await write.answer(answer);
  expect(flag.shown()).toBe(expected);
  // The server has it, and later somebody else takes it back.
  flag.setServer(true);
  flag.setServer(false);
  expect(flag.shown()).toBe(false);
});

it('takes back a change that can’t even be sent, and heeds only the newest of several', async () => {
  const flag = renderFlag();
  flag.apply(true, () => {
    throw new Error('no');
  });
  expect(flag.shown()).toBe(false);
  const [first, second] = [manual(), manual()];
  flag.apply(true, first.write);
  flag.apply(false, second.write);
  flag.apply(true, manual().write);
  await first.answer(false);
  await second.answer();
  flag.setServer(true);
  flag.setServer(false);
  expect(flag.shown()).toBe(true);
});

const list = (todos: object[], ctx: CardContext = {}) => render(<TodoList todos={todos as never} ctx={ctx} />);

it('takes over a suggestion, and gives it back when the server refuses', async () => {
  const promotion = manual();
  const onToggleTodo = vi.fn();
  const todo = { id_str: '1', content: 'Call Ana', stage: 'suggestion' };
  list([todo], { onPromoteTodo: promotion.write as never, onToggleTodo });
  expect(screen.queryByRole('checkbox')).toBeNull();
  act(() => screen.getByRole('button', { name: 'Add' }).click());
  expect(screen.getByRole('checkbox', { name: 'Call Ana' })).toBeTruthy();
  expect(screen.getByRole('button', { name: 'More actions' })).toBeTruthy();
  await promotion.answer(false);
  expect(screen.getByRole('button', { name: 'Add' })).toBeTruthy();
});

it('only shows what it can’t change, and tells equal ones apart', () => {
  const error = vi.spyOn(console, 'error');
  list([{ content: 'Milk' }, { title: 'Milk' }, { content: ' ' }, { id_str: '1' }], { onToggleTodo: async () => true });
  expect(screen.getAllByRole('listitem').map(({ textContent }) => textContent)).toEqual(['Milk', 'Milk']);
  expect(screen.queryByRole('checkbox')).toBeNull();
  expect(screen.queryByRole('button')).toBeNull();
  expect(error).not.toHaveBeenCalled();
});

it('says how often a to-do comes again, in the words of the server where Zelu has none', () => {
  list(['daily', 'weekdays', 'every second moon'].map((recurrence) => ({ content: 'Stretch', recurrence })));
  const said = screen.getAllByRole('listitem').map(({ textContent }) => textContent);
  expect(said).toEqual(['StretchDaily', 'StretchWeekdays', 'Stretchevery second moon']);
});
