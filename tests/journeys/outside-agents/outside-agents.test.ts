import { execFileSync } from 'node:child_process';
import { mkdirSync, readFileSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { storeSession } from '../../support/account.ts';
import { projectRoot } from '../../support/application.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { MEETING, storeSessionOf } from '../../support/meeting.ts';
import { AgentSignIn, MemoryAgent } from '../../support/memory-agent.ts';
import { isWritten } from '../../support/secrets.ts';
import { shoot } from '../../support/shots.ts';
import { until } from '../../support/wait.ts';

/** How agents outside of Zelu get to the user's memory, and lose it again. These tests build on each other. */

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
/** The user's own browser, and the file that names what Zelu gave it to open. */
let browser: Browser;
let addresses: string;
/** Where agents reach the memory. */
let memory: string;

const agents = <T>(ask: (agents: NonNullable<typeof window.zelu>['externalAgent'], given: string) => Promise<T>, given = ''): Promise<T> =>
  page.evaluate(`(${ask})(window.zelu.externalAgent, ${JSON.stringify(given)})`) as Promise<T>;

beforeAll(async () => {
  browser = await chromium.launch({ executablePath: process.env.ZELU_TEST_CHROMIUM, args: ['--no-sandbox'] });
  await storeSession(journey.service, journey.home);
  const programs = join(journey.home.directory, 'programs');
  mkdirSync(programs);
  symlinkSync(join(projectRoot, 'tests', 'support', 'browser.sh'), join(programs, 'xdg-open'));
  addresses = join(journey.home.directory, 'addresses');
  page = await journey.start({ PATH: `${programs}:${process.env.PATH}`, JOURNEY_ADDRESSES: addresses }).page();
  await page.getByRole('main', { name: 'Zelu shell' }).waitFor();
  await storeSessionOf(journey.service, MEETING);
});
afterAll(() => browser.close());

/** A link of the page that an agent has opened in the browser. */
async function readHandoff(address: string): Promise<string> {
  const visitor = await browser.newPage({ viewport: { width: 560, height: 640 } });
  await visitor.goto(address);
  await shoot(visitor, 'agent-handover');
  const link = await visitor.getByRole('link', { name: 'Continue in Zelu' }).getAttribute('href');
  await visitor.close();
  return new URL(link ?? '').searchParams.get('request') ?? '';
}

/** Opens in the browser what Zelu has given it last. */
async function followHandBack(): Promise<void> {
  const visitor = await browser.newPage();
  await visitor.goto(readFileSync(addresses, 'utf8').trim().split('\n').at(-1) ?? '');
  await visitor.close();
}

/** As an agent asks that has no client for it. */
async function ask(path: string, fields: Record<string, string | string[]>, headers = {}): Promise<Record<string, string>> {
  const body = path === 'register' ? JSON.stringify(fields) : new URLSearchParams(fields as Record<string, string>);
  const answer = await fetch(new URL(`/oauth/${path}`, memory), { method: 'POST', body, headers });
  return answer.json();
}

it('lets an agent in with a key, tells what it did, and locks it out again', async () => {
  const created = await agents((api) => api.createMcpKey({ name: 'My agent', lifetime: { kind: 'days', days: 7 } }));
  if (!created.ok) throw new Error(created.message);
  const { key, apiKey, mcpUrl } = created.value;
  memory = mcpUrl;
  const agent = await new MemoryAgent().connect(mcpUrl, apiKey);
  expect(await agent.tools()).toEqual(['zelu_search_memory', 'zelu_get_memory']);

  const recap = await until(
    async () => (await agent.search('contract developer')).find(({ ref_id }) => ref_id.startsWith('recap/')),
    'the recap',
  );
  expect(recap.text).toMatch(/candidate/i);
  expect(await agent.read(recap.ref_id)).toContain(recap.text);
  const said = (await agent.search('agency invoice late')).find(({ ref_id }) => ref_id.startsWith('session/'));
  expect((await agent.read(said?.ref_id ?? '')).split('\n')).toHaveLength(MEETING.length);

  const history = await agents((api) => api.listMcpAccessHistory());
  const by = { keyId: key.keyId, result: 'ok' };
  expect(history).toMatchObject({ ok: true });
  expect('value' in history && history.value.slice(0, 2)).toMatchObject([
    { ...by, operation: 'get', refIds: [said?.ref_id], itemCount: 1 },
    { ...by, operation: 'search' },
  ]);
  expect(JSON.stringify(history)).not.toMatch(/contract|invoice/);

  expect(await agents((api, id) => api.revokeMcpKey(id), key.keyId)).toMatchObject({ ok: true, value: { status: 'revoked' } });
  await expect(agent.search('contract')).rejects.toMatchObject({ code: 401 });
  expect(isWritten(journey, apiKey)).toBe(false);
});

it('asks the user in Zelu about an agent that signs in without a key', async () => {
  const signIn = await AgentSignIn.prepare();
  journey.endsWith(() => signIn.close());
  await signIn.begin(memory);
  const handoff = await readHandoff(signIn.page);
  const { host: destination } = new URL(signIn.redirectUrl);
  expect(await agents((api, handoff) => api.getAgentSignIn(handoff), handoff)).toMatchObject({
    ok: true,
    value: { agentName: 'Journey agent', scopes: [{ scope: 'memory.read' }], fromLink: false, destination },
  });
  const approve = () => agents((api, handoff) => api.decideAgentSignIn(handoff, true), handoff);
  expect(await approve()).toEqual({ ok: true, value: { handBack: 'opened' } });
  expect(await approve()).toMatchObject({ ok: false, reason: 'not-found' });
  await followHandBack();
  expect([handoff, signIn.answer?.code ?? handoff].filter((secret) => isWritten(journey, secret))).toEqual([]);
  await signIn.finish(memory);
  const agent = await new MemoryAgent().connectSignedIn(memory, signIn);
  expect((await agent.search('taxi airport')).length).toBeGreaterThan(0);

  const connections = await agents((api) => api.listConnections());
  const own = 'value' in connections ? connections.value[0] : undefined;
  expect(own).toMatchObject({ kind: 'oauth', name: 'Journey agent', status: 'active', expiresAt: null });
  await agents((api, id) => api.endConnection(id), own?.connectionId);
  await expect(agent.search('taxi')).rejects.toThrow();
});

it('sends the browser back with a refusal, and lets sign-ins run out', async () => {
  const signIn = await AgentSignIn.prepare();
  journey.endsWith(() => signIn.close());
  await signIn.begin(memory);
  const denied = await readHandoff(signIn.page);
  expect(await agents((api, handoff) => api.decideAgentSignIn(handoff, false), denied)).toMatchObject({ value: { handBack: 'opened' } });
  await followHandBack();
  expect(signIn.answer).toMatchObject({ error: 'access_denied' });

  const late = await readHandoff(signIn.page);
  await journey.service.control('expire-agent-codes', {});
  expect(await agents((api, handoff) => api.getAgentSignIn(handoff), late)).toMatchObject({ ok: false, reason: 'not-found' });
});

it('connects an agent by the code that it shows, and lets nobody guess codes', async () => {
  const { client_id = '' } = await ask('register', { client_name: 'Terminal' });
  const begun = await ask('device', { client_id });
  const collect = () =>
    ask('token', { grant_type: 'urn:ietf:params:oauth:grant-type:device_code', client_id, device_code: begun.device_code ?? '' });
  expect(await collect()).toEqual({ error: 'authorization_pending' });
  expect(await agents((api, code) => api.lookupAgentCode(code), begun.user_code)).toMatchObject({ value: { agentName: 'Terminal' } });
  const connect = (code?: string) => agents((api, code) => api.connectAgentCode(code), code);
  expect(await connect(begun.user_code)).toMatchObject({ ok: true });
  expect(await connect(begun.user_code)).toMatchObject({ ok: false, reason: 'invalid-code' });
  const { access_token: token = '' } = await collect();
  expect(await collect()).toEqual({ error: 'invalid_grant' });
  expect((await (await new MemoryAgent().connect(memory, token)).search('hotel')).length).toBeGreaterThan(0);

  for (let attempt = 4; attempt <= 10; attempt++) expect(await connect('AAAA-AAAA')).toMatchObject({ reason: 'invalid-code' });
  expect(await connect('AAAA-AAAA')).toMatchObject({ ok: false, reason: 'rate-limited' });
});

it('gives an agent with a command line all it needs in one message', async () => {
  const create = async () => {
    const created = await agents((api) => api.createConnectCode('other'));
    return 'value' in created ? created.value.message : '';
  };
  const run = (command = '') => JSON.parse(execFileSync('sh', ['-c', command], { encoding: 'utf8' }));
  const [old, message] = [await create(), await create()];
  const commandsOf = (text: string) => text.split('\n').filter((line) => line.startsWith('curl '));
  expect(run(commandsOf(old)[0])).toEqual({ error: 'invalid_grant' });
  const [first, second] = commandsOf(message);
  const { access_token } = run(first);
  const answer = run(second?.replace('ACCESS_TOKEN', access_token).replace('WORDS', 'passport airport'));
  expect(answer.result.content[0].text).toMatch(/passport/);
});

it('keeps web pages out, and disconnects everything at once', async () => {
  const visitor = await fetch(memory, { method: 'POST', headers: { Origin: 'https://example.com' }, body: '{}' });
  expect(visitor.status).toBe(403);
  await agents((api) => api.createMcpKey({ name: 'Another' }));
  const disconnect = () => agents((api) => api.disconnectAllAgents());
  expect(await disconnect()).toEqual({ ok: true, value: { connectionsEnded: 2, keysRevoked: 1 } });
  expect(await disconnect()).toEqual({ ok: true, value: { connectionsEnded: 0, keysRevoked: 0 } });
});
