import { Generation } from '../../../common/concurrency/generation.ts';
import type { XConnection } from './connection.ts';

const NONE = 0;

/**
 * Keeps a window in front of the full-screen window that the user works in. Window managers let nothing stand there
 * but that one's own dialogs, so the window counts as one of these meanwhile.
 */
export class XFullScreenOwner {
  readonly #connection: XConnection;
  readonly #window: number;
  readonly #readings = new Generation();
  #owner = NONE;

  constructor(connection: XConnection, window: number) {
    this.#connection = connection;
    this.#window = window;
  }

  /** Looks where the user works. Answers whether the window has just been released by an owner. */
  async follow(): Promise<boolean> {
    const isLatest = this.#readings.next();
    const { atoms, root } = this.#connection;
    const [active = NONE] = await this.#connection.words(root, '_NET_ACTIVE_WINDOW');
    // Who uses the window itself still sees the other one below it.
    if (active === this.#window) return false;
    const states = active === NONE ? [] : await this.#connection.words(active, '_NET_WM_STATE');
    if (!isLatest()) return false;
    const owner = states.includes(atoms._NET_WM_STATE_FULLSCREEN) ? active : NONE;
    const isReleased = this.#owner !== NONE && owner !== this.#owner;
    this.#set(owner);
    return isReleased;
  }

  release(): void {
    this.#readings.next();
    this.#set(NONE);
  }

  #set(owner: number): void {
    if (owner === this.#owner) return;
    this.#owner = owner;
    const { client, atoms } = this.#connection;
    if (owner === NONE) client.DeleteProperty(this.#window, atoms.WM_TRANSIENT_FOR);
    else client.ChangeProperty(0, this.#window, atoms.WM_TRANSIENT_FOR, atoms.WINDOW, 32, [owner]);
  }
}
