/** The sizes that the main window keeps while its page shows the sign-in or the onboarding, where the screen has room for them. */

export interface EntryWindowSize {
  readonly width: number;
  readonly height: number;
}

export const LOGIN_WINDOW_SIZE: EntryWindowSize = { width: 800, height: 600 };
export const ONBOARDING_WINDOW_SIZE: EntryWindowSize = { width: 900, height: 640 };

/** What a window manager puts above a window, at most. */
export const TITLE_BAR_HEIGHT = 40;

/** As much of a window's size as there is room for, its title bar included. */
export const fitToScreen = ({ width, height }: EntryWindowSize, area: EntryWindowSize): EntryWindowSize => ({
  width: Math.min(width, area.width),
  height: Math.min(height, area.height - TITLE_BAR_HEIGHT),
});
