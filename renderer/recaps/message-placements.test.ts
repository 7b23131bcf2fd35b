// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { ListeningMessage, TimelineItem } from '../../common/services/timeline.ts';
import { timelineRowFromItem } from '../timeline/timeline-rows.ts';
import { useMessagePlacements } from './message-placements.ts';

const item = (seq: number, recapId = '') => {
  const source = { listeningId: '', chatId: '', recapId };
  const listeningMessage = ListeningMessage.create(recapId ? { source } : {});
  return TimelineItem.create({
    id: `${seq}`,
    seq,
    objectType: 'listening_message',
    detail: { $case: 'listeningMessage', listeningMessage },
  });
};

it('asks about each message once, and drops what comes for another listening', async () => {
  const fetchRows = vi.fn(async ({ seqs }: { seqs: number[] }) => ({
    ok: true,
    items: seqs.map((seq) => item(seq, seq === 2 ? '' : 'r')),
  }));
  vi.stubGlobal('zelu', { timeline: { fetchRows } });
  const rows = [1, 2, 3].map((seq) => timelineRowFromItem(item(seq, seq === 3 ? 'own' : '')));
  const { result, rerender } = renderHook(({ chatId, count }) => useMessagePlacements(chatId, rows.slice(0, count), true), {
    initialProps: { chatId: 6, count: 3 },
  });
  rerender({ chatId: 7, count: 1 });
  expect(result.current.placing).toBe(true);
  await act(async () => {});
  expect(result.current).toEqual({ placements: new Map([[1, 'r']]), placing: false });
  rerender({ chatId: 7, count: 3 });
  await act(async () => {});
  rerender({ chatId: 7, count: 2 });
  await act(async () => {});
  expect(fetchRows.mock.calls.map(([{ seqs }]) => seqs)).toEqual([[1, 2], [1], [2]]);
  expect(result.current).toEqual({ placements: new Map([[1, 'r']]), placing: false });
  vi.unstubAllGlobals();
});
