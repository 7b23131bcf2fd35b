import type { Logger } from '../../../common/logger.ts';
import type { Size } from '../api.ts';
import type { SizeLimits } from '../frame.ts';
import { readIcon, toArgb } from '../png.ts';
import type { XConnection } from './connection.ts';
import { limitedHints } from './geometry.ts';

/** The title, the icon and the size limits of a window. Chromium writes its own from time to time, and these come back each time. */
export class XKeptProperties {
  readonly #connection: XConnection;
  readonly #window: number;
  readonly #scale: number;
  readonly #logger: Logger;
  #title: Buffer | undefined;
  #icon: readonly number[] | undefined;
  /** The changes of the icon that are still to come back as events of our own. */
  #ownIcons = 0;
  #limits: SizeLimits | undefined;
  #fixedSize: Size = { width: 0, height: 0 };
  /** Holds while a window that can't be resized goes from one size to another. */
  #passage: SizeLimits | undefined;

  constructor(connection: XConnection, window: number, scale: number, logger: Logger) {
    this.#connection = connection;
    this.#window = window;
    this.#scale = scale;
    this.#logger = logger;
  }

  setTitle(title: string): void {
    this.#title = Buffer.from(title);
    this.restore(this.#connection.atoms._NET_WM_NAME);
  }

  setIcon(file: string): void {
    try {
      this.#icon = readIcon(file).flatMap((icon) => [icon.width, icon.height, ...toArgb(icon)]);
    } catch (failure) {
      this.#logger.warn('The icon of a window can not be read:', failure);
    }
    this.#writeIcon();
  }

  /** A window that can't be resized keeps its present size. */
  setLimits(limits: SizeLimits, presentSize: Size): Promise<void> {
    this.#limits = limits;
    this.#fixedSize = presentSize;
    return this.#writeLimits();
  }

  /**
   * Lets the window go to another size, also while it can't be resized. Limits that leave out its present size
   * would have the window manager resize it where it stands, before it moves.
   */
  openPassage(from: Size, to: Size): Promise<void> {
    const choose = (pick: typeof Math.min) => ({ width: pick(from.width, to.width), height: pick(from.height, to.height) });
    this.#passage = { minimum: choose(Math.min), maximum: choose(Math.max), isResizable: true };
    return this.#writeLimits();
  }

  closePassage(size: Size): Promise<void> {
    this.#passage = undefined;
    this.#fixedSize = size;
    return this.#writeLimits();
  }

  /** Called when a property of the window has changed. */
  restore(property: number | undefined): void {
    const { atoms } = this.#connection;
    if (property === atoms._NET_WM_ICON) return this.#keepIcon();
    const writers = new Map([
      [atoms._NET_WM_NAME, () => this.#writeTitle()],
      [atoms.WM_NORMAL_HINTS, () => this.#writeLimits()],
    ]);
    const write = writers.get(property ?? 0);
    write?.().catch(() => {}); // The window has gone.
  }

  async #writeTitle(): Promise<void> {
    if (!this.#title) return;
    const { client, atoms } = this.#connection;
    if ((await this.#connection.text(this.#window, '_NET_WM_NAME')) === this.#title.toString('latin1')) return;
    client.ChangeProperty(0, this.#window, atoms._NET_WM_NAME, atoms.UTF8_STRING, 8, this.#title);
  }

  /** Answers Chromium's icon at once: after a look at it, the title bar would have shown it. */
  #keepIcon(): void {
    if (this.#ownIcons > 0) this.#ownIcons--;
    else this.#writeIcon();
  }

  #writeIcon(): void {
    if (!this.#icon) return;
    const { client, atoms } = this.#connection;
    this.#ownIcons++;
    client.ChangeProperty(0, this.#window, atoms._NET_WM_ICON, atoms.CARDINAL, 32, this.#icon);
  }

  async #writeLimits(): Promise<void> {
    if (!this.#limits) return;
    const { client, atoms } = this.#connection;
    const [hints, shadow] = await Promise.all([
      this.#connection.words(this.#window, 'WM_NORMAL_HINTS'),
      this.#connection.words(this.#window, '_GTK_FRAME_EXTENTS'),
    ]);
    const limits = this.#limits.isResizable ? this.#limits : (this.#passage ?? this.#limits);
    const limited = limitedHints(hints, limits, this.#fixedSize, shadow, this.#scale);
    if (limited.every((word, index) => word === hints[index])) return;
    client.ChangeProperty(0, this.#window, atoms.WM_NORMAL_HINTS, atoms.WM_SIZE_HINTS, 32, limited);
  }
}
