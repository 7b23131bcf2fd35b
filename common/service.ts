import type { Disposer } from './concurrency/disposers.ts';
import type { Message, Of } from './messages.ts';

/**
 * A native service as a table: its wire id, its name, and its numbered methods.
 * The main process makes a proxy from it, and the runtime or the local service implements it.
 */
export interface Call<Q, A> {
  readonly form: 'call';
  readonly id: number;
  readonly request: Message<Q>;
  readonly answer: Message<A>;
}

export interface Stream<Q, A> {
  readonly form: 'stream';
  readonly id: number;
  readonly request: Message<Q>;
  readonly answer: Message<A>;
}

// biome-ignore lint/suspicious/noExplicitAny: stands for any request and answer; the mapped types below recover both
export type Methods = Readonly<Record<string, Call<any, any> | Stream<any, any>>>;

export interface Service<M extends Methods = Methods> {
  readonly serviceId: number;
  readonly serviceName: string;
  readonly methods: M;
}

export const call = <Q, A>(id: number, request: Message<Q>, answer: Message<A>): Call<Q, A> => ({ form: 'call', id, request, answer });
export const stream = <Q, A>(id: number, request: Message<Q>, answer: Message<A>): Stream<Q, A> => ({
  form: 'stream',
  id,
  request,
  answer,
});

export function service<M extends Methods>(serviceId: number, serviceName: string, methods: M): Service<M> {
  return { serviceId, serviceName, methods };
}

export type RequestOf<S extends Service, K extends keyof S['methods']> = Of<S['methods'][K]['request']>;
export type AnswerOf<S extends Service, K extends keyof S['methods']> = Of<S['methods'][K]['answer']>;

/** How a call ended, as the runtime numbers it. */
export const Status = {
  OK: 0,
  NO_SUCH_SERVICE: 1,
  NO_SUCH_METHOD: 2,
  INVALID_ARGUMENTS: 3,
  UNREACHABLE: 4,
  NOT_IMPLEMENTED: 5,
  FAILED: 6,
} as const;

export interface CallResult {
  readonly status: number;
  readonly payload?: Uint8Array;
}

/** What a stream delivers: 0 a message, 1 its end, anything else a failure with its status. */
export interface RuntimeEvent {
  readonly event: number;
  readonly payload?: Uint8Array;
  readonly status?: number;
}

export type RuntimeCallback = (failure: Error | null, event: RuntimeEvent | null) => void;

/** The native service runtime, as far as the service channel uses it. */
export interface Runtime {
  call(serviceId: number, methodId: number, payload: Uint8Array): Promise<CallResult>;
  subscribe(serviceId: number, methodId: number, payload: Uint8Array, callback: RuntimeCallback): unknown;
  cancel(handle: unknown): void;
}

export type ServiceFailureKind = 'encodingFailed' | 'decodingFailed' | 'noSuchMethod' | 'unavailable';

/** The one failure of the channel and of every service proxy. */
export class ServiceChannelError extends Error {
  readonly kind: ServiceFailureKind;

  constructor(kind: ServiceFailureKind, message: string, cause?: unknown) {
    super(message, cause === undefined ? undefined : { cause });
    this.name = 'ServiceChannelError';
    this.kind = kind;
  }
}

/** What a subscriber of a stream receives. */
export type StreamEvent<T> =
  | { readonly type: 'message'; readonly value: T }
  | { readonly type: 'completed' }
  | { readonly type: 'failed'; readonly error: ServiceChannelError };

/** What callers see of a service. One method per service method: calls answer a promise, streams a disposer. */
export type ProxyOf<S extends Service> = {
  readonly [K in keyof S['methods']]: S['methods'][K]['form'] extends 'call'
    ? (request: RequestOf<S, K>) => Promise<AnswerOf<S, K>>
    : (request: RequestOf<S, K>, callback: (event: StreamEvent<AnswerOf<S, K>>) => void) => Disposer;
};
