import { join } from 'node:path';
import { createLogger } from '../../common/logger.ts';
import type { Desktop, DesktopWindow, Rectangle, Size } from '../../platform/desktop/api.ts';
import { sameBounds } from '../../platform/desktop/rectangles.ts';
import { readOwnerOnlyFile, writeOwnerOnlyFileAtomicSync } from '../../platform/owner-only-file.ts';
import {
  centerInWorkArea,
  defaultWorkspaceBounds,
  displayMatching,
  displayNearest,
  restoreWorkspaceBounds,
  type SavedWindowPlacement,
} from './window-geometry.ts';

const logger = createLogger('window');

/** Reads the file's text; what isn't a place counts as none. */
export function parseSavedWindowPlacement(text: string | null): SavedWindowPlacement | null {
  try {
    const { bounds, displayId } = JSON.parse(text ?? '');
    const { x, y, width, height } = bounds;
    return [x, y, width, height, displayId].every(Number.isInteger) && width > 0 && height > 0
      ? { bounds: { x, y, width, height }, displayId }
      : null;
  } catch {
    return null;
  }
}

/**
 * Decides where the main window opens, and remembers where the user has put its workspace. Only a change by the user
 * counts: a place that Zelu or the window manager has chosen is never saved.
 */
export class MainWindowPlacement {
  readonly #desktop: Desktop;
  readonly #path: string;
  #saved: SavedWindowPlacement | null;
  #unsaved = false;
  #window: DesktopWindow | undefined;
  /** Where the workspace stood when it was placed or last remembered; nothing while the window has an entry size. */
  #placed: Rectangle | undefined;

  static async load(desktop: Desktop, userDataDirectory: string): Promise<MainWindowPlacement> {
    const path = join(userDataDirectory, 'zelu-window-state.json');
    return new MainWindowPlacement(desktop, path, parseSavedWindowPlacement(await readOwnerOnlyFile(path)));
  }

  constructor(desktop: Desktop, path: string, saved: SavedWindowPlacement | null) {
    this.#desktop = desktop;
    this.#path = path;
    this.#saved = saved;
  }

  entryBounds(size: Size): Rectangle {
    return centerInWorkArea(size, displayNearest(this.#desktop.pointer, this.#desktop).workArea);
  }

  workspaceBounds(): Rectangle {
    const { displays, primaryDisplay, pointer } = this.#desktop;
    if (this.#saved) return restoreWorkspaceBounds(this.#saved, displays, primaryDisplay);
    return defaultWorkspaceBounds(displayNearest(pointer, this.#desktop));
  }

  attach(window: DesktopWindow, inWorkspace: boolean): void {
    this.#window = window;
    this.#placed = inWorkspace ? window.normalBounds : undefined;
    // The window manager has the last word on where a new window stands.
    window.once('show', () => {
      if (this.#placed) this.#placed = window.normalBounds;
    });
    window.on('close', () => this.save());
    window.on('closed', () => {
      if (this.#window === window) this.#window = undefined;
    });
  }

  /** The window is about to take an entry size, which is never remembered. */
  leaveWorkspace(): void {
    this.#remember();
    this.#placed = undefined;
  }

  /** The window has its workspace size again. */
  enterWorkspace(): void {
    this.#placed = this.#window?.normalBounds;
  }

  /** Writes the file if the user has changed the place since. */
  save(): void {
    this.#remember();
    if (!this.#unsaved) return;
    try {
      writeOwnerOnlyFileAtomicSync(this.#path, JSON.stringify(this.#saved));
      this.#unsaved = false;
    } catch (failure) {
      logger.warn('Failed to save the main window placement:', failure);
    }
  }

  #remember(): void {
    const bounds = this.#window?.normalBounds;
    if (!bounds || !this.#placed || sameBounds(bounds, this.#placed)) return;
    this.#saved = { bounds, displayId: displayMatching(bounds, this.#desktop).id };
    this.#placed = bounds;
    this.#unsaved = true;
  }
}
