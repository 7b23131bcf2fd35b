import { useEffect, useState } from 'react';
import { type CaptureMuteSnapshot, type CaptureStatus, idleCaptureMuteSnapshot, idleCaptureStatus } from '../../common/capture.ts';
import { captureRendererException } from '../analytics/analytics.ts';
import { subscribeAfterGuardedSnapshot, subscribeBeforeInitialSnapshot } from '../pushed-values.ts';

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

type IsSame = (previous: CaptureStatus, next: CaptureStatus) => boolean;
const neverSame: IsSame = () => false;

/** Its counts change every few seconds while this device records. Who shows none of them says what is the same, by a constant function. */
export function useListeningStatusSnapshot(isSame = neverSame): ListeningStatusSnapshot {
  const [snapshot, setSnapshot] = useState(coldSnapshot);
  useEffect(() => {
    const listening = window.zelu?.listening;
    if (!listening) return;
    return subscribeBeforeInitialSnapshot({
      subscribe: listening.onCaptureStatus,
      getSnapshot: listening.getCaptureStatus,
      onValue: (status) => setSnapshot((known) => (known.hydrated && isSame(known.status, status) ? known : { status, hydrated: true })),
      onError: (error) => captureRendererException(error, { error_origin: 'listening-status' }),
    });
  }, [isSame]);
  return snapshot;
}

export const useListeningStatus = (isSame?: IsSame): CaptureStatus => useListeningStatusSnapshot(isSame).status;
