/** The sizes that the main window keeps while its page shows the sign-in or the onboarding. */

export interface EntryWindowSize {
  readonly width: number;
  readonly height: number;
}

export const LOGIN_WINDOW_SIZE: EntryWindowSize = { width: 800, height: 600 };
export const ONBOARDING_WINDOW_SIZE: EntryWindowSize = { width: 900, height: 640 };
