import { useEffect, useState } from 'react';
import type { Disposer } from '../common/concurrency/disposers.ts';
import { captureRendererException } from './analytics/analytics.ts';

/** How a page mirrors a value that the main process owns and pushes. A push is always newer than an answer that was asked for. */

interface PushedValueOptions<T> {
  /** The page's methods for this value, which a page outside the application lacks. */
  readonly subscribe: ((listener: (value: T) => void) => Disposer) | undefined;
  readonly getSnapshot: (() => Promise<T>) | undefined;
  /** Names the value in the report when it can't be read. */
  readonly errorOrigin: string;
  /** Answers true for a new value that the component can do without. It must stay the same function. */
  readonly isSame?: (last: T, next: T) => boolean;
}

/** The value as it is now; undefined until the main process has told it. */
export function usePushedValue<T>({ subscribe, getSnapshot, errorOrigin, isSame = Object.is }: PushedValueOptions<T>): T | undefined {
  const [value, setValue] = useState<T>();
  useEffect(() => {
    if (!subscribe || !getSnapshot) return;
    return subscribeBeforeInitialSnapshot({
      subscribe,
      getSnapshot,
      onValue: (next) => setValue((last) => (last !== undefined && isSame(last, next) ? last : next)),
      onError: (error) => captureRendererException(error, { error_origin: errorOrigin }),
    });
  }, [subscribe, getSnapshot, errorOrigin, isSame]);
  return value;
}

/** Stands for the listening to a value that nothing changes yet. */
export const neverPushed = (): Disposer => () => {};

export interface MirrorOptions<T> {
  readonly subscribe: (listener: (value: T) => void) => Disposer;
  readonly getSnapshot: () => Promise<T>;
  readonly onValue: (value: T) => void;
  readonly onError: (error: unknown) => void;
  /** While it answers false, values and errors are passed over. */
  readonly isCurrent?: () => boolean;
}

/** Listens first and then asks, so that no push is lost. */
export function subscribeBeforeInitialSnapshot<T>(options: MirrorOptions<T>): Disposer {
  const { subscribe, getSnapshot, onValue, onError, isCurrent = () => true } = options;
  let isActive = true;
  let wasPushed = false;
  const accepts = () => isActive && isCurrent();
  const unsubscribe = subscribe((value) => {
    wasPushed = true;
    if (accepts()) onValue(value);
  });
  getSnapshot().then(
    (value) => {
      if (!wasPushed && accepts()) onValue(value);
    },
    (error) => {
      if (accepts()) onError(error);
    },
  );
  return () => {
    isActive = false;
    unsubscribe();
  };
}

export interface GuardedSnapshotOptions<T> {
  readonly getSnapshot: () => Promise<T>;
  readonly subscribe: (listener: (value: T) => void) => Disposer;
  readonly applySnapshot: (value: T) => void;
  readonly errorOrigin: string;
}

/** Asks first and then listens. A failure is reported even when nobody waits for the value any more. */
export function subscribeAfterGuardedSnapshot<T>({
  getSnapshot,
  subscribe,
  applySnapshot,
  errorOrigin,
}: GuardedSnapshotOptions<T>): Disposer {
  let isActive = true;
  let wasPushed = false;
  getSnapshot().then(
    (value) => {
      if (isActive && !wasPushed) applySnapshot(value);
    },
    (error) => captureRendererException(error, { error_origin: errorOrigin }),
  );
  const unsubscribe = subscribe((value) => {
    if (!isActive) return;
    wasPushed = true;
    applySnapshot(value);
  });
  return () => {
    isActive = false;
    unsubscribe();
  };
}
