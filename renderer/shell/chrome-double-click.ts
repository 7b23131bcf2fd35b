import type { MouseEvent } from 'react';

const INTERACTIVE_CHROME_SELECTOR = "button, [role='tab']";

/** A double click on a bar of the window maximises it, or makes it small again, as on a title bar of the system. */
export function handleChromeDoubleClick({ target }: MouseEvent): void {
  if (target instanceof Element && target.closest(INTERACTIVE_CHROME_SELECTOR)) return;
  // The request only fails when the window is about to close.
  window.zelu?.window?.toggleShellWindowMaximized().catch(() => {});
}
