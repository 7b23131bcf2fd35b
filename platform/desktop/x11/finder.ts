import type { XEvent } from 'x11';
import type { XConnection } from './connection.ts';

/** Finds the windows that Chromium opens for the application, by a word in their class, before they are shown. */
export class XWindowFinder {
  readonly #connection: XConnection;
  readonly #expected = new Map<string, (window: number) => void>();
  readonly #windows = new Map<string, Promise<number>>();

  constructor(connection: XConnection) {
    this.#connection = connection;
    connection.onEvent((event) => void this.#look(event).catch(() => {})); // A window that has gone at once.
  }

  /** Answers the window whose class has the word. */
  find(word: string): Promise<number> {
    const window = this.#windows.get(word) ?? new Promise((resolve) => this.#expected.set(word, resolve));
    this.#windows.set(word, window);
    return window;
  }

  /** Has the next window with the word count as the one. */
  forget(word: string): void {
    this.#windows.delete(word);
  }

  async #look({ name, wid, parent, atom }: XEvent): Promise<void> {
    if (this.#expected.size === 0) return;
    const { client, root, atoms } = this.#connection;
    if (name === 'CreateNotify' && parent === root) client.ChangeWindowAttributes(wid, { eventMask: client.eventMask.PropertyChange });
    else if (name !== 'PropertyNotify' || atom !== atoms.WM_CLASS) return;
    const [instance] = (await this.#connection.text(wid, 'WM_CLASS')).split('\0');
    for (const [word, resolve] of this.#expected) {
      if (!instance?.endsWith(word)) continue;
      this.#expected.delete(word);
      resolve(wid);
    }
  }
}
