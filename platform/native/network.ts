import WebSocket from 'ws';
import { SECRET_HEADER } from '../../common/gateway.ts';

/**
 * The network facilities for the native runtime. The local service answers only who knows the secret
 * that the launcher made, so requests to this machine carry it.
 */
export function createNetwork(secret: string | undefined) {
  const headersFor = (url: string): Record<string, string> =>
    secret && new URL(url).hostname === '127.0.0.1' ? { [SECRET_HEADER]: secret } : {};

  class ServiceWebSocket extends WebSocket {
    constructor(url: string) {
      super(url, { headers: headersFor(url), perMessageDeflate: false });
    }
  }

  const request: typeof fetch = (input, init) => {
    const all = new Request(input, init);
    for (const [name, value] of Object.entries(headersFor(all.url))) all.headers.set(name, value);
    return fetch(all);
  };

  return { WebSocket: ServiceWebSocket, request };
}
