const TABBABLE =
  'button:not(:disabled), [href], input:not(:disabled), select:not(:disabled), textarea:not(:disabled), [tabindex]:not([tabindex="-1"])';

/** Where the focus goes first in a layer that opens. */
export const firstTabbable = (layer: Element): HTMLElement | null => layer.querySelector<HTMLElement>(TABBABLE);
