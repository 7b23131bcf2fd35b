// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ScreenStack } from '../../ui/transitions/screen-stack.tsx';
import { WorkspaceSidePanel, type WorkspaceSidePanelDescriptor, WorkspaceSidePanelHostProvider } from '../../workspace/side-panel.tsx';
import { clampWorkspaceSidePanelWidth, workspaceSidePanelMode } from '../../workspace/side-panel-width.ts';
import { WorkspacePanelResizeHandle } from './panel-resize-handle.tsx';

it.each([
  [1400, 400, 'push', 400],
  [1400, 319.4, 'push', 320],
  [1400, 500.6, 'push', 501],
  [1400, 9999, 'push', 800],
  [920, 9999, 'push', 320],
  [919, 500, 'overlay', 320],
])('in a workspace of %i px a panel that asks for %f px %ses and has %i px', (workspace, wanted, mode, width) => {
  expect([workspaceSidePanelMode(workspace), clampWorkspaceSidePanelWidth(wanted, workspace)]).toEqual([mode, width]);
});

const describePanel = (changes: Partial<WorkspaceSidePanelDescriptor> = {}): WorkspaceSidePanelDescriptor => ({
  id: 'details',
  state: 'visible',
  resizeLabel: 'Resize',
  onTransitionEnd: () => {},
  ...changes,
});

afterEach(cleanup);

it('follows the active screen, and keeps a newer panel when an older one goes', () => {
  const host = document.createElement('div');
  const onDescriptorChange = vi.fn<(descriptor: WorkspaceSidePanelDescriptor | null) => void>();
  const descriptors = new Map([1, 2].map((key) => [key, describePanel({ id: `panel ${key}` })]));
  const stack = (keys: readonly number[], currentKey: number) => (
    <WorkspaceSidePanelHostProvider host={host} onDescriptorChange={onDescriptorChange}>
      <ScreenStack
        entries={keys.map((key) => ({ key }))}
        currentKey={currentKey}
        transition="none"
        renderScreen={({ key }) => <WorkspaceSidePanel descriptor={descriptors.get(key)!}>{`Content ${key}`}</WorkspaceSidePanel>}
      />
    </WorkspaceSidePanelHostProvider>
  );
  const shown = () => [host.textContent, onDescriptorChange.mock.lastCall?.[0]?.id];
  const { rerender } = render(stack([1], 1));
  expect(shown()).toEqual(['Content 1', 'panel 1']);
  rerender(stack([1, 2], 2));
  expect(shown()).toEqual(['Content 2', 'panel 2']);
  rerender(stack([2], 2));
  expect(shown()).toEqual(['Content 2', 'panel 2']);
  rerender(stack([], 3));
  expect(shown()).toEqual(['', undefined]);
});

/** The window's layout, which jsdom lacks. */
let workspaceWidth: number;
let notifyResize: () => void;

