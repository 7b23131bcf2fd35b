/** The main window is never narrower, and neither is what its sidebar leaves of it. */
export const MIN_SHELL_WIDTH = 680;
