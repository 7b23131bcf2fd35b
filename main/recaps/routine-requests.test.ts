import { expect, it, vi } from 'vitest';
import {
  FetchRoutineListeningListResponse,
  FetchRoutineListeningResultsResponse,
  FetchRoutineListeningStartersResponse,
} from '../../common/services/recap.ts';
import { FetchTimelineRowsResponse } from '../../common/services/timeline.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';
import { registerRoutineListeningIpc } from './routine-requests.ts';

function setUp({ listeningId = '7', refusal = '' } = {}) {
  const recap = {
    fetchRoutineListeningList: vi.fn(async () => FetchRoutineListeningListResponse.create({ error: refusal })),
    fetchRoutineListeningStarters: vi.fn(async () => FetchRoutineListeningStartersResponse.create({ pending: 2, error: refusal })),
    fetchRoutineListeningResults: vi.fn(async () =>
      FetchRoutineListeningResultsResponse.create({ settlementStatus: 'settled', error: refusal }),
    ),
  };
  const timeline = { fetchTimelineRows: vi.fn(async () => FetchTimelineRowsResponse.create({ listeningId })) };
  const handlers = new Map<string, (payload: unknown, sender: PageDocument) => unknown>();
  const requests = { handle: (channel: string, handler: never) => void handlers.set(channel, handler) } as RequestRegistry;
  registerRoutineListeningIpc(requests, { recap, timeline } as unknown as ZeluClient);
  return { recap, timeline, ask: async (name: string, payload?: unknown) => handlers.get(`recap.${name}`)?.(payload, {} as PageDocument) };
}

it.each([
  ['fetchRoutineList', { chatId: '' }],
  ['fetchRoutineList', { chatId: '1', recapId: '5' }],
  ['fetchRoutineList', { chatId: '1', listeningId: 'a' }],
  ['fetchRoutineResults', { chatId: '1', routineId: ' ' }],
  ['fetchRoutineStarters', undefined],
  ['fetchRoutineStarters', { limit: 0 }],
  ['fetchRoutineStarters', { limit: 21 }],
  ['fetchRoutineStarters', { limit: 2.5 }],
])('refuses %s of %o', async (name, payload) => {
  const { ask, timeline } = setUp();
  expect(await ask(name, payload)).toMatchObject({ ok: false, reason: 'invalid' });
  expect(timeline.fetchTimelineRows).not.toHaveBeenCalled();
});

it('looks a listening up by its chat, unless the page knows it', async () => {
  const { ask, recap, timeline } = setUp();
  expect(await ask('fetchRoutineList', { chatId: '1' })).toEqual({ ok: true, listeningId: '7', routines: [] });
  const results = { ok: true, listeningId: '8', groups: [], settlementStatus: 'settled' };
  expect(await ask('fetchRoutineResults', { chatId: '1', listeningId: '8', routineId: '9' })).toEqual(results);
  expect(timeline.fetchTimelineRows).toHaveBeenCalledTimes(1);
  expect(recap.fetchRoutineListeningResults).toHaveBeenCalledWith(expect.objectContaining({ all: true, listeningId: '8', routineId: '9' }));
  expect(await ask('fetchRoutineStarters', { limit: 4 })).toEqual({ ok: true, items: [], pending: 2 });
});

it('tells what refused it', async () => {
  expect(await setUp({ listeningId: '' }).ask('fetchRoutineList', { chatId: '1' })).toMatchObject({ reason: 'unavailable' });
  const { ask } = setUp({ refusal: 'closed' });
  for (const name of ['fetchRoutineList', 'fetchRoutineResults'])
    expect(await ask(name, { chatId: '1' })).toEqual({ ok: false, reason: 'rejected', message: 'closed' });
});
