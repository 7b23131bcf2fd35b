import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Listeners } from '../../common/concurrency/listeners.ts';
import type { AuthUserInfo, SignInState } from '../../common/sign-in.ts';
import { toldAgent, writeAgent } from '../../tests/support/scripted-agent.ts';
import { DistributedAgentRuntime, type DistributedAgentRuntimeOptions } from './runtime.ts';

const stateOf = (id?: number, isValidating = false): SignInState => ({
  isValidating,
  isLoading: false,
  userinfo: id === undefined ? null : ({ id } as AuthUserInfo),
});

let directory: string;
let state: SignInState;
let changes: Listeners<[SignInState]>;
let runtime: DistributedAgentRuntime | undefined;
let prepare: ReturnType<typeof vi.fn<(signal: AbortSignal) => Promise<ReturnType<typeof writeAgent>>>>;
let phases: string[];
let delays: number[];

const signIn = (next: SignInState) => {
  state = next;
  changes.emit(next);
};

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'info').mockImplementation(() => {});
  directory = mkdtempSync(join(tmpdir(), 'zelu-runtime-'));
  const bundle = writeAgent(directory);
  state = stateOf();
  changes = new Listeners<[SignInState]>(() => {});
  prepare = vi.fn(async () => bundle);
  [phases, delays] = [[], []];
  // Whoever waits so long for the next start needn't here.
  const { setTimeout: plain } = globalThis;
  vi.spyOn(globalThis, 'setTimeout').mockImplementation(((run: () => void, ms = 0) => {
    const isRetry = [5000, 10_000, 20_000, 40_000, 60_000].includes(ms);
    if (isRetry) delays.push(ms);
    return plain(run, isRetry ? 0 : ms);
  }) as typeof setTimeout);
});

afterEach(async () => {
  await runtime?.dispose();
  vi.restoreAllMocks();
  rmSync(directory, { recursive: true });
});

function begin(options: Partial<DistributedAgentRuntimeOptions> = {}): DistributedAgentRuntime {
  const created = new DistributedAgentRuntime({
    userDataDirectory: '/data',
    auth: {
      getState: () => state,
      subscribe: (listener) => changes.add(listener),
      getAccessToken: async () => 'token',
      refreshAccessToken: async () => null,
    },
    serverConfig: { apiBaseUrl: 'http://127.0.0.1:1/', storageScopeId: 'scope' },
    fetch: async () => new Response(null, { status: 500 }),
    bundles: { prepare, release: async () => {} },
    onChanged: () => phases.push(created.getPhase()),
    ...options,
  });
  runtime = created;
  created.activate();
  return created;
}

const untilPhase = (phase: string) => vi.waitFor(() => expect(runtime?.getPhase()).toBe(phase), 10_000);
const homes = () => toldAgent(directory).flatMap(({ paths }) => (paths ? [paths.home] : []));

it('runs while somebody is signed in, for each user anew', async () => {
  begin();
  signIn(stateOf(1, true));
  expect(runtime?.getPhase()).toBe('stopped');
  signIn(stateOf(1));
  await untilPhase('running');
  signIn(stateOf(2));
  await vi.waitFor(() => expect(homes()).toHaveLength(2), 10_000);
  await untilPhase('running');
  signIn(stateOf());
  await untilPhase('stopped');
  expect(homes()).toEqual([1, 2].map((user) => join('/data/DistributedAgent/data/scope/meetings', String(user))));
  expect(phases).toEqual(['starting', 'running', 'stopping', 'stopped', 'starting', 'running', 'stopping', 'stopped']);
});

it('waits longer after each start that fails, until one succeeds', async () => {
  const bundle = await prepare(new AbortController().signal);
  prepare.mockImplementation(async () => {
    if (prepare.mock.calls.length < 7) throw new Error('bundle_manifest_failed');
    return bundle;
  });
  state = stateOf(1);
  begin();
  await untilPhase('running');
  expect(delays).toEqual([10_000, 20_000, 40_000, 60_000, 60_000]);
});

it('starts an agent again that has ended or said something wrong', async () => {
  writeAgent(
    directory,
    `on.hello = () => { say(ready()); if (toldOnce()) setTimeout(() => console.log('hello'), 50); };
    const toldOnce = () => fs.readFileSync('told', 'utf8').split('\\n').length === 2;`,
  );
  state = stateOf(1);
  begin();
  await vi.waitFor(() => expect(phases).toEqual(['starting', 'running', 'failed', 'stopped', 'starting', 'running']), 10_000);
  expect(delays).toEqual([5000]);
});

it('gives up a start when it is suspended, and starts only when it is activated again', async () => {
  const bundle = await prepare(new AbortController().signal);
  prepare.mockImplementationOnce((signal) => new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason))));
  state = stateOf(1);
  const suspended = begin();
  await vi.waitFor(() => expect(prepare).toHaveBeenCalledTimes(2));
  await suspended.suspend();
  signIn(stateOf(1));
  expect([phases, delays]).toEqual([['starting', 'stopping', 'stopped'], []]);
  prepare.mockResolvedValue(bundle);
  suspended.activate();
  await untilPhase('running');
});

it('kills an agent that only observes when Zelu quits and it does not end', async () => {
  writeAgent(directory, 'on.shutdown = () => {};');
  state = stateOf(1);
  const hanging = begin();
  await untilPhase('running');
  const begun = performance.now();
  await hanging.dispose();
  expect(performance.now() - begun).toBeLessThan(5000);
});

it('runs jobs where the files of the user are synchronised', async () => {
  writeAgent(directory, `on.hello = () => say(worker(), { type: 'llm.credential.request', requestId: 'a' });`);
  const fileSync = { start: vi.fn(async () => ({ nodeId: 'node', rootPath: '/mirror' })), stop: vi.fn(async () => {}) };
  state = stateOf(7);
  const working = begin({ fileSync });
  await untilPhase('running');
  expect(working.getNodeId()).toBe('node');
  await vi.waitFor(() => expect(toldAgent(directory)).toHaveLength(2), 10_000);
  const home = '/data/DistributedAgent/data/scope/node';
  expect(toldAgent(directory)).toMatchObject([
    {
      uid: 'node',
      bucket: 'zelu-u7',
      features: { distributedAgent: true, meetingContext: false },
      paths: { home: `${home}/home`, work: `${home}/work`, mirror: '/mirror', roots: [] },
      modelAccess: 'desktop-credentials',
      policies: { 'shell.run': 'allow' },
    },
    { type: 'llm.credential.response', error: 'unavailable' },
  ]);
  fileSync.stop.mockRejectedValueOnce(new Error('busy'));
  await working.stop();
  expect([working.getPhase(), working.getNodeId()]).toEqual(['failed', undefined]);
  await working.stop();
  expect([phases.at(-1), fileSync.stop.mock.calls.length]).toEqual(['stopped', 2]);
});
