import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import type { StreamEvent } from '../../common/service.ts';
import { AgentEvent, AgentEventsConnectionState, PushEvent, type SidekickEvent } from '../../common/services/events/events.ts';
import type { SignInState } from '../../common/sign-in.ts';
import { AgentEventHub } from './agent-event-hub.ts';
import { registerRoutineChatListRefresh } from './chat-list-refresh.ts';

type Callback = (event: StreamEvent<never>) => void;
type StreamName = 'subscribeEvents' | 'subscribeConnectionState' | 'subscribePush';

/** An Events service whose streams are driven by hand. */
class FakeEvents {
  readonly opened: StreamName[] = [];
  readonly live = new Map<StreamName, Callback>();
  /** Runs inside the subscribe call. */
  onOpen: (name: StreamName) => void = () => {};

  #stream(name: StreamName, callback: Callback): Disposer {
    this.opened.push(name);
    this.onOpen(name);
    this.live.set(name, callback);
    return () => void (this.live.get(name) === callback && this.live.delete(name));
  }
  subscribeEvents = (_: unknown, callback: Callback) => this.#stream('subscribeEvents', callback);
  subscribeConnectionState = (_: unknown, callback: Callback) => this.#stream('subscribeConnectionState', callback);
  subscribePush = (_: unknown, callback: Callback) => this.#stream('subscribePush', callback);

  send(name: StreamName, value: unknown): void {
    this.live.get(name)?.({ type: 'message', value: value as never });
  }
  fail(name: StreamName): void {
    const callback = this.live.get(name);
    this.live.delete(name);
    callback?.({ type: 'failed', error: new Error('broken') as never });
  }
}

const [CONNECTING, CONNECTED, DISCONNECTED] = [1, 2, 3];
const event = (module: string, $case: string, seq = 1) =>
  AgentEvent.create({ module: { $case: module, [module]: { header: { seq, objectId: 'x' }, kind: { $case, [$case]: {} } } } as never });

let events: FakeEvents;
let pushes: [string, unknown][];
let log: string[];
let hub: AgentEventHub;
const state = (phase: number, connectionGeneration: number, weakNetwork = false) =>
  events.send('subscribeConnectionState', AgentEventsConnectionState.create({ phase, connectionGeneration, weakNetwork }));

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  events = new FakeEvents();
  pushes = [];
  log = [];
  const write = (message: string, details?: object) => log.push(`${message} ${JSON.stringify(details ?? {})}`);
  hub = new AgentEventHub({
    events: events as never,
    pages: { broadcast: (channel, value) => pushes.push([channel, value]) },
    logger: { info: write, warn: write },
  });
});
afterEach(() => vi.useRealTimers());

describe('events', () => {
  it('reach everybody who follows their module, and all pages, whoever fails', () => {
    const heard: string[] = [];
    hub.subscribe('todo', () => {
      throw new Error('no');
    });
    const listener = () => heard.push('todo');
    const remove = hub.subscribe('todo', listener);
    hub.subscribe('todo', listener);
    hub.subscribe('push', () => heard.push('push'));
    hub.start();
    const todo = event('todo', 'created', 7);
    events.send('subscribeEvents', todo);
    events.send('subscribePush', PushEvent.create());
    events.send('subscribeEvents', event('presence', 'artifactAvailable'));
    events.send('subscribeEvents', AgentEvent.create());
    expect(heard).toEqual(['todo', 'todo', 'push']);
    expect(pushes).toEqual([['events.onTodo', todo.module?.$case === 'todo' && todo.module.todo]]);
    expect(hub.debugSnapshot()).toMatchObject({ eventCount: 2, lastObservedSeq: 7, moduleCounts: { todo: 1, push: 1 } });
    expect(log.join('\n')).toMatch(/main consumer failed.*"no".*unrequested SDK module.*presence.*without module/s);
    remove();
    events.send('subscribeEvents', todo);
    expect(heard).toHaveLength(4);
  });

  it('are summed up in the log at most once a minute', () => {
    hub.start();
    const summaries = () => log.filter((line) => line.includes('event summary')).length;
    const counts = [0, 59_000, 1000].map((pause) => {
      vi.advanceTimersByTime(pause);
      events.send('subscribeEvents', event('task', 'updated'));
      return summaries();
    });
    expect(counts).toEqual([1, 1, 2]);
  });

  it('of routine cards refresh the chat list', () => {
    const refreshChatList = vi.fn(async () => ({}));
    registerRoutineChatListRefresh(hub, { refreshChatList });
    hub.start();
    for (const $case of ['cardUi', 'statusChanged'] satisfies NonNullable<SidekickEvent['kind']>['$case'][])
      events.send('subscribeEvents', event('sidekick', $case));
    expect(refreshChatList).toHaveBeenCalledOnce();
  });
});

