import { useCallback, useEffect, useRef, useState } from 'react';
import { Disposers } from '../../../common/concurrency/disposers.ts';
import { getZeluEventHub } from '../../server/event-hub.ts';
import { fetchRoutineDetailV2, type RoutineDetailPage } from '../routine-detail-v2.ts';

export interface RoutineDetails {
  readonly data: RoutineDetailPage | null;
  /** What is there stays "ready" while it is read again, and when that fails. */
  readonly state: 'loading' | 'ready' | 'failed';
  readonly retry: () => void;
  /** Holds until the next read. */
  readonly applyGoal: (goalFull: string) => void;
}

interface Read {
  /** The routine that it is about. */
  readonly identity: string;
  readonly status: RoutineDetails['state'];
  readonly data: RoutineDetailPage | null;
  /** Of the read that answered last. What earlier ones answer is out of date. */
  readonly number: number;
}

export interface RoutineDetailsOptions {
  readonly enabled: boolean;
  readonly routineId: string | undefined;
  /** Another value says that something has changed of which no event tells. */
  readonly changes?: unknown;
}

/** Reads all about a routine, and again with every event that may have changed it. */
export function useRoutineDetails({ enabled, routineId, changes }: RoutineDetailsOptions): RoutineDetails {
  const identity = enabled ? routineId : undefined;
  const [read, setRead] = useState<Read>();
  const reads = useRef(0);
  const [version, setVersion] = useState(0);
  const readAgain = useCallback(() => setVersion((version) => version + 1), []);

  // Events can come faster than answers. So none is dropped because another read has begun.
  // biome-ignore lint/correctness/useExhaustiveDependencies: both ask for a new read
  useEffect(() => {
    if (!identity) return;
    const number = ++reads.current;
    const settle = (status: Read['status'], data?: RoutineDetailPage) =>
      setRead((last) =>
        last?.identity === identity && last.number < number ? { identity, status, data: data ?? last.data, number } : last,
      );
    setRead((last) =>
      last?.identity === identity ? { ...last, status: 'loading' } : { identity, status: 'loading', data: null, number: 0 },
    );
    fetchRoutineDetailV2(identity).then(
      (data) => settle('ready', data),
      () => settle('failed'),
    );
  }, [identity, version, changes]);

  useEffect(() => {
    if (!identity) return;
    const hub = getZeluEventHub();
    const disposers = new Disposers();
    disposers.add(hub.onSidekick(({ header }) => [undefined, '', identity].includes(header?.objectId) && readAgain()));
    disposers.add(hub.onProactive(({ kind }) => kind?.$case === 'executed' && kind.executed.sidekickId === identity && readAgain()));
    disposers.add(hub.onConnector(readAgain));
    disposers.add(hub.onReconnected(readAgain));
    return () => disposers.dispose();
  }, [identity, readAgain]);

  // What is on its way may have been read before the change. The next read tells what else has changed with it.
  const applyGoal = useCallback(
    (goalFull: string) => {
      const number = reads.current;
      setRead((last) => (last?.data && last.identity === routineId ? { ...last, data: { ...last.data, goalFull }, number } : last));
      readAgain();
    },
    [routineId, readAgain],
  );

  const current = read?.identity === routineId ? read : undefined;
  const data = current?.data ?? null;
  return { data, state: data ? 'ready' : (current?.status ?? 'loading'), retry: readAgain, applyGoal };
}
