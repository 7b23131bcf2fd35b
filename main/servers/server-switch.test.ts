import { beforeAll, expect, it, vi } from 'vitest';
import { setupI18n } from '../../common/i18n/i18n.ts';
import type { ReleaseActionResult } from '../../common/release.ts';
import { resolveServerRuntimeConfig, type ServerOverride } from '../shell/server-config.ts';
import { ReleaseOperationGate } from '../updates/operation-gate.ts';
import { setWebViewBaseUrlOverride } from './requests.ts';
import { requestServerOverride } from './server-switch.ts';

beforeAll(() => void setupI18n([], { language: 'en' }));

const custom = { type: 'custom', apiBaseUrl: 'https://api.test/', agentApiBaseUrl: 'https://agent.test/' } as const;

interface Situation {
  saved?: ServerOverride;
  env?: Record<string, string>;
  signsIn?: boolean;
  dictates?: boolean;
  phase?: string;
  isRemote?: boolean;
  agrees?: boolean;
  discards?: boolean;
  relaunches?: boolean;
  failsToSignOut?: boolean;
  /** Happens while the user reads the question. */
  meanwhile?: Partial<Situation>;
}

function setUp(situation: Situation = {}) {
  const now = { phase: 'idle', agrees: true, discards: true, relaunches: true, saved: null as ServerOverride, ...situation };
  const steps: string[] = [];
  const operationGate = new ReleaseOperationGate();
  const host = {
    operationGate,
    config: resolveServerRuntimeConfig(now.saved, now.env ?? {}),
    preferences: {
      get serverOverride() {
        return now.saved;
      },
      async setServerOverride(override: ServerOverride) {
        steps.push('saved');
        now.saved = override;
      },
    },
    auth: {
      isInteractiveLoginActive: () => now.signsIn ?? false,
      async logout() {
        steps.push('signed out');
        if (now.failsToSignOut) throw new Error('The server is away');
      },
    },
    listening: {
      supervisor: { isDictationActive: () => now.dictates ?? false, getCaptureStatus: () => ({ phase: now.phase }) },
      coordinator: { isRemoteSessionActive: () => now.isRemote ?? false, isRecoveringLocalSession: () => false },
    },
    lifecycle: { mayQuit: async () => now.discards },
    desktop: {
      showMessage: vi.fn(async (_: { detail: string }) => {
        steps.push('asked');
        Object.assign(now, now.meanwhile);
        return now.agrees ? 0 : 1;
      }),
    },
  };
  const relaunch = async () => {
    steps.push('restarts');
    return now.relaunches;
  };
  const request = (override: ServerOverride) => requestServerOverride(host as never, override, () => {}, { env: {}, relaunch });
  return { request, steps, now, operationGate, desktop: host.desktop };
}

it.each<[string, Situation, ServerOverride, ReleaseActionResult, string[]]>([
  ['switches', {}, 'beta', { status: 'restart-required' }, ['asked', 'saved', 'signed out', 'restarts']],
  ['switches back', { saved: 'beta' }, null, { status: 'restart-required' }, ['asked', 'saved', 'signed out', 'restarts']],
  ['does nothing for what is saved already', { saved: custom }, { ...custom, apiBaseUrl: 'https://api.test' }, { status: 'ok' }, []],
  ['obeys a user who keeps the servers', { agrees: false }, 'beta', { status: 'ok' }, ['asked']],
  ['obeys a user who keeps unsaved text', { discards: false }, 'beta', { status: 'ok' }, ['asked']],
  ['waits for a sign-in', { signsIn: true, dictates: true }, 'beta', { status: 'login-in-progress' }, []],
  ['waits for dictation', { dictates: true, phase: 'recording' }, 'beta', { status: 'dictation-active' }, []],
  ['waits for listening here', { phase: 'stopping' }, 'beta', { status: 'capture-active' }, []],
  ['waits for listening elsewhere', { isRemote: true }, 'beta', { status: 'capture-active' }, []],
  ['looks again after the question', { meanwhile: { isRemote: true } }, 'beta', { status: 'capture-active' }, ['asked']],
  [
    'goes on when signing out fails',
    { failsToSignOut: true },
    'beta',
    { status: 'restart-required' },
    ['asked', 'saved', 'signed out', 'restarts'],
  ],
  [
    'asks for a restart by hand',
    { relaunches: false },
    'beta',
    { status: 'failed', message: 'Restart Zelu manually to finish changing servers.' },
    ['asked', 'saved', 'signed out', 'restarts'],
  ],
  [
    'refuses an address with more than a place',
    {},
    { ...custom, apiBaseUrl: 'https://api.test/?q' },
    { status: 'failed', message: 'Base URLs cannot contain credentials, query, or hash.' },
    [],
  ],
  [
    'refuses an address whose scheme was forgotten',
    {},
    { ...custom, agentApiBaseUrl: 'localhost:3000' },
    { status: 'failed', message: 'Base URLs must begin with "https://" or "http://".' },
    [],
  ],
  [
    'leaves the choice to the launch',
    { env: { ZELU_API_BASE_URL: 'https://a.test' } },
    'beta',
    { status: 'failed', message: 'Server selection is controlled by the launch environment.' },
    [],
  ],
  ['clears what the launch overrides', { saved: 'beta', env: { ZELU_API_BASE_URL: 'https://a.test' } }, null, { status: 'ok' }, ['saved']],
])('%s', async (_, situation, override, answer, steps) => {
  const host = setUp(situation);
  expect([await host.request(override), host.steps]).toEqual([answer, steps]);
  // With the restart under way, nothing else may begin.
  expect(host.operationGate.getState().phase).toBe(answer.status === 'restart-required' ? 'switching-server' : 'idle');
});

it('names both sets of addresses, and yields to an update', async () => {
  const { request, desktop, operationGate } = setUp({ agrees: false });
  await request(custom);
  const [[message] = []] = desktop.showMessage.mock.calls;
  expect(message?.detail.split('\n').slice(2)).toEqual([
    'Current: Production',
    'API: https://api.zelu.example/',
    'Agent: https://api.zelu.example/',
    '',
    'Target: Custom',
    'API: https://api.test/',
    'Agent: https://agent.test/',
  ]);
  operationGate.acquire({ phase: 'checking', source: 'menu' });
  expect(await request('beta')).toEqual({ status: 'busy' });
});

it.each<[unknown, Record<string, string>, ReleaseActionResult, unknown[]]>([
  ['http://localhost:5000', {}, { status: 'ok' }, ['http://localhost:5000/']],
  [null, { ZELU_WEB_BASE_URL: 'https://web.test' }, { status: 'ok' }, [null]],
  [
    'https://a.test',
    { ZELU_WEB_BASE_URL: 'https://web.test' },
    { status: 'failed', message: 'WebView URL is controlled by the launch environment.' },
    [],
  ],
  ['http://a.test', {}, { status: 'failed', message: 'WebView URL must use HTTPS, or HTTP on loopback for development.' }, []],
  [4, {}, { status: 'failed', message: 'Invalid WebView URL.' }, []],
])('takes %j as the web address with %j as it should', async (address, env, answer, saved) => {
  const save = vi.fn(async (_: string | null) => {});
  const preferences = { setWebViewBaseUrlOverride: save };
  expect(await setWebViewBaseUrlOverride({ preferences } as never, address, env)).toEqual(answer);
  expect(save.mock.calls.flat()).toEqual(saved);
});
