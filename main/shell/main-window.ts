import { LOGIN_WINDOW_SIZE, ONBOARDING_WINDOW_SIZE } from '../../common/entry-window.ts';
import type { ZeluPreferences } from '../../common/preferences.ts';
import { encodeZeluPreloadState, type ZeluPreloadState } from '../../common/preload-state.ts';
import type { Desktop, DesktopWindow, Size } from '../../platform/desktop/api.ts';
import { sameSize } from '../../platform/desktop/rectangles.ts';
import { platform } from '../../platform/desktop/system.ts';
import { attachWindowDiagnosticLogging, installMainWindowFailureQuit } from '../diagnostics/window-failures.ts';
import { EntryWindowController } from './entry-window.ts';
import { windowIconPath } from './icons.ts';
import { isPackaged } from './identity.ts';
import { shouldLaunchInactive } from './launch-settings.ts';
import type { Lifecycle } from './lifecycle.ts';
import type { PreferenceStore } from './preference-store.ts';
import { markFirstMainWindowCreated } from './startup-timing.ts';
import type { MainWindowPlacement } from './window-placement.ts';

export interface MainWindowOptions {
  readonly desktop: Desktop;
  readonly lifecycle: Lifecycle;
  readonly placement: MainWindowPlacement;
  readonly bridgeScript: string;
  readonly startState: ZeluPreloadState;
  readonly preferences: PreferenceStore;
  readonly entrySize: Size | undefined;
}

/** The size that the first window opens at; without one, the workspace opens. */
export function firstEntrySize(mayRestoreSession: boolean, preferences: ZeluPreferences): Size | undefined {
  if (!mayRestoreSession) return LOGIN_WINDOW_SIZE;
  return platform() === 'darwin' && !preferences.onboardingPermissionsCompleted ? ONBOARDING_WINDOW_SIZE : undefined;
}

/**
 * The paper under the page: what shows before it has painted, and at the edges while the window is resized.
 * The sign-in, which alone asks for its size, is light in both themes.
 */
const opaqueSurfaceColor = ({ shouldUseDarkColors }: Pick<Desktop, 'shouldUseDarkColors'>, entrySize: Size | null = null) =>
  shouldUseDarkColors && !(entrySize && sameSize(entrySize, LOGIN_WINDOW_SIZE)) ? '#161619' : '#f9f7f5';

/**
 * The window that shows the application. Closing it only hides it, where the user wants Zelu to keep running;
 * when it really closes, Zelu quits. So there is one from start to end.
 */
export class MainWindow {
  readonly window: DesktopWindow;
  readonly entry: EntryWindowController;
  /** Whether this device listens to a meeting, which the user must agree to stop. */
  isListening: () => boolean = () => false;
  /** Set when Zelu has started only in part. Without a tray, a hidden window might never come back. */
  quitsWhenClosed = false;
  /** Set while Zelu is about to restart. Closing then closes, and asks nothing. */
  closesForGood = false;
  readonly #options: MainWindowOptions;
  #isReady = false;

