import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import type { RuntimeEvent } from '../../common/service.ts';
import type { AuthState } from '../../common/services/auth.ts';
import { Listening, ListeningEffortStateEvent } from '../../common/services/listening.ts';
import { AccountStream } from './account-stream.ts';

const method = Listening.methods.subscribeEffort;

let open: ((event: RuntimeEvent) => void)[];
let closed: number;
let signIn: (userId: number) => void;
let stream: AccountStream<ListeningEffortStateEvent>;

beforeEach(() => {
  vi.useFakeTimers();
  open = [];
  closed = 0;
  const session = {
    state: { userId: 1 } as AuthState,
    onChange(listener: (state: AuthState) => void): Disposer {
      signIn = (userId) => {
        session.state = { ...session.state, userId };
        listener(session.state);
      };
      return () => {};
    },
  };
  const line = {
    subscribe(_service: number, _method: number, _payload: Uint8Array, emit: (event: RuntimeEvent) => void) {
      open.push(emit);
      return () => void closed++;
    },
  };
  stream = new AccountStream({ line, session, service: Listening, method, lost: (last) => ({ ...last, unavailable: true }) });
});
afterEach(() => {
  vi.useRealTimers();
});

/** Subscribes, and notes what comes. */
function read() {
  const heard: string[] = [];
  const leave = stream.subscribe(({ listeningId, unavailable }) => heard.push(unavailable ? `${listeningId} lost` : listeningId));
  return { heard, leave };
}

const tell = (listeningId: string) =>
  open.at(-1)?.({ event: 0, payload: ListeningEffortStateEvent.encode(ListeningEffortStateEvent.create({ listeningId })).finish() });

it('is one stream for all who read it, and ends with the last of them', () => {
  const first = read();
  tell('7');
  const second = read();
  expect([first.heard, second.heard, open.length]).toEqual([['', '7'], ['7'], 1]);
  first.leave();
  expect(closed).toBe(0);
  second.leave();
  expect(closed).toBe(1);
  expect(read().heard).toEqual(['']);
});

it('comes back by itself, and shows no user what it has told another', () => {
  const { heard } = read();
  tell('7');
  open[0]?.({ event: 2, status: 4 });
  vi.advanceTimersByTime(1000);
  tell('8');
  signIn(2);
  open[1]?.({ event: 0 });
  tell('9');
  signIn(0);
  expect(heard).toEqual(['', '7', '7 lost', '8', '', '9', '']);
  expect(open.length).toBe(3);
});
