import { type ChildProcessWithoutNullStreams, spawn } from 'node:child_process';
import { SerialQueue } from '../../common/concurrency/serial-queue.ts';
import { createLogger } from '../../common/logger.ts';
import { abortable, withTimeLimit } from '../../common/time.ts';
import { isPackaged } from '../shell/identity.ts';
import type { PreparedBundle } from './bundles.ts';
import {
  type AgentHello,
  type AgentListeningState,
  type AgentMessage,
  type AgentReady,
  type ApprovalRequest,
  type MeetingReadingMessage,
  type ModelCredential,
  parseAgentMessage,
} from './messages.ts';

const logger = createLogger('main');
const gatewayLogger = createLogger('agent-gateway');

const MAX_LINE_LENGTH = 1024 * 1024;
const HANDSHAKE_TIMEOUT_MS = 15_000;
const SHUTDOWN_GRACE_MS = 5000;
const SHUTDOWN_TIMEOUT_MS = 8000;
const MAX_CREDENTIAL_REQUESTS = 8;

/** All that the agent learns of the application's environment, which also holds the secret of the local service. */
const PASSED_VARIABLES = [
  ...['PATH', 'HOME', 'USER', 'SHELL', 'LANG', 'LC_ALL', 'TMPDIR', 'TMP', 'TEMP'],
  ...['SystemRoot', 'USERPROFILE', 'APPDATA', 'LOCALAPPDATA', 'COMSPEC', 'PATHEXT'],
];

export type ApprovalDecision = 'allow_once' | 'deny';

export interface AgentProcessOptions {
  readonly bundle: PreparedBundle;
  readonly hello: AgentHello;
  /** The agent has ended or failed, though nobody has stopped it. May come twice. */
  readonly onUnexpectedExit: () => void;
  /** What runs the agent's script. */
  readonly executable?: string;
  readonly provideCredential?: ((signal: AbortSignal) => Promise<ModelCredential | undefined>) | undefined;
  readonly forwardMeetingReading?: ((message: MeetingReadingMessage) => void) | undefined;
  readonly askApproval?: ((request: ApprovalRequest) => Promise<ApprovalDecision>) | undefined;
  readonly shutdownTimeoutMs?: number;
}

/** Writes how the agent's gateway is doing, which only developers want to know. */
export function debugGateway(event: string, details: object): void {
  if (!isPackaged) gatewayLogger.debug(event, details);
}

export const agentEnvironment = (env: NodeJS.ProcessEnv = process.env): NodeJS.ProcessEnv => ({
  ...Object.fromEntries(PASSED_VARIABLES.flatMap((name) => (env[name] ? [[name, env[name]]] : []))),
  ZELU_AGENT_CONTROL: 'stdio',
  ZELU_PARENT_PID: String(process.pid),
});

/** The promise's outcome, unless it takes too long or the signal aborts. */
export async function waitFor<T>(promise: Promise<T>, timeoutMs: number, signal = new AbortController().signal): Promise<T> {
  signal.throwIfAborted();
  const cancelled = abortable(promise, signal, () => new Error('agent_operation_cancelled'));
  return withTimeLimit(cancelled, timeoutMs, () => new Error('agent_process_timeout'));
}

/** One run of the local agent, from its start to its end. */
export class AgentProcess {
  readonly #options: AgentProcessOptions;
  readonly #child: ChildProcessWithoutNullStreams;
  /** The agent may be told and asked things, until it says goodbye, fails, is stopped or ends. */
  readonly #scope = new AbortController();
  readonly #writes = new SerialQueue();
  readonly #ready: Promise<void>;
  readonly #closed: Promise<void>;
  readonly #credentialRequests = new Set<string>();
  #settleReady: (failure?: Error) => void = () => {};
  #unfinishedLine = '';
  #isExitExpected = false;
  #hasFailed = false;
  #saidBye = false;
  #isInitialized = false;
  #sendsReadings = false;
  #listeningState: AgentListeningState | undefined;

