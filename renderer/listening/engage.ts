import type { ParseKeys } from 'i18next';
import { i18n } from '../../common/i18n/i18n.ts';
import { captureRendererException } from '../analytics/analytics.ts';
import { notify } from '../ui/notices/notify.ts';
import { showMicrophonePermissionAlert } from './microphone-permission.ts';

export interface EngageOptions {
  /** Names the surface that the user has pressed. */
  readonly trigger: string;
  readonly meetingOccurrenceId?: string;
  readonly failureKey: ParseKeys;
  readonly errorOrigin: string;
}

/** Starts, resumes or takes over a session, and tells the user what keeps it from starting. Answers whether it has. */
export async function engageListening({ trigger, meetingOccurrenceId, failureKey, errorOrigin }: EngageOptions): Promise<boolean> {
  const complain = () => void notify.error(i18n.t(failureKey));
  try {
    const answer = await window.zelu?.listening?.engage(trigger, ...(meetingOccurrenceId === undefined ? [] : [meetingOccurrenceId]));
    if (!answer || answer.ok) return answer?.ok ?? false;
    if (answer.reason === 'microphone-permission-denied') void showMicrophonePermissionAlert();
    else if (answer.reason !== 'cancelled') complain();
  } catch (failure) {
    captureRendererException(failure, { error_origin: errorOrigin });
    complain();
  }
  return false;
}
