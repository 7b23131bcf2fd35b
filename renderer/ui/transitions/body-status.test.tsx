// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useMemoryBodyStatus } from './body-status.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

it('shows a skeleton only for a first load that takes long', () => {
  const { result, rerender } = renderHook(({ status, hasData }) => useMemoryBodyStatus(status, hasData), {
    initialProps: { status: 'loading', hasData: false },
  });
  const seen = [result.current];
  const pass = (time: number) => {
    act(() => void vi.advanceTimersByTime(time));
    seen.push(result.current);
  };
  const next = (status: string, hasData: boolean) => {
    rerender({ status, hasData });
    seen.push(result.current);
  };
  pass(199);
  pass(1);
  next('ready', true);
  next('loading', true);
  pass(1000);
  next('error', true);
  next('loading', false);
  pass(100);
  next('error', false);
  expect(seen).toEqual(['pending', 'pending', 'loading', 'ready', 'ready', 'ready', 'error', 'pending', 'pending', 'error']);
});
