import { spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { request as httpRequest, type IncomingMessage } from 'node:http';
import { join } from 'node:path';
import { describe, expect, it, onTestFinished } from 'vitest';
import { GATEWAY_PATH, GatewayAnswer, GatewayRequest, SECRET_HEADER } from '../../../common/gateway.ts';
import { createZeluServerSdk } from '../../../common/server/sdk.ts';
import { RefreshAccessTokenError } from '../../../common/services/auth.ts';
import { Core, type NetworkFailure } from '../../../common/services/core.ts';
import { createZeluClient } from '../../../main/native/client.ts';
import { createNetwork } from '../../../platform/native/network.ts';
import { ZeluRuntime } from '../../../platform/native/runtime.ts';
import { createLocalService } from '../../../scripts/local-service.mjs';
import { signIn, startClient, storeSession } from '../../support/account.ts';
import { TestHome } from '../../support/application.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { TestService } from '../../support/service.ts';
import { until } from '../../support/wait.ts';

const journey = prepareJourneys({ withDesktop: false, withService: true, isContinued: true });

it('tells a stopped service, and goes on when it is there again with its data', async () => {
  const { WebSocket, fetchWithSystemProxy } = createNetwork(journey.service);
  const runtime = new ZeluRuntime('', '', journey.home.userData, 0, WebSocket, fetchWithSystemProxy);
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

  const [name] = readdirSync(journey.home.userData).filter((name) => name.startsWith('sdk-'));
  const log = readFileSync(join(journey.home.userData, name as string), 'utf8');
  expect(log.match(/ INFO Connected to the service$/gm)).toHaveLength(2);
  expect(log).toMatch(/^\S{24} WARN Core\.getVersion \{"status":"UNREACHABLE","milliseconds":\d+\}$/m);
});

it.each([
  ['no such service', 99, 1, [], 1],
  ['no such method', 1, 99, [], 2],
  ['bytes that can not be read', 1, 1, [0x0e], 3],
])('answers %s with its own status', async (_, serviceId, methodId, payload, status) => {
  const { WebSocket, fetchWithSystemProxy } = createNetwork(journey.service);
  const runtime = new ZeluRuntime('', '', journey.home.userData, 0, WebSocket, fetchWithSystemProxy);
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

it.each([
  'user/send_email_code',
  'user/login_email',
  'user/login_google',
  'user/login_apple',
  'user/login_apple/desktop/start',
  'user/login_apple/desktop/poll',
  'user/login_apple/desktop/cancel',
  'auth/refresh',
  'auth/logout',
])('lets no program sign in that only pretends to be a page: %s', async (path) => {
  const init = { method: 'POST', headers: { Origin: 'http://app.zelu.localhost' }, body: '{"email":"ada@example.com"}' };
  expect((await fetch(`${journey.service.api}${path}`, init)).status).toBe(403);
});

const megabyte = 1024 * 1024;

/** Says that it will send so many bytes, and waits for the answer without sending one. */
async function announce(bytes: number, headers: Record<string, string>): Promise<number | undefined> {
  const request = httpRequest(`${journey.service.agent}agent/todo-list`, {
    method: 'POST',
    headers: { ...headers, 'Content-Length': bytes },
  });
  request.on('error', () => {}).flushHeaders();
  const [response] = (await once(request, 'response')) as [IncomingMessage];
  request.destroy();
  return response.statusCode;
}

it('refuses a stranger, and who sends too much, before it reads what they send', async () => {
  expect(await announce(20 * megabyte, {})).toBe(403);
  expect(await announce(20 * megabyte, { Origin: 'http://app.zelu.localhost' })).toBe(401);
  const send = async (bytes: number) => {
    const body = new Blob(['{"refresh_token":"', 'x'.repeat(bytes), '"}']).stream();
    const init = { method: 'POST', headers: { [SECRET_HEADER]: journey.service.secret }, body, duplex: 'half' };
    return (await fetch(`${journey.service.api}auth/logout`, init)).status;
  };
  expect([await send(megabyte / 2), await send(2 * megabyte)]).toEqual([200, 413]);
});

it('goes on after messages that it can not read', async () => {
  const { WebSocket } = createNetwork(journey.service);
  const socket = new WebSocket(new URL(GATEWAY_PATH, journey.service.agent).href.replace('http', 'ws'));
  await once(socket, 'open');
  const call = { id: 7, ...{ serviceId: Core.serviceId, methodId: Core.methods.getVersion.id } };
  const bytes = (request: Partial<GatewayRequest>) => GatewayRequest.encode(GatewayRequest.create(request)).finish();
  for (const message of [Buffer.from([0x0a, 0xff]), bytes({ ...call, clientInfo: '{' }), bytes({ ...call, clientInfo: 'null' })]) {
    socket.send(message);
  }
  socket.send(bytes({ ...call, id: 8 }));
  const [answer] = (await once(socket, 'message')) as [Buffer];
  expect(GatewayAnswer.decode(answer)).toMatchObject({ id: 8, status: 0 });
  socket.close();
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

describe('on its data folder', () => {
  function prepareFolder(): TestHome {
    const home = new TestHome();
    onTestFinished(() => home.remove());
    mkdirSync(home.serviceData);
    return home;
  }

  /** Makes a small disk of the data folder, and answers how to change its size. */
  function mountSmallDisk({ serviceData }: TestHome, skip: (note: string) => never): (size: string) => boolean {
    const mount = (options: string) => spawnSync('mount', ['-t', 'tmpfs', '-o', options, 'tmpfs', serviceData]).status === 0;
    if (!mount('size=4m')) skip('needs the right to mount a small disk');
    // A service that has just ended may still hold it.
    onTestFinished(() => void spawnSync('umount', ['--lazy', serviceData]));
    return (size) => mount(`remount,size=${size}`);
  }

  it.each([
    ['that is damaged', (file: string) => writeFileSync(file, 'no database at all')],
    ['that can not be opened', (file: string) => mkdirSync(file)],
  ])('says in one line what to do about a database %s', async (_, spoil) => {
    const home = prepareFolder();
    const file = join(home.serviceData, 'service.db');
    spoil(file);
    const failure = await TestService.start(home).catch((failure: Error) => failure.message);
    expect(failure).toContain(`Zelu's database is damaged: ${file}. Put a copy in its place, or move`);
    expect(failure).not.toContain('\n');
  });

  it('takes new ports from below those of outgoing connections, and keeps them', async () => {
    const home = prepareFolder();
    const first = await TestService.start(home);
    const ports = JSON.parse(readFileSync(join(home.serviceData, 'ports.json'), 'utf8')) as Record<string, number>;
    expect(Math.max(...Object.values(ports))).toBeLessThan(32_768);
    await first.stop();
    const second = await TestService.start(home);
    expect([second.api, second.agent]).toEqual([first.api, first.agent]);
    await second.stop();
  });

  it('answers on a full disk only what it has stored, and goes on when there is room', async ({ skip }) => {
    const home = prepareFolder();
    const resize = mountSmallDisk(home, skip);
    const service = await TestService.start(home);
    const { client, shutdown } = await startClient(service, home.userData);
    onTestFinished(async () => {
      shutdown();
      await service.stop();
    });
    await signIn(client, service);
    const { tasks } = createZeluServerSdk({
      baseUrl: service.agent,
      fetch: createNetwork(service).fetchWithSystemProxy,
      tokenProvider: { getAccessToken: async () => (await client.auth.getAccessToken({})).accessToken },
    });
    const answered: string[] = [];
    let failures = 0;
    for (let each = 0; failures < 20; each++) {
      await tasks.createTodo({ content: `${each} ${'x'.repeat(each % 9000)}` }).then(
        ({ id_str }) => answered.push(id_str),
        () => failures++,
      );
    }
    const stored = async () => (await tasks.listTodos({ limit: 500 })).map(({ id_str }) => id_str).sort();
    expect(answered.length).toBeGreaterThan(10);
    expect(await stored()).toEqual(answered.sort());
    expect(resize('8m')).toBe(true);
    await tasks.createTodo({ content: 'there is room again' });
    expect(await stored()).toHaveLength(answered.length + 1);
  });

  it('lets its user in on a full disk, and says in one line when it has no room to begin', async ({ skip }) => {
    const home = prepareFolder();
    mountSmallDisk(home, skip);
    const fill = (name: string) => expect(() => writeFileSync(join(home.serviceData, name), Buffer.alloc(4 * megabyte))).toThrow('ENOSPC');
    const first = await TestService.start(home);
    await storeSession(first, home);
    await first.stop();
    fill('a');
    const service = await TestService.start(home);
    const { client, shutdown } = await startClient(service, home.userData);
    await client.auth.restoreSession({});
    const { accessToken } = await client.auth.getAccessToken({});
    expect((await client.auth.refreshAccessToken({ accessToken })).error).toBe(RefreshAccessTokenError.REFRESH_ACCESS_TOKEN_ERROR_OK);
    shutdown();
    await service.stop();
    // The next database would take over the room of the last one's log.
    for (const name of ['service.db', 'service.db-wal']) rmSync(join(home.serviceData, name), { force: true });
    fill('b');
    const failure = await TestService.start(home).catch((failure: Error) => failure.message);
    expect(failure).toBe(`There is no room left for Zelu's data in ${home.serviceData}. Make some, then start Zelu again.`);
  });
});

it('ends a service that hangs as it starts, when its launcher ends', async () => {
  const build = mkdtempSync(join(journey.home.directory, 'build-'));
  writeFileSync(join(build, 'service.js'), "process.on('message', () => {});");
  const service = createLocalService(build, 'production');
  const started = expect(service.start()).rejects.toThrow('ended at once');
  await service.stop();
  await started;
});
