// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useForYouLocalTime } from './local-time.ts';

beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 4, 6, 10, 15, 42) }));
afterEach(() => void vi.useRealTimers());

it('tells the time on full minutes, and at once to whoever returns', () => {
  const { result, unmount } = renderHook(() => useForYouLocalTime());
  const pass = (seconds: number) => act(() => void vi.advanceTimersByTime(seconds * 1000));
  const time = () => result.current.toTimeString().slice(0, 8);
  pass(17);
  expect(time()).toBe('10:15:42');
  pass(1);
  expect(time()).toBe('10:16:00');
  pass(30);
  act(() => void window.dispatchEvent(new Event('focus')));
  expect(time()).toBe('10:16:30');
  pass(30);
  expect(time()).toBe('10:17:00');
  unmount();
  expect(vi.getTimerCount()).toBe(0);
});
