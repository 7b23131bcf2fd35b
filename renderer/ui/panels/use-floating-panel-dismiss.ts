import { type RefObject, useEffect } from 'react';
import { isComposing } from '../input-method.ts';
import { OPEN_LAYER } from '../open-layer.ts';

type ElementRef = RefObject<Element | null>;

export interface FloatingPanelDismissOptions {
  readonly open: boolean;
  /** The button that opens and closes the panel; it gets the focus back after Escape. */
  readonly triggerRef: RefObject<HTMLElement | null>;
  readonly panelRef: ElementRef;
  readonly onClose: () => void;
  /** Selects layers that belong to the panel and are drawn elsewhere in the page, such as its menus. */
  readonly ownedPortalSelector?: string;
  /** A second button that opens and closes the panel. */
  readonly alternateTriggerRef?: ElementRef;
}

/** Closes a panel beside its button on a press anywhere else and on Escape. */
export function useFloatingPanelDismiss({
  open,
  triggerRef,
  panelRef,
  onClose,
  ownedPortalSelector,
  alternateTriggerRef,
}: FloatingPanelDismissOptions): void {
  useEffect(() => {
    if (!open) return;
    const isInOwnedPortal = (target: EventTarget | null) =>
      ownedPortalSelector !== undefined && target instanceof Element && target.closest(ownedPortalSelector) !== null;
    const belongsToPanel = (target: EventTarget | null) =>
      isInOwnedPortal(target) ||
      (target instanceof Node && [triggerRef, alternateTriggerRef, panelRef].some((ref) => ref?.current?.contains(target)));

    const press = ({ target }: PointerEvent) => {
      if (!belongsToPanel(target) && !isBelow(panelRef.current, OPEN_DIALOG)) onClose();
    };
    const key = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || event.defaultPrevented || isComposing(event)) return;
      if (isInOwnedPortal(event.target) || hasOwnChoices(event.target) || isBelow(panelRef.current, OPEN_LAYER)) return;
      event.preventDefault();
      event.stopPropagation();
      onClose();
      triggerRef.current?.focus();
    };
    // Before the page's own elements, which may keep a press or key to themselves.
    window.addEventListener('pointerdown', press, true);
    window.addEventListener('keydown', key, true);
    return () => {
      window.removeEventListener('pointerdown', press, true);
      window.removeEventListener('keydown', key, true);
    };
  }, [open, triggerRef, panelRef, onClose, ownedPortalSelector, alternateTriggerRef]);
}

/** A text field that offers something below or above itself closes that first. */
const hasOwnChoices = (target: EventTarget | null) => target instanceof Element && target.hasAttribute('aria-activedescendant');

/** A press in a dialog doesn't count as one beside the panel that has opened it. */
const OPEN_DIALOG = `${OPEN_LAYER}:not([role="menu"])`;

/** An open menu or dialog closes first. Other floating panels lie beside this one, not above it. */
const isBelow = (panel: Element | null, layers: string) =>
  [...document.querySelectorAll(`${layers}:not([aria-modal="false"])`)].some((layer) => !layer.contains(panel));
