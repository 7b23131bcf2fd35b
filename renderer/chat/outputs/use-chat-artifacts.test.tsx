// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { failure } from '../../../common/bridge-result.ts';
import { ResourceRecord } from '../../../common/services/resource/resource.ts';
import { clearZeluQueryCache } from '../../server/query-state.ts';
import { useChatArtifacts } from './use-chat-artifacts.ts';

const files = [ResourceRecord.create({ resourceId: 'f', name: 'Lisbon.md' }), ResourceRecord.create({ name: 'without an id' })];
const fetchArtifacts = vi.fn();

beforeEach(() => {
  vi.stubGlobal('zelu', { routine: { fetchArtifacts } });
  fetchArtifacts.mockReset().mockResolvedValue({ ok: true, artifacts: { files, tasks: [] } });
});
afterEach(async () => {
  cleanup();
  await clearZeluQueryCache();
});

const settle = () => act(async () => {});

it('reads again after each run that succeeded, and keeps what it has when that fails', async () => {
  const { result, rerender } = renderHook((refreshNonce) => useChatArtifacts({ routineId: 'r', enabled: true, refreshNonce }), {
    initialProps: 0,
  });
  expect(result.current.status).toBe('loading');
  await settle();
  expect(fetchArtifacts.mock.calls).toEqual([[{ id: 'r' }]]);
  fetchArtifacts.mockResolvedValue(failure('rejected', ''));
  rerender(1);
  await settle();
  expect(fetchArtifacts).toHaveBeenCalledTimes(2);
  expect(result.current).toMatchObject({ status: 'ready', files: [{ id: 'f', title: 'Lisbon.md', iconKind: 'md' }] });
});

it('reports a refusal only where nothing was read before, and reads nothing without a routine', async () => {
  fetchArtifacts.mockResolvedValueOnce(failure('rejected', ''));
  const { result, rerender } = renderHook((routineId: string | undefined) =>
    useChatArtifacts({ routineId, enabled: true, refreshNonce: 0 }),
  );
  await settle();
  expect([result.current.status, fetchArtifacts.mock.calls.length]).toEqual(['loading', 0]);
  rerender('r');
  await settle();
  expect(result.current.status).toBe('error');
  act(() => result.current.retry());
  await settle();
  expect(result.current.status).toBe('ready');
});
