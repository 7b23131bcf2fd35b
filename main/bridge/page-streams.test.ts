import * as v from 'valibot';
import { beforeEach, expect, it } from 'vitest';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { ServiceChannelError, type StreamEvent } from '../../common/service.ts';
import { PageStreams } from './page-streams.ts';

/** A loaded document that notes what it is told. */
function page(id: number) {
  const ends = new Listeners<[]>(() => {});
  const pushed: unknown[] = [];
  return {
    id,
    pushed,
    onEnd: (listener: () => void) => ends.add(listener),
    end: () => ends.emit(),
    window: { push: (_: string, value: unknown) => pushed.push(value) },
  };
}

/** A native service whose streams are driven by hand. */
let callbacks: ((event: StreamEvent<string>) => void)[];
let cancelled: number[];
let streams: PageStreams<string>;
const native = (callback: (event: StreamEvent<string>) => void) => {
  const index = callbacks.push(callback) - 1;
  return () => void cancelled.push(index);
};

beforeEach(() => {
  callbacks = [];
  cancelled = [];
  streams = new PageStreams('chat.onListEvent', 'chat-list-subscribe');
});

it('feeds each page its own streams and ends them with their page', () => {
  const [first, second] = [page(1), page(2)];
  expect(streams.subscribe(first, 'a', native)).toEqual({ ok: true, subscriptionId: 'a' });
  expect(streams.subscribe(first, 'a', native)).toEqual({
    ok: false,
    reason: 'already-subscribed',
    message: 'subscriptionId is already active',
  });
  streams.subscribe(second, 'a', native);
  callbacks[0]?.({ type: 'message', value: 'hello' });
  expect([first.pushed, second.pushed]).toEqual([[{ subscriptionId: 'a', type: 'batch', batch: 'hello' }], []]);
  first.end();
  callbacks[0]?.({ type: 'message', value: 'too late' });
  expect([first.pushed.length, cancelled]).toEqual([1, [0]]);
  // A page closes only its own streams; closing what isn't open succeeds.
  expect(streams.unsubscribe({ subscriptionId: 'a' }, first)).toEqual({ ok: true });
  expect(cancelled).toEqual([0]);
  expect(streams.unsubscribe({ subscriptionId: 'a' }, second)).toEqual({ ok: true });
  expect(cancelled).toEqual([0, 1]);
  expect(streams.unsubscribe({ subscriptionId: '' }, second)).toEqual({ ok: false, reason: 'invalid', message: 'invalid subscriptionId' });
});

it.each<[string, StreamEvent<string>, object]>([
  ['completes', { type: 'completed' }, { type: 'completed' }],
  ['fails', { type: 'failed', error: new ServiceChannelError('unavailable', ' status 4 ') }, { type: 'failed', message: 'status 4' }],
])('tells the page that its stream %s, also during the subscribe call', (_, event, record) => {
  const owner = page(1);
  const ending = (callback: (event: StreamEvent<string>) => void) => {
    callback(event);
    // The name is free again, and the late disposer of the ended stream must not touch the new one.
    streams.subscribe(owner, 'a', native);
    return () => void cancelled.push(-1);
  };
  streams.subscribe(owner, 'a', ending);
  expect(owner.pushed).toEqual([{ subscriptionId: 'a', ...record }]);
  expect(cancelled).toEqual([-1]);
  callbacks[0]?.({ type: 'message', value: 'second stream' });
  expect(owner.pushed).toHaveLength(2);
});

it('lets its owner say what pages get, and how they name a stream', () => {
  const owner = page(1);
  streams = new PageStreams('chat.onListEvent', 'chat-list-subscribe', {
    toPush: (word) => ({ type: 'word', word }),
    name: v.pipe(v.string(), v.trim()),
  });
  streams.subscribe(owner, 'a', native);
  callbacks[0]?.({ type: 'message', value: 'hello' });
  expect(owner.pushed).toEqual([{ subscriptionId: 'a', type: 'word', word: 'hello' }]);
  streams.unsubscribe({ subscriptionId: ' a ' }, owner);
  expect(cancelled).toEqual([0]);
});

it('answers a stream that can not be opened as unavailable, and frees its name', () => {
  const owner = page(1);
  const failing = () => {
    throw new ServiceChannelError('encodingFailed', 'the request could not be encoded');
  };
  expect(streams.subscribe(owner, 'a', failing)).toEqual({ ok: false, reason: 'unavailable', message: 'the request could not be encoded' });
  expect(streams.subscribe(owner, 'a', native)).toMatchObject({ ok: true });
});

it('closes everything at quit without a word to the pages', () => {
  const owner = page(1);
  for (const name of ['a', 'b']) streams.subscribe(owner, name, native);
  streams.dispose();
  expect([cancelled, owner.pushed]).toEqual([[0, 1], []]);
});
