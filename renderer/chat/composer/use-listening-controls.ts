import { useEffect } from 'react';
import type { CaptureStatus } from '../../../common/capture.ts';
import { useListeningStatus } from '../../listening/capture-state.ts';
import { useListeningState } from '../../listening/listening-state.ts';
import { showMicrophonePermissionAlert } from '../../listening/microphone-permission.ts';
import type { ChatComposerProps } from './chat-composer.tsx';

const refusalIn = (status: CaptureStatus) =>
  status.phase === 'error' && status.code === 'capture_source_permission_denied' ? status.error : undefined;
const hasSameRefusal = (previous: CaptureStatus, next: CaptureStatus) => refusalIn(previous) === refusalIn(next);

/** The status stays until the next start, and each chat page that opens meanwhile finds it. */
let toldRefusal: string | undefined;

/** Tells the composer who has the microphone, and the user when the system refuses it. Nothing where that isn't wanted. */
export function useListeningControls(wanted = true): ChatComposerProps['listening'] {
  const { controlKind } = useListeningState();
  const refusal = refusalIn(useListeningStatus(hasSameRefusal));
  useEffect(() => {
    if (!wanted || refusal === undefined || refusal === toldRefusal) return;
    toldRefusal = refusal;
    void showMicrophonePermissionAlert();
  }, [wanted, refusal]);
  if (!wanted) return undefined;
  // A session that broke off, or of another device, holds no microphone here.
  return { kind: controlKind === 'stop' || controlKind === 'busy' ? controlKind : 'start' };
}
