import { describe, expect, it } from 'vitest';
import type { Runtime, RuntimeCallback, StreamEvent } from '../../common/service.ts';
import { ApplicationState, Core, type NetworkFailure, NetworkFailure as NetworkFailureMessage } from '../../common/services/core.ts';
import { NativeServiceChannel } from './service-channel.ts';
import { createProxy } from './service-proxy.ts';

class FakeRuntime implements Runtime {
  result: Awaited<ReturnType<Runtime['call']>> = { status: 0 };
  calls: unknown[][] = [];
  cancelled = 0;
  /** Delivered before `subscribe` returns. */
  early: Parameters<RuntimeCallback>[1][] = [];
  deliver: RuntimeCallback = () => {};

  async call(...call: [number, number, Uint8Array]) {
    this.calls.push([call[0], call[1], ...call[2]]);
    return this.result;
  }

  subscribe(_service: number, _method: number, _payload: Uint8Array, callback: RuntimeCallback) {
    this.deliver = callback;
    for (const event of this.early) callback(null, event);
    return 'handle';
  }

  cancel() {
    this.cancelled++;
  }
}

function setUp(early: FakeRuntime['early'] = []) {
  const runtime = new FakeRuntime();
  runtime.early = early;
  const core = createProxy(new NativeServiceChannel(runtime), Core);
  const events: StreamEvent<NetworkFailure>[] = [];
  return { runtime, core, events };
}

const summary = (events: StreamEvent<unknown>[]) =>
  events.map((event) => (event.type === 'failed' ? [event.error.kind, event.error.message] : event.type));
const unreadable = { event: 0, payload: Uint8Array.of(0x0e) };

describe('calls', () => {
  it('sends the encoded request and decodes the answer, also an absent one', async () => {
    const { runtime, core } = setUp();
    await core.setApplicationState({ state: ApplicationState.APPLICATION_STATE_BACKGROUND });
    expect(runtime.calls).toEqual([[1, 4, 8, 2]]);
    expect(await core.setEnvironment({ mainBaseUrl: '', agentBaseUrl: '', webBaseUrl: '', listeningGatewayBaseUrl: '' })).toEqual({
      error: 0,
      message: '',
    });
  });

  it.each([
    [1, 'noSuchMethod', 'status 1'],
    [2, 'noSuchMethod', 'status 2'],
    [3, 'decodingFailed', 'invalid arguments'],
    [9, 'unavailable', 'status 9'],
  ])('turns status %i into a failure', async (status, kind, message) => {
    const { runtime, core } = setUp();
    runtime.result = { status };
    await expect(core.getVersion({})).rejects.toMatchObject({ name: 'ServiceChannelError', kind, message });
  });

  it('tells an unreadable answer and a request that can not be encoded', async () => {
    const { runtime, core } = setUp();
    runtime.result = { status: 0, payload: Uint8Array.of(0x0e) };
    await expect(core.getVersion({})).rejects.toMatchObject({ kind: 'decodingFailed', message: 'the response could not be decoded' });
    const broken = core.setApplicationState({ state: 'x' as never });
    await expect(broken).rejects.toMatchObject({ kind: 'encodingFailed', message: 'the request could not be encoded' });
  });
});

describe('streams', () => {
  it('delivers messages, failures of the delivery and the end, until it is disposed', () => {
    const { runtime, core, events } = setUp();
    const dispose = core.subscribeNetworkFailures({}, (event) => events.push(event));
    runtime.deliver(null, { event: 0, payload: NetworkFailureMessage.encode({ code: 7, description: 'x' }).finish() });
    runtime.deliver(null, null);
    runtime.deliver(null, { event: 7, status: 9 });
    runtime.deliver(null, { event: 2, status: 2 });
    runtime.deliver(null, { event: 1 });
    dispose();
    dispose();
    runtime.deliver(null, { event: 1 });
    expect(events[0]).toEqual({ type: 'message', value: { code: 7, description: 'x' } });
    expect(summary(events)).toEqual([
      'message',
      ['unavailable', 'the stream callback reported an error'],
      ['unavailable', 'status 9'],
      ['noSuchMethod', 'status 2'],
      'completed',
    ]);
    expect(runtime.cancelled).toBe(1);
  });

  it.each([
    ['after', false],
    ['before', true],
  ])('ends with one failure and one cancel when a message can not be decoded %s subscribing returned', (_, isEarly) => {
    const { runtime, core, events } = setUp(isEarly ? [unreadable, { event: 0 }] : []);
    const dispose = core.subscribeNetworkFailures({}, (event) => events.push(event));
    if (!isEarly) runtime.deliver(null, unreadable);
    runtime.deliver(null, { event: 0 });
    dispose();
    expect(summary(events)).toEqual([['decodingFailed', 'the response could not be decoded']]);
    expect(runtime.cancelled).toBe(1);
  });
});
