import { useEffect, useState } from 'react';
import { type CaptureMuteSnapshot, type CaptureStatus, idleCaptureMuteSnapshot, idleCaptureStatus } from '../../common/capture.ts';
import { subscribeAfterGuardedSnapshot, usePushedValue } from '../pushed-values.ts';

/** What this device records, as components follow it. */

export function useCaptureMute(): CaptureMuteSnapshot {
  const [mute, setMute] = useState(idleCaptureMuteSnapshot);
  useEffect(() => {
    const listening = window.zelu?.listening;
    if (!listening) return;
    return subscribeAfterGuardedSnapshot({
      getSnapshot: listening.getCaptureMute,
      subscribe: listening.onCaptureMute,
      applySnapshot: setMute,
      errorOrigin: 'shell-capture-mute',
    });
  }, []);
  return mute;
}

export interface ListeningStatusSnapshot {
  readonly status: CaptureStatus;
  /** False until the main process has told the first status. */
  readonly hydrated: boolean;
}

const coldSnapshot: ListeningStatusSnapshot = { status: idleCaptureStatus, hydrated: false };

type IsSame = (last: CaptureStatus, next: CaptureStatus) => boolean;

/**
 * The status counts what is recorded, and so changes every few seconds. A component that doesn't show the counts gives
 * a constant function that tells which statuses are the same to it.
 */
export function useListeningStatusSnapshot(isSame?: IsSame): ListeningStatusSnapshot {
  const listening = window.zelu?.listening;
  const status = usePushedValue({
    subscribe: listening?.onCaptureStatus,
    getSnapshot: listening?.getCaptureStatus,
    errorOrigin: 'listening-status',
    isSame,
  });
  return status ? { status, hydrated: true } : coldSnapshot;
}

export const useListeningStatus = (isSame?: IsSame): CaptureStatus => useListeningStatusSnapshot(isSame).status;
