import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { ApplicationState, type CoreProxy, SetEnvironmentError } from '../../common/services/core.ts';
import { resolveServerRuntimeConfig } from '../shell/server-config.ts';
import { configureCore, registerSdkApplicationState } from './configure-core.ts';

const { SET_ENVIRONMENT_ERROR_OK, SET_ENVIRONMENT_ERROR_INVALID_URL } = SetEnvironmentError;
const config = resolveServerRuntimeConfig(null, { ZELU_API_BASE_URL: 'https://api.test', ZELU_AGENT_API_BASE_URL: 'https://agent.test' });

beforeEach(() => {
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});
afterEach(() => vi.restoreAllMocks());

/** A core service that answers as told and keeps what it was asked. */
function coreThat(answers: Partial<Record<keyof CoreProxy, () => unknown>>) {
  const asked: [method: string, request: unknown][] = [];
  const method = (name: keyof CoreProxy) => async (request: unknown) => {
    asked.push([name, request]);
    return answers[name]?.();
  };
  const methods = ['setEnvironment', 'setClientInfo', 'setApplicationState'] as const;
  return { asked, core: Object.fromEntries(methods.map((name) => [name, method(name)])) as unknown as CoreProxy };
}

it('tells the servers, then who asks them', async () => {
  const { asked, core } = coreThat({ setEnvironment: () => ({ error: SET_ENVIRONMENT_ERROR_OK, message: '' }) });
  expect(await configureCore(core, config, 'device')).toBe(true);
  expect(asked).toMatchObject([
    ['setEnvironment', { mainBaseUrl: 'https://api.test/', agentBaseUrl: 'https://agent.test/', listeningGatewayBaseUrl: '' }],
    ['setClientInfo', { deviceType: 'desktop_app', deviceId: 'device', latitude: -1, longitude: -1 }],
  ]);
});

const failure = () => {
  throw new Error('gone');
};
it.each<[string, Parameters<typeof coreThat>[0]]>([
  ['refuses the servers', { setEnvironment: () => ({ error: SET_ENVIRONMENT_ERROR_INVALID_URL, message: 'no' }) }],
  ['fails with the servers', { setEnvironment: failure }],
  ['fails with the client', { setEnvironment: () => ({ error: SET_ENVIRONMENT_ERROR_OK, message: '' }), setClientInfo: failure }],
])('lets nobody sign in when the core service %s, and says why', async (_, answers) => {
  expect(await configureCore(coreThat(answers).core, config, 'device')).toBe(false);
  expect(console.error).toHaveBeenCalledOnce();
});

it('passes on sleep and waking until it is stopped, whatever becomes of it', async () => {
  const suspend = new Listeners<[]>(() => {});
  const resume = new Listeners<[]>(() => {});
  const { asked, core } = coreThat({ setApplicationState: failure });
  const stop = registerSdkApplicationState(core, {
    onSuspend: (listener) => suspend.add(listener),
    onResume: (listener) => resume.add(listener),
  });
  suspend.emit();
  resume.emit();
  stop();
  suspend.emit();
  await new Promise((resolve) => setImmediate(resolve));
  expect(asked).toEqual([
    ['setApplicationState', { state: ApplicationState.APPLICATION_STATE_BACKGROUND }],
    ['setApplicationState', { state: ApplicationState.APPLICATION_STATE_FOREGROUND }],
  ]);
  expect(console.warn).toHaveBeenCalledTimes(2);
});
