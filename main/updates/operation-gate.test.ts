import { expect, it, vi } from 'vitest';
import type { ReleaseOperationState, UpdateCheckSource } from '../../common/release.ts';
import { ReleaseOperationGate } from './operation-gate.ts';

const checking = (source: UpdateCheckSource): ReleaseOperationState => ({ phase: 'checking', source });
const switching: ReleaseOperationState = { phase: 'switching-server', target: 'beta' };
const downloaded: ReleaseOperationState = { phase: 'downloaded', version: '2.1.0' };

it('lets one operation run at a time, and ends it once', () => {
  const gate = new ReleaseOperationGate();
  const told = vi.fn();
  const stop = gate.subscribe(told);
  const first = gate.acquire(checking('menu'));
  expect(gate.acquire(switching)).toBeNull();
  first?.release();
  const second = gate.acquire(switching);
  // The first operation has no say any more.
  first?.transition(downloaded);
  first?.release();
  expect(gate.getState()).toEqual(switching);
  second?.release();
  stop();
  gate.acquire(checking('menu'));
  expect(told.mock.calls.flat()).toEqual([checking('menu'), { phase: 'idle' }, switching, { phase: 'idle' }]);
});

it('lets only a periodic check look past what has been downloaded', () => {
  const gate = new ReleaseOperationGate();
  const first = gate.acquire(checking('menu'));
  first?.transition(downloaded);
  first?.release();
  for (const state of [checking('menu'), checking('badge'), switching, downloaded]) expect(gate.acquire(state)).toBeNull();
  const periodic = gate.acquire(checking('periodic'));
  periodic?.transition(downloaded);
  periodic?.release();
  expect(gate.getState()).toEqual(downloaded);
});
