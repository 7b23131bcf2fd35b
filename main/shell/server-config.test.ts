import { describe, expect, it } from 'vitest';
import { BETA_API_BASE_URL, BETA_WEB_BASE_URL, PRODUCTION_API_BASE_URL, PRODUCTION_WEB_BASE_URL } from '../../common/addresses.ts';
import {
  isServerOverride,
  normalizeServerBaseUrl,
  normalizeWebViewBaseUrl,
  releaseChannelFromVersion,
  resolveServerRuntimeConfig,
  resolveWebViewBaseUrl,
  type ServerOverride,
  type ServerRuntimeConfig,
} from './server-config.ts';

const custom = { type: 'custom', apiBaseUrl: 'https://api.test/v1', agentApiBaseUrl: 'https://agent.test' } as const;

const at = (api: number, agent: number) => ({
  api: `http://127.0.0.1:${api}/`,
  agent: `http://127.0.0.1:${agent}/`,
  web: `http://www.zelu.localhost:${api}/`,
});
const ZELU_BUILT_IN_SERVERS = JSON.stringify({ production: at(1, 2), beta: at(3, 4) });

describe('the servers of a launch', () => {
  it.each<[string, ServerOverride, Record<string, string>, Partial<ServerRuntimeConfig>]>([
    [
      'production, when nothing is set',
      null,
      { ZELU_API_BASE_URL: '  ' },
      {
        environment: 'production',
        source: 'default',
        apiBaseUrl: PRODUCTION_API_BASE_URL,
        agentApiBaseUrl: PRODUCTION_API_BASE_URL,
        asrBaseUrl: PRODUCTION_API_BASE_URL,
        webBaseUrl: PRODUCTION_WEB_BASE_URL,
        environmentOverrideActive: false,
      },
    ],
    ['the saved choice "beta"', 'beta', {}, { environment: 'beta', source: 'user-override', webBaseUrl: BETA_WEB_BASE_URL }],
    [
      'a saved choice of two servers',
      custom,
      {},
      {
        environment: 'custom',
        source: 'user-override',
        apiBaseUrl: 'https://api.test/v1/',
        agentApiBaseUrl: 'https://agent.test/',
        asrBaseUrl: 'https://api.test/v1/',
        webBaseUrl: PRODUCTION_WEB_BASE_URL,
        authOrigin: 'https://api.test',
      },
    ],
    [
      'one variable, over the saved choice',
      'beta',
      { ZELU_ASR_BASE_URL: ' http://localhost:3000/asr ' },
      { environment: 'custom', source: 'environment', apiBaseUrl: BETA_API_BASE_URL, asrBaseUrl: 'http://localhost:3000/asr/' },
    ],
    [
      'those of the launcher',
      null,
      { ZELU_BUILT_IN_SERVERS },
      {
        environment: 'production',
        source: 'default',
        apiBaseUrl: 'http://127.0.0.1:1/',
        agentApiBaseUrl: 'http://127.0.0.1:2/',
        asrBaseUrl: 'http://127.0.0.1:1/',
        webBaseUrl: 'http://www.zelu.localhost:1/',
        environmentOverrideActive: false,
      },
    ],
    [
      'those of its beta',
      'beta',
      { ZELU_BUILT_IN_SERVERS },
      { environment: 'beta', agentApiBaseUrl: 'http://127.0.0.1:4/', webBaseUrl: 'http://www.zelu.localhost:3/' },
    ],
    [
      'a web address alone, which changes no server',
      null,
      { ZELU_WEB_BASE_URL: 'http://localhost:5000' },
      { environment: 'production', source: 'default', webBaseUrl: 'http://localhost:5000/', environmentOverrideActive: false },
    ],
  ])('are %s', (_, override, env, expected) => {
    expect(resolveServerRuntimeConfig(override, env)).toMatchObject(expected);
  });

  it.each([
    [{ ZELU_API_BASE_URL: ' foo ', ZELU_WEB_BASE_URL: 'bar' }, 'ZELU_API_BASE_URL is set but is not a valid URL: "foo"'],
    [{ ZELU_ASR_BASE_URL: 'https://a/?q' }, 'ZELU_ASR_BASE_URL is set but is not a valid URL: "https://a/?q"'],
    [{ ZELU_WEB_BASE_URL: 'bar' }, 'ZELU_WEB_BASE_URL is set but is not a valid URL: "bar"'],
    [{ ZELU_WEB_BASE_URL: 'http://zelu.test' }, 'ZELU_WEB_BASE_URL must use HTTPS, or HTTP on loopback for development.'],
  ])('refuse %j', (env, message) => {
    expect(() => resolveServerRuntimeConfig(null, env)).toThrow(new Error(message));
  });

  it('name one storage for the same addresses, however they are written, and another for others', () => {
    const scope = (api: string) => resolveServerRuntimeConfig(null, { ZELU_API_BASE_URL: api }).storageScopeId;
    expect(scope('https://api.test/a')).toMatch(/^[0-9a-f]{16}$/);
    expect(scope('https://api.test/a//')).toBe(scope('https://API.test/a'));
    expect(scope('https://api.test/b')).not.toBe(scope('https://api.test/a'));
    // Sessions are stored under this name, so it must never change.
    expect(resolveServerRuntimeConfig(null, {}).storageScopeId).toBe('a43833a19f95f9c1');
  });
});

it('prefers the web address of the launch to the saved one', () => {
  expect(resolveWebViewBaseUrl('beta', 'https://saved.test/', {})).toBe('https://saved.test/');
  expect(resolveWebViewBaseUrl('beta', 'https://saved.test/', { ZELU_WEB_BASE_URL: 'https://launch.test' })).toBe('https://launch.test/');
});

it.each([
  ['https://a.test', 'https://a.test/'],
  ['https://a.test/api//', 'https://a.test/api/'],
])('normalises %s', (value, normal) => expect(normalizeServerBaseUrl(value)).toBe(normal));

it('refuses addresses that carry more than a place', () => {
  for (const value of ['https://me@a.test', 'https://a.test/#part', 'https://a.test/?q=1']) {
    expect(() => normalizeWebViewBaseUrl(value)).toThrow('Base URLs cannot contain credentials, query, or hash.');
  }
  for (const value of ['http://a.test', 'http://notlocalhost', 'http://localhost.a.test'])
    expect(() => normalizeWebViewBaseUrl(value)).toThrow('WebView URL must use HTTPS');
  expect(normalizeWebViewBaseUrl('http://www.zelu.localhost:5000')).toBe('http://www.zelu.localhost:5000/');
});

it('knows a server choice by its shape', () => {
  const all = [null, 'beta', custom, 'production', undefined, { ...custom, type: 'other' }, { type: 'custom', apiBaseUrl: '' }];
  expect(all.map(isServerOverride)).toEqual([true, true, true, false, false, false, false]);
});

it.each([
  ['1.4.0-nightly.20250101', 'nightly'],
  ['1.4.0-nightly.20250101.3 ', 'nightly'],
  ['1.4.0-nightly.2025011', 'production'],
  ['1.4.0-beta.1', 'production'],
])('%s belongs to the channel %s', (version, channel) => expect(releaseChannelFromVersion(version)).toBe(channel));
