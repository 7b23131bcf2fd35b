const query = () => globalThis.matchMedia?.('(prefers-reduced-motion: reduce)');

/** Whether the user wants no motion at this moment: ask afresh each time. */
export const prefersReducedMotion = (): boolean => query()?.matches ?? false;
