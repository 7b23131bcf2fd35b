import { createHash } from 'node:crypto';
import * as v from 'valibot';
import { BETA_API_BASE_URL, BETA_WEB_BASE_URL, PRODUCTION_API_BASE_URL, PRODUCTION_WEB_BASE_URL } from '../../common/addresses.ts';
import { type Environment, environment as launchEnvironment } from '../../platform/environment.mjs';

/** The saved server choice; production is the absence of one. */
const ServerOverride = v.nullable(
  v.union([v.literal('beta'), v.object({ type: v.literal('custom'), apiBaseUrl: v.string(), agentApiBaseUrl: v.string() })]),
);
export type ServerOverride = v.InferOutput<typeof ServerOverride>;
export const isServerOverride = (value: unknown): value is ServerOverride => v.is(ServerOverride, value);

export type ServerEnvironment = 'production' | 'beta' | 'custom';

export interface ServerRuntimeConfig {
  readonly environment: ServerEnvironment;
  readonly source: 'environment' | 'user-override' | 'default';
  readonly apiBaseUrl: string;
  readonly webBaseUrl: string;
  readonly agentApiBaseUrl: string;
  readonly asrBaseUrl: string;
  readonly authOrigin: string;
  /** Names what is stored for this set of servers. */
  readonly storageScopeId: string;
  readonly environmentOverrideActive: boolean;
}

interface ServerSet {
  readonly api: string;
  readonly agent: string;
  readonly web: string;
}
type BuiltInServers = Readonly<Record<'production' | 'beta', ServerSet>>;

const MAKERS_SERVERS: BuiltInServers = {
  production: { api: PRODUCTION_API_BASE_URL, agent: PRODUCTION_API_BASE_URL, web: PRODUCTION_WEB_BASE_URL },
  beta: { api: BETA_API_BASE_URL, agent: BETA_API_BASE_URL, web: BETA_WEB_BASE_URL },
};

/** The makers' servers, or those that the launcher plays in their place. */
const builtInServers = ({ ZELU_BUILT_IN_SERVERS }: Environment): BuiltInServers =>
  ZELU_BUILT_IN_SERVERS ? JSON.parse(ZELU_BUILT_IN_SERVERS) : MAKERS_SERVERS;

/**
 * Where the local service listens, which alone may hear its secret: on the launcher's own ports. Without any, whoever has named
 * the servers runs it.
 */
export function localServiceAddresses(env: Environment = launchEnvironment): readonly string[] {
  const { ZELU_API_BASE_URL = '', ZELU_AGENT_API_BASE_URL = '' } = env;
  if (!env.ZELU_BUILT_IN_SERVERS) return [ZELU_API_BASE_URL, ZELU_AGENT_API_BASE_URL];
  return Object.values(builtInServers(env)).flatMap(({ api, agent }) => [api, agent]);
}

/** A base URL whose path ends in exactly one "/". */
export function normalizeServerBaseUrl(value: string): string {
  const url = new URL(value);
  if (url.username || url.password || url.search || url.hash) throw new Error('Base URLs cannot contain credentials, query, or hash.');
  url.pathname = `${url.pathname.replace(/\/+$/, '')}/`;
  return url.href;
}

export function normalizeServerOverride(override: ServerOverride): ServerOverride {
  if (override === null || override === 'beta') return override;
  return {
    type: 'custom',
    apiBaseUrl: normalizeChosenServer(override.apiBaseUrl),
    agentApiBaseUrl: normalizeChosenServer(override.agentApiBaseUrl),
  };
}

/** "localhost:3000" is an address, too, but one of the scheme "localhost". */
function normalizeChosenServer(value: string): string {
  const normalized = normalizeServerBaseUrl(value);
  if (/^https?:/.test(normalized)) return normalized;
  throw new Error('Base URLs must begin with "https://" or "http://".');
}

