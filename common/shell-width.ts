/** The main window is never narrower, and neither is its page while a panel stands beside it. */
export const MIN_SHELL_WIDTH = 680;
