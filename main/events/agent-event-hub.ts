import { contentOf, type EventSignal, type ModuleEvents, type ModuleName } from '../../common/agent-events.ts';
import { type Disposer, Disposers } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { Retry } from '../../common/concurrency/retry.ts';
import { describeError } from '../../common/describe-error.ts';
import {
  type AgentEvent,
  AgentEventModule,
  AgentEventsConnectionPhase,
  type AgentEventsConnectionState,
  type PushEvent,
} from '../../common/services/events/events.ts';
import type { SignInState } from '../../common/sign-in.ts';
import { ANALYTICS_EVENTS, captureMainEvent } from '../analytics/analytics.ts';
import type { PageBroadcast, RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';
import { keepOpen } from '../native/steady-stream.ts';
import type { AuthManager } from '../sign-in/manager.ts';

const {
  AGENT_EVENTS_CONNECTION_PHASE_UNSPECIFIED: UNSPECIFIED,
  AGENT_EVENTS_CONNECTION_PHASE_CONNECTING: CONNECTING,
  AGENT_EVENTS_CONNECTION_PHASE_CONNECTED: CONNECTED,
  AGENT_EVENTS_CONNECTION_PHASE_DISCONNECTED: DISCONNECTED,
} = AgentEventsConnectionPhase;

/** The modules that the desktop follows, each with its push to the pages. */
const MODULES = {
  task: { id: AgentEventModule.AGENT_EVENT_MODULE_TASK, channel: 'events.onTask' },
  todo: { id: AgentEventModule.AGENT_EVENT_MODULE_TODO, channel: 'events.onTodo' },
  chat: { id: AgentEventModule.AGENT_EVENT_MODULE_CHAT, channel: 'events.onChat' },
  listening: { id: AgentEventModule.AGENT_EVENT_MODULE_LISTENING, channel: 'events.onListening' },
  capture: { id: AgentEventModule.AGENT_EVENT_MODULE_CAPTURE, channel: 'events.onCapture' },
  editor: { id: AgentEventModule.AGENT_EVENT_MODULE_EDITOR, channel: 'events.onEditor' },
  resource: { id: AgentEventModule.AGENT_EVENT_MODULE_RESOURCE, channel: 'events.onResource' },
  card: { id: AgentEventModule.AGENT_EVENT_MODULE_CARD, channel: 'events.onCard' },
  connector: { id: AgentEventModule.AGENT_EVENT_MODULE_CONNECTOR, channel: 'events.onConnector' },
  insight: { id: AgentEventModule.AGENT_EVENT_MODULE_INSIGHT, channel: 'events.onInsight' },
  topic: { id: AgentEventModule.AGENT_EVENT_MODULE_TOPIC, channel: 'events.onTopic' },
  sidekick: { id: AgentEventModule.AGENT_EVENT_MODULE_SIDEKICK, channel: 'events.onSidekick' },
  proactive: { id: AgentEventModule.AGENT_EVENT_MODULE_PROACTIVE, channel: 'events.onProactive' },
} as const;

type FollowedModule = keyof typeof MODULES;

const SUMMARY_INTERVAL_MS = 60_000;
/** When the first connection comes later than this, the pages read anew: they have missed all changes until then. */
const PROMPT_MS = 1000;

/** What the log and the tests learn of the streams. Times are in milliseconds, null before the first. */
const freshStatistics = () => ({
  status: 'stopped' as 'stopped' | 'connecting' | 'connected',
  lastObservedSeq: 0,
  eventCount: 0,
  /** The highest number of a connection that stood. */
  openCount: 0,
  lastActivityAt: null as number | null,
  lastBusinessEventAt: null as number | null,
  lastListeningChatEventAt: null as number | null,
  moduleCounts: {} as Record<string, number>,
});

export interface AgentEventHubOptions {
  /** None when the native runtime refused the servers; the hub then stays silent. */
  readonly events: ZeluClient['events'] | undefined;
  readonly pages: PageBroadcast;
  readonly logger?: Pick<Console, 'info' | 'warn'>;
}

/**
 * The one listener to the agent's events. While somebody is signed in it hands each event to those in the
 * main process who follow its module, then to every window, and tells the pages when they may have missed some.
 */
export class AgentEventHub {
  readonly #events: ZeluClient['events'] | undefined;
  readonly #pages: PageBroadcast;
  readonly #logger: Pick<Console, 'info' | 'warn'>;
  readonly #listeners = new Map<string, Listeners<[never]>>();
  readonly #retry = new Retry();
  /** The open streams of the hub; none while it is stopped. */
  #streams: Disposers | undefined;
  #statistics = freshStatistics();
  #weakNetwork = false;
  #lastSummaryAt = 0;
  /** Since when somebody is signed in. */
  #wantedSince: number | undefined;
  /** The connection that was last up; 0 before the first since the start. */
  #connected = 0;
  /** The connection whose loss the pages know of. */
  #reportedLost = 0;

  constructor({ events, pages, logger = console }: AgentEventHubOptions) {
    this.#events = events;
    this.#pages = pages;
    this.#logger = logger;
  }

  get weakNetwork(): boolean {
    return this.#weakNetwork;
  }

  debugSnapshot() {
    return { ...this.#statistics, moduleCounts: { ...this.#statistics.moduleCounts }, weakNetwork: this.#weakNetwork };
  }

  /** Follows one module within the main process. */
  subscribe<M extends FollowedModule | 'push'>(module: M, listener: (event: ModuleEvents[M]) => void): Disposer {
    const listeners =
      this.#listeners.get(module) ??
      new Listeners<[never]>((failure) => this.#warn('main consumer failed', { module, error: describeError(failure) }));
    this.#listeners.set(module, listeners);
    return listeners.add(listener);
  }

  /** From now on, the hub runs whenever a user is signed in. */
  bindToAuth(auth: Pick<AuthManager, 'getState' | 'subscribe'>): Disposer {
    const apply = ({ userinfo }: SignInState) => (userinfo ? this.start() : this.stop());
    const unbind = auth.subscribe(apply);
    apply(auth.getState());
    return unbind;
  }

  start(): void {
    const events = this.#events;
    if (this.#streams || !events) return;
    const streams = new Disposers();
    this.#streams = streams;
    this.#wantedSince ??= performance.now();
    this.#reset('connecting');
    this.#info('starting SDK subscriptions');
    const onEnd = (stream: string) => (end: { readonly type: string; readonly error?: unknown }) =>
      end.type === 'failed'
        ? this.#warn('SDK subscription failed', { stream, error: describeError(end.error) })
        : this.#info('SDK subscription completed', { stream });
    const modules = Object.values(MODULES).map(({ id }) => id);
    const open = [
      () =>
        keepOpen<AgentEvent>((callback) => events.subscribeEvents({ modules }, callback), {
          onMessage: (event) => this.#receive(event),
          onEnd: onEnd('events'),
          // The pages have missed the events in between.
          onReopened: () => this.#signal('reconnected'),
        }),
      () =>
        keepOpen<AgentEventsConnectionState>((callback) => events.subscribeConnectionState({ modules: [] }, callback), {
          onMessage: (state) => this.#follow(state),
          onEnd: onEnd('connection-state'),
        }),
      () =>
        keepOpen<PushEvent>((callback) => events.subscribePush({ modules: [] }, callback), {
          onMessage: (event) => this.#dispatch('push', event),
          onEnd: onEnd('push'),
        }),
    ];
    try {
      for (const stream of open) {
        // When the hub was stopped during the call, this closes the stream at once.
        streams.add(stream());
        if (this.#streams !== streams) return;
      }
      this.#retry.reset();
    } catch (error) {
      this.#warn('failed to subscribe to SDK events', { error: describeError(error) });
      if (this.#streams !== streams) return;
      this.#close();
      this.#retry.plan(() => this.start());
    }
  }

  stop(): void {
    this.#retry.cancel();
    this.#retry.reset();
    this.#wantedSince = undefined;
    if (!this.#streams) return;
    this.#info('stopped SDK subscriptions', this.#summary());
    this.#close();
  }

  #close(): void {
    const streams = this.#streams;
    this.#streams = undefined;
    streams?.dispose();
    this.#reset('stopped');
  }

  #reset(status: 'stopped' | 'connecting'): void {
    this.#statistics = { ...freshStatistics(), status };
    this.#lastSummaryAt = 0;
    this.#connected = 0;
    this.#reportedLost = 0;
    this.#setWeakNetwork(false);
  }

  #receive({ module }: AgentEvent): void {
    if (!module) return this.#warn('ignored SDK event without module');
    const { $case: name } = module;
    if (!(name in MODULES)) return this.#warn('ignored unrequested SDK module', { module: name });
    this.#dispatch(name as FollowedModule, contentOf(module));
  }

  #dispatch(name: FollowedModule | 'push', event: ModuleEvents[ModuleName]): void {
    const statistics = this.#statistics;
    const now = Date.now();
    statistics.lastActivityAt = now;
    statistics.lastBusinessEventAt = now;
    if (name === 'listening' || name === 'chat') statistics.lastListeningChatEventAt = now;
    this.#observe(event.header?.seq);
    statistics.eventCount++;
    statistics.moduleCounts[name] = (statistics.moduleCounts[name] ?? 0) + 1;

    this.#listeners.get(name)?.emit(event as never);
    if (name !== 'push')
      this.#push('renderer broadcast failed', { module: name }, () => this.#pages.broadcast(MODULES[name].channel, event as never));
    if (now - this.#lastSummaryAt < SUMMARY_INTERVAL_MS) return;
    this.#lastSummaryAt = now;
    this.#info('event summary', this.#summary());
  }

  #follow({ phase, connectionGeneration, lastSeq, weakNetwork }: AgentEventsConnectionState): void {
    if (phase === UNSPECIFIED) return;
    this.#statistics.lastActivityAt = Date.now();
    this.#observe(lastSeq);
    if (phase === CONNECTING) this.#statistics.status = 'connecting';
    else if (phase === CONNECTED) this.#connect(connectionGeneration);
    else if (phase === DISCONNECTED) this.#disconnect(connectionGeneration);
    else this.#warn('ignored unknown SDK connection phase', { phase });
    this.#setWeakNetwork(weakNetwork);
  }

  #connect(generation: number): void {
    if (generation <= this.#connected) return;
    const isFirst = this.#connected === 0;
    const { status } = this.#statistics;
    this.#connected = generation;
    this.#statistics.openCount = Math.max(this.#statistics.openCount, generation);
    this.#statistics.status = 'connected';
    if (isFirst) {
      // Without a network at first, the pages have missed what happened until now.
      if (performance.now() - (this.#wantedSince ?? 0) > PROMPT_MS) this.#signal('reconnected');
      return;
    }
    captureMainEvent(ANALYTICS_EVENTS.AGENT_STREAM_RECONNECTED, {
      previous_status: status === 'stopped' ? 'idle' : status,
      reconnect_attempt: Math.max(1, generation - 1),
    });
    this.#signal('reconnected');
  }

  #disconnect(generation: number): void {
    if (this.#connected === 0 || generation < this.#connected || generation === this.#reportedLost) return;
    this.#statistics.status = 'connecting';
    this.#reportedLost = generation;
    this.#signal('disconnect');
  }

  #signal(signal: EventSignal): void {
    this.#push('signal broadcast failed', { signal }, () => this.#pages.broadcast('events.onSignal', signal));
  }

  #setWeakNetwork(weak: boolean): void {
    if (weak === this.#weakNetwork) return;
    this.#weakNetwork = weak;
    this.#push('weak network broadcast failed', {}, () => this.#pages.broadcast('events.onWeakNetworkChanged', weak));
  }

  #push(problem: string, details: object, push: () => void): void {
    try {
      push();
    } catch (error) {
      this.#warn(problem, { ...details, error: describeError(error) });
    }
  }

  #observe(seq = 0): void {
    this.#statistics.lastObservedSeq = Math.max(this.#statistics.lastObservedSeq, seq);
  }

  #summary() {
    const { lastObservedSeq, eventCount, openCount, moduleCounts } = this.#statistics;
    return { lastObservedSeq, eventCount, openCount, moduleCounts: { ...moduleCounts } };
  }

  #info(message: string, ...details: object[]): void {
    this.#logger.info(`[agent-event-hub] ${message}`, ...details);
  }

  #warn(message: string, ...details: object[]): void {
    this.#logger.warn(`[agent-event-hub] ${message}`, ...details);
  }
}

/** Sets up the hub and answers the pages' question about the network. */
export function registerAgentEventHub(requests: RequestRegistry, options: AgentEventHubOptions): AgentEventHub {
  const hub = new AgentEventHub(options);
  requests.handle('events.getWeakNetwork', () => hub.weakNetwork);
  return hub;
}
