import type { Disposer } from '../../common/disposers.ts';
import { Generation } from '../../common/generation.ts';
import { Listeners } from '../../common/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import { Retry } from '../../common/retry.ts';
import type { Service, Stream } from '../../common/service.ts';
import type { Session } from './session.ts';
import type { SignedInLine } from './signed-in-line.ts';

const logger = createLogger('native');

const NOTHING = new Uint8Array();

export interface AccountStreamOptions<A> {
  readonly line: Pick<SignedInLine, 'subscribe'>;
  readonly session: Pick<Session, 'state' | 'onChange'>;
  readonly service: Service;
  /** Its request has no fields. */
  readonly method: Stream<unknown, A>;
  /** What subscribers hear when the line is lost. */
  readonly lost: (last: A) => A;
}

/**
 * A stream of the service that all its subscribers share. It stands while somebody reads it and is signed in, and begins
 * anew with the next user. Losing the line ends no subscription: the stream comes back by itself.
 */
export class AccountStream<A> {
  readonly #options: AccountStreamOptions<A>;
  readonly #listeners = new Listeners<[A]>((failure) => logger.error('A listener failed:', failure));
  readonly #connections = new Generation();
  readonly #retry = new Retry();
  #account = 0;
  #last: A;
  #disconnect: Disposer = () => {};

  constructor(options: AccountStreamOptions<A>) {
    this.#options = options;
    this.#last = options.method.answer.create();
    options.session.onChange(() => this.#update());
  }

  /** Begins with what was told last. */
  subscribe(emit: (message: A) => void): Disposer {
    emit(this.#last);
    const leave = this.#listeners.add(emit);
    this.#update();
    return () => {
      leave();
      this.#update();
    };
  }

  close(): void {
    this.#listeners.clear();
    this.#update();
  }

  #update(): void {
    const { session, method } = this.#options;
    const wanted = this.#listeners.size > 0 ? session.state.userId : 0;
    const former = this.#account;
    if (wanted === former) return;
    this.#account = wanted;
    this.#connections.next();
    this.#retry.cancel();
    this.#disconnect();
    this.#disconnect = () => {};
    if (wanted) this.#connect();
    // The next user learns nothing of the former one.
    if (former) this.#tell(method.answer.create());
  }

  #connect(): void {
    const { line, service, method, lost } = this.#options;
    const isCurrent = this.#connections.next();
    this.#disconnect = line.subscribe(service.serviceId, method.id, NOTHING, ({ event, payload = NOTHING }) => {
      if (!isCurrent()) return;
      if (event === 0) {
        this.#retry.reset();
        return this.#tell(method.answer.decode(payload));
      }
      this.#connections.next();
      this.#retry.plan(() => this.#connect());
      this.#tell(lost(this.#last));
    });
  }

  #tell(message: A): void {
    this.#last = message;
    this.#listeners.emit(message);
  }
}