describe('the connection', () => {
  it.each<[string, [phase: number, generation: number][], string[]]>([
    [
      'the first one is no news',
      [
        [CONNECTING, 0],
        [CONNECTED, 4],
      ],
      [],
    ],
    [
      'a loss is told once, and the next one',
      [
        [CONNECTED, 1],
        [DISCONNECTED, 1],
        [DISCONNECTED, 1],
        [CONNECTED, 1],
        [CONNECTED, 2],
      ],
      ['disconnect', 'reconnected'],
    ],
    [
      'a reconnection without a loss',
      [
        [CONNECTED, 1],
        [CONNECTED, 2],
      ],
      ['reconnected'],
    ],
    [
      'a loss before the first, or of an older one',
      [
        [DISCONNECTED, 1],
        [CONNECTED, 2],
        [DISCONNECTED, 1],
      ],
      [],
    ],
  ])('tells the pages: %s', (_, states, signals) => {
    hub.start();
    for (const [phase, generation] of states) state(phase, generation);
    expect(pushes).toEqual(signals.map((signal) => ['events.onSignal', signal]));
  });

  it('tells the pages to read anew when the first one came late, counted from the first try', () => {
    events.onOpen = () => {
      events.onOpen = () => {};
      throw new Error('refused');
    };
    hub.start();
    vi.advanceTimersByTime(1000);
    state(CONNECTING, 0);
    vi.advanceTimersByTime(1);
    state(CONNECTED, 1);
    state(CONNECTED, 1);
    expect(pushes).toEqual([['events.onSignal', 'reconnected']]);
    hub.stop();
    hub.start();
    vi.advanceTimersByTime(1000);
    state(CONNECTED, 2);
    expect(pushes).toHaveLength(1);
  });

  it('is weak until the hub stops, and an unspecified phase says nothing', () => {
    hub.start();
    state(0, 1, true);
    expect(hub.weakNetwork).toBe(false);
    state(9, 1, true);
    state(CONNECTED, 1, true);
    hub.stop();
    expect(pushes).toEqual([
      ['events.onWeakNetworkChanged', true],
      ['events.onWeakNetworkChanged', false],
    ]);
  });
});

describe('the streams', () => {
  it('follow the sign-in', () => {
    let tell: (state: SignInState) => void = () => {};
    const signIn = (id?: number) => ({ isValidating: false, isLoading: false, userinfo: id ? { id } : null }) as SignInState;
    const unbind = vi.fn();
    const subscribe = (listener: typeof tell) => {
      tell = listener;
      return unbind;
    };
    hub.bindToAuth({ getState: () => signIn(7), subscribe })();
    expect([events.live.size, unbind.mock.calls.length]).toEqual([3, 1]);
    tell(signIn(7));
    expect(events.opened).toHaveLength(3);
    const late = events.live.get('subscribeEvents');
    tell(signIn());
    expect(events.live.size).toBe(0);
    late?.({ type: 'message', value: event('todo', 'created') as never });
    expect(pushes).toEqual([]);
  });

  it('open again by themselves, each alone, and the pages read what they missed', () => {
    hub.start();
    const reopened = (name: StreamName) => events.opened.filter((each) => each === name).length - 1;
    events.fail('subscribeEvents');
    expect(log.at(-1)).toBe('[agent-event-hub] SDK subscription failed {"stream":"events","error":"broken"}');
    vi.advanceTimersByTime(999);
    expect(reopened('subscribeEvents')).toBe(0);
    vi.advanceTimersByTime(1);
    expect([reopened('subscribeEvents'), reopened('subscribePush'), pushes]).toEqual([1, 0, [['events.onSignal', 'reconnected']]]);
    events.fail('subscribeEvents');
    vi.advanceTimersByTime(1999);
    expect(reopened('subscribeEvents')).toBe(1);
    vi.advanceTimersByTime(60_001);
    events.fail('subscribeEvents');
    vi.advanceTimersByTime(1000);
    expect(reopened('subscribeEvents')).toBe(3);
    events.fail('subscribePush');
    hub.stop();
    vi.advanceTimersByTime(120_000);
    expect([reopened('subscribePush'), events.live.size]).toEqual([0, 0]);
  });

  it('are all closed when one can not be opened, and tried again', () => {
    let refusals = 2;
    events.onOpen = (name) => {
      if (name === 'subscribePush' && refusals-- > 0) throw new Error('refused');
    };
    hub.start();
    expect([events.live.size, hub.debugSnapshot().status]).toEqual([0, 'stopped']);
    vi.advanceTimersByTime(1000);
    expect(events.live.size).toBe(0);
    vi.advanceTimersByTime(2000);
    expect(events.live.size).toBe(3);
  });

  it.each<StreamName>(['subscribeEvents', 'subscribeConnectionState', 'subscribePush'])(
    'stay closed when the user signs out during %s',
    (during) => {
      events.onOpen = (name) => name === during && hub.stop();
      hub.start();
      vi.advanceTimersByTime(120_000);
      expect(events.live.size).toBe(0);
      events.onOpen = () => {};
      hub.start();
      expect(events.live.size).toBe(3);
    },
  );
});
