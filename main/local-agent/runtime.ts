import { join } from 'node:path';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { SerialQueue } from '../../common/concurrency/serial-queue.ts';
import { createLogger } from '../../common/logger.ts';
import type { SignInState } from '../../common/sign-in.ts';
import { desktopDeviceName } from '../shell/client-info.ts';
import { isPackaged } from '../shell/identity.ts';
import type { ServerRuntimeConfig } from '../shell/server-config.ts';
import type { AuthManager } from '../sign-in/manager.ts';
import { agentBundleManifestUrl, BundleManager } from './bundles.ts';
import type { AgentContextBridge } from './context.ts';
import { AgentCredentialBroker, type AgentCredentialBrokerOptions } from './credentials.ts';
import type { AgentHello } from './messages.ts';
import { AgentProcess, type AgentProcessOptions } from './process.ts';

const logger = createLogger('main');

const FIRST_RETRY_MS = 5000;
const LONGEST_RETRY_MS = 60_000;
/** Zelu is about to end, and an agent that only observes meetings has nothing to save. */
const OBSERVER_PATIENCE_MS = 2000;

const POLICIES = ['sys.info', 'fs.index', 'fs.search', 'fs.read', 'shell.run', 'agentic', 'browser.use'];

export type AgentPhase = 'stopped' | 'starting' | 'running' | 'stopping' | 'failed';

/** Where the agent's jobs find the user's synchronised files. */
export interface FileSyncSource {
  start(): Promise<{ readonly nodeId: string; readonly rootPath: string }>;
  stop(): Promise<void>;
}

export interface DistributedAgentRuntimeOptions extends Pick<AgentCredentialBrokerOptions, 'fetch' | 'clientInfo'> {
  readonly userDataDirectory: string;
  /** With it, the agent also runs jobs for the user. Without it, it only observes meetings. */
  readonly fileSync?: FileSyncSource;
  readonly auth: Pick<AuthManager, 'getState' | 'subscribe' | 'getAccessToken' | 'refreshAccessToken'>;
  readonly serverConfig: Pick<ServerRuntimeConfig, 'apiBaseUrl' | 'storageScopeId'>;
  readonly onChanged?: () => void;
  readonly context?: AgentContextBridge;
  readonly askApproval?: AgentProcessOptions['askApproval'];
  readonly bundles?: Pick<BundleManager, 'prepare' | 'release'>;
}

/** Keeps one local agent running while somebody is signed in. */
export class DistributedAgentRuntime {
  readonly #options: DistributedAgentRuntimeOptions;
  readonly #bundles: Pick<BundleManager, 'prepare' | 'release'>;
  readonly #dataDirectory: string;
  readonly #credentials: AgentCredentialBroker | undefined;
  /** Starts, recoveries and stops, one after another. */
  readonly #operations = new SerialQueue();
  readonly #unsubscribeAuth: Disposer;
  #phase: AgentPhase = 'stopped';
  /** Of the start that is under way, and of the update that came with it. */
  #starting: AbortController | undefined;
  #child: AgentProcess | undefined;
  #isDisposed = false;
  #userId: number | undefined;
  #nodeId: string | undefined;
  #isAutomatic = false;
  #retry: NodeJS.Timeout | undefined;
  #retryDelay = FIRST_RETRY_MS;

  constructor(options: DistributedAgentRuntimeOptions) {
    const { userDataDirectory, fileSync, auth, serverConfig, fetch, clientInfo } = options;
    const { apiBaseUrl } = serverConfig;
    const rootDirectory = join(userDataDirectory, 'DistributedAgent');
    this.#options = options;
    this.#bundles = options.bundles ?? new BundleManager({ rootDirectory, manifestUrl: agentBundleManifestUrl(apiBaseUrl), fetch });
    this.#dataDirectory = join(rootDirectory, 'data');
    this.#credentials = fileSync && new AgentCredentialBroker({ auth, apiBaseUrl, fetch, clientInfo });
    this.#userId = auth.getState().userinfo?.id;
    this.#unsubscribeAuth = auth.subscribe((state) => this.#followUser(state));
  }

  getPhase(): AgentPhase {
    return this.#phase;
  }

  getNodeId(): string | undefined {
    return this.#nodeId;
  }

  /** From now on the agent starts whenever it can. */
  activate(): void {
    if (this.#isDisposed) return;
    this.#isAutomatic = true;
    if (this.#canStart) void this.start();
  }

  /** Resolves when the agent has ended. It doesn't start again before `activate`. */
  async suspend(): Promise<void> {
    this.#isAutomatic = false;
    this.#cancelRetry();
    const impatience = this.#options.fileSync ? undefined : setTimeout(() => this.#child?.kill(), OBSERVER_PATIENCE_MS);
    await this.stop();
    clearTimeout(impatience);
  }

  async dispose(): Promise<void> {
    this.#isDisposed = true;
    this.#unsubscribeAuth();
    await this.suspend();
    this.#options.context?.dispose();
  }

  /** Resolves when all that was begun has ended, as `stop` does. */
  start(): Promise<void> {
    const userId = this.#userId;
    if (this.#isDisposed || this.#phase !== 'stopped' || userId === undefined) return this.#operations.idle();
    const starting = new AbortController();
    this.#starting = starting;
    this.#setPhase('starting');
    return this.#operations.run(() => this.#start(userId, starting.signal));
  }

  stop(): Promise<void> {
    const isStopped = this.#phase === 'stopped' && this.#nodeId === undefined;
    if (this.#phase === 'stopping' || isStopped) return this.#operations.idle();
    this.#starting?.abort();
    this.#child?.revokeCredentials();
    this.#credentials?.reset();
    this.#nodeId = undefined;
    this.#setPhase('stopping');
    return this.#operations.run(async () => {
      const isReleased = await this.#release({ endsFileSync: true });
      if (isReleased) logger.info('[distributed-agent] Stopped');
      this.#setPhase(isReleased ? 'stopped' : 'failed');
    });
  }

  // When it starts by itself

  get #canStart(): boolean {
    const { isLoading, isValidating, userinfo } = this.#options.auth.getState();
    return this.#isAutomatic && !this.#isDisposed && !isLoading && !isValidating && userinfo !== null && this.#phase === 'stopped';
  }

  #scheduleStart(delay = this.#retryDelay): void {
    if (!this.#canStart || this.#retry) return;
    this.#retry = setTimeout(() => {
      this.#retry = undefined;
      if (this.#canStart) void this.start();
    }, delay).unref();
  }

