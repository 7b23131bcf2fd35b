import { PRODUCTION_API_BASE_URL } from '../addresses.ts';
import { createLogger } from '../logger.ts';
import type { Fetch, HttpClientOptions, TokenProvider } from './http-client.ts';
import { rawRequestTarget, runtimeNamespaceTarget, type ServerTarget } from './routing.ts';
import { createZeluServerSdkClient, type ZeluServerSdk } from './sdk.ts';

/** The one road of a page to both servers: configured once at its start, then used through `zeluServerSdk`. */

const logger = createLogger('server');

type ClientInfoProvider = HttpClientOptions['clientInfo'];

export interface ServerConfiguration {
  /** Null for requests without a token. */
  readonly tokenProvider?: TokenProvider | null;
  readonly clientInfo?: ClientInfoProvider;
  readonly fetch?: Fetch;
  /** The address of the agent server. */
  readonly baseUrl?: string;
  readonly apiBaseUrl?: string;
}

const anonymous: TokenProvider = { getAccessToken: () => null };

const settings: { tokenProvider: TokenProvider; clientInfo?: ClientInfoProvider; fetch?: Fetch } = { tokenProvider: anonymous };
const baseUrls: Record<ServerTarget, string> = { agent: PRODUCTION_API_BASE_URL, api: PRODUCTION_API_BASE_URL };
const clients: Partial<Record<ServerTarget, ZeluServerSdk>> = {};

/** Sets what is given and leaves the rest as it is. */
export function configureZeluServerSdk({ tokenProvider, clientInfo, fetch, baseUrl, apiBaseUrl }: ServerConfiguration): void {
  if (tokenProvider !== undefined) settings.tokenProvider = tokenProvider ?? anonymous;
  if (clientInfo !== undefined) settings.clientInfo = clientInfo;
  if (fetch !== undefined) settings.fetch = fetch;
  if (baseUrl !== undefined) setRuntimeBaseUrl('agent', baseUrl);
  if (apiBaseUrl !== undefined) setRuntimeBaseUrl('api', apiBaseUrl);
}

export const setZeluAgentSdkBaseUrl = (baseUrl: string) => configureZeluServerSdk({ baseUrl });
export const setZeluApiSdkBaseUrl = (apiBaseUrl: string) => configureZeluServerSdk({ apiBaseUrl });
export const setAuthTokenProvider = (tokenProvider: TokenProvider | null) => configureZeluServerSdk({ tokenProvider });
export const setZeluServerClientInfoProvider = (clientInfo: ClientInfoProvider) => configureZeluServerSdk({ clientInfo });

/** A new address takes effect with the next read of an area; requests under way end at the old one. */
export function setRuntimeBaseUrl(target: ServerTarget, baseUrl: string): void {
  const address = baseUrl.trim();
  if (!address) return logger.warn(`ignoring empty ${target} base URL; keeping`, baseUrls[target]);
  if (address === baseUrls[target]) return;
  baseUrls[target] = address;
  delete clients[target];
}

function clientOf(target: ServerTarget): ZeluServerSdk {
  clients[target] ??= createZeluServerSdkClient({
    baseUrl: baseUrls[target],
    // These ask the settings at each request, so that a change needs no new client.
    tokenProvider: {
      getAccessToken: () => settings.tokenProvider.getAccessToken?.(),
      refreshAccessToken: async (refusedToken) => settings.tokenProvider.refreshAccessToken?.(refusedToken),
      onAuthFailure: (error) => settings.tokenProvider.onAuthFailure?.(error),
    },
    clientInfo: () => settings.clientInfo?.(),
    fetch: settings.fetch,
  });
  return clients[target];
}

type Members = Readonly<Record<string, unknown>>;

/** An object whose members are looked up at each use. */
const lazy = <T extends object>(member: (name: string) => unknown): T =>
  new Proxy({} as T, { get: (_, name) => (typeof name === 'string' ? member(name) : undefined) });

const memberOf = (target: ServerTarget, name: string) => (clientOf(target) as unknown as Members)[name];

export const zeluAgentSdk = lazy<ZeluServerSdk>((name) => memberOf('agent', name));
export const zeluApiSdk = lazy<ZeluServerSdk>((name) => memberOf('api', name));

/** Picks the server of each call by its path. */
const http = lazy<ZeluServerSdk['http']>((name) => (...args: unknown[]) => {
  const client = clientOf(rawRequestTarget(args[0])).http as unknown as Record<string, (...args: unknown[]) => unknown>;
  return client[name]?.(...args);
});

const asr = lazy<ZeluServerSdk['asr']>((name) => {
  const { asr } = name === 'agentTranscribe' ? zeluAgentSdk : zeluApiSdk;
  return (asr as unknown as Members)[name];
});

/** All operations of both servers, each area at its own one. */
export const zeluServerSdk = lazy<ZeluServerSdk>((name) => {
  if (name === 'http') return http;
  if (name === 'asr') return asr;
  return memberOf(runtimeNamespaceTarget(name), name);
});
