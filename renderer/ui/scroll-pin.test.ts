// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type ScrollPinOptions, useScrollPinnedToBottom } from './scroll-pin.ts';

/** A view of 500 px with rows of 100 px each. */
let rows: number;
let height: number;
let top: number;
let frames: (() => void)[];
let resized: () => void;

const ROW = 100;
const bottom = () => Math.max(0, rows * ROW - height);

function makeView(): HTMLElement {
  const view = document.createElement('div');
  const list = view.appendChild(document.createElement('div'));
  Object.defineProperties(view, {
    clientHeight: { get: () => height },
    clientWidth: { value: 700 },
    scrollHeight: { get: () => rows * ROW },
    scrollTop: { get: () => top, set: (next: number) => (top = Math.min(Math.max(0, next), bottom())) },
  });
  view.getBoundingClientRect = () => ({ top: 0 }) as DOMRect;
  for (let index = 0; index < 60; index++) {
    const row = list.appendChild(document.createElement('p'));
    row.getBoundingClientRect = () => ({ top: index * ROW - top + shift, bottom: (index + 1) * ROW - top + shift }) as DOMRect;
  }
  document.body.append(view);
  return view;
}
/** What has been put before the first row. */
let shift: number;

function show(options: ScrollPinOptions = {}) {
  const view = makeView();
  const { result, rerender } = renderHook(
    (props: ScrollPinOptions) => {
      const pin = useScrollPinnedToBottom<HTMLElement>(props);
      pin.scrollerRef.current ??= view;
      return pin;
    },
    { initialProps: { contentKey: '', ...options } },
  );
  return {
    isAway: () => result.current.awayFromLiveEdge,
    grow(count: number) {
      rows += count;
      rerender({ contentKey: `${rows}`, ...options });
      act(() => resized());
    },
    scroll: (to: number) =>
      act(() => {
        top = to;
        result.current.onScroll();
      }),
    resize: (to: number) =>
      act(() => {
        height = to;
        result.current.onScroll();
        resized();
      }),
    back: () => act(() => result.current.scrollToBottom()),
    frame: () =>
      act(() => {
        for (const frame of frames.splice(0)) frame();
        result.current.onScroll();
      }),
    onScroll: () => act(() => result.current.onScroll()),
  };
}

beforeEach(() => {
  [rows, height, top, shift, frames] = [20, 500, 0, 0, []];
  vi.stubGlobal('requestAnimationFrame', (frame: () => void) => frames.push(frame));
  vi.stubGlobal('cancelAnimationFrame', () => frames.splice(0));
  vi.stubGlobal('matchMedia', () => ({ matches: false }));
  vi.stubGlobal(
    'ResizeObserver',
    class {
      constructor(onResize: () => void) {
        resized = onResize;
      }
      observe() {}
      disconnect() {}
    },
  );
});
afterEach(() => vi.unstubAllGlobals());

it('stays at the end, whatever comes there and however high the view is', () => {
  const view = show();
  expect(top).toBe(1500);
  view.grow(2);
  rows++;
  view.onScroll();
  view.grow(1);
  view.resize(300);
  expect([top, view.isAway()]).toEqual([bottom(), false]);
});

it.each([
  [47, false],
  [48, true],
])('is away from the end %i px above it: %s', (distance, isAway) => {
  const view = show();
  view.scroll(bottom() - distance);
  expect(view.isAway()).toBe(isAway);
  const before = top;
  view.grow(2);
  expect(top).toBe(isAway ? before : bottom());
});

it('keeps the row that is being read, whatever changes above it', () => {
  const view = show({ preserveOnResize: true });
  view.scroll(720);
  shift = 250;
  view.grow(3);
  expect([top, view.isAway()]).toEqual([970, true]);
});

it.each([
  [2, false],
  [3, true],
])('glides back, and lets a user who scrolls up by %i px go: %s', (pixels, isAway) => {
  const view = show();
  view.scroll(0);
  view.back();
  expect(view.isAway()).toBe(false);
  view.frame();
  expect(top).toBeLessThan(bottom());
  view.scroll(top - pixels);
  for (let each = 0; each < 40; each++) view.frame();
  expect([top === bottom(), view.isAway()]).toEqual([!isAway, isAway]);
});

it('leaves a view alone that isn’t to follow', () => {
  const view = show({ followEnabled: false });
  view.grow(5);
  expect(top).toBe(0);
});
