/** The system's wish for less motion; nothing where there is no window to ask. */
export const reducedMotionQuery = (): MediaQueryList | undefined => globalThis.matchMedia?.('(prefers-reduced-motion: reduce)');

/** Whether the user wants no motion at this moment: ask afresh each time. */
export const prefersReducedMotion = (): boolean => reducedMotionQuery()?.matches ?? false;
