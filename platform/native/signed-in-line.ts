import { TOKEN_REFUSED } from '../../common/gateway.ts';
import type { CallResult, RuntimeEvent } from '../../common/service.ts';
import type { GatewayLine } from './gateway-line.ts';
import type { Session } from './session.ts';

/** Asks the service as the signed-in user. A token that it refuses is refreshed once, and the request repeated. */
export class SignedInLine {
  readonly #line: GatewayLine;
  readonly #session: Session;

  constructor(line: GatewayLine, session: Session) {
    this.#line = line;
    this.#session = session;
  }

  async call(serviceId: number, methodId: number, payload: Uint8Array): Promise<CallResult> {
    const { accessToken } = await this.#session.accessToken();
    const { id } = this.#session;
    const result = await this.#line.call(serviceId, methodId, payload, accessToken);
    if (result.status !== TOKEN_REFUSED) return result;
    const fresh = await this.#renew(accessToken, id);
    return fresh ? this.#line.call(serviceId, methodId, payload, fresh) : result;
  }

  subscribe(serviceId: number, methodId: number, payload: Uint8Array, emit: (event: RuntimeEvent) => void): () => void {
    let isCancelled = false;
    let end = () => {};
    const open = (accessToken: string, onRefused: (event: RuntimeEvent) => void) => {
      if (isCancelled) return;
      end = this.#line.subscribe(serviceId, methodId, payload, accessToken, (event) =>
        event.status === TOKEN_REFUSED ? onRefused(event) : emit(event),
      );
    };
    const start = async () => {
      const { accessToken } = await this.#session.accessToken();
      const { id } = this.#session;
      open(accessToken, async (refusal) => {
        const fresh = await this.#renew(accessToken, id);
        if (fresh) open(fresh, emit);
        else if (!isCancelled) emit(refusal);
      });
    };
    void start();
    return () => {
      isCancelled = true;
      end();
    };
  }

  /**
   * A fresh token of the session that made the request. If another user has signed in since, there is none: the request
   * must not run as theirs.
   */
  async #renew(refusedToken: string, session: string): Promise<string> {
    return this.#session.id === session ? (await this.#session.refresh(refusedToken)).accessToken : '';
  }
}
