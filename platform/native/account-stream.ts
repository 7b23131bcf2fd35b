import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import { AccountConnection, type AccountConnectionOptions } from './account-connection.ts';

const logger = createLogger('native');

export interface AccountStreamOptions<A> extends Pick<AccountConnectionOptions<unknown, A>, 'line' | 'session' | 'service' | 'method'> {
  /** What subscribers hear when the line is lost. */
  readonly lost: (last: A) => A;
}

/**
 * A stream of the service that all its subscribers share. It stands while somebody reads it and is signed in, and begins
 * anew with the next user. Losing the line ends no subscription: the stream comes back by itself.
 */
export class AccountStream<A> {
  readonly #listeners = new Listeners<[A]>((failure) => logger.error('A listener failed:', failure));
  readonly #connection: AccountConnection<unknown, A>;
  #last: A;

  constructor({ lost, ...stream }: AccountStreamOptions<A>) {
    const nothing = () => stream.method.answer.create();
    this.#last = nothing();
    this.#connection = new AccountConnection({
      ...stream,
      isWanted: () => this.#listeners.size > 0,
      // The next user learns nothing of the former one.
      onAccount: (_, former) => former && this.#tell(nothing()),
      onMessage: (message) => this.#tell(message),
      onLost: () => this.#tell(lost(this.#last)),
    });
  }

  /** Begins with what was told last. */
  subscribe(emit: (message: A) => void): Disposer {
    emit(this.#last);
    const leave = this.#listeners.add(emit);
    this.#connection.update();
    return () => {
      leave();
      this.#connection.update();
    };
  }

  close(): void {
    this.#listeners.clear();
    this.#connection.update();
  }

  #tell(message: A): void {
    this.#last = message;
    this.#listeners.emit(message);
  }
}
