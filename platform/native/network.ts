import WebSocket from 'ws';
import { isThisComputer } from '../../common/addresses.ts';
import { SECRET_HEADER } from '../../common/gateway.ts';

const PROXY_VARIABLES = ['http_proxy', 'https_proxy', 'HTTP_PROXY', 'HTTPS_PROXY'];

let proxy: Promise<RequestInit> | undefined;

/** The way through the proxies that the environment names; nothing where an address is reached directly. */
async function wayTo(url: string): Promise<RequestInit | undefined> {
  if (isThisComputer(url) || !PROXY_VARIABLES.some((name) => process.env[name])) return undefined;
  proxy ??= import('undici').then(({ EnvHttpProxyAgent }) => ({ dispatcher: new EnvHttpProxyAgent() }) as object);
  return proxy;
}

export interface LocalServiceAccess {
  readonly secret: string | undefined;
  /** Where it listens. Nobody else may hear the secret, whatever servers the user chooses. */
  readonly addresses: readonly string[];
}

/**
 * The network as the main process and the native runtime use it. The local service answers only who knows
 * the secret that the launcher made, so requests to it carry that.
 */
export function createNetwork({ secret, addresses }: LocalServiceAccess) {
  const hosts = new Set(addresses.map((address) => URL.parse(address)?.host));
  const headersFor = (url: string): Record<string, string> => (secret && hosts.has(new URL(url).host) ? { [SECRET_HEADER]: secret } : {});

  class ServiceWebSocket extends WebSocket {
    constructor(url: string) {
      super(url, { headers: headersFor(url), perMessageDeflate: false });
    }
  }

  /** Node's own `fetch` knows no proxies. Stored credentials never travel, whatever the caller asks for. */
  const fetchWithSystemProxy: typeof fetch = async (input, init) => {
    const request = new Request(input, { ...init, credentials: 'omit' });
    for (const [name, value] of Object.entries(headersFor(request.url))) request.headers.set(name, value);
    const way = await wayTo(request.url);
    // The request alone would forget the signal as soon as Node collects garbage, and nothing could cancel it any more.
    return fetch(request, init?.signal ? { ...way, signal: init.signal } : way);
  };

  return { WebSocket: ServiceWebSocket, fetchWithSystemProxy };
}