  #cancelRetry(): void {
    clearTimeout(this.#retry);
    this.#retry = undefined;
  }

  #setPhase(phase: AgentPhase): void {
    this.#phase = phase;
    this.#options.onChanged?.();
    this.#scheduleStart();
  }

  #followUser({ userinfo }: SignInState): void {
    const userId = userinfo?.id;
    if (userId === this.#userId) return this.#scheduleStart(0);
    this.#userId = userId;
    this.#child?.revokeCredentials();
    this.#credentials?.reset();
    void this.stop().then(() => this.#scheduleStart(0));
  }

  // The steps, each of which waits for the one before

  async #start(userId: number, signal: AbortSignal): Promise<void> {
    const { context, fileSync, askApproval } = this.#options;
    const credentials = this.#credentials;
    let stage = 'file-sync';
    try {
      signal.throwIfAborted();
      const hello = await this.#createHello(userId, signal);
      signal.throwIfAborted();
      stage = 'bundle';
      const bundle = await this.#bundles.prepare(signal);
      signal.throwIfAborted();
      stage = 'handshake';
      const child = new AgentProcess({
        bundle,
        hello,
        onUnexpectedExit: () => this.#recoverChild(),
        provideCredential: credentials && ((caller) => credentials.request(caller)),
        forwardMeetingReading: context?.forwardMeetingReading,
        askApproval: fileSync && askApproval,
      });
      this.#child = child;
      context?.bind(child);
      await child.start(signal);
      signal.throwIfAborted();
      this.#retryDelay = FIRST_RETRY_MS;
      this.#setPhase('running');
      logger.info('[distributed-agent] Started');
    } catch (failure) {
      const { message: reason } = failure as Error;
      logger.warn('[distributed-agent] Startup failed or cancelled', { stage, cancelled: signal.aborted, reason });
      const isReleased = await this.#release();
      this.#retryDelay = Math.min(this.#retryDelay * 2, LONGEST_RETRY_MS);
      this.#settle(isReleased, 'starting');
    }
  }

  /** The agent has ended, though nobody has stopped it. One that ends while it starts fails the start. */
  #recoverChild(): void {
    if (this.#phase !== 'running') return;
    this.#starting?.abort();
    this.#setPhase('failed');
    void this.#operations.run(async () => this.#settle(await this.#release(), 'failed'));
  }

  /** Where somebody has asked for a stop meanwhile, that one says how it ends. */
  #settle(isReleased: boolean, expected: AgentPhase): void {
    if (this.#phase === expected) this.#setPhase(isReleased ? 'stopped' : 'failed');
  }

  /** Answers whether nothing of the agent is left. */
  async #release({ endsFileSync = false } = {}): Promise<boolean> {
    const { context, fileSync } = this.#options;
    const child = this.#child;
    try {
      if (child) context?.unbind(child);
      await child?.stop();
    } catch (failure) {
      logger.warn('[distributed-agent] Process cleanup failed', failure);
      return false;
    }
    this.#child = undefined;
    this.#credentials?.reset();
    await this.#bundles.release();
    if (!endsFileSync) return true;
    this.#nodeId = undefined;
    try {
      await fileSync?.stop();
      return true;
    } catch (failure) {
      logger.warn('[distributed-agent] File sync cleanup failed', failure);
      return false;
    }
  }

  async #createHello(userId: number, signal: AbortSignal): Promise<AgentHello> {
    const { fileSync, context, serverConfig, onChanged } = this.#options;
    const scope = join(this.#dataDirectory, serverConfig.storageScopeId);
    if (!fileSync)
      return {
        type: 'hello',
        protocol: 1,
        uid: '',
        features: { distributedAgent: false, meetingContext: true },
        meetingReadings: 'sdk',
        paths: { home: join(scope, 'meetings', String(userId)) },
      };
    const { nodeId, rootPath } = await fileSync.start();
    signal.throwIfAborted();
    this.#nodeId = nodeId;
    onChanged?.();
    const node = join(scope, nodeId);
    return {
      type: 'hello',
      uid: nodeId,
      name: desktopDeviceName(),
      bucket: `zelu-u${userId}`,
      protocol: 1,
      features: { distributedAgent: true, meetingContext: context !== undefined },
      paths: { home: join(node, 'home'), work: join(node, 'work'), mirror: rootPath, roots: [] },
      modelAccess: 'desktop-credentials',
      ...(context && { meetingReadings: 'sdk' }),
      gatewayDebug: !isPackaged,
      policies: Object.fromEntries(POLICIES.map((policy) => [policy, 'allow'])),
    };
  }
}
