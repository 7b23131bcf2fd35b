import { expect, it } from 'vitest';
import type { NetworkFailure } from '../../common/services/core.ts';
import { createZeluClient } from '../../main/native/client.ts';
import { createNetwork } from '../../platform/native/network.ts';
import { ZeluRuntime } from '../../platform/native/runtime.ts';
import { prepareJourneys } from '../support/journey.ts';
import { until } from '../support/wait.ts';

const journey = prepareJourneys({ withDesktop: false, withService: true, isContinued: true });

it('tells a stopped service, and goes on when it is there again with its data', async () => {
  const { WebSocket, fetchWithSystemProxy } = createNetwork(journey.service.secret);
  const runtime = new ZeluRuntime('', '', '', 0, WebSocket, fetchWithSystemProxy);
  const { core } = createZeluClient(runtime);
  await core.setEnvironment({
    mainBaseUrl: journey.service.api,
    agentBaseUrl: journey.service.agent,
    webBaseUrl: journey.service.api,
    listeningGatewayBaseUrl: '',
  });
  const failures: NetworkFailure[] = [];
  core.subscribeNetworkFailures({}, (event) => event.type === 'message' && failures.push(event.value));
  expect((await core.getVersion({})).commit).toMatch(/^([0-9a-f]{40}|unknown)$/);

  await journey.service.kill();
  await expect(core.getVersion({})).rejects.toMatchObject({ name: 'ServiceChannelError', kind: 'unavailable' });
  await until(() => failures.length > 0, 'the network failure');

  await journey.restartService();
  expect((await core.getVersion({})).buildTime).not.toBe('');
  expect(await journey.service.control('installations')).toHaveLength(1);
  runtime.shutdown();
});

it.each([
  ['no such service', 99, 1, [], 1],
  ['no such method', 1, 99, [], 2],
  ['bytes that can not be read', 1, 1, [0x0e], 3],
])('answers %s with its own status', async (_, serviceId, methodId, payload, status) => {
  const { WebSocket, fetchWithSystemProxy } = createNetwork(journey.service.secret);
  const runtime = new ZeluRuntime('', '', '', 0, WebSocket, fetchWithSystemProxy);
  await createZeluClient(runtime).core.setEnvironment({
    mainBaseUrl: journey.service.api,
    agentBaseUrl: journey.service.agent,
    webBaseUrl: journey.service.api,
    listeningGatewayBaseUrl: '',
  });
  expect(await runtime.call(serviceId, methodId, Uint8Array.from(payload))).toMatchObject({ status });
  runtime.shutdown();
});

it.each<[string, RequestInit, number]>([
  ['without the secret', {}, 403],
  ['from another page', { headers: { Origin: 'http://evil.example' } }, 403],
  ['from a page without an origin', { headers: { Origin: 'null' } }, 403],
  ['from the application, for a control path', { headers: { Origin: 'http://app.zelu.localhost' } }, 403],
])('gives nothing to a request %s', async (_, init, status) => {
  expect((await fetch(`${journey.service.api}control/outbox`, init)).status).toBe(status);
});

it('survives an address that can not be read', async () => {
  await expect(fetch(`${journey.service.api}/`)).rejects.toThrow();
  expect((await fetch(journey.service.api)).status).toBe(403);
});

it('answers what is not built as a failure', async () => {
  const response = await fetch(`${journey.service.agent}agent/unknown`, { headers: { Origin: 'http://app.zelu.localhost' } });
  expect([response.status, await response.json()]).toEqual([501, { code: 50100, message: 'not implemented', data: null }]);
});

it.each([
  ['the application', 'http://app.zelu.localhost', 204, 'http://app.zelu.localhost'],
  ['another page', 'http://evil.example', 403, null],
])('lets only the own pages ask: %s', async (_, Origin, status, allowed) => {
  const response = await fetch(`${journey.service.agent}agent/todo-list`, {
    method: 'OPTIONS',
    headers: { Origin, 'Access-Control-Request-Method': 'POST', 'Access-Control-Request-Headers': 'authorization,zelu-client-info' },
  });
  expect([response.status, response.headers.get('Access-Control-Allow-Origin')]).toEqual([status, allowed]);
});

it('refuses the next request of a route with the wanted code, and logs it', async () => {
  await journey.service.control('switch', { refuse: { route: 'POST /agent/todo-list', code: 123 } });
  const response = await fetch(`${journey.service.agent}agent/todo-list`, {
    method: 'POST',
    headers: { Origin: 'http://app.zelu.localhost' },
  });
  expect([response.status, await response.json()]).toMatchObject([200, { code: 123 }]);
  expect(await journey.service.control('requests')).toContainEqual(
    expect.objectContaining({ route: 'POST /agent/todo-list', status: 200, code: 123 }),
  );
});
