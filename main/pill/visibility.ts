import { type Disposer, Disposers } from '../../common/concurrency/disposers.ts';
import { hasAuthSession } from '../../common/sign-in.ts';
import type { DesktopWindow } from '../../platform/desktop/api.ts';
import type { PreferenceStore } from '../shell/preference-store.ts';
import type { AuthManager } from '../sign-in/manager.ts';
import type { FloatingWindow } from './window.ts';

/** The pill shows while the user is somewhere else. */

/** A focus that comes within this time was only passed around, as by a menu. */
const MAIN_BLUR_SETTLE_MS = 400;
/** How long it may be on its way to a window that has just appeared: on a busy computer, the pill would else flash up at the start. */
const MAIN_SHOW_SETTLE_MS = 2000;

/** Tells whether the user is to be asked about a meeting. The pill then shows in any case. */
export interface MeetingPrompt {
  hasPendingPrompt(): boolean;
  onPromptChanged(listener: () => void): Disposer;
}

export interface FloatingWindowSyncOptions {
  readonly pill: Pick<FloatingWindow, 'setWanted' | 'close' | 'dispose'>;
  readonly mainWindow: Pick<DesktopWindow, 'on' | 'isDestroyed' | 'isMinimized' | 'isVisible' | 'isFocused'>;
  readonly preferences: Pick<PreferenceStore, 'get' | 'subscribe'>;
  readonly meetingPrompt: MeetingPrompt;
  readonly auth: Pick<AuthManager, 'getState' | 'subscribe'>;
}

/** A window that was never shown counts as in use, or the pill would flash up at each start. */
export function isMainWindowOccupying(
  window: Pick<DesktopWindow, 'isDestroyed' | 'isMinimized' | 'isVisible' | 'isFocused'>,
  wasHidden: boolean,
): boolean {
  if (window.isDestroyed || window.isMinimized) return false;
  return window.isVisible ? window.isFocused : !wasHidden;
}

/** Shows and hides the pill as the user leaves the main window and returns. */
export class FloatingWindowSync {
  readonly #options: FloatingWindowSyncOptions;
  readonly #disposers = new Disposers();
  #isDismissed = false;
  #mainWasHidden = false;
  #focusSettling: NodeJS.Timeout | undefined;
  #userId: number | undefined;

  constructor(options: FloatingWindowSyncOptions) {
    this.#options = options;
    const { mainWindow, preferences, meetingPrompt, auth } = options;
    const apply = () => this.#apply();
    this.#userId = auth.getState().userinfo?.id;
    for (const disposer of [
      mainWindow.on('focus', () => this.#mainReturned()),
      mainWindow.on('blur', () => this.#applySoon(MAIN_BLUR_SETTLE_MS)),
      mainWindow.on('show', () => {
        this.#mainWasHidden = false;
        this.#mainReturned();
      }),
      mainWindow.on('restore', () => this.#mainReturned()),
      mainWindow.on('hide', () => {
        this.#mainWasHidden = true;
        apply();
      }),
      mainWindow.on('minimize', apply),
      preferences.subscribe(apply),
      meetingPrompt.onPromptChanged(apply),
      auth.subscribe(({ userinfo }) => this.#followUser(userinfo?.id)),
    ])
      this.#disposers.add(disposer);
    apply();
  }

  /** The user has closed the pill. It comes back after their next visit to the main window; a preference turns it off for good. */
  dismissUntilMainReturns(): void {
    this.#isDismissed = true;
    this.#apply();
  }

  dispose(): void {
    clearTimeout(this.#focusSettling);
    this.#options.pill.dispose();
    this.#disposers.dispose();
  }

  #mainReturned(): void {
    this.#isDismissed = false;
    if (!this.#options.mainWindow.isFocused) return this.#applySoon(MAIN_SHOW_SETTLE_MS);
    clearTimeout(this.#focusSettling);
    this.#focusSettling = undefined;
    this.#apply();
  }

  #applySoon(delay: number): void {
    clearTimeout(this.#focusSettling);
    this.#focusSettling = setTimeout(() => {
      this.#focusSettling = undefined;
      this.#apply();
    }, delay);
  }

  /** The pill's page holds what its user has read, so another user gets a new one. */
  #followUser(userId: number | undefined): void {
    if (userId !== this.#userId) this.#options.pill.close();
    this.#userId = userId;
    this.#apply();
  }

  #apply(): void {
    const { pill, mainWindow, preferences, meetingPrompt, auth } = this.#options;
    // Whatever else happens meanwhile, such as the sign-in at a start, brings no pill.
    const awaitsFocus = this.#focusSettling !== undefined && mainWindow.isVisible && !mainWindow.isMinimized;
    const isUserElsewhere =
      preferences.get().floatingWindowEnabled &&
      !this.#isDismissed &&
      !awaitsFocus &&
      !isMainWindowOccupying(mainWindow, this.#mainWasHidden);
    pill.setWanted(hasAuthSession(auth.getState()) && (meetingPrompt.hasPendingPrompt() || isUserElsewhere));
  }
}
