import type { IncomingMessage } from 'node:http';
import { parse, record, string, unknown } from 'valibot';
import { type WebSocket, WebSocketServer } from 'ws';
import { GATEWAY_PATH, GatewayAction, GatewayAnswer, GatewayAnswerKind, GatewayRequest } from '../common/gateway.ts';
import { createLogger } from '../common/logger.ts';
import type { ServiceHost } from '../common/service-host.ts';
import type { ApiServer } from './http.ts';
import { speakAsAsked } from './i18n/spoken-language.ts';

const logger = createLogger('service');

/** Who asks, as the runtime says it with each request. */
export interface Caller {
  readonly accessToken: string;
  readonly clientInfo: Readonly<Record<string, unknown>>;
}

const ClientInfo = record(string(), unknown());

export interface LineCondition {
  /** No line opens, and none stays open. */
  readonly isCut?: boolean;
  /** Milliseconds by which each answer comes later. */
  readonly delay?: number;
}

/** Serves the native services over one WebSocket per runtime, to programs that know the launcher's secret. */
export class Gateway {
  readonly #host: ServiceHost<Caller>;
  readonly #sockets = new WebSocketServer({ noServer: true, perMessageDeflate: false });
  #condition: LineCondition = {};

  constructor(server: ApiServer, host: ServiceHost<Caller>) {
    this.#host = host;
    server.http.on('upgrade', (request: IncomingMessage, socket, head) => {
      if (request.url !== `/${GATEWAY_PATH}` || !server.isPrivate(request) || this.#condition.isCut) return void socket.destroy();
      this.#sockets.handleUpgrade(request, socket, head, (connection) => this.#serve(connection));
    });
  }

  /** Makes the lines of all runtimes as bad as a test wants them. */
  setCondition(condition: LineCondition): void {
    this.#condition = condition;
    if (condition.isCut) this.close();
  }

  close(): void {
    for (const socket of this.#sockets.clients) socket.terminate();
  }

  #serve(socket: WebSocket): void {
    const streams = new Map<number, () => void>();
    let clientInfo: Caller['clientInfo'] = {};
    const answer = (message: Partial<GatewayAnswer>) => {
      const send = () => socket.send(GatewayAnswer.encode(GatewayAnswer.create(message)).finish());
      const { delay } = this.#condition;
      if (delay) setTimeout(send, delay);
      else send();
    };

    const receive = async (data: Buffer) => {
      const request = GatewayRequest.decode(data);
      if (request.clientInfo) clientInfo = parse(ClientInfo, JSON.parse(request.clientInfo));
      await speakAsAsked(clientInfo.language, () => serve(request));
    };
    const serve = async ({ id, action, serviceId, methodId, payload, accessToken }: GatewayRequest) => {
      const caller = { accessToken, clientInfo };
      if (action === GatewayAction.GATEWAY_ACTION_CALL) {
        const result = await this.#host.call(serviceId, methodId, payload, caller);
        return answer({ id, kind: GatewayAnswerKind.GATEWAY_ANSWER_KIND_RESULT, ...result });
      }
      streams.get(id)?.();
      streams.delete(id);
      if (action !== GatewayAction.GATEWAY_ACTION_SUBSCRIBE) return;
      const end = this.#host.subscribe(serviceId, methodId, payload, caller, (event) =>
        answer({ id, kind: event.event, payload: event.payload, status: event.status }),
      );
      streams.set(id, end);
    };
    socket.on('message', (data: Buffer) => {
      receive(data).catch((failure: Error) => logger.warn(`A message that can't be read was refused: ${failure.message}`));
    });
    socket.on('error', () => {});
    socket.on('close', () => {
      for (const end of streams.values()) end();
      streams.clear();
    });
  }
}
