import { beforeEach, expect, it, vi } from 'vitest';
import type { BridgeResult } from '../../common/bridge-result.ts';
import { idleCaptureStatus } from '../../common/capture.ts';
import { idleListeningHostSnapshot, idleListeningState, type ListeningHostSnapshot } from '../../common/listening.ts';
import type { SignInState } from '../../common/sign-in.ts';
import { ListeningSessionCoordinator } from './session-coordinator.ts';

const SIGNED_OUT: SignInState = { isValidating: false, isLoading: false, userinfo: null };
const SIGNED_IN: SignInState = { ...SIGNED_OUT, isValidating: true };
const SESSION = { chatId: 7, listeningId: '12', controlKind: 'stop', phase: 'recording', isThisDevice: true } as const;

let host: ListeningHostSnapshot;
let signIn: SignInState;
let tell: { host: () => void; auth: () => void };
const supervisor = { start: vi.fn(async (): Promise<BridgeResult> => ({ ok: true })), abandon: vi.fn() };
const broadcast = vi.fn();
const onSignedOut = vi.fn();
let coordinator: ListeningSessionCoordinator;

beforeEach(() => {
  vi.clearAllMocks();
  host = idleListeningHostSnapshot;
  signIn = SIGNED_IN;
  tell = { host: () => {}, auth: () => {} };
  coordinator = new ListeningSessionCoordinator({
    supervisor: {
      ...supervisor,
      getHostSnapshot: () => host,
      getCaptureStatus: () => idleCaptureStatus,
      onHostStateChanged: (listener) => Object.assign(tell, { host: listener }) && (() => {}),
    },
    auth: { getState: () => signIn, subscribe: (listener) => Object.assign(tell, { auth: listener }) && (() => {}) },
    pages: { broadcast },
    deviceId: 'this',
    onSignedOut,
  });
  coordinator.follow();
});

function become(changes: Partial<ListeningHostSnapshot>) {
  host = { ...idleListeningHostSnapshot, ...changes };
  tell.host();
  return coordinator.state;
}

it.each<[Partial<ListeningHostSnapshot>, object | null]>([
  [{ chatId: 7, controlKind: 'start' }, null],
  [
    { chatId: 7, controlKind: 'recover' },
    { chat_id: 7, status: 'recording', chat_status: 'active', owner_device_type: null },
  ],
  [
    { chatId: 7, controlKind: 'recover', phase: 'error' },
    { status: 'closed', chat_status: 'closed' },
  ],
  [
    { ...SESSION, ownerLinkStage: 'ended', ownerDeviceType: 'watch' },
    { listening_id: 12, link_stage: null, owner_device_type: 'watch' },
  ],
])('makes of %o the session %o', (changes, session) => {
  const state = become(changes);
  if (session) expect(state.session).toMatchObject(session);
  else expect(state.session).toBeNull();
});

it('leaves out an id that is no safe number', () => {
  expect(become({ ...SESSION, listeningId: '9007199254740993' }).session).not.toHaveProperty('listening_id');
});

it('tells the windows what changes, and nothing else', () => {
  become(SESSION);
  become({ ...SESSION, audioMilliseconds: 5 });
  expect(broadcast.mock.calls.map(([channel]) => channel)).toEqual(['listening.onState', 'listening.onStateDiagnostics']);
});

it.each<[Partial<ListeningHostSnapshot>, starts: boolean]>([
  [{}, true],
  [{ chatId: 7, controlKind: 'recover', phase: 'error' }, true],
  [{ chatId: 7, controlKind: 'switchHere' }, true],
  [{ phase: 'starting' }, false],
  [{ controlKind: 'busy' }, false],
  [SESSION, false],
])('with %o, starts: %s', async (changes, starts) => {
  become(changes);
  expect(await coordinator.engage('action_bar')).toEqual({ ok: true });
  expect(supervisor.start).toHaveBeenCalledTimes(starts ? 1 : 0);
  if (!starts) expect(await coordinator.engage('action_bar', 'meeting')).toMatchObject({ reason: 'already-active' });
});

it('takes a start that another window has just begun for its own', async () => {
  const answer = { ok: false, reason: 'already-active', message: '' } as const;
  supervisor.start.mockResolvedValueOnce(answer).mockResolvedValueOnce(answer);
  expect(await coordinator.engage('action_bar')).toEqual({ ok: true });
  expect(await coordinator.engage('action_bar', 'meeting')).toMatchObject({ reason: 'already-active' });
});

it.each([null, 7, '  ', 'a'.repeat(1025)])('starts nothing for the meeting %j', async (id) => {
  expect(await coordinator.engage(undefined, id)).toMatchObject({ reason: 'session-start-failed', message: 'Invalid meeting occurrence' });
  expect(supervisor.start).not.toHaveBeenCalled();
});

const ELSEWHERE = { ...SESSION, controlKind: 'switchHere', isThisDevice: false } as const;

it.each<[string, Partial<ListeningHostSnapshot>[], number]>([
  ['recorded here', [SESSION], 1],
  ['was lost just before', [SESSION, {}], 1],
  ['was stopped', [SESSION, { ...SESSION, phase: 'stopping' }, {}], 0],
  ['was recorded elsewhere', [ELSEWHERE], 0],
])('ends with the sign-in, and tells of a session that %s: %j', (_, states, notices) => {
  for (const state of states) become(state);
  signIn = SIGNED_OUT;
  tell.auth();
  expect(coordinator.state).toEqual(idleListeningState);
  expect(supervisor.abandon).toHaveBeenCalledWith('sign_out');
  expect(onSignedOut).toHaveBeenCalledTimes(notices);
  expect(become(SESSION)).toEqual(idleListeningState);
});
