import type { WebSocket } from 'ws';
import { GATEWAY_PATH, GatewayAction, GatewayAnswer, GatewayAnswerKind, GatewayRequest } from '../../common/gateway.ts';
import { createLogger } from '../../common/logger.ts';
import { type CallResult, type RuntimeEvent, Status } from '../../common/service.ts';

const logger = createLogger('native');

export type WebSocketFacility = new (url: string) => WebSocket;

export interface GatewayLineOptions {
  readonly WebSocket: WebSocketFacility;
  /** Read anew for each request. */
  readonly clientInfo: () => string;
  readonly onOpen?: () => void;
  readonly onFailure: (description: string) => void;
}

type Waiting = (answer: GatewayAnswer) => void;

const CONNECT_TIMEOUT_MS = 10_000;

/** The runtime's connection to the service. It is opened by the first request that needs it, and again after it broke. */
export class GatewayLine {
  readonly #options: GatewayLineOptions;
  readonly #waiting = new Map<number, Waiting>();
  #url = '';
  #socket: Promise<WebSocket> | undefined;
  #sentClientInfo = '';
  #nextId = 1;

  constructor(options: GatewayLineOptions) {
    this.#options = options;
  }

  /** Connects to another agent server from the next request on. */
  setServer(agentBaseUrl: string): void {
    this.#url = new URL(GATEWAY_PATH, agentBaseUrl).href.replace(/^http/, 'ws');
    this.close();
  }

  async call(serviceId: number, methodId: number, payload: Uint8Array, accessToken = ''): Promise<CallResult> {
    const socket = await this.#connect();
    if (!socket) return { status: Status.UNREACHABLE };
    return new Promise((resolve) => this.#send(socket, this.#nextId++, { serviceId, methodId, payload, accessToken }, resolve));
  }

  /** Opens a stream and answers its end. A stream does not outlive the connection it was opened on. */
  subscribe(
    serviceId: number,
    methodId: number,
    payload: Uint8Array,
    accessToken: string,
    emit: (event: RuntimeEvent) => void,
  ): () => void {
    const id = this.#nextId++;
    let cancelled = false;
    void this.#connect().then((socket) => {
      if (cancelled) return;
      if (!socket) return emit({ event: 2, status: Status.UNREACHABLE });
      const action = GatewayAction.GATEWAY_ACTION_SUBSCRIBE;
      this.#send(socket, id, { action, serviceId, methodId, payload, accessToken }, (answer) =>
        emit({ event: answer.kind, payload: answer.payload, status: answer.status }),
      );
    });
    return () => {
      cancelled = true;
      if (!this.#waiting.delete(id)) return;
      void this.#socket?.then((socket) => this.#send(socket, id, { action: GatewayAction.GATEWAY_ACTION_CANCEL }));
    };
  }

  close(): void {
    void this.#socket?.then(
      (socket) => socket.close(),
      () => {},
    );
  }

  #send(socket: WebSocket, id: number, request: Partial<GatewayRequest>, waiting?: Waiting): void {
    if (waiting) this.#waiting.set(id, waiting);
    const clientInfo = this.#options.clientInfo();
    const news = clientInfo === this.#sentClientInfo ? {} : { clientInfo };
    this.#sentClientInfo = clientInfo;
    socket.send(GatewayRequest.encode(GatewayRequest.create({ ...request, id, ...news })).finish());
  }

  async #connect(): Promise<WebSocket | undefined> {
    try {
      this.#socket ??= this.#open();
      return await this.#socket;
    } catch {
      return undefined;
    }
  }

  #open(): Promise<WebSocket> {
    return new Promise((resolve, reject) => {
      const socket = new this.#options.WebSocket(this.#url);
      const timer = setTimeout(() => socket.terminate(), CONNECT_TIMEOUT_MS);
      let failure = 'The connection to the service broke';
      socket.binaryType = 'nodebuffer';
      socket.on('open', () => {
        clearTimeout(timer);
        this.#sentClientInfo = '';
        this.#options.onOpen?.();
        resolve(socket);
      });
      socket.on('error', ({ message }) => {
        failure = `The service can't be reached: ${message}`;
      });
      socket.on('message', (data: Buffer) => {
        try {
          this.#receive(GatewayAnswer.decode(data));
        } catch (failure) {
          logger.error('An answer of the service could not be taken:', failure);
        }
      });
      socket.on('close', () => {
        clearTimeout(timer);
        this.#socket = undefined;
        this.#options.onFailure(failure);
        reject(new Error(failure));
        const broken = [...this.#waiting];
        this.#waiting.clear();
        for (const [id, waiting] of broken) {
          waiting(GatewayAnswer.create({ id, kind: GatewayAnswerKind.GATEWAY_ANSWER_KIND_FAILED, status: Status.UNREACHABLE }));
        }
      });
    });
  }

  #receive(answer: GatewayAnswer): void {
    const waiting = this.#waiting.get(answer.id);
    if (answer.kind !== GatewayAnswerKind.GATEWAY_ANSWER_KIND_MESSAGE) this.#waiting.delete(answer.id);
    waiting?.(answer);
  }
}
