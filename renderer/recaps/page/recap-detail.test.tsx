// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { TextPlace } from '../../files/editing/text-place.ts';
import { startI18n } from '../../i18n/language.ts';
import { recapCardPart } from '../recap-content.ts';
import type { LoadState } from '../recap-state.ts';
import { RecapDetail } from './recap-detail.tsx';
import type { RecapPageTab } from './recap-tabs.ts';

beforeAll(() => {
  startI18n();
  class Observer {
    observe() {}
    disconnect() {}
  }
  vi.stubGlobal('ResizeObserver', Observer);
  vi.stubGlobal('IntersectionObserver', Observer);
});
beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const detail = (status: LoadState, tab: RecapPageTab = 'summary', onRetry = () => {}) => {
  const { content } = recapCardPart({ card: undefined, status, isRetrying: false }, { live: false, isEpisode: false });
  const transcript = { status, segments: [], total: 0, hasMore: false, loadingMore: false, live: false };
  return (
    <RecapDetail content={content} transcript={transcript} tab={tab} onTabChange={() => {}} onRetry={onRetry} textPlace={new TextPlace()}>
      Text
    </RecapDetail>
  );
};
const wait = (ms: number) => act(() => vi.advanceTimersByTime(ms));
const title = () => screen.queryByRole('heading', { level: 1 })?.textContent;
const hasSkeleton = (container: HTMLElement) => container.querySelector('[aria-busy]') !== null;

it('shows a skeleton only while it loads for the first time, and only if that takes long', () => {
  const { container, rerender } = render(detail('loading'));
  wait(100);
  expect([title(), hasSkeleton(container)]).toEqual([undefined, false]);
  wait(200);
  expect(hasSkeleton(container)).toBe(true);
  rerender(detail('ready'));
  wait(1000);
  expect(title()).toBe('Listening session');
  rerender(detail('loading'));
  wait(1000);
  expect([title(), hasSkeleton(container)]).toEqual(['Listening session', false]);
});

it('shows the transcript’s tab at once, which loads by itself', () => {
  const { container } = render(detail('loading', 'transcript'));
  wait(1000);
  expect([title(), screen.getByRole('tabpanel').textContent, hasSkeleton(container)]).toEqual(['Listening session', 'Text', false]);
});

it('offers to try again in place of all else', () => {
  const onRetry = vi.fn();
  render(detail('error', 'summary', onRetry));
  fireEvent.click(screen.getByRole('button', { name: 'Retry' }));
  expect([onRetry.mock.calls.length, title(), screen.queryByRole('tablist')]).toEqual([1, undefined, null]);
});
