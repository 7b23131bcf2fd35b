import { mkdtempSync, readdirSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Listeners } from '../../../common/concurrency/listeners.ts';
import {
  EndListeningRequest,
  FollowListeningRequest,
  ListeningLine,
  OpenListening,
  StoreSoundResponse,
} from '../../../common/listening-line.ts';
import type { Of } from '../../../common/messages.ts';
import { type CallResult, Status } from '../../../common/service.ts';
import { AuthState } from '../../../common/services/auth.ts';
import { ListeningError, ListeningPhase, StartListeningRequest } from '../../../common/services/listening.ts';
import type { CaptureConsumer, CaptureHost } from '../capture/host.ts';
import type { Session } from '../session.ts';
import type { SignedInLine } from '../signed-in-line.ts';
import { ListeningPipeline } from './listening.ts';

const { begin, end } = ListeningLine.methods;
const START = StartListeningRequest.create();
const STORED = StoreSoundResponse.encode({ isWanted: true, held: 2 ** 20 }).finish();
const BEGUN = { status: Status.OK, payload: OpenListening.encode(OpenListening.create({ listeningId: '1' })).finish() };
const { LISTENING_ERROR_OK: OK, LISTENING_ERROR_INVALID_STATE: INVALID_STATE, LISTENING_ERROR_UNAVAILABLE: UNAVAILABLE } = ListeningError;

let directory: string;
let pipeline: ListeningPipeline;
let phase: number;
let signIn: (userId: number) => void;
/** Answers the starts that the service has taken in, the oldest first. */
let begins: ((result: CallResult) => void)[];
let ends: Of<typeof EndListeningRequest>[];
let hear: () => void;
/** The run that each line of the device names. */
let followed: string[];
/** What the capture helper still holds when it is told to finish. */
let rest: () => unknown;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-listening-'));
  const changes = new Listeners<[AuthState]>(console.error);
  const session = { state: AuthState.create({ userId: 1 }), onChange: changes.add.bind(changes) };
  signIn = (userId) => {
    session.state = AuthState.create({ userId });
    changes.emit(session.state);
  };
  [begins, ends, followed] = [[], [], []];
  const line = {
    async call(_: number, method: number, payload: Uint8Array): Promise<CallResult> {
      if (method === begin.id) return new Promise((resolve) => begins.push(resolve));
      if (method === end.id) ends.push(EndListeningRequest.decode(payload));
      return { status: Status.OK, payload: STORED };
    },
    subscribe(_: number, __: number, request: Uint8Array, emit: (event: object) => void) {
      const { run } = FollowListeningRequest.decode(request);
      followed.push(run);
      queueMicrotask(() => emit({ event: 0, payload: OpenListening.encode(OpenListening.create({ run })).finish() }));
      return () => followed.splice(followed.indexOf(run), 1);
    },
  };
  const host = {
    async record({ pcm }: CaptureConsumer) {
      hear = () => pcm(new Uint8Array(3840), Date.now());
    },
    finish: async () => rest(),
    end() {},
  };
  rest = () => {};
  pipeline = new ListeningPipeline({
    line: line as unknown as SignedInLine,
    session: session as unknown as Session,
    directory,
    deviceId: () => 'desktop',
    captureHost: () => host as unknown as CaptureHost,
  });
  pipeline.subscribeState((state) => {
    phase = state.phase;
  });
});
afterEach(() => {
  pipeline.close();
  vi.useRealTimers();
  rmSync(directory, { recursive: true });
});

it.each<[string, () => unknown, number]>([
  ['the user stops it', () => pipeline.stop(), INVALID_STATE],
  ['the line breaks', () => begins[0]?.({ status: Status.UNREACHABLE }), UNAVAILABLE],
  ['the service says nothing for long', () => vi.advanceTimersByTime(20_000), INVALID_STATE],
])('takes back a start that the service may have taken in when %s', async (_, interrupt, error) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const start = pipeline.start(START);
  await vi.waitFor(() => expect(begins).toHaveLength(1));
  interrupt();
  expect(await start).toMatchObject({ error });
  expect(phase).toBe(ListeningPhase.LISTENING_PHASE_IDLE);
  await vi.waitFor(() => expect(ends).toMatchObject([{ account: 1, isCancelled: true }]));
});

it.each([
  ['nothing', false, [true, false]],
  ['something', true, [false]],
])('ends a session that has heard %s', async (_, hasHeard, marks) => {
  const start = pipeline.start(START);
  await vi.waitFor(() => expect(begins).toHaveLength(1));
  begins[0]?.(BEGUN);
  await start;
  if (hasHeard) hear();
  // One line, which keeps the session open.
  expect(followed).toEqual([expect.stringMatching(/./)]);
  expect(await pipeline.stop()).toMatchObject({ error: OK });
  expect(followed).toEqual(['']);
  expect(ends.map(({ isCancelled }) => isCancelled)).toEqual(marks);
});

it('records to the end of the last word, and ends the session also when nobody waits for that', async () => {
  const start = pipeline.start(START);
  await vi.waitFor(() => expect(begins).toHaveLength(1));
  begins[0]?.(BEGUN);
  await start;
  hear();
  rest = () => {
    hear();
    signIn(0);
    return new Promise(() => {});
  };
  void pipeline.stop();
  const [run = ''] = readdirSync(join(directory, '1'));
  const files = readdirSync(join(directory, '1', run));
  expect(files).toContain('end');
  expect(statSync(join(directory, '1', run, files[0] ?? '')).size).toBe(2 * 3840);
});

it('starts for the next user while the service still owes the last one an answer', async () => {
  const first = pipeline.start(START);
  await vi.waitFor(() => expect(begins).toHaveLength(1));
  signIn(0);
  expect(await first).toMatchObject({ error: INVALID_STATE });
  signIn(2);
  const second = pipeline.start(START);
  await vi.waitFor(() => expect(begins).toHaveLength(2));
  begins[1]?.(BEGUN);
  expect(await second).toMatchObject({ error: OK });
  expect(ends).toEqual([]);
  signIn(1);
  await vi.waitFor(() => expect(ends).toMatchObject([{ account: 1, isCancelled: true }]));
});
