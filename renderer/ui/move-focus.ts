let isKeyLast = false;
for (const type of ['keydown', 'pointerdown']) window.addEventListener(type, () => (isKeyLast = type === 'keydown'), true);

/** Whether the user last pressed a key, and not the mouse. */
export const isByKey = (): boolean => isKeyLast;

/**
 * Moves the focus in code. The focus ring shows only if the user last used the keyboard, which the browser alone would get
 * wrong once the pressed button has gone.
 */
export const moveFocus = (element: HTMLElement | null | undefined): void =>
  element?.focus({ preventScroll: true, focusVisible: isKeyLast } as FocusOptions);
