import { join } from 'node:path';
import * as v from 'valibot';
import { createLogger } from '../../common/logger.ts';
import type { Desktop, DesktopWindow, Rectangle, Size } from '../../platform/desktop/api.ts';
import { sameBounds } from '../../platform/desktop/rectangles.ts';
import { JsonFile } from '../../platform/json-file.ts';
import {
  defaultWorkspaceBounds,
  displayMatching,
  displayNearest,
  entryBoundsAround,
  keepInWorkArea,
  minimumWindowSize,
  restoreWorkspaceBounds,
  type SavedWindowPlacement,
} from './window-geometry.ts';

const logger = createLogger('window');

const integer = v.pipe(v.number(), v.integer());
const extent = v.pipe(integer, v.minValue(1));
const SavedPlacement = v.object({ bounds: v.object({ x: integer, y: integer, width: extent, height: extent }), displayId: integer });

/**
 * Decides where the main window opens, and remembers where the user has put its workspace. Only a change by the user
 * counts: a place that Zelu or the window manager has chosen is never saved.
 */
export class MainWindowPlacement {
  readonly #desktop: Desktop;
  readonly #file: JsonFile<SavedWindowPlacement>;
  #saved: SavedWindowPlacement | undefined;
  #unsaved: SavedWindowPlacement | undefined;
  #window: DesktopWindow | undefined;
  /** Where the workspace stood when it was placed or last remembered; nothing while the window has an entry size. */
  #placed: Rectangle | undefined;

  static async load(desktop: Desktop, userDataDirectory: string): Promise<MainWindowPlacement> {
    const file = new JsonFile(join(userDataDirectory, 'zelu-window-state.json'), SavedPlacement);
    return new MainWindowPlacement(desktop, file, await file.read());
  }

  private constructor(desktop: Desktop, file: JsonFile<SavedWindowPlacement>, saved: SavedWindowPlacement | undefined) {
    this.#desktop = desktop;
    this.#file = file;
    this.#saved = saved;
  }

  /** For a window that opens at an entry size. */
  entryBounds(size: Size): Rectangle {
    const { workArea } = displayNearest(this.#desktop.pointer, this.#desktop);
    return entryBoundsAround(workArea, size, workArea);
  }

  /** For a window that takes an entry size where it stands. */
  entryBoundsAround(bounds: Rectangle, size: Size): Rectangle {
    return entryBoundsAround(bounds, size, displayMatching(bounds, this.#desktop).workArea);
  }

  /** For a workspace that stands there while the screen changes. */
  boundsLeftFor(bounds: Rectangle): Rectangle {
    return keepInWorkArea(bounds, displayMatching(bounds, this.#desktop).workArea);
  }

  get minimumSize(): Size {
    return minimumWindowSize(this.#desktop.displays);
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
      this.#file.writeSync(this.#unsaved);
      this.#unsaved = undefined;
    } catch (failure) {
      logger.warn('Failed to save the main window placement:', failure);
    }
  }

  #remember(): void {
    const bounds = this.#window?.normalBounds;
    if (!bounds || !this.#placed || sameBounds(bounds, this.#placed)) return;
    this.#unsaved = { bounds, displayId: displayMatching(bounds, this.#desktop).id };
    this.#saved = this.#unsaved;
    this.#placed = bounds;
  }
}
