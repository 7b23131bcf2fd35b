// @vitest-environment jsdom
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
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

it('draws the same mark as the splash of the document', () => {
  const { container } = render(<LoadingView active />);
  const document = new DOMParser().parseFromString(readFileSync(join(import.meta.dirname, '..', 'index.html'), 'utf8'), 'text/html');
  // Only the names by which its parts find each other differ.
  const drawing = (root: ParentNode) =>
    [...(root.querySelector('.zelu-startup-splash__logo')?.querySelectorAll('*') ?? [])].map((element) =>
      [...element.attributes]
        .filter(({ value }) => !/zelu-(static-)?logo/.test(value))
        .map(({ name, value }) => `${name}=${value}`)
        .sort(),
    );
  expect(drawing(container)).toEqual(drawing(document));
});
