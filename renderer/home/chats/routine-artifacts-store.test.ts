import { expect, it, vi } from 'vitest';
import type { HomeRoutineArtifact, HomeRoutineArtifacts } from '../../../common/home-feed.ts';
import { ZeluApiError } from '../../../common/server/errors.ts';
import { HomeRoutineArtifactsStore } from './routine-artifacts-store.ts';

const item = (delivery_id: string, artifact_id = 'a', routine_id = 'r') =>
  ({ delivery: { kind: 'routine_delivery', routine_id, delivery_id }, artifact: { artifact_id } }) as HomeRoutineArtifact;
const page = (items: HomeRoutineArtifact[], next_cursor: string | null = null): HomeRoutineArtifacts => ({
  routine_id: 'r',
  items,
  next_cursor,
});
const settle = () => new Promise((resolve) => setTimeout(resolve));

const setUp = async (...pages: (HomeRoutineArtifacts | Error)[]) => {
  const read = vi.fn(async () => {
    const next = pages.shift();
    if (!next || next instanceof Error) throw next;
    return next;
  });
  const store = new HomeRoutineArtifactsStore('r', read);
  store.start();
  await settle();
  const state = () => {
    const { items, failed, nextCursor } = store.getSnapshot();
    return [items.map(({ delivery }) => delivery.delivery_id).join(''), failed, nextCursor];
  };
  return { store, read, state };
};

it('reads on, and lists each file of each result once', async () => {
  const { store, state } = await setUp(page([item('1'), item('2')], 'c'), page([item('2'), item('3')]));
  store.next();
  store.next();
  await settle();
  expect(state()).toEqual(['123', false, null]);
});

it('begins anew where the list has changed too much', async () => {
  const expired = new ZeluApiError({ code: 1, message: '', status: 200, data: { reason: 'snapshot_expired' } });
  const { store, read, state } = await setUp(page([item('1')], 'c'), expired, new Error('offline'), page([item('4')]));
  store.rememberScroll(200);
  store.next();
  await settle();
  expect(state()).toEqual(['1', true, 'c']);
  store.retry();
  await settle();
  expect([...state(), store.scrollTop]).toEqual(['4', false, null, 0]);
  expect(read).toHaveBeenLastCalledWith({ routine_id: 'r' }, expect.anything());
});

it.each<[string, HomeRoutineArtifacts]>([
  ['files of another routine', page([item('2'), item('3', 'a', 'other')])],
  ['the same page again', page([item('2')], 'c')],
])('takes nothing from an answer with %s', async (_, answer) => {
  const { store, state } = await setUp(page([item('1')], 'c'), answer);
  store.next();
  await settle();
  expect(state()).toEqual(['1', true, 'c']);
});
