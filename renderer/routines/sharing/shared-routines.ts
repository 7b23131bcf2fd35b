import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { Listeners } from '../../../common/concurrency/listeners.ts';
import { createLogger } from '../../../common/logger.ts';
import { AccountStore, useStore } from '../../store.ts';
import type { SidekickEntry } from '../models.ts';

/** The routines to which links lead, as far as this page knows. Everything that is read of routines tells of it. */
const shared = new AccountStore<ReadonlySet<string>>(new Set());

const logger = createLogger('routines');
const writes = new Listeners<[routineId: string, shared: boolean]>((failure) => logger.error('A listener failed:', failure));

/** Takes over what was read. */
export function noteRoutinesRead(routines: readonly Pick<SidekickEntry, 'id' | 'shared'>[]): void {
  const known = shared.getSnapshot();
  const news = routines.filter((routine) => routine.shared !== undefined && routine.shared !== known.has(routine.id));
  if (news.length === 0) return;
  const next = new Set(known);
  for (const { id, shared } of news) {
    if (shared) next.add(id);
    else next.delete(id);
  }
  shared.set(next);
}

/** Takes over what the user has done here. Whoever keeps a list of routines hears of it. */
export function noteRoutineShared(id: string, isShared: boolean): void {
  noteRoutinesRead([{ id, shared: isShared }]);
  writes.emit(id, isShared);
}

export const isRoutineShared = (id: string): boolean => shared.getSnapshot().has(id);

export const useSharedRoutines = (): ReadonlySet<string> => useStore(shared);

/** Hears of every share and every stop, also of those that change nothing. */
export const onRoutineShareWritten = (listener: (routineId: string, shared: boolean) => void): Disposer => writes.add(listener);
