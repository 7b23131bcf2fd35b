// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { announceAccountChange } from '../store.ts';
import { type HandoffPage, offerHomeDetailHandoff, useHomeDetailHandoff, useHomeDetailShown } from './home-handoff.ts';

let isFocused: boolean;

beforeEach(() => {
  isFocused = true;
  vi.useFakeTimers();
  vi.spyOn(document, 'hasFocus').mockImplementation(() => isFocused);
});
afterEach(() => {
  cleanup();
  announceAccountChange();
  vi.useRealTimers();
});

const task: HandoffPage = { routeId: 'task', taskId: '1' };
const recap: HandoffPage = { routeId: 'recap', listeningChatId: 1 };

it.each<[string, HandoffPage, HandoffPage, taken: boolean]>([
  ['the same task', task, { ...task }, true],
  ['another task', task, { ...task, taskId: '2' }, false],
  ['an insight with the id of a task', task, { routeId: 'insight', insightId: '1' }, false],
  ['a recap on another tab', { ...recap, initialTab: 'timeline' }, recap, true],
  ['another episode', recap, { ...recap, recapId: 'b' }, false],
])('hands over to %s', (_, offered, opened, taken) => {
  const handoff = {};
  offerHomeDetailHandoff(offered, {});
  offerHomeDetailHandoff(offered, handoff);
  const page = () => renderHook((page: HandoffPage) => useHomeDetailHandoff(page), { initialProps: opened });
  const { result, rerender } = page();
  rerender({ ...opened });
  expect(result.current === handoff).toBe(taken);
  // Whoever comes back later wasn't sent by the home page.
  expect(page().result.current).toBeUndefined();
});

it('forgets what another user was to see', () => {
  offerHomeDetailHandoff(task, {});
  announceAccountChange();
  expect(renderHook(() => useHomeDetailHandoff(task)).result.current).toBeUndefined();
});

it('tells once that the page is seen, and not before it is', () => {
  const onShown = vi.fn();
  const handoff = { onShown };
  const { rerender } = renderHook((ready: boolean) => useHomeDetailShown(handoff, ready), { initialProps: false });
  const told = (change: () => void) => {
    act(change);
    act(() => vi.advanceTimersByTime(20));
    return onShown.mock.calls.length;
  };
  const turn = (type: 'focus' | 'blur') => () => {
    isFocused = type === 'focus';
    window.dispatchEvent(new Event(type));
  };
  expect(told(() => {})).toBe(0);
  expect(told(turn('blur'))).toBe(0);
  expect(told(() => rerender(true))).toBe(0);
  expect(told(turn('focus'))).toBe(1);
  expect(told(turn('blur')) + told(turn('focus'))).toBe(2);
});
