// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useListeningPageLayout } from './use-page-layout.ts';

let width: number;
let measure: () => void;
beforeEach(() => {
  width = 1400;
  vi.stubGlobal(
    'ResizeObserver',
    class {
      constructor(onResize: () => void) {
        measure = onResize;
      }
      observe() {}
      disconnect() {}
    },
  );
});
afterEach(() => vi.unstubAllGlobals());

/** A page that does what the layout asks for. */
function begin(askOpen: boolean) {
  const page = document.createElement('section');
  page.getBoundingClientRect = () => ({ width }) as DOMRect;
  const pageRef = { current: page };
  const panels = { askOpen, artifactsOpen: false };
  const { rerender } = renderHook(() =>
    useListeningPageLayout({
      pageRef,
      ...panels,
      onOpenAsk: () => (panels.askOpen = true),
      onCloseAsk: () => (panels.askOpen = false),
      onToggleArtifacts: () => (panels.artifactsOpen = !panels.artifactsOpen),
    }),
  );
  const settle = () => {
    rerender();
    rerender();
    return panels;
  };
  return {
    resize(next: number) {
      width = next;
      act(() => measure());
      return settle();
    },
    set: (change: Partial<typeof panels>) => {
      Object.assign(panels, change);
      return settle();
    },
  };
}

it('hides the ask panel in a narrow window, and brings back what the window has hidden', () => {
  const page = begin(true);
  expect(page.resize(800).askOpen).toBe(false);
  expect(page.resize(1400).askOpen).toBe(true);
  expect(page.set({ askOpen: false }).askOpen).toBe(false);
  page.resize(800);
  expect(page.resize(1400).askOpen).toBe(false);
});

it('leaves alone what the user has opened in a narrow window', () => {
  const page = begin(true);
  page.resize(800);
  expect(page.set({ askOpen: true }).askOpen).toBe(true);
  expect(page.resize(1400).askOpen).toBe(true);
  expect(page.resize(1300).askOpen).toBe(true);
});

it('shows the later of two panels where there is no room for both', () => {
  const page = begin(false);
  expect(page.set({ askOpen: true, artifactsOpen: true })).toEqual({ askOpen: true, artifactsOpen: true });
  page.set({ askOpen: false });
  page.resize(800);
  expect(page.set({ askOpen: true })).toEqual({ askOpen: true, artifactsOpen: false });
  expect(page.set({ artifactsOpen: true })).toEqual({ askOpen: false, artifactsOpen: true });
});
