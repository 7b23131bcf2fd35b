import { Listeners } from '../../common/listeners.ts';
import { createLogger } from '../../common/logger.ts';
import type { CallResult, Runtime, RuntimeCallback } from '../../common/service.ts';
import { ServiceHost } from '../../common/service-host.ts';
import {
  Core,
  type NetworkFailure,
  SetClientInfoRequest,
  SetEnvironmentError,
  type SetEnvironmentRequest,
} from '../../main/services/core/messages.ts';
import { GatewayLine, type WebSocketFacility } from './gateway-line.ts';

const logger = createLogger('native');

/** What `NetworkFailure.code` says. */
const CONNECTION_FAILED = 1;

/**
 * The native service runtime. It serves what belongs to this device and forwards
 * all other calls and streams to the service's gateway.
 */
export class ZeluRuntime implements Runtime {
  readonly #networkFailures = new Listeners<[NetworkFailure]>((failure) => logger.error('A listener failed:', failure));
  readonly #local = new ServiceHost((failure) => logger.error('A method of the runtime failed:', failure));
  readonly #line: GatewayLine;
  #clientInfo = '';

  /** The directories hold the session, caches and the runtime's own log files; the last two arguments are all the network it uses. */
  constructor(
    _storageDirectory: string,
    _cacheDirectory: string,
    _diagnosticsDirectory: string,
    _logLevel: number,
    WebSocket: WebSocketFacility,
    _request: typeof fetch,
  ) {
    this.#line = new GatewayLine({
      WebSocket,
      accessToken: () => '',
      clientInfo: () => this.#clientInfo,
      onFailure: (description) => this.#networkFailures.emit({ code: CONNECTION_FAILED, description }),
    });
    this.#local.add(Core, {
      setEnvironment: (environment) => this.#setEnvironment(environment),
      setClientInfo: (clientInfo) => {
        this.#clientInfo = JSON.stringify(SetClientInfoRequest.create(clientInfo));
        return {};
      },
      setApplicationState: () => ({}),
      subscribeNetworkFailures: (_, emit) => this.#networkFailures.add(emit),
    });
  }

  call(serviceId: number, methodId: number, payload: Uint8Array): Promise<CallResult> {
    return this.#local.serves(serviceId, methodId)
      ? this.#local.call(serviceId, methodId, payload)
      : this.#line.call(serviceId, methodId, payload);
  }

  subscribe(serviceId: number, methodId: number, payload: Uint8Array, callback: RuntimeCallback): () => void {
    const emit = (event: Parameters<RuntimeCallback>[1]) => callback(null, event);
    return this.#local.serves(serviceId, methodId)
      ? this.#local.subscribe(serviceId, methodId, payload, undefined, emit)
      : this.#line.subscribe(serviceId, methodId, payload, emit);
  }

  cancel(handle: () => void): void {
    handle();
  }

  shutdown(): void {
    this.#networkFailures.clear();
    this.#line.close();
  }

  #setEnvironment({ mainBaseUrl, agentBaseUrl, webBaseUrl }: SetEnvironmentRequest) {
    const invalid = [mainBaseUrl, agentBaseUrl, webBaseUrl].find((url) => !URL.canParse(url));
    if (invalid !== undefined)
      return { error: SetEnvironmentError.SET_ENVIRONMENT_ERROR_INVALID_URL, message: `"${invalid}" is not a URL` };
    this.#line.setServer(agentBaseUrl);
    return { error: SetEnvironmentError.SET_ENVIRONMENT_ERROR_OK, message: '' };
  }
}
