import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { sleep } from '../../common/time.ts';
import { toldAgent, writeAgent } from '../../tests/support/scripted-agent.ts';
import type { AgentHello, AgentListeningState } from './messages.ts';
import { AgentProcess, type AgentProcessOptions, agentEnvironment, waitFor } from './process.ts';

const OBSERVER: AgentHello = {
  type: 'hello',
  uid: '',
  features: { distributedAgent: false, meetingContext: true },
  meetingReadings: 'sdk',
};
const WORKER: AgentHello = {
  type: 'hello',
  uid: 'node',
  features: { distributedAgent: true, meetingContext: false },
  modelAccess: 'desktop-credentials',
};
const STATE: AgentListeningState = { listeningId: 7, recording: true, isThisDevice: true, paused: false, revision: 0, effectiveAtMs: 1 };
const CREDENTIAL = { apiKey: 'key', baseUrl: 'https://models.test/', userId: 1, expiresAt: 2, refreshAfter: 1 };

let directory: string;
let agents: AgentProcess[];
let warnings: string[];

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-agent-'));
  [agents, warnings] = [[], []];
  vi.spyOn(console, 'warn').mockImplementation((text, details) => {
    warnings.push([text, details?.reason].filter(Boolean).join(' '));
  });
});

afterEach(async () => {
  for (const agent of agents) agent.kill();
  await Promise.all(agents.map((agent) => agent.stop()));
  vi.restoreAllMocks();
  rmSync(directory, { recursive: true });
});

function run(script: string, options: Partial<AgentProcessOptions> = {}) {
  const bundle = writeAgent(directory, script);
  const onUnexpectedExit = vi.fn();
  const agent = new AgentProcess({ bundle, hello: OBSERVER, onUnexpectedExit, ...options });
  agents.push(agent);
  return { agent, onUnexpectedExit, start: () => agent.start(new AbortController().signal) };
}

const told = () => toldAgent(directory);
const untilTold = (...messages: object[]) => vi.waitFor(() => expect(told()).toEqual(messages), 10_000);

it('greets the agent, tells it of the session, takes its readings and ends it', async () => {
  const forwardMeetingReading = vi.fn();
  const { agent, onUnexpectedExit, start } = run(
    `on.hello = () => process.stdout.write(JSON.stringify(ready()) + '\\r\\n\\n');
    on['listening.state'] = ({ state }) => {
      const line = Buffer.from(JSON.stringify({ type: 'meeting.reading', listeningId: state.listeningId, reading: { speaker: 'Zoë' } }) + '\\n');
      const middle = line.indexOf(0xc3) + 1;
      process.stdout.write(line.subarray(0, middle));
      setTimeout(() => process.stdout.write(line.subarray(middle)), 50);
    };`,
    { forwardMeetingReading },
  );
  agent.setListeningState(STATE);
  await start();
  await vi.waitFor(
    () => expect(forwardMeetingReading).toHaveBeenCalledWith(expect.objectContaining({ reading: { speaker: 'Zoë' } })),
    10_000,
  );
  await agent.stop();
  expect(told()).toEqual([OBSERVER, { type: 'listening.state', state: STATE }, { type: 'shutdown', graceMs: 5000 }]);
  expect([onUnexpectedExit.mock.calls, warnings]).toEqual([[], []]);
  await agent.stop();
});

it.each<[string, string, AgentHello?]>([
  ['no JSON', `say(ready()); console.log('hello')`],
  ['something unknown', `say(ready(), { type: 'other' })`],
  ['a reading too early', `say({ type: 'meeting.reading', listeningId: 1, reading: {} })`],
  ['a reading without a session', `say(ready(), { type: 'meeting.reading', listeningId: 0, reading: {} })`],
  ['another name', `say(ready({ uid: 'other' }))`],
  ['more than it was asked for', `say(ready({ capabilities: ['jobs'] }))`],
  ['no readings', `say(ready({ hostCapabilities: ['listening.state'] }))`],
  ['no credentials', `say(worker({ hostCapabilities: [] }))`, WORKER],
  ['a request for credentials that it may not have', `say(ready(), { type: 'llm.credential.request', requestId: '1' })`],
  ['a job that it may not have', `say(ready(), { type: 'job.needs_approval', jobId: '1', kind: 'tool', summary: '' })`],
  ['an unknown event of its gateway', `say(ready(), { type: 'gateway.debug', event: 'other', details: {} })`],
  ['a line that is too long', `say(ready()); console.log(' '.repeat(1024 * 1024 + 1))`],
  ['a line without an end', `say(ready()); process.stdout.write(' '.repeat(1024 * 1024 + 1))`],
  ['the same request twice', `const request = { type: 'llm.credential.request', requestId: 'a' }; say(worker(), request, request)`, WORKER],
  [
    'too many requests',
    `say(worker(), ...Array.from({ length: 9 }, (_, at) => ({ type: 'llm.credential.request', requestId: String(at) })))`,
    WORKER,
  ],
])('ends an agent that says %s', async (_, script, hello = OBSERVER) => {
  const { onUnexpectedExit, start } = run(`on.hello = () => { ${script} };`, { hello, provideCredential: () => new Promise(() => {}) });
  await start().catch(() => {});
  await vi.waitFor(() => expect(warnings).toContainEqual(expect.stringMatching(/Process exited/)), 10_000);
  expect(warnings[0]).toMatch(/Process failed agent_protocol_failed/);
  expect(onUnexpectedExit).toHaveBeenCalledTimes(2);
});

