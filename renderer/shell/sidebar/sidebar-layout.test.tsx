// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { useReducer, useRef } from 'react';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import { SidebarResizeHandle } from './sidebar-resize-handle.tsx';
import { sidebarAutoCollapses, sidebarMaxWidth } from './sidebar-width.ts';
import { initialSidebarState, sidebarReducer, useShellSidebarLayout } from './use-sidebar-layout.ts';

beforeAll(startI18n);
beforeEach(() => {
  vi.useFakeTimers();
  resize(1200);
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

function resize(width: number) {
  window.innerWidth = width;
  act(() => void window.dispatchEvent(new Event('resize')));
}

function Shell({ place = '/for-you' }: { place?: string }) {
  const [mode, toggleDocked] = useReducer(sidebarReducer, false, initialSidebarState);
  const sidebarRef = useRef<HTMLElement>(null);
  const layout = useShellSidebarLayout({
    userCollapsed: mode !== 'docked',
    sidePanelOpen: false,
    navigationKey: place,
    sidebarRef,
    onToggleDocked: () => toggleDocked({ type: 'toggle' }),
  });
  return (
    <>
      <button
        type="button"
        data-shell-part="sidebar-toggle"
        onClick={layout.toggle}
        onPointerEnter={layout.holdPeek}
        onPointerLeave={layout.releasePeek}
      >
        toggle
      </button>
      <nav ref={sidebarRef} onPointerEnter={layout.holdPeek} onPointerLeave={layout.releasePeek}>
        {mode} {layout.collapsed ? (layout.peekOpen ? 'peeks' : 'away') : layout.width}
      </nav>
      {layout.collapsed || (
        <SidebarResizeHandle
          width={layout.width}
          maxWidth={layout.maxWidth}
          resizing={layout.resizing}
          onResizingChange={layout.setResizing}
          onResize={layout.setWidth}
          onReset={layout.resetWidth}
        />
      )}
    </>
  );
}

const shown = () => screen.getByRole('navigation').textContent;
const toggle = () => screen.getByRole('button');
const pass = (milliseconds: number) => act(() => vi.advanceTimersByTime(milliseconds));

it.each([
  [1280, false, 360],
  [1000, false, 320],
  [880, false, 200],
  [700, false, 200],
  [1280, true, 280],
])('in a window of %i px, with a side panel: %s, is at most %i px wide', (windowWidth, sidePanelOpen, widest) => {
  expect(sidebarMaxWidth(windowWidth, sidePanelOpen)).toBe(widest);
});

it('gives way when the page would become too narrow', () => {
  expect([927, 928].map((width) => sidebarAutoCollapses(width, 248, false))).toEqual([true, false]);
  expect([1247, 1248].map((width) => sidebarAutoCollapses(width, 248, true))).toEqual([true, false]);
});

it('peeks in a narrow window and keeps the choice of the wide one', () => {
  render(<Shell />);
  expect(shown()).toBe('docked 248');
  resize(800);
  expect(shown()).toBe('docked away');
  fireEvent.click(toggle());
  expect(shown()).toBe('docked peeks');
  pass(5000);
  fireEvent.click(toggle());
  expect(shown()).toBe('docked away');
  fireEvent.click(toggle());
  resize(1200);
  expect(shown()).toBe('docked 248');
  fireEvent.click(toggle());
  expect(shown()).toBe('hidden away');
});

it('stays while the pointer moves from the button onto the peeking sidebar', () => {
  render(<Shell />);
  resize(800);
  fireEvent.pointerEnter(toggle());
  pass(149);
  expect(shown()).toBe('docked away');
  pass(1);
  expect(shown()).toBe('docked peeks');
  fireEvent.pointerLeave(toggle());
  pass(200);
  fireEvent.pointerEnter(screen.getByRole('navigation'));
  pass(5000);
  expect(shown()).toBe('docked peeks');
  fireEvent.pointerLeave(screen.getByRole('navigation'));
  pass(250);
  expect(shown()).toBe('docked away');
});

it.each<[string, (update: (place: string) => void) => void, string]>([
  ['a press on the page', () => fireEvent.pointerDown(document.body), 'docked away'],
  ['a press on its own button', () => fireEvent.pointerDown(toggle()), 'docked peeks'],
  ['a press in the sidebar', () => fireEvent.pointerDown(screen.getByRole('navigation')), 'docked peeks'],
  ['going elsewhere', (go) => go('/memory'), 'docked away'],
])('after %s is gone or stays: %#', (_, act, expected) => {
  const { rerender } = render(<Shell />);
  resize(800);
  fireEvent.click(toggle());
  act((place) => rerender(<Shell place={place} />));
  expect(shown()).toBe(expected);
});

it('takes Escape only while it peeks', () => {
  const heard = vi.fn();
  window.addEventListener('keydown', heard);
  render(<Shell />);
  resize(800);
  fireEvent.click(toggle());
  fireEvent.keyDown(document.body, { key: 'Escape' });
  expect([shown(), heard.mock.calls.length]).toEqual(['docked away', 0]);
  fireEvent.keyDown(document.body, { key: 'Escape' });
  expect(heard).toHaveBeenCalledOnce();
  window.removeEventListener('keydown', heard);
});

it('is resized by keys within its limits, and reset by a double click', () => {
  render(<Shell />);
  const handle = screen.getByRole('separator');
  const press = (key: string, shiftKey = false) => {
    fireEvent.keyDown(handle, { key, shiftKey });
    return shown();
  };
  expect(['End', 'ArrowRight', 'ArrowLeft', 'Home', 'ArrowLeft', 'x'].map((key) => press(key))).toEqual(
    [360, 360, 344, 200, 200, 200].map((width) => `docked ${width}`),
  );
  expect(press('ArrowRight', true)).toBe('docked 264');
  fireEvent.doubleClick(handle);
  expect(shown()).toBe('docked 248');
});
