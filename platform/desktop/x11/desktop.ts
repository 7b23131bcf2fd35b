import type { ScreenSaver, Shape } from 'x11';
import type { Disposer } from '../../../common/concurrency/disposers.ts';
import type { Logger } from '../../../common/logger.ts';
import type { FirstLook, Frame } from '../frame.ts';
import { XClipboard } from './clipboard.ts';
import { ask, XConnection } from './connection.ts';
import { XWindowFinder } from './finder.ts';
import { XFloatingFrame } from './floating-frame.ts';
import { XFrame } from './frame.ts';
import { XScreen } from './screen.ts';

/** What an X server adds to DevTools: displays, pointer, and windows that obey in full. */
export class XDesktop {
  readonly connection: XConnection;
  readonly screen: XScreen;
  readonly clipboard: XClipboard;
  readonly #finder: XWindowFinder;
  readonly #shape: Shape | undefined;
  readonly #logger: Logger;

  static async open(display: string, logger: Logger): Promise<XDesktop> {
    const connection = await XConnection.open(display, logger);
    const { client, root } = connection;
    client.ChangeWindowAttributes(root, { eventMask: client.eventMask.PropertyChange | client.eventMask.SubstructureNotify });
    const [screen, shape] = await Promise.all([
      XScreen.open(connection, logger),
      ask<Shape>((answer) => client.require('shape', answer)).catch(() => undefined),
    ]);
    return new XDesktop(connection, screen, shape, logger);
  }

  private constructor(connection: XConnection, screen: XScreen, shape: Shape | undefined, logger: Logger) {
    this.connection = connection;
    this.screen = screen;
    this.clipboard = new XClipboard(connection);
    this.#finder = new XWindowFinder(connection);
    this.#shape = shape;
    this.#logger = logger;
  }

  /** A window without a frame and without a shape would be a block that lies over everything. */
  get canFloat(): boolean {
    return this.#shape !== undefined;
  }

  /** Keeps a window from showing before `findWindow` can say how it is to appear. */
  expectWindow(word: string): void {
    const { client, hideout } = this.connection;
    void this.#finder.find(word).then((window) => client.ReparentWindow(window, hideout, 0, 0));
  }

  /** Answers the window whose class has the word, once it has been created, and tells when it is destroyed, whoever does that. */
  async findWindow(word: string, look: FirstLook, onDestroyed: () => void): Promise<Frame> {
    const window = await this.#finder.find(word);
    const stopWaiting = this.connection.onEvent(({ name, wid }) => {
      if (name !== 'DestroyNotify' || wid !== window) return;
      stopWaiting();
      this.#finder.forget(word);
      onDestroyed();
    });
    const options = { connection: this.connection, window, scale: this.screen.scale, logger: this.#logger, look };
    return look.isFloating && this.#shape ? new XFloatingFrame(options, this.#shape, this.screen) : XFrame.open(options);
  }

  /** Holds back the X server's own screen saver, which knows nothing of the desktop's. The server forgets it with this connection. */
  preventDisplaySleep(): Disposer {
    const suspend = (suspends: boolean) =>
      ask<ScreenSaver>((answer) => this.connection.client.require('screen-saver', answer))
        .then((screenSaver) => screenSaver.Suspend(suspends))
        .catch(() => {}); // This server has none.
    void suspend(true);
    return () => void suspend(false);
  }

  close(): void {
    this.connection.close();
  }
}
