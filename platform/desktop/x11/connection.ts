/// <reference path="./package.d.ts" />
import x11, { type XClient, type XEvent } from 'x11';
import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { Listeners } from '../../../common/concurrency/listeners.ts';
import type { Logger } from '../../../common/logger.ts';

const ATOMS = [
  'ATOM',
  'CARDINAL',
  'CLIPBOARD',
  'INCR',
  'RESOURCE_MANAGER',
  'WINDOW',
  'WM_CHANGE_STATE',
  'WM_CLASS',
  'WM_DELETE_WINDOW',
  'WM_HINTS',
  'WM_NORMAL_HINTS',
  'WM_PROTOCOLS',
  'WM_SIZE_HINTS',
  'WM_STATE',
  'WM_TAKE_FOCUS',
  'WM_TRANSIENT_FOR',
  '_GTK_FRAME_EXTENTS',
  '_MOTIF_WM_HINTS',
  '_NET_ACTIVE_WINDOW',
  '_NET_CLIENT_LIST_STACKING',
  '_NET_FRAME_EXTENTS',
  '_NET_MOVERESIZE_WINDOW',
  '_NET_REQUEST_FRAME_EXTENTS',
  '_NET_SUPPORTED',
  '_NET_WM_DESKTOP',
  '_NET_WM_ICON',
  '_NET_WM_NAME',
  '_NET_WM_STATE',
  '_NET_WM_STATE_ABOVE',
  '_NET_WM_STATE_FULLSCREEN',
  '_NET_WM_STATE_HIDDEN',
  '_NET_WM_STATE_MAXIMIZED_HORZ',
  '_NET_WM_STATE_MAXIMIZED_VERT',
  '_NET_WM_STATE_SKIP_PAGER',
  '_NET_WM_STATE_SKIP_TASKBAR',
  '_NET_WM_USER_TIME',
  '_NET_WORKAREA',
  '_ZELU_CLIPBOARD',
  'UTF8_STRING',
  'text/html',
  'text/uri-list',
] as const;

export type AtomName = (typeof ATOMS)[number];

/** Longer than any property that is read here, in words of four bytes. */
const PROPERTY_LENGTH = 65_536;

const LEFT_BUTTON = 1 << 8;

/** How long the window manager may take for anything. */
const MANAGER_PATIENCE_MS = 2000;

type Asks<T> = (answer: (failure: Error | null, value: T) => void) => void;

/** Waits for an answer of the X server. */
export function ask<T>(request: Asks<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request((failure, value) => {
      if (failure) reject(failure);
      else resolve(value);
      return true; // The failure has been taken care of.
    });
  });
}

/** The shell's own line to the X server, beside Chromium's. */
export class XConnection {
  readonly client: XClient;
  readonly root: number;
  readonly atoms: Readonly<Record<AtomName, number>>;
  readonly screenSize: { readonly width: number; readonly height: number };
  /** A window that is never shown, and so nothing in it. */
  readonly hideout: number;
  readonly #events: Listeners<[XEvent]>;

  static async open(display: string, logger: Logger): Promise<XConnection> {
    const {
      client,
      screen: [screen],
    } = await ask<{ client: XClient; screen: readonly { root: number; pixel_width: number; pixel_height: number }[] }>((answer) =>
      x11.createClient({ display }, answer),
    );
    if (!screen) throw new Error('The X server has no screen');
    const entries = await Promise.all(
      ATOMS.map(async (name) => [name, await ask<number>((answer) => client.InternAtom(false, name, answer))] as const),
    );
    const atoms = Object.fromEntries(entries) as Record<AtomName, number>;
    return new XConnection(client, screen.root, atoms, { width: screen.pixel_width, height: screen.pixel_height }, logger);
  }

  private constructor(
    client: XClient,
    root: number,
    atoms: Record<AtomName, number>,
    screenSize: { width: number; height: number },
    logger: Logger,
  ) {
    this.client = client;
    this.root = root;
    this.atoms = atoms;
    this.screenSize = screenSize;
    this.hideout = client.AllocID();
    client.CreateWindow(this.hideout, root, 0, 0, 1, 1);
    client.ChangeWindowAttributes(this.hideout, { eventMask: client.eventMask.PropertyChange });
    this.#events = new Listeners((failure) => logger.error('A listener to the X server failed:', failure));
    client.on('event', (event) => this.#events.emit(event));
    // An order to a window that has just gone fails; nobody has to know.
    client.on('error', (failure) => logger.debug('The X server refused a request:', failure.message));
    client.on('end', () => logger.info('The X server has ended the connection'));
  }

  onEvent(listener: (event: XEvent) => void): Disposer {
    return this.#events.add(listener);
  }

  /** Waits for an event of a window, but not for ever. */
  happens(window: number, isExpected: (event: XEvent) => boolean): Promise<void> {
    return new Promise((resolve) => {
      const done = () => {
        stop();
        clearTimeout(timer);
        resolve();
      };
      const stop = this.onEvent((event) => event.wid === window && isExpected(event) && done());
      const timer = setTimeout(done, MANAGER_PATIENCE_MS).unref();
    });
  }

  /** The words of a property; none when the window lacks it. */
  async words(window: number, name: AtomName): Promise<number[]> {
    const { format, data } = await this.#property(window, name);
    return format === 32 ? Array.from({ length: data.length / 4 }, (_, index) => data.readUInt32LE(index * 4)) : [];
  }

  async text(window: number, name: AtomName): Promise<string> {
    return (await this.#property(window, name)).data.toString('latin1');
  }

  /** Where the pointer is, in physical pixels, and whether the left button is down. */
  async pointer(): Promise<{ x: number; y: number; isPressed: boolean }> {
    type Answer = { rootX: number; rootY: number; keyMask: number };
    const { rootX, rootY, keyMask } = await ask<Answer>((answer) => this.client.QueryPointer(this.root, answer));
    return { x: rootX, y: rootY, isPressed: (keyMask & LEFT_BUTTON) !== 0 };
  }

  /** Sends a window's wish to the window manager. */
  tellManager(window: number, type: AtomName, ...data: number[]): void {
    this.client.SendClientMessage(this.root, window, this.atoms[type], 32, data);
  }

  /**
   * Waits until the window manager has dealt with all that was asked of it so far. It takes one wish after the other, so it
   * is asked for something more that it answers: how wide the hideout's title bar would be.
   */
  async managerIsDone(): Promise<void> {
    const { atoms, hideout, root } = this;
    const supported = await this.words(root, '_NET_SUPPORTED');
    if (!supported.includes(atoms._NET_REQUEST_FRAME_EXTENTS)) return;
    const answered = this.happens(hideout, ({ atom }) => atom === atoms._NET_FRAME_EXTENTS);
    this.tellManager(hideout, '_NET_REQUEST_FRAME_EXTENTS', 0, 0, 0, 0, 0);
    await answered;
  }

  close(): void {
    this.client.terminate();
  }

  #property(window: number, name: AtomName): Promise<{ format: number; data: Buffer }> {
    return ask((answer) => this.client.GetProperty(0, window, this.atoms[name], 0, 0, PROPERTY_LENGTH, answer));
  }
}
