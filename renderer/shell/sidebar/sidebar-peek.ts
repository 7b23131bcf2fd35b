import { Store } from '../../store.ts';

const PEEK_OPEN_DELAY_MS = 150;
const PEEK_CLOSE_DELAY_MS = 250;

/**
 * Shows a hidden sidebar for a while: as long as the pointer stays, or pinned until something closes it. One timer
 * serves both ways, so that the pointer can move from the button onto the sidebar.
 */
export class SidebarPeek extends Store<'closed' | 'hovered' | 'pinned'> {
  readonly #isInUse: () => boolean;
  #timer: ReturnType<typeof setTimeout> | undefined;

  /** `isInUse` answers true while the sidebar must stay, as with an open menu. */
  constructor(isInUse: () => boolean = () => false) {
    super('closed');
    this.#isInUse = isInUse;
  }

  /** The pointer has come. */
  readonly hold = (): void => {
    clearTimeout(this.#timer);
    if (this.getSnapshot() === 'closed') this.#timer = setTimeout(() => this.set('hovered'), PEEK_OPEN_DELAY_MS);
  };

  /** The pointer has gone. */
  readonly release = (): void => {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => {
      if (this.#isInUse()) this.release();
      else if (this.getSnapshot() === 'hovered') this.set('closed');
    }, PEEK_CLOSE_DELAY_MS);
  };

  readonly close = (): void => {
    clearTimeout(this.#timer);
    this.set('closed');
  };

  togglePinned(): void {
    clearTimeout(this.#timer);
    this.set(this.getSnapshot() === 'pinned' ? 'closed' : 'pinned');
  }
}
