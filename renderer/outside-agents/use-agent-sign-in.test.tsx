// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { announceAccountChange } from '../store.ts';
import { requestAgentSignIn } from './agent-sign-in.ts';
import { useAgentSignIn } from './use-agent-sign-in.ts';

vi.mock('./queries.ts', () => ({ awaitExternalAgent: vi.fn(async () => {}), refreshExternalAgents: vi.fn() }));

type Answer = (result: object) => Promise<void>;
/** The calls that wait for their answers, by what they ask. */
let waiting: Map<string, Answer>;

const call = (name: string) => new Promise<object>((resolve) => waiting.set(name, (result) => act(async () => resolve(result))));
const answer = (name: string, result: object) => waiting.get(name)?.(result);
const agent = (agentName: string) => ({
  ok: true,
  value: { agentName, scopes: [], fromLink: true, destination: null, expiresAt: 1 },
});
const failed = (reason: string) => ({ ok: false, reason, message: '' });
const done = (handBack: string) => ({ ok: true, value: { handBack } });

beforeEach(() => {
  waiting = new Map();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.stubGlobal('zelu', {
    externalAgent: {
      getAgentSignIn: (handoff: string) => call(`read ${handoff}`),
      decideAgentSignIn: (handoff: string, approve: boolean) => call(`${approve ? 'approve' : 'deny'} ${handoff}`),
    },
  });
});
afterEach(() => {
  cleanup();
  announceAccountChange();
  vi.unstubAllGlobals();
});

const open = (handoff: string) => act(async () => requestAgentSignIn(handoff));

it('shows the agent of the newest link only', async () => {
  const { result } = renderHook(useAgentSignIn);
  expect(result.current.open).toBe(false);
  await open('one');
  await open('two');
  await answer('read two', agent('Two'));
  await answer('read one', agent('One'));
  expect(result.current).toMatchObject({ open: true, state: { is: 'ready', request: { agentName: 'Two' }, deciding: null } });
});

it('finishes a decision before it asks about the newest of the links that came meanwhile', async () => {
  const { result } = renderHook(useAgentSignIn);
  await open('one');
  await answer('read one', agent('One'));
  act(() => result.current.onApprove());
  act(() => result.current.onDeny());
  act(() => result.current.onClose());
  await open('two');
  await open('three');
  expect(result.current).toMatchObject({ open: true, state: { request: { agentName: 'One' }, deciding: 'approve' } });
  expect([...waiting.keys()]).toEqual(['read one', 'approve one']);
  await answer('approve one', done('opened'));
  expect([...waiting.keys()].slice(2)).toEqual(['read three']);
  expect(result.current.state).toEqual({ is: 'loading' });
});

it('stays closed when the answer comes later, and reads the same link anew', async () => {
  const { result } = renderHook(useAgentSignIn);
  await open('one');
  act(() => result.current.onClose());
  await answer('read one', agent('One'));
  expect(result.current).toMatchObject({ open: false, state: { is: 'loading' } });
  await open('one');
  await answer('read one', failed('not-found'));
  expect(result.current).toMatchObject({ open: true, state: { is: 'error', reason: 'expired', retry: false } });
});

it('tries to read again, but never to decide', async () => {
  const { result } = renderHook(useAgentSignIn);
  await open('one');
  await answer('read one', failed('unavailable'));
  expect(result.current.state).toEqual({ is: 'error', reason: 'failed', retry: true });
  act(() => result.current.onRetry());
  await answer('read one', agent('One'));
  act(() => result.current.onDeny());
  await answer('deny one', failed('unavailable'));
  expect(result.current.state).toEqual({ is: 'error', reason: 'failed', retry: false });
});

it.each([
  ['approve', 'opened', { is: 'decided', approved: true }],
  ['approve', 'none', { is: 'decided', approved: true }],
  ['approve', 'refused', { is: 'error', reason: 'failed', retry: false }],
  ['deny', 'refused', { is: 'decided', approved: false }],
])('says how it ended after "%s" when the way back is "%s"', async (decision, handBack, state) => {
  const { result } = renderHook(useAgentSignIn);
  await open('one');
  await answer('read one', agent('One'));
  act(() => (decision === 'approve' ? result.current.onApprove() : result.current.onDeny()));
  await answer(`${decision} one`, done(handBack));
  expect(result.current.state).toEqual(state);
});