  constructor(options: AgentProcessOptions) {
    this.#options = options;
    const { bundle, executable = process.execPath } = options;
    this.#ready = new Promise((resolve, reject) => {
      this.#settleReady = (failure) => (failure ? reject(failure) : resolve());
    });
    // Where nobody waits for it, its failure is no news.
    this.#ready.catch(() => {});
    const child = spawn(executable, [bundle.entry], { cwd: bundle.directory, env: agentEnvironment(), stdio: 'pipe', windowsHide: true });
    this.#child = child;
    // A character may come in two pieces.
    child.stdout.setEncoding('utf8').on('data', (text: string) => this.#read(text));
    child.stderr.resume();
    child.stdin.on('error', () => this.#fail('agent_stdin_failed'));
    child.on('error', () => this.#fail('agent_spawn_failed'));
    this.#closed = new Promise((resolve) => {
      child.once('close', (code, signal) => {
        this.#end(code, signal);
        resolve();
      });
    });
  }

  /** Resolves when the agent is ready for what it was greeted with. */
  async start(signal: AbortSignal): Promise<void> {
    signal.throwIfAborted();
    const ready = waitFor(this.#ready, HANDSHAKE_TIMEOUT_MS, signal);
    await Promise.all([this.#write(this.#options.hello), ready]);
    if (this.#hasExited) throw new Error('agent_exited_before_ready');
  }

  /** Lets the agent finish its work, within limits. Resolves when it has ended. */
  async stop(): Promise<void> {
    const { shutdownTimeoutMs = SHUTDOWN_TIMEOUT_MS } = this.#options;
    this.#isExitExpected = true;
    this.revokeCredentials();
    if (this.#hasExited) return this.#closed;
    try {
      // Who has said goodbye already only needs time.
      if (!this.#saidBye) await waitFor(this.#write({ type: 'shutdown', graceMs: SHUTDOWN_GRACE_MS }), shutdownTimeoutMs);
      await waitFor(this.#closed, shutdownTimeoutMs);
    } catch {
      logger.warn('[distributed-agent] Forcing process shutdown');
      this.kill();
      await waitFor(this.#closed, shutdownTimeoutMs);
    }
  }

  kill(): void {
    this.#child.kill('SIGKILL');
  }

  setListeningState(state: AgentListeningState): void {
    this.#listeningState = state;
    if (this.#sendsReadings && !this.#isOver) this.#send({ type: 'listening.state', state });
  }

  revokeCredentials(): void {
    if (this.#isOver) return;
    this.#scope.abort();
    if (this.#isInitialized && this.#options.hello.modelAccess && !this.#saidBye) this.#send({ type: 'llm.credential.invalidate' });
  }

  get #isOver(): boolean {
    return this.#scope.signal.aborted;
  }

  get #hasExited(): boolean {
    return this.#child.exitCode !== null || this.#child.signalCode !== null;
  }

  #end(code: number | null, signal: string | null): void {
    this.#scope.abort();
    this.#settleReady(new Error('agent_exited_before_ready'));
    if (!this.#isExitExpected) {
      logger.warn('[distributed-agent] Process exited', { code, signal });
      this.#options.onUnexpectedExit();
    } else if (!this.#saidBye) logger.warn('[distributed-agent] Process closed without shutdown acknowledgement');
  }

  #fail(reason: string): void {
    if (this.#hasFailed) return;
    this.#hasFailed = true;
    this.#scope.abort();
    logger.warn('[distributed-agent] Process failed', { reason });
    this.#settleReady(new Error(reason));
    this.#child.kill('SIGTERM');
    if (!this.#isExitExpected) this.#options.onUnexpectedExit();
  }

  // What it is told

  /** Rejects when the agent can't be reached. What the signal has overtaken isn't written any more. */
  #write(message: object, signal?: AbortSignal): Promise<void> {
    return this.#writes.run(
      () =>
        new Promise((resolve, reject) => {
          if (signal?.aborted) return resolve();
          this.#child.stdin.write(`${JSON.stringify(message)}\n`, (failure) =>
            failure ? reject(new Error('agent_write_failed')) : resolve(),
          );
        }),
    );
  }

  #send(message: object, signal?: AbortSignal): void {
    this.#write(message, signal).catch(() => this.#fail('agent_write_failed'));
  }

  // What it says

  #read(text: string): void {
    if (this.#hasFailed) return;
    const lines = (this.#unfinishedLine + text).split('\n');
    this.#unfinishedLine = lines.pop() ?? '';
    try {
      for (const line of lines) {
        checkLength(line);
        const message = line.trim();
        if (message) this.#take(parseAgentMessage(message));
      }
      checkLength(this.#unfinishedLine);
    } catch {
      this.#fail('agent_protocol_failed');
    }
  }

  #take(message: AgentMessage): void {
    const { hello, forwardMeetingReading } = this.#options;
    switch (message.type) {
      case 'ready':
        return this.#greet(message);
      case 'llm.credential.request':
        if (!hello.modelAccess) throw new Error('agent_credential_request_unexpected');
        return this.#requestCredential(message.requestId);
      case 'meeting.reading':
        if (!this.#sendsReadings) throw new Error('agent_meeting_reading_unexpected');
        if (!this.#isOver) forwardMeetingReading?.(message);
        return;
      case 'gateway.debug':
        return debugGateway(message.event, message.details);
      case 'job.needs_approval':
        if (!hello.features.distributedAgent) throw new Error('agent_approval_unexpected');
        void this.#answerApproval(message);
        return;
      case 'bye':
        this.#scope.abort();
        this.#saidBye = true;
        this.#child.stdin.end();
    }
  }

  /** Checks that the agent can do exactly what it was asked for. */
  #greet({ uid, capabilities, features, hostCapabilities = [] }: AgentReady): void {
    const { hello } = this.#options;
    const has = (capability: string) => hostCapabilities.includes(capability);
    if (uid !== hello.uid) throw new Error('agent_identity_mismatch');
    if (hello.modelAccess && !has('llm.credentials')) throw new Error('agent_credential_protocol_unsupported');
    const { distributedAgent, meetingContext } = hello.features;
    const hasMore = !distributedAgent && (capabilities.length > 0 || has('llm.credentials'));
    if (features.distributedAgent !== distributedAgent || features.meetingContext !== meetingContext || hasMore)
      throw new Error('agent_features_mismatch');
    const sendsReadings = hello.meetingReadings === 'sdk' && has('meeting.readings');
    if (meetingContext && !(sendsReadings && has('listening.state'))) throw new Error('agent_meeting_readings_protocol_unsupported');
    this.#sendsReadings = sendsReadings;
    this.#isInitialized = true;
    if (this.#listeningState) this.setListeningState(this.#listeningState);
    this.#settleReady();
  }

  #requestCredential(requestId: string): void {
    if (this.#isOver) return;
    const requests = this.#credentialRequests;
    if (!this.#isInitialized || requests.has(requestId) || requests.size >= MAX_CREDENTIAL_REQUESTS)
      throw new Error('agent_credential_request_unexpected');
    requests.add(requestId);
    void this.#provideCredential(requestId).finally(() => requests.delete(requestId));
  }

  async #provideCredential(requestId: string): Promise<void> {
    const { signal } = this.#scope;
    const answer = await this.#findCredential(signal);
    await this.#write({ type: 'llm.credential.response', requestId, ...answer }, signal).catch(() => this.#fail('agent_write_failed'));
  }

  async #findCredential(signal: AbortSignal): Promise<object> {
    try {
      const credential = await this.#options.provideCredential?.(signal);
      return credential ? { credential } : { credential: null, error: 'not_authenticated' };
    } catch {
      return { credential: null, error: 'unavailable' };
    }
  }

  async #answerApproval(request: ApprovalRequest): Promise<void> {
    if (this.#isOver || !this.#isInitialized) return;
    const { askApproval = async () => 'deny' } = this.#options;
    const decision = await askApproval(request).catch(() => 'deny');
    if (this.#isOver || this.#hasExited) return;
    this.#send({ type: 'job.approve', jobId: request.jobId, decision }, this.#scope.signal);
  }
}

function checkLength(line: string): void {
  if (line.length > MAX_LINE_LENGTH) throw new Error('agent_message_too_large');
}
