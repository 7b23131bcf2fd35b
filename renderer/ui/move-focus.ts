let isKeyLast = false;
for (const type of ['keydown', 'pointerdown']) window.addEventListener(type, () => (isKeyLast = type === 'keydown'), true);

/** Moves the focus for the user. The ring shows only to who uses the keyboard: the browser forgets the mouse with the button that was pressed. */
export const moveFocus = (element: HTMLElement | null | undefined): void =>
  element?.focus({ preventScroll: true, focusVisible: isKeyLast } as FocusOptions);
