import type { Disposer } from '../common/disposers.ts';
import { captureRendererException } from './analytics/analytics.ts';

/** Two ways to mirror a value that the main process owns and pushes. In both, a push is newer than what was asked for. */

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