it('takes the longest line that is allowed', async () => {
  const { agent, start } = run(`on.hello = () => { console.log(' '.repeat(1024 * 1024)); say(ready()); };`);
  await start();
  await agent.stop();
  expect(warnings).toEqual([]);
});

it('answers requests for credentials, each as it comes out', async () => {
  const answers: Record<string, () => Promise<typeof CREDENTIAL | undefined>> = {
    a: async () => CREDENTIAL,
    b: async () => undefined,
    c: () => Promise.reject(new Error('no')),
  };
  const left = Object.values(answers);
  const { agent, start } = run(
    `on.hello = () => say(worker(), ...['a', 'b', 'c'].map((requestId) => ({ type: 'llm.credential.request', requestId })));`,
    { hello: WORKER, provideCredential: () => left.shift()?.() ?? Promise.reject(new Error('too many')) },
  );
  await start();
  const answer = (requestId: string, rest: object) => ({ type: 'llm.credential.response', requestId, ...rest });
  await vi.waitFor(() => expect(told()).toHaveLength(4), 10_000);
  expect(told().slice(1)).toEqual(
    expect.arrayContaining([
      answer('a', { credential: CREDENTIAL }),
      answer('b', { credential: null, error: 'not_authenticated' }),
      answer('c', { credential: null, error: 'unavailable' }),
    ]),
  );
  await agent.stop();
  expect(
    told()
      .slice(-2)
      .map(({ type }) => type),
  ).toEqual(['llm.credential.invalidate', 'shutdown']);
});

it('lets the user decide on jobs, but tells an agent nothing that has said goodbye', async () => {
  const request = (jobId: string) => `{ type: 'job.needs_approval', jobId: '${jobId}', kind: 'tool', summary: '', detail: { a: 1 } }`;
  let allowLate = () => {};
  const { start } = run(
    `on.hello = () => say(worker(), ${request('now')}, ${request('late')}, ${request('broken')});
    on['job.approve'] = ({ jobId }) => jobId === 'broken' && say({ type: 'bye' });
    process.on('exit', () => fs.appendFileSync('told', '{"type":"end"}\\n'));`,
    {
      hello: WORKER,
      askApproval: async ({ jobId }) => {
        if (jobId === 'broken') throw new Error('no');
        if (jobId === 'late') await new Promise<void>((resolve) => (allowLate = resolve));
        return 'allow_once';
      },
    },
  );
  await start();
  const expected = [
    WORKER,
    { type: 'job.approve', jobId: 'now', decision: 'allow_once' },
    { type: 'job.approve', jobId: 'broken', decision: 'deny' },
    { type: 'end' },
  ];
  await untilTold(...expected);
  allowLate();
  await sleep(50);
  expect(told()).toEqual(expected);
});

it('kills an agent that does not end', async () => {
  const { agent, start } = run(`on.hello = () => say(ready()); on.shutdown = () => {}; process.on('SIGTERM', () => {});`, {
    shutdownTimeoutMs: 100,
  });
  await start();
  await agent.stop();
  expect(warnings).toEqual([expect.stringMatching(/Forcing/), expect.stringMatching(/without shutdown/)]);
});

it.each<[string, string, string?]>([
  ['ends', 'process.exit(3)', undefined],
  ['is not there', '', '/nowhere/node'],
])('reports an agent that %s before it is ready', async (_, script, executable) => {
  const { onUnexpectedExit, start } = run(script, { executable });
  await expect(start()).rejects.toThrow(/agent_(exited_before_ready|write_failed|spawn_failed|stdin_failed)/);
  await vi.waitFor(() => expect(onUnexpectedExit).toHaveBeenCalled(), 10_000);
});

it('tells the agent nothing of its own secrets', () => {
  expect(agentEnvironment({ PATH: '/bin', LANG: '', ZELU_SERVICE_SECRET: 'secret', NODE_OPTIONS: '--x' })).toEqual({
    PATH: '/bin',
    ZELU_AGENT_CONTROL: 'stdio',
    ZELU_PARENT_PID: String(process.pid),
  });
});

it('waits no longer than it may', async () => {
  const never = new Promise(() => {});
  await expect(waitFor(never, 1)).rejects.toThrow('agent_process_timeout');
  const cancel = new AbortController();
  const waiting = waitFor(never, 10_000, cancel.signal);
  cancel.abort(new Error('over'));
  await expect(waiting).rejects.toThrow('agent_operation_cancelled');
  await expect(waitFor(Promise.resolve(1), 10_000, cancel.signal)).rejects.toThrow('over');
});
