// @vitest-environment jsdom
import { renderHook } from '@testing-library/react';
import { expect, it } from 'vitest';
import { useSteadyRecord } from './use-steady-record.ts';

it('answers the same record until a value changes, with functions that are always the newest', () => {
  const record = (count: number, answer: string) => ({ count, ask: (): string => answer });
  const { result, rerender } = renderHook(useSteadyRecord<ReturnType<typeof record>>, { initialProps: record(1, 'first') });
  const first = result.current;
  rerender(record(1, 'second'));
  expect([result.current === first, first.ask()]).toEqual([true, 'second']);
  rerender(record(2, 'third'));
  expect([result.current === first, result.current.count, first.ask()]).toEqual([false, 2, 'third']);
});
