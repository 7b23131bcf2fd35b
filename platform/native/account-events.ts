import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Generation } from '../../common/concurrency/generation.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { Retry } from '../../common/concurrency/retry.ts';
import { EventFeed, FeedItem, FeedItemKind } from '../../common/event-feed.ts';
import { createLogger } from '../../common/logger.ts';
import { AgentEventsConnectionPhase, AgentEventsConnectionState } from '../../common/services/events/events.ts';
import type { Session } from './session.ts';
import type { SignedInLine } from './signed-in-line.ts';

const logger = createLogger('native');
const onFailure = (failure: unknown) => logger.error('A listener failed:', failure);

const {
  AGENT_EVENTS_CONNECTION_PHASE_CONNECTING: CONNECTING,
  AGENT_EVENTS_CONNECTION_PHASE_CONNECTED: CONNECTED,
  AGENT_EVENTS_CONNECTION_PHASE_DISCONNECTED: DISCONNECTED,
} = AgentEventsConnectionPhase;
const { follow, echo } = EventFeed.methods;

const ECHO_INTERVAL_MS = 5000;
/** A round trip that takes longer makes the network count as weak. */
const WEAK_MS = 2000;
const NOTHING = new Uint8Array();

/**
 * The one connection to the events of the signed-in account. It stands while somebody listens, and comes back
 * by itself: losing it ends no subscription and only changes the state. What happens meanwhile is missed.
 */
export class AccountEvents {
  readonly #line: SignedInLine;
  readonly #session: Session;
  readonly #items = new Listeners<[FeedItem]>(onFailure);
  readonly #states = new Listeners<[AgentEventsConnectionState]>(onFailure);
  readonly #connections = new Generation();
  readonly #retry = new Retry();
  #state = AgentEventsConnectionState.create({ phase: CONNECTING });
  /** The session whose events are followed; empty when none are. */
  #followed = '';
  #close: Disposer = () => {};
  #nextEcho: ReturnType<typeof setTimeout> | undefined;

  constructor(line: SignedInLine, session: Session) {
    this.#line = line;
    this.#session = session;
    session.onChange(() => this.#update());
  }

  subscribe(listener: (item: FeedItem) => void): Disposer {
    return this.#join(this.#items.add(listener));
  }

  /** Tells the state at once, then each change. */
  subscribeState(listener: (state: AgentEventsConnectionState) => void): Disposer {
    listener(this.#state);
    return this.#join(this.#states.add(listener));
  }

  /** Ends all subscriptions, and the connection with them. */
  close(): void {
    this.#items.clear();
    this.#states.clear();
    this.#update();
  }

  #join(leave: Disposer): Disposer {
    this.#update();
    return () => {
      leave();
      this.#update();
    };
  }

  #update(): void {
    const wanted = this.#items.size + this.#states.size > 0 ? this.#session.id : '';
    if (wanted === this.#followed) return;
    this.#followed = wanted;
    this.#disconnect();
    this.#tell({ weakNetwork: false });
    if (wanted) this.#connect();
  }

  #connect(): void {
    const isCurrent = this.#connections.next();
    this.#tell({ phase: CONNECTING });
    const lose = () => {
      // It was lost before, and can't be opened again.
      if (this.#state.phase === CONNECTING) this.#tell({ weakNetwork: true });
      this.#disconnect();
      this.#retry.plan(() => this.#connect());
    };
    this.#close = this.#line.subscribe(EventFeed.serviceId, follow.id, NOTHING, ({ event, payload = NOTHING }) => {
      if (!isCurrent()) return;
      if (event !== 0) return lose();
      const item = FeedItem.decode(payload);
      if (item.kind === FeedItemKind.FEED_ITEM_KIND_OPENED) {
        this.#retry.reset();
        this.#tell({ phase: CONNECTED, connectionGeneration: this.#state.connectionGeneration + 1 });
        void this.#measure(isCurrent);
      } else if (item.kind === FeedItemKind.FEED_ITEM_KIND_CLOSED) {
        // Finds out that the session has ended, and signs out.
        void this.#session.refresh('').then(() => isCurrent() && lose());
      } else {
        this.#state = { ...this.#state, lastSeq: item.seq };
        this.#items.emit(item);
      }
    });
  }

  #disconnect(): void {
    this.#connections.next();
    this.#retry.cancel();
    clearTimeout(this.#nextEcho);
    this.#close();
    this.#close = () => {};
    if (this.#state.phase === CONNECTED) this.#tell({ phase: DISCONNECTED });
  }

  async #measure(isCurrent: () => boolean): Promise<void> {
    const setWeak = (weakNetwork: boolean) => isCurrent() && this.#tell({ weakNetwork });
    const late = setTimeout(setWeak, WEAK_MS, true);
    const start = performance.now();
    await this.#line.call(EventFeed.serviceId, echo.id, NOTHING);
    clearTimeout(late);
    setWeak(performance.now() - start > WEAK_MS);
    if (isCurrent()) this.#nextEcho = setTimeout(() => void this.#measure(isCurrent), ECHO_INTERVAL_MS);
  }

  #tell(change: Partial<AgentEventsConnectionState>): void {
    const old = this.#state;
    this.#state = { ...old, ...change };
    if (this.#state.phase !== old.phase || this.#state.weakNetwork !== old.weakNetwork) this.#states.emit(this.#state);
  }
}
