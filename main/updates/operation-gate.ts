import type { ReleaseOperationState } from '../../common/release.ts';

/** The one release operation that runs: an update check with its download, or a switch of servers. */
export interface ReleaseOperationLease {
  /** Does nothing once the lease has been given back. */
  transition(state: ReleaseOperationState): void;
  /** What has been downloaded stays so; any other phase ends with the lease. */
  release(): void;
}

type Listener = (state: ReleaseOperationState) => void;

/** Lets one release operation run at a time, and tells what it does. */
export class ReleaseOperationGate {
  #state: ReleaseOperationState = { phase: 'idle' };
  #holder: ReleaseOperationLease | undefined;
  readonly #listeners = new Set<Listener>();

  getState(): ReleaseOperationState {
    return this.#state;
  }

  /** Null while another operation runs, or while an update waits for its installation. Only a periodic check may look past that one. */
  acquire(initialState: ReleaseOperationState): ReleaseOperationLease | null {
    if (this.#holder || !this.#admits(initialState)) return null;
    const lease: ReleaseOperationLease = {
      transition: (state) => {
        if (this.#holder === lease) this.#set(state);
      },
      release: () => {
        if (this.#holder !== lease) return;
        this.#holder = undefined;
        if (!['downloaded', 'available'].includes(this.#state.phase)) this.#set({ phase: 'idle' });
      },
    };
    this.#holder = lease;
    this.#set(initialState);
    return lease;
  }

  /** Listeners are called in the order in which they came. Answers what ends it. */
  subscribe(listener: Listener): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  #admits(next: ReleaseOperationState): boolean {
    if (this.#state.phase === 'downloaded') return next.phase === 'checking' && next.source === 'periodic';
    return this.#state.phase === 'idle' || this.#state.phase === 'available';
  }

  #set(state: ReleaseOperationState): void {
    this.#state = state;
    for (const listener of this.#listeners) listener(state);
  }
}

/** Once Zelu is about to restart with other servers, nothing may begin that the restart would cut off. */
export const allowsAudioCaptureStart = ({ phase }: ReleaseOperationState) => phase !== 'switching-server';
export const allowsLoginStart = ({ phase }: ReleaseOperationState) => phase !== 'switching-server';