beforeEach(() => {
  workspaceWidth = 1400;
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockImplementation(() => new DOMRect(0, 0, workspaceWidth, 800));
  Element.prototype.setPointerCapture = () => {};
  vi.stubGlobal(
    'PointerEvent',
    class extends MouseEvent {
      readonly pointerId: number;
      constructor(type: string, init: PointerEventInit = {}) {
        super(type, init);
        this.pointerId = init.pointerId ?? 0;
      }
    },
  );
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
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

function setUpFrame(first: WorkspaceSidePanelDescriptor | null) {
  const frame = (descriptor: WorkspaceSidePanelDescriptor | null) => (
    <div data-workspace-panel-layout="true" data-testid="frame">
      <WorkspacePanelResizeHandle descriptor={descriptor} />
    </div>
  );
  const { rerender } = render(frame(first));
  const element = screen.getByTestId('frame');
  return {
    show: (descriptor: WorkspaceSidePanelDescriptor | null) => rerender(frame(descriptor)),
    resizeTo: (width: number) => {
      workspaceWidth = width;
      act(() => notifyResize());
    },
    width: () => Number.parseInt(element.style.getPropertyValue('--workspace-side-panel-width'), 10),
    mode: () => element.getAttribute('data-side-panel-mode'),
    isResizing: () => element.hasAttribute('data-workspace-panel-resizing'),
  };
}

const separator = () => screen.getByRole('separator', { name: 'Resize' });

it('takes its width from pointer and keys, within its bounds, and remembers it for the next opening', () => {
  const frame = setUpFrame(describePanel({ id: 'remembered' }));
  const widthAfter = (act: () => unknown) => {
    act();
    return frame.width();
  };
  const press = (key: string, shiftKey = false) => widthAfter(() => fireEvent.keyDown(separator(), { key, shiftKey }));
  expect(frame.width()).toBe(400);
  expect(widthAfter(() => fireEvent.pointerDown(separator(), { button: 2, clientX: 700 }))).toBe(400);
  expect(widthAfter(() => fireEvent.pointerDown(separator(), { pointerId: 1, clientX: 900 }))).toBe(500);
  expect(frame.isResizing()).toBe(true);
  expect(widthAfter(() => fireEvent.pointerMove(separator(), { pointerId: 2, buttons: 1, clientX: 950 }))).toBe(500);
  expect(widthAfter(() => fireEvent.pointerMove(separator(), { pointerId: 1, buttons: 1, clientX: 950 }))).toBe(450);
  // The release was lost.
  expect(widthAfter(() => fireEvent.pointerMove(separator(), { pointerId: 1, buttons: 0, clientX: 700 }))).toBe(450);
  expect(frame.isResizing()).toBe(false);
  expect([press('ArrowLeft'), press('ArrowRight', true), press('End'), press('Home'), press('ArrowLeft', true)]).toEqual([
    466, 402, 800, 320, 384,
  ]);
  frame.show(null);
  expect(frame.mode()).toBeNull();
  frame.show(describePanel({ id: 'other' }));
  expect(frame.width()).toBe(400);
  frame.show(describePanel({ id: 'remembered' }));
  expect(frame.width()).toBe(384);
  expect(widthAfter(() => fireEvent.doubleClick(separator()))).toBe(400);
});

it('gives way to a narrow window without forgetting its width', () => {
  const frame = setUpFrame(describePanel({ id: 'wide' }));
  fireEvent.keyDown(separator(), { key: 'End' });
  frame.resizeTo(1200);
  expect([frame.width(), frame.mode()]).toEqual([600, 'push']);
  frame.resizeTo(900);
  expect([frame.width(), frame.mode()]).toEqual([320, 'overlay']);
  expect(separator().getAttribute('aria-disabled')).toBe('true');
  frame.resizeTo(1400);
  expect([frame.width(), frame.mode()]).toEqual([800, 'push']);
});

it('ends a drag when the window becomes too narrow for it', () => {
  const frame = setUpFrame(describePanel({ id: 'dragged' }));
  fireEvent.pointerDown(separator(), { pointerId: 1, clientX: 900 });
  frame.resizeTo(900);
  expect(frame.isResizing()).toBe(false);
});

it('closes an open panel when it would begin to cover the page, and only then', () => {
  const onCloseOnOverlay = vi.fn<() => void>();
  workspaceWidth = 900;
  const frame = setUpFrame(describePanel({ onCloseOnOverlay }));
  frame.resizeTo(800);
  expect(onCloseOnOverlay).not.toHaveBeenCalled();
  frame.resizeTo(1400);
  // The page has drawn its panel anew, as pages do when the window changes.
  frame.show(describePanel({ onCloseOnOverlay }));
  frame.resizeTo(800);
  expect(onCloseOnOverlay).toHaveBeenCalledOnce();
});

it('gives the focus back when the panel goes with the focus in it', () => {
  const host = document.body.appendChild(document.createElement('div'));
  const draw = (state?: WorkspaceSidePanelDescriptor['state']) => (
    <WorkspaceSidePanelHostProvider host={host} onDescriptorChange={() => {}}>
      <button type="button">Details</button>
      {state && (
        <WorkspaceSidePanel descriptor={describePanel({ state })}>
          <button type="button">Close</button>
        </WorkspaceSidePanel>
      )}
    </WorkspaceSidePanelHostProvider>
  );
  const { rerender } = render(draw());
  screen.getByText('Details').focus();
  rerender(draw('visible'));
  screen.getByText('Close').focus();
  rerender(draw('leaving'));
  expect(document.activeElement).toBe(screen.getByText('Details'));
  host.remove();
});
