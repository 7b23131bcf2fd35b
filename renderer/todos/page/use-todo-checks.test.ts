// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { expect, it } from 'vitest';
import type { TodoGroups } from './todo-items.ts';
import { useTaskTodoChecks } from './use-todo-checks.ts';

const milk = { id: '1', title: 'Milk' };
/**
 * Moves the one to-do between inbox and finished. Each call makes new groups, which the hook takes
 * for a new answer of the server.
 */
const groups = (done: boolean): TodoGroups => ({ flagged: [], inbox: done ? [] : [milk], finished: done ? [{ ...milk, done }] : [] });

function setUp(onToggle?: () => unknown) {
  const { result, rerender } = renderHook(({ done, busy }) => useTaskTodoChecks(done, busy, onToggle), {
    initialProps: { done: groups(false), busy: new Set<string>() },
  });
  return {
    shown: () => result.current.checkedById.get('1'),
    toggle: (checked: boolean) => act(() => result.current.toggle(milk, checked)),
    // Stands for a new answer together with the busy ids of that moment.
    server: (done: boolean, isBusy: boolean) => rerender({ done: groups(done), busy: new Set(isBusy ? ['1'] : []) }),
  };
}

it('shows a click until the to-do is no longer busy, and then what the server says', () => {
  const { shown, toggle, server } = setUp();
  toggle(true);
  // The server still says false, but the to-do is busy, so the click holds.
  server(false, true);
  expect(shown()).toBe(true);
  server(false, false);
  expect(shown()).toBe(false);
});

it('takes a refused click back, unless there is a newer one', async () => {
  // Rejects the promises of the clicks, oldest first.
  const refusals: (() => void)[] = [];
  const { shown, toggle } = setUp(() => new Promise((_, refuse) => refusals.push(() => refuse(new Error('no')))));
  // The async act waits for the rejection to be handled before the test looks at the result.
  const refuse = () => act(async () => refusals.shift()?.());
  toggle(true);
  await refuse();
  expect(shown()).toBe(false);
  toggle(true);
  toggle(false);
  // Refuses the older click, the tick. The check stands at false by now and not at the refused
  // true, so it is left alone.
  await refuse();
  expect(shown()).toBe(false);
});
