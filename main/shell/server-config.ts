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
    apiBaseUrl: normalizeServerBaseUrl(override.apiBaseUrl),
    agentApiBaseUrl: normalizeServerBaseUrl(override.agentApiBaseUrl),
  };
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
  return webBaseUrlOverride(env) ?? savedOverride ?? (environment === 'beta' ? BETA_WEB_BASE_URL : PRODUCTION_WEB_BASE_URL);
}

function identifyEnvironment(addresses: Pick<ServerRuntimeConfig, 'apiBaseUrl' | 'agentApiBaseUrl' | 'asrBaseUrl'>): ServerEnvironment {
  const all = [addresses.apiBaseUrl, addresses.agentApiBaseUrl, addresses.asrBaseUrl];
  if (all.every((address) => address === PRODUCTION_API_BASE_URL)) return 'production';
  if (all.every((address) => address === BETA_API_BASE_URL)) return 'beta';
  return 'custom';
}

/** Decides once per launch which servers are used. Throws when a variable can't be used. */
export function resolveServerRuntimeConfig(serverOverride: ServerOverride, env: Environment = launchEnvironment): ServerRuntimeConfig {
  const override = normalizeServerOverride(serverOverride);
  const custom = override === 'beta' ? undefined : override;
  const apiVariable = baseUrlOverride(env, 'ZELU_API_BASE_URL');
  const agentVariable = baseUrlOverride(env, 'ZELU_AGENT_API_BASE_URL');
  const asrVariable = baseUrlOverride(env, 'ZELU_ASR_BASE_URL');
  const environmentOverrideActive = (apiVariable ?? agentVariable ?? asrVariable) !== undefined;

  const apiBaseUrl = apiVariable ?? custom?.apiBaseUrl ?? (override === 'beta' ? BETA_API_BASE_URL : PRODUCTION_API_BASE_URL);
  const agentApiBaseUrl = agentVariable ?? custom?.agentApiBaseUrl ?? apiBaseUrl;
  const asrBaseUrl = asrVariable ?? apiBaseUrl;
  const environment = identifyEnvironment({ apiBaseUrl, agentApiBaseUrl, asrBaseUrl });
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
