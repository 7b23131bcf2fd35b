import type { XClient } from 'x11';
import { createLogger } from '../../common/logger.ts';
import { XConnection } from '../../platform/desktop/x11/connection.ts';
import type { TestDesktop } from './desktop.ts';
import { pressKeys } from './mouse.ts';
import { until } from './wait.ts';

/** Of a window's size hints: its place and its size. */
const BY_USER = 0b11;

interface Place {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  /** As "rrggbb". */
  readonly color?: string;
}

/** The window of another program, in which the user works while Zelu runs. */
export class OtherProgram {
  keys = 0;
  readonly clicks: { readonly x: number; readonly y: number }[] = [];
  /** The heights of what had to be painted anew, because something lay over it. */
  readonly uncovered: number[] = [];
  readonly #connection: XConnection;
  readonly #window: number;

  static async open(desktop: TestDesktop, place: Place): Promise<OtherProgram> {
    const program = new OtherProgram(await XConnection.open(desktop.display, createLogger('other program')), place);
    await program.activate();
    return program;
  }

  private constructor(connection: XConnection, { x, y, width, height, color = '88aacc' }: Place) {
    this.#connection = connection;
    const { client, root } = connection;
    const { KeyPress, ButtonPress, Exposure } = client.eventMask as XClient['eventMask'] &
      Record<'KeyPress' | 'ButtonPress' | 'Exposure', number>;
    this.#window = client.AllocID();
    client.CreateWindow(this.#window, root, x, y, width, height);
    client.ChangeWindowAttributes(this.#window, { backgroundPixel: Number.parseInt(color, 16) });
    client.ChangeWindowAttributes(this.#window, { eventMask: KeyPress | ButtonPress | Exposure });
    // Where the user has put it; window managers place others as they like.
    const hints = [BY_USER, ...Array<number>(17).fill(0)];
    client.ChangeProperty(0, this.#window, connection.atoms.WM_NORMAL_HINTS, connection.atoms.WM_SIZE_HINTS, 32, hints);
    client.MapWindow(this.#window);
    connection.onEvent(({ name, x = 0, y = 0, height = 0 }) => {
      if (name === 'KeyPress') this.keys++;
      if (name === 'Expose') this.uncovered.push(height);
      if (name === 'ButtonPress') this.clicks.push({ x, y });
    });
  }

  /** Goes on working in it. */
  async activate(): Promise<void> {
    await until(async () => {
      this.#connection.tellManager(this.#window, '_NET_ACTIVE_WINDOW', 2, 0, 0, 0, 0);
      return (await this.#connection.words(this.#connection.root, '_NET_ACTIVE_WINDOW'))[0] === this.#window;
    }, 'the focus of the other program');
  }

  /** Fills the whole screen, or no longer does. */
  async setFullScreen(fills: boolean): Promise<void> {
    const { _NET_WM_STATE_FULLSCREEN: fullScreen } = this.#connection.atoms;
    this.#connection.tellManager(this.#window, '_NET_WM_STATE', fills ? 1 : 0, fullScreen, 0, 1, 0);
    const isSo = async () => (await this.#connection.words(this.#window, '_NET_WM_STATE')).includes(fullScreen) === fills;
    await until(isSo, 'the new size of the other program');
  }

  /** Waits until it hears what the user types. */
  async hearsKey(desktop: TestDesktop): Promise<void> {
    const before = this.keys;
    pressKeys(desktop, 'a');
    await until(() => this.keys > before, 'a key in the other program');
  }

  close(): void {
    this.#connection.close();
  }
}
