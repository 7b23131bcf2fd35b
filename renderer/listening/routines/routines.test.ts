// @vitest-environment jsdom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { RoutineListeningListEntry, RoutineListeningListOutput, RoutineListeningStarter } from '../../../common/services/recap.ts';
import {
  changeListeningRoutineStatus,
  createListeningRoutineListStore,
  groupListeningRoutineList,
  mapListeningRoutineList,
  markListeningRoutineRead,
} from './routine-list.ts';
import { ListeningRoutineStartersStore, listeningRoutineStartersBody, mapListeningRoutineStarters } from './routine-starters.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

describe('the list of routines', () => {
  const entry = (fields: Partial<RoutineListeningListEntry>) => {
    const latestOutput = RoutineListeningListOutput.create({ runId: 'run', outputId: 'out' });
    return RoutineListeningListEntry.create({
      id: 'r',
      category: 'listening',
      status: 'active',
      hasUnread: true,
      unreadCount: 2,
      latestOutput,
      ...fields,
    });
  };
  const answers = (...entries: RoutineListeningListEntry[]) => ({ ok: true as const, listeningId: '1', routines: entries });
  const prepare = async () => {
    const fetchRoutineList = vi.fn(async (_: object) => answers(entry({})));
    const store = createListeningRoutineListStore({ fetchRoutineList });
    await store.refresh(1);
    return { store, fetchRoutineList, row: () => store.getSessionSnapshot(1).data[0] };
  };
  const scope = { chatId: 1, listeningId: '9' };

  it('has only routines that it can place, and what is new only of those that listen', () => {
    const rows = mapListeningRoutineList([
      entry({ id: ' ' }),
      entry({ category: 'archived' }),
      entry({ id: 'a', category: 'background' }),
      entry({ id: ' b ', name: ' ' }),
      entry({ id: 'c', latestOutput: RoutineListeningListOutput.create({ outputId: 'out' }) }),
    ]);
    expect(rows.map(({ routine, hasUnread, latestOutput }) => [routine.name, hasUnread, latestOutput?.runId])).toEqual([
      ['a', false, undefined],
      ['b', true, 'run'],
      ['c', true, undefined],
    ]);
    expect(groupListeningRoutineList(rows).map(({ category, rows }) => [category, rows.length])).toEqual([
      ['listening', 2],
      ['background', 1],
    ]);
  });

  it('is loaded once more after several changes during a load, for the listening that was named last', async () => {
    const { store, fetchRoutineList } = await prepare();
    store.invalidate(1);
    store.invalidate(1, '5');
    store.invalidate(1, '7');
    await vi.runAllTimersAsync();
    expect(fetchRoutineList.mock.calls.slice(1)).toEqual([[{ chatId: '1' }], [{ chatId: '1', listeningId: '7' }]]);
  });

  it.each([
    [true, 1],
    [false, 2],
  ])('marks a routine as seen at once, and is read again unless that was stored (%s)', async (ok, reads) => {
    const { store, fetchRoutineList, row } = await prepare();
    const markViewed = vi.fn(async () => ({ ok }));
    const marking = markListeningRoutineRead(store, scope, 'r', { markViewed });
    expect(row()).toMatchObject({ hasUnread: false, unreadCount: 0 });
    await marking;
    expect(markViewed).toHaveBeenCalledWith('r', { runId: 'run', outputId: 'out' });
    expect(fetchRoutineList).toHaveBeenCalledTimes(reads);
  });

  it('shows a refused pause as what it is', async () => {
    const { store, row } = await prepare();
    const change = changeListeningRoutineStatus(store, scope, 'r', 'paused', () => Promise.reject(new Error('refused')));
    expect(row()?.routine.status).toBe('paused');
    expect(await change).toBe(false);
    await vi.runAllTimersAsync();
    expect(row()?.routine.status).toBe('active');
  });

  it('keeps its rows when a load fails, and forgets them with what is under way', async () => {
    const { store, fetchRoutineList } = await prepare();
    fetchRoutineList.mockRejectedValueOnce(new Error('no line'));
    await store.refresh(1);
    expect(store.getSessionSnapshot(1)).toMatchObject({ status: 'error', loaded: true, data: [{}] });
    const late = store.refresh(1);
    store.clear();
    await late;
    expect(store.getSessionSnapshot(1)).toMatchObject({ status: 'idle', data: [] });
  });
});

describe('the questions that routines answer', () => {
  const starter = (routineId: string, prompt = 'What?') => RoutineListeningStarter.create({ routineId, prompt });
  const prepare = (pending: number) => {
    const fetchRoutineStarters = vi.fn(async () => ({ ok: true as const, items: [starter('a')], pending }));
    const store = new ListeningRoutineStartersStore({ fetchRoutineStarters });
    return { store, fetchRoutineStarters, body: () => listeningRoutineStartersBody(store.getSessionSnapshot(1)) };
  };

  it('are four at most, one for each routine', () => {
    const many = ['a', 'a', ' ', 'b', 'c', 'd', 'e'].map((id) => starter(id));
    expect(mapListeningRoutineStarters(many, 3)).toMatchObject({
      starters: [{ id: 'a' }, { id: 'b' }, { id: 'c' }, { id: 'd' }],
      pending: 0,
    });
    expect(mapListeningRoutineStarters([starter('a', ' ')], 1)).toEqual({ starters: [], pending: 1 });
  });

  it('are read nine times at most while some are being written', async () => {
    const { store, fetchRoutineStarters, body } = prepare(5);
    expect(body()).toEqual({ starters: [], placeholders: 2 });
    store.refresh(1);
    store.refresh(1);
    await vi.advanceTimersByTimeAsync(0);
    expect(body()).toMatchObject({ starters: [{ id: 'a' }], placeholders: 3 });
    await vi.advanceTimersByTimeAsync(60_000);
    expect(fetchRoutineStarters).toHaveBeenCalledTimes(9);
    expect(body()).toMatchObject({ placeholders: 0 });
  });

  it('are waited for no more when nobody sees them, or when the first read fails', async () => {
    const { store, fetchRoutineStarters, body } = prepare(5);
    store.refresh(1);
    store.stop(1);
    await vi.advanceTimersByTimeAsync(60_000);
    expect([store.getSessionSnapshot(1).status, fetchRoutineStarters.mock.calls.length]).toEqual(['idle', 1]);
    fetchRoutineStarters.mockRejectedValueOnce(new Error('no line'));
    store.refresh(1);
    await vi.advanceTimersByTimeAsync(60_000);
    expect([body(), fetchRoutineStarters.mock.calls.length]).toEqual([undefined, 2]);
  });
});
