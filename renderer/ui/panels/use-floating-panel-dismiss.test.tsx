// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { useRef } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import { useFloatingPanelDismiss } from './use-floating-panel-dismiss.ts';

afterEach(cleanup);

function Host({ open, onClose }: { open: boolean; onClose: () => void }) {
  const triggerRef = useRef<HTMLButtonElement>(null);
  const alternateTriggerRef = useRef<HTMLButtonElement>(null);
  const panelRef = useRef<HTMLDivElement>(null);
  useFloatingPanelDismiss({ open, triggerRef, alternateTriggerRef, panelRef, onClose, ownedPortalSelector: '[data-owned]' });
  return (
    <>
      <button type="button" ref={triggerRef}>
        trigger
      </button>
      <button type="button" ref={alternateTriggerRef}>
        alternate
      </button>
      <div ref={panelRef} role="dialog" aria-modal="false">
        panel
        <input aria-label="choosing" aria-activedescendant="choice" />
      </div>
      <div data-owned="">owned</div>
      <p>elsewhere</p>
    </>
  );
}

it('closes on a press elsewhere, and not on one of its own', () => {
  const onClose = vi.fn();
  render(<Host open onClose={onClose} />);
  for (const own of ['trigger', 'alternate', 'panel', 'owned']) fireEvent.pointerDown(screen.getByText(own));
  // A dialog that was opened from the panel is answered, also by a press beside the dialog.
  const { unmount } = render(<div role="dialog">dialog</div>);
  for (const place of ['dialog', 'elsewhere']) fireEvent.pointerDown(screen.getByText(place));
  unmount();
  expect(onClose).not.toHaveBeenCalled();
  fireEvent.pointerDown(screen.getByText('elsewhere'));
  expect(onClose).toHaveBeenCalledOnce();
});

it('closes on Escape and gives the focus to its button', () => {
  const onClose = vi.fn();
  const { rerender } = render(<Host open onClose={onClose} />);
  expect(fireEvent.keyDown(screen.getByText('panel'), { key: 'Escape' })).toBe(false);
  expect(onClose).toHaveBeenCalledOnce();
  expect(document.activeElement).toBe(screen.getByText('trigger'));
  rerender(<Host open={false} onClose={onClose} />);
  fireEvent.keyDown(screen.getByText('panel'), { key: 'Escape' });
  expect(onClose).toHaveBeenCalledOnce();
});

it('leaves Escape to an input method, to its own menus and to layers above', () => {
  const onClose = vi.fn();
  render(<Host open onClose={onClose} />);
  fireEvent.keyDown(screen.getByText('panel'), { key: 'Escape', isComposing: true });
  fireEvent.keyDown(screen.getByText('owned'), { key: 'Escape' });
  fireEvent.keyDown(screen.getByLabelText('choosing'), { key: 'Escape' });
  const { unmount } = render(<div role="menu" />);
  fireEvent.keyDown(screen.getByText('panel'), { key: 'Escape' });
  expect(onClose).not.toHaveBeenCalled();
  unmount();
  fireEvent.keyDown(screen.getByText('panel'), { key: 'Escape' });
  expect(onClose).toHaveBeenCalledOnce();
});