export function normalizeWebViewBaseUrl(value: string): string {
  const normalized = normalizeServerBaseUrl(value);
  const { protocol, hostname } = new URL(normalized);
  // Every name under "localhost" is this computer's own.
  const isLoopback = ['localhost', '127.0.0.1', '[::1]'].includes(hostname) || hostname.endsWith('.localhost');
  if (protocol === 'https:' || (protocol === 'http:' && isLoopback)) return normalized;
  throw new Error('WebView URL must use HTTPS, or HTTP on loopback for development.');
}

function baseUrlOverride(env: Environment, name: keyof Environment): string | undefined {
  const value = env[name]?.trim();
  if (!value) return undefined;
  try {
    return normalizeServerBaseUrl(value);
  } catch {
    throw new Error(`${name} is set but is not a valid URL: "${value}"`);
  }
}

function webBaseUrlOverride(env: Environment): string | undefined {
  const value = baseUrlOverride(env, 'ZELU_WEB_BASE_URL');
  if (value === undefined) return undefined;
  try {
    return normalizeWebViewBaseUrl(value);
  } catch {
    throw new Error('ZELU_WEB_BASE_URL must use HTTPS, or HTTP on loopback for development.');
  }
}

/** The address of web-view pages: the variable, the saved choice, or that of the environment. */
export function resolveWebViewBaseUrl(
  environment: ServerEnvironment,
  savedOverride: string | null,
  env: Environment = launchEnvironment,
): string {
  return webBaseUrlOverride(env) ?? savedOverride ?? builtInServers(env)[environment === 'beta' ? 'beta' : 'production'].web;
}

type Addresses = Pick<ServerRuntimeConfig, 'apiBaseUrl' | 'agentApiBaseUrl' | 'asrBaseUrl'>;

function identifyEnvironment({ apiBaseUrl, agentApiBaseUrl, asrBaseUrl }: Addresses, builtIn: BuiltInServers): ServerEnvironment {
  const isSet = ({ api, agent }: ServerSet) => apiBaseUrl === api && agentApiBaseUrl === agent && asrBaseUrl === api;
  return (['production', 'beta'] as const).find((name) => isSet(builtIn[name])) ?? 'custom';
}

/** Decides once per launch which servers are used. Throws when a variable can't be used. */
export function resolveServerRuntimeConfig(serverOverride: ServerOverride, env: Environment = launchEnvironment): ServerRuntimeConfig {
  const override = normalizeServerOverride(serverOverride);
  const custom = override === 'beta' ? undefined : override;
  const apiVariable = baseUrlOverride(env, 'ZELU_API_BASE_URL');
  const agentVariable = baseUrlOverride(env, 'ZELU_AGENT_API_BASE_URL');
  const asrVariable = baseUrlOverride(env, 'ZELU_ASR_BASE_URL');
  const environmentOverrideActive = (apiVariable ?? agentVariable ?? asrVariable) !== undefined;

  const builtIn = builtInServers(env);
  const chosen = builtIn[override === 'beta' ? 'beta' : 'production'];
  const apiBaseUrl = apiVariable ?? custom?.apiBaseUrl ?? chosen.api;
  const agentApiBaseUrl = agentVariable ?? custom?.agentApiBaseUrl ?? apiVariable ?? chosen.agent;
  const asrBaseUrl = asrVariable ?? apiBaseUrl;
  const environment = identifyEnvironment({ apiBaseUrl, agentApiBaseUrl, asrBaseUrl }, builtIn);
  return {
    environment,
    source: environmentOverrideActive ? 'environment' : override === null ? 'default' : 'user-override',
    apiBaseUrl,
    webBaseUrl: resolveWebViewBaseUrl(environment, null, env),
    agentApiBaseUrl,
    asrBaseUrl,
    authOrigin: new URL(apiBaseUrl).origin,
    storageScopeId: createHash('sha256').update([apiBaseUrl, agentApiBaseUrl, asrBaseUrl].join('\n')).digest('hex').slice(0, 16),
    environmentOverrideActive,
  };
}

/** The release channel that a version belongs to. */
export function releaseChannelFromVersion(version: string): 'nightly' | 'production' {
  return /-nightly\.\d{8}(\.\d+)?$/.test(version.trim()) ? 'nightly' : 'production';
}
