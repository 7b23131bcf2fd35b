// @vitest-environment jsdom
import { act, render } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { LoadingView } from './loading-view.tsx';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const splash = (container: Element) => container.querySelector('.zelu-startup-splash');

it('stays while it leaves, and comes back when it is needed again', () => {
  const { container, rerender } = render(<LoadingView active />);
  rerender(<LoadingView active={false} />);
  act(() => void vi.advanceTimersByTime(279));
  expect(splash(container)?.getAttribute('data-state')).toBe('leaving');
  rerender(<LoadingView active />);
  act(() => void vi.advanceTimersByTime(1000));
  expect(splash(container)?.getAttribute('data-state')).toBe('visible');
  rerender(<LoadingView active={false} />);
  act(() => void vi.advanceTimersByTime(280));
  expect(splash(container)).toBeNull();
  rerender(<LoadingView active />);
  expect(splash(container)).not.toBeNull();
});
