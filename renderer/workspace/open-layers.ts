import { OPEN_LAYER } from '../ui/open-layer.ts';

/** Whether a menu or dialog is open, to which keys such as Escape belong first. */
export const hasOpenLayer = (): boolean => document.querySelector(OPEN_LAYER) !== null;

/** Whether the event happened in a menu or dialog, wherever that one belongs to. */
export const isInLayer = (target: EventTarget | null): boolean => target instanceof Element && target.closest(OPEN_LAYER) !== null;

/** Whether a dialog covers the pages, so that the user wouldn't see what opens there. */
export const isPageCovered = (): boolean => document.querySelector(`${OPEN_LAYER}:not([role="menu"], [aria-modal="false"])`) !== null;
