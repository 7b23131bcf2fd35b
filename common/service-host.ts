import { Disposers } from './concurrency/disposers.ts';
import type { Message } from './messages.ts';
import { type AnswerOf, type CallResult, type RequestOf, type RuntimeEvent, type Service, Status } from './service.ts';

/**
 * Serves some methods of a service. A method that is left out answers "not implemented".
 * A stream goes on until its reader has had enough, or `end` is called.
 */
export type Implementation<S extends Service, Context> = {
  readonly [K in keyof S['methods']]?: S['methods'][K]['form'] extends 'call'
    ? (request: RequestOf<S, K>, context: Context) => AnswerOf<S, K> | Promise<AnswerOf<S, K>>
    : (request: RequestOf<S, K>, emit: (message: AnswerOf<S, K>) => void, context: Context, end: () => void) => () => void;
};

interface Entry<Context> {
  /** Such as "Routine.listRoutines". */
  readonly name: string;
  readonly request: Message<unknown>;
  readonly answer: Message<unknown>;
  readonly call?: (request: unknown, context: Context) => unknown;
  readonly subscribe?: (request: unknown, emit: (message: unknown) => void, context: Context, end: () => void) => () => void;
}

/** A failure that a method wants to be told by its own status. */
export class StatusError extends Error {
  readonly status: number;

  constructor(status: number) {
    super(`status ${status}`);
    this.name = 'StatusError';
    this.status = status;
  }
}

/** Answers the byte form of service calls and streams with the methods that were added to it. */
export class ServiceHost<Context = void> {
  readonly #services = new Map<number, Map<number, Entry<Context>>>();
  readonly #encoded = new WeakMap<object, Uint8Array>();
  readonly #onFailure: (failure: unknown) => void;
  readonly #ownStatus: (failure: unknown) => number | undefined;
  readonly #onRequest: (name: string) => void;

  /**
   * `ownStatus` names failures that a caller is to be told by a status of their own; all others are reported.
   * `onRequest` sees the name of each method that is to run, and refuses it by throwing.
   */
  constructor(
    onFailure: (failure: unknown) => void,
    ownStatus: (failure: unknown) => number | undefined = () => undefined,
    onRequest: (name: string) => void = () => {},
  ) {
    this.#onFailure = onFailure;
    this.#ownStatus = ownStatus;
    this.#onRequest = onRequest;
  }

  add<S extends Service>({ serviceId, serviceName, methods }: S, implementation: Implementation<S, Context>): this {
    if (this.#services.has(serviceId)) throw new Error(`${serviceName} has the number of another service: ${serviceId}`);
    const entries = new Map<number, Entry<Context>>();
    for (const [name, { id, form, request, answer }] of Object.entries(methods)) {
      const run = (implementation as Record<string, unknown>)[name];
      entries.set(id, {
        name: `${serviceName}.${name}`,
        request,
        answer,
        ...(run ? { [form === 'call' ? 'call' : 'subscribe']: run } : {}),
      });
    }
    this.#services.set(serviceId, entries);
    return this;
  }

  /** Whether the method was added, and with something that runs it. */
  serves(serviceId: number, methodId: number): boolean {
    const entry = this.#services.get(serviceId)?.get(methodId);
    return entry?.call !== undefined || entry?.subscribe !== undefined;
  }

  async call(serviceId: number, methodId: number, payload: Uint8Array, context: Context): Promise<CallResult> {
    try {
      const { entry, request } = this.#resolve(serviceId, methodId, payload);
      if (!entry.call) return { status: Status.NOT_IMPLEMENTED };
      const answer = await entry.call(request, context);
      return { status: Status.OK, payload: this.#encode(entry.answer, answer) };
    } catch (failure) {
      return { status: this.#statusOf(failure) };
    }
  }

  /** Opens a stream and answers its end; a stream that can't be opened fails as its first event. */
  subscribe(serviceId: number, methodId: number, payload: Uint8Array, context: Context, emit: (event: RuntimeEvent) => void): () => void {
    try {
      const { entry, request } = this.#resolve(serviceId, methodId, payload);
      if (!entry.subscribe) throw new StatusError(Status.NOT_IMPLEMENTED);
      const stream = new Disposers();
      const end = () => {
        emit({ event: 1 });
        stream.dispose();
      };
      // A stream that has ended during this call is released at once.
      stream.add(entry.subscribe(request, (message) => emit({ event: 0, payload: entry.answer.encode(message).finish() }), context, end));
      return () => stream.dispose();
    } catch (failure) {
      emit({ event: 2, status: this.#statusOf(failure) });
      return () => {};
    }
  }

  #resolve(serviceId: number, methodId: number, payload: Uint8Array) {
    const methods = this.#services.get(serviceId);
    if (!methods) throw new StatusError(Status.NO_SUCH_SERVICE);
    const entry = methods.get(methodId);
    if (!entry) throw new StatusError(Status.NO_SUCH_METHOD);
    this.#onRequest(entry.name);
    try {
      return { entry, request: entry.request.decode(payload) };
    } catch {
      throw new StatusError(Status.INVALID_ARGUMENTS);
    }
  }

  /** A frozen answer is the same at each call, so it is encoded once. */
  #encode(type: Message<unknown>, answer: unknown): Uint8Array {
    const isFrozen = Object.isFrozen(answer);
    const known = isFrozen ? this.#encoded.get(answer as object) : undefined;
    if (known) return known;
    const payload = type.encode(answer).finish();
    if (isFrozen) this.#encoded.set(answer as object, payload);
    return payload;
  }

  #statusOf(failure: unknown): number {
    if (failure instanceof StatusError) return failure.status;
    const status = this.#ownStatus(failure);
    if (status === undefined) this.#onFailure(failure);
    return status ?? Status.FAILED;
  }
}