  constructor(options: MainWindowOptions) {
    const { desktop, lifecycle, placement, bridgeScript, startState, entrySize } = options;
    this.#options = options;
    const bounds = entrySize ? placement.entryBounds(entrySize) : placement.workspaceBounds();
    const window = desktop.openWindow({
      path: '/',
      bridgeScript,
      scriptArguments: [encodeZeluPreloadState(startState)],
      title: 'Zelu',
      icon: windowIconPath(),
      backgroundColor: platform() === 'darwin' ? undefined : opaqueSurfaceColor(desktop, entrySize),
      bounds,
      minimumSize: placement.minimumSize,
      show: false,
    });
    this.window = window;
    markFirstMainWindowCreated(window);
    failWithoutWindow(window, lifecycle);

    // The placement comes before whatever may hide the window, so that every attempt to close it saves the place.
    placement.attach(window, entrySize === undefined);
    window.on('close', (event) => this.#closing(event));
    window.on('closed', () => void lifecycle.quitNow());
    attachWindowDiagnosticLogging(window, 'main');
    if (isPackaged) installMainWindowFailureQuit({ window, quit: () => this.#failed(), isNeeded: () => this.isListening() });
    // In development, a page that has crashed is loaded again.
    else window.on('render-process-gone', () => window.reload());
    lifecycle.onQuit(() => placement.save());

    this.entry = new EntryWindowController(window, placement);
    // The page finds out by itself when its size was refused.
    if (entrySize) this.entry.setSize(entrySize).catch(() => {});

    window.on(
      'closed',
      desktop.onDisplaysChanged(() => void this.entry.followScreen()),
    );

    this.#tellFullScreen();
    if (platform() !== 'darwin') this.#followColors();
    window.once('ready-to-show', () => {
      this.#isReady = true;
      if (shouldLaunchInactive()) window.showInactive();
      else window.show();
    });
  }

  /** For what waits until the window is there: at once when it is. */
  onceShown(run: () => void): void {
    if (this.window.isVisible) run();
    else this.window.once('show', run);
  }

  /** Brings the window to the front, wherever it is. A window that isn't ready yet comes to the front by itself when it is. */
  focus(): void {
    if (!this.#isReady) return;
    const { window } = this;
    if (window.isMinimized) window.restore();
    if (!window.isVisible) window.show();
    window.focus();
  }

  /** Has the page open its settings, which it does for a signed-in user. */
  openSettings(section: 'general' | 'account'): void {
    this.focus();
    void this.entry.asked.then(() => this.window.push('menu.onOpenSettings', { section }));
  }

  /** Closes the window past all questions but the one about unsaved edits. */
  async closeForGood(): Promise<void> {
    if (!(await this.#options.lifecycle.mayQuit())) return;
    this.#options.placement.save();
    this.window.destroy();
  }

  #closing(event: { preventDefault(): void }): void {
    if (this.closesForGood || this.#options.lifecycle.isQuitting) return;
    event.preventDefault();
    if (this.#options.preferences.get().keepRunningOnClose && !this.quitsWhenClosed) this.#hide();
    else if (this.isListening()) this.window.push('window.onCloseRequested');
    else void this.closeForGood();
  }

  /** The page has crashed or hangs. It can't ask the user whether to quit, so Zelu quits without asking. */
  #failed(): void {
    this.window.hide();
    void this.#options.lifecycle.quitNow();
  }

  #hide(): void {
    const { window } = this;
    // Without a tray, the task list is the only way back.
    const hide = () => (this.#options.desktop.hasTray ? window.hide() : window.minimize());
    if (!window.isFullScreen) return hide();
    window.once('leave-full-screen', hide);
    window.setFullScreen(false);
  }

  #tellFullScreen(): void {
    const { window } = this;
    const tell = () => window.push('window.onFullScreenChanged', window.isFullScreen);
    for (const event of ['enter-full-screen', 'leave-full-screen', 'did-finish-load'] as const) window.on(event, tell);
  }

  #followColors(): void {
    const { desktop, entrySize = null } = this.#options;
    let size: Size | null = entrySize;
    let painted = opaqueSurfaceColor(desktop, size);
    const paint = () => {
      const color = opaqueSurfaceColor(desktop, size);
      if (color !== painted) this.window.setBackgroundColor(color);
      painted = color;
    };
    // When the window grows, the new area shows this colour until the page has painted it.
    this.entry.beforeResize = (next) => {
      size = next;
      paint();
    };
    const stopFollowing = desktop.onThemeUpdated(paint);
    this.window.on('closed', stopFollowing);
  }
}

/**
 * When Chromium closes the window before it has ever shown, nothing on the screen says why. The terminal does, and the exit
 * code tells that the start has failed.
 */
function failWithoutWindow(window: DesktopWindow, lifecycle: Lifecycle): void {
  const stop = window.on('closed', () => {
    if (lifecycle.isQuitting) return;
    console.error('Zelu could not open its window. The lines above say why.');
    process.exitCode = 1;
  });
  for (const event of ['first-paint', 'ready-to-show'] as const) window.once(event, stop);
}
