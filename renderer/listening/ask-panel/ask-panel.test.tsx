// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { useRef } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import { ListeningAskPanel, ListeningAskResizeHandle } from './ask-panel.tsx';
import { clampListeningAskPanelWidth, listeningAskPanelMode, useListeningAskPanelWidth } from './ask-panel-width.ts';

startI18n();

it.each([
  ['not measured', 0, 2000.4, 'push', 2000],
  ['not measured', 0, 100, 'push', 320],
  ['one pixel too narrow', 919, 500, 'overlay', 320],
  ['just wide enough', 920, 500, 'push', 320],
  ['wide', 1200, 900, 'push', 600],
])('on a page that is %s (%i px) a panel that asks for %f px %ses and has %i px', (_, page, wanted, mode, width) => {
  expect([listeningAskPanelMode(page), clampListeningAskPanelWidth(wanted, page)]).toEqual([mode, width]);
});

/** The window's layout, which jsdom lacks. */
let pageWidth: number;
let notifyResize: () => void;

beforeEach(() => {
  pageWidth = 1200;
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockImplementation(() => new DOMRect(0, 0, pageWidth, 800));
  Element.prototype.setPointerCapture = () => {};
  vi.stubGlobal('PointerEvent', MouseEvent);
  vi.stubGlobal(
    'ResizeObserver',
    class {
      constructor(callback: () => void) {
        notifyResize = callback;
      }
      observe() {}
      disconnect() {}
    },
  );
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

function Page() {
  const pageRef = useRef<HTMLDivElement>(null);
  const { mode, width, maxWidth, resizing, setResizing, setWidth, resetWidth } = useListeningAskPanelWidth(pageRef);
  return (
    <div ref={pageRef} data-testid="page" data-layout={`${mode} ${width}${resizing ? ' resizing' : ''}`}>
      <ListeningAskPanel
        state="visible"
        onClose={() => {}}
        onTransitionEnd={() => {}}
        resizeHandle={
          mode === 'push' && (
            <ListeningAskResizeHandle
              {...{ pageRef, width, maxWidth, resizing }}
              onResizingChange={setResizing}
              onResize={setWidth}
              onReset={resetWidth}
            />
          )
        }
      >
        Chat
      </ListeningAskPanel>
    </div>
  );
}

const layout = () => screen.getByTestId('page').dataset.layout;
const handle = () => screen.getByRole('separator', { name: 'Resize Ask Zelu panel' });
const resizePageTo = (width: number) => {
  pageWidth = width;
  act(() => notifyResize());
};

it('takes its width from keys and pointer, keeps it in a small window, and opens with it again', () => {
  const { unmount } = render(<Page />);
  expect(screen.getByRole('complementary', { name: 'Ask' }).textContent).toContain('Chat');
  expect(layout()).toBe('push 400');
  fireEvent.keyDown(handle(), { key: 'End' });
  fireEvent.keyDown(handle(), { key: 'ArrowLeft' });
  expect(layout()).toBe('push 600');
  resizePageTo(1100);
  // A mere press changes nothing.
  fireEvent.pointerDown(handle(), { clientX: 680 });
  expect(layout()).toBe('push 500 resizing');
  resizePageTo(900);
  expect(layout()).toBe('overlay 320');
  resizePageTo(1200);
  expect(layout()).toBe('push 600');
  fireEvent.pointerDown(handle(), { clientX: 680 });
  fireEvent.pointerMove(handle(), { clientX: 730, buttons: 1 });
  fireEvent.pointerUp(handle());
  expect(layout()).toBe('push 550');
  unmount();
  render(<Page />);
  expect(layout()).toBe('push 550');
  fireEvent.doubleClick(handle());
  expect(layout()).toBe('push 400');
});
