import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Generation } from '../../common/concurrency/generation.ts';
import { Retry } from '../../common/concurrency/retry.ts';
import type { Service, Stream } from '../../common/service.ts';
import type { Session } from './session.ts';
import type { SignedInLine } from './signed-in-line.ts';

const NOTHING = new Uint8Array();

export interface AccountConnectionOptions<Q, A> {
  readonly line: Pick<SignedInLine, 'subscribe'>;
  readonly session: Pick<Session, 'state' | 'onChange'>;
  readonly service: Service;
  readonly method: Stream<Q, A>;
  /** What each new connection asks for, where the request has fields. */
  readonly request?: (account: number) => Partial<Q>;
  readonly isWanted: () => boolean;
  /** Another account is followed from now on. 0 stands for none. */
  readonly onAccount: (account: number, former: number) => void;
  /** `isFirst` marks the first message of a connection. */
  readonly onMessage: (message: A, isFirst: boolean) => void;
  readonly onLost: () => void;
}

/**
 * Follows a stream of the service for whoever is signed in, as long as it is wanted. When the line is lost, it connects
 * again by itself.
 */
export class AccountConnection<Q, A> {
  readonly #options: AccountConnectionOptions<Q, A>;
  readonly #connections = new Generation();
  readonly #retry = new Retry();
  #account = 0;
  /** Of the connection that stands, or is being made. */
  #disconnect: Disposer | undefined;

  constructor(options: AccountConnectionOptions<Q, A>) {
    this.#options = options;
    options.session.onChange(() => this.update());
  }

  /** The account that is followed, or 0. */
  get account(): number {
    return this.#account;
  }

  /** To be called when somebody begins or stops to want the stream. */
  update(): void {
    const { session, isWanted, onAccount } = this.#options;
    const wanted = isWanted() ? session.state.userId : 0;
    const former = this.#account;
    if (wanted === former) return;
    this.#account = wanted;
    this.#connections.next();
    this.#retry.cancel();
    this.#disconnect?.();
    this.#disconnect = undefined;
    onAccount(wanted, former);
    if (wanted) this.#connect();
  }

  /** The request isn't as it was: connects anew with it, and never lets go of the service meanwhile. */
  renew(): void {
    const disconnect = this.#disconnect;
    // Whoever has lost the line asks anew anyway.
    if (!disconnect) return;
    this.#connect();
    disconnect();
  }

  #connect(): void {
    const { line, service, method, request, onMessage, onLost } = this.#options;
    const isCurrent = this.#connections.next();
    const payload = method.request.encode(method.request.create(request?.(this.#account))).finish();
    let isFirst = true;
    this.#disconnect = line.subscribe(service.serviceId, method.id, payload, ({ event, payload: message = NOTHING }) => {
      if (!isCurrent()) return;
      if (event === 0) {
        this.#retry.reset();
        onMessage(method.answer.decode(message), isFirst);
        isFirst = false;
      } else {
        this.#connections.next();
        this.#disconnect = undefined;
        this.#retry.plan(() => this.#connect());
        onLost();
      }
    });
  }
}
