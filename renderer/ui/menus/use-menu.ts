import type { DropdownMenu } from 'radix-ui';
import { type ComponentProps, createContext, type FocusEvent, type MouseEvent, type SyntheticEvent, useRef, useState } from 'react';

/** How every menu of the kit opens, keeps its distance from the window's edges and gives the focus back. */

export type MenuActivation = 'pointerDown' | 'click';

interface MenuOptions {
  /** With "click", the menu opens when the button of the mouse is released. */
  activation: MenuActivation;
  disabled?: boolean;
  onOpenChange?: (open: boolean) => void;
}

export function useMenu({ activation, disabled = false, onOpenChange }: MenuOptions) {
  const trigger = useRef<HTMLButtonElement>(null);
  const openedByKey = useRef(false);
  const [open, setOpen] = useState(false);
  const change = (next: boolean) => {
    setOpen(next);
    if (next !== open) onOpenChange?.(next);
  };
  const toggleOnClick: Partial<ComponentProps<'button'>> = {
    // The primitive opens on the press, unless the event's default was prevented.
    onPointerDown: (event) => {
      if (isPlainPress(event)) event.preventDefault();
    },
    onClick: (event) => {
      if (!disabled && !event.defaultPrevented && isPlainPress(event)) change(!open);
    },
  };
  return {
    root: { modal: false, open, onOpenChange: change },
    trigger: {
      ref: trigger,
      disabled,
      onKeyDownCapture: () => {
        openedByKey.current = true;
      },
      onPointerDownCapture: () => {
        openedByKey.current = false;
      },
      ...(activation === 'click' && toggleOnClick),
    },
    panel: {
      ...panelProps,
      onFocus: enterByKey(openedByKey),
      // Focus on the trigger is no reason to close: its own click does that.
      onFocusOutside: (event) => {
        if (trigger.current?.contains(event.target as Node)) event.preventDefault();
      },
    } satisfies ComponentProps<typeof DropdownMenu.Content>,
    /** Runs what the user chose, with the focus back on the trigger: a dialog that opens now returns it there. */
    run(command: () => void) {
      trigger.current?.focus({ preventScroll: true });
      command();
    },
  };
}

/** A menu in a row of another one. Escape closes it alone, and goes back to its row. */
export function useSubMenu() {
  const trigger = useRef<HTMLDivElement>(null);
  const [open, setOpen] = useState(false);
  return {
    root: { open, onOpenChange: setOpen },
    trigger: { ref: trigger },
    panel: {
      ...panelProps,
      onEscapeKeyDown: (event) => {
        event.preventDefault();
        setOpen(false);
        trigger.current?.focus({ preventScroll: true });
      },
    } satisfies ComponentProps<typeof DropdownMenu.SubContent>,
  };
}

export const isPlainPress = (event: MouseEvent) => event.button === 0 && !event.ctrlKey;

/** The part of the page that a menu belongs to must not take the menu's clicks for its own. */
const stopPropagation = (event: SyntheticEvent) => event.stopPropagation();

const FIRST_ROWS = ['[aria-checked="true"]', '[role^="menuitem"]'].map((row) => `${row}:not([data-disabled])`);

/**
 * Puts the first focus of a menu that a key has opened on the chosen row, or else on the first. The primitive knows
 * of no choice, and only of keys that were pressed while it was there.
 */
export const enterByKey = (openedByKey: { current: boolean }) => (event: FocusEvent<HTMLElement>) => {
  if (!openedByKey.current) return;
  openedByKey.current = false;
  const panel = event.currentTarget;
  const row = FIRST_ROWS.map((selector) => panel.querySelector<HTMLElement>(selector)).find((found) => found !== null);
  if (!row) return;
  event.preventDefault();
  row.focus({ preventScroll: true });
  // The menu gets its place and height only now.
  requestAnimationFrame(() => row.scrollIntoView({ block: 'nearest' }));
};

export const panelProps = {
  loop: true,
  collisionPadding: 12,
  onClick: stopPropagation,
  onContextMenu: (event) => {
    event.preventDefault();
    event.stopPropagation();
  },
  onCloseAutoFocus: (event) => {
    if (document.activeElement !== document.body) event.preventDefault();
  },
} satisfies ComponentProps<typeof DropdownMenu.Content>;

/** Gives the rows of a menu its way to run a command. */
export const RunCommand = createContext((command: () => void) => command());
