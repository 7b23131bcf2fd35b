import { bytes, enumeration, message, type Of, plain, string, uint32 } from './messages.ts';

/**
 * The line between the native runtime and the service: one WebSocket that carries the calls
 * and streams of all native services that the runtime does not answer itself.
 */

export const GATEWAY_PATH = 'native';
export const SECRET_HEADER = 'zelu-service-secret';

/** On this line only: the service doesn't accept the access token of a request. */
export const TOKEN_REFUSED = 100;

export const GatewayAction = enumeration({
  GATEWAY_ACTION_CALL: 0,
  GATEWAY_ACTION_SUBSCRIBE: 1,
  GATEWAY_ACTION_CANCEL: 2,
});

export const GatewayRequest = message('GatewayRequest', {
  id: plain(1, uint32),
  action: plain(2, GatewayAction),
  serviceId: plain(3, uint32),
  methodId: plain(4, uint32),
  payload: plain(5, bytes),
  /** Empty while nobody is signed in. */
  accessToken: plain(6, string),
  /** The client information as JSON; set when it has changed since the last request of this connection. */
  clientInfo: plain(7, string),
});
export type GatewayRequest = Of<typeof GatewayRequest>;

export const GatewayAnswerKind = enumeration({
  GATEWAY_ANSWER_KIND_MESSAGE: 0,
  GATEWAY_ANSWER_KIND_COMPLETED: 1,
  GATEWAY_ANSWER_KIND_FAILED: 2,
  GATEWAY_ANSWER_KIND_RESULT: 3,
});

export const GatewayAnswer = message('GatewayAnswer', {
  id: plain(1, uint32),
  kind: plain(2, GatewayAnswerKind),
  status: plain(3, uint32),
  payload: plain(4, bytes),
});
export type GatewayAnswer = Of<typeof GatewayAnswer>;
