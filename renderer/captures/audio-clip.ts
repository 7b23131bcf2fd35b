import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { type AudioSegmentState, idleAudioSegmentState } from '../../common/capture.ts';
import { ANALYTICS_EVENTS, trackEvent } from '../analytics/analytics.ts';
import { useListeningState } from '../listening/listening-state.ts';
import { usePushedValue } from '../pushed-values.ts';
import { notify } from '../ui/notices/notify.ts';
import { RecordingReports } from './recording-reports.ts';

/** The clip that the user takes out of the running listening. The main process records and saves it; pages follow. */

const AUDIO_SEGMENT_TOAST_ID = 'chat-quick-capture-audio';

function useAudioSegmentState(): AudioSegmentState {
  const listening = window.zelu?.listening;
  const state = usePushedValue({
    subscribe: listening?.onAudioSegmentState,
    getSnapshot: listening?.getAudioSegmentState,
    errorOrigin: 'audio-segment-state',
  });
  return state ?? idleAudioSegmentState;
}

/** Clips end by the user's wish or with the listening; only the page that passes the wish on can tell. */
const reports = new RecordingReports();

export interface QuickCaptureAudio {
  readonly recording: boolean;
  readonly saving: boolean;
  /** When recording began, or null. */
  readonly startedAt: number | null;
  onStart(): void;
  onStop(): void;
}

export function useQuickCaptureAudio(): QuickCaptureAudio {
  const { phase, startedAt } = useAudioSegmentState();
  return {
    recording: phase === 'recording',
    saving: phase === 'saving',
    startedAt,
    onStart: () => void window.zelu?.listening?.startAudioSegment(),
    onStop() {
      reports.stopByUser();
      void window.zelu?.listening?.stopAudioSegment();
    },
  };
}

/** What a window keeps telling of clips, whatever it shows. */
export function AudioClipNotices(): null {
  useQuickCaptureAudioNotifications(useAudioSegmentState());
  return null;
}

/** Each clip counts once, so the main window alone reports them. */
export function AudioClipReports(): null {
  useRecordingReports(useAudioSegmentState());
  return null;
}

/** Tells that a clip is being saved or couldn't be. */
function useQuickCaptureAudioNotifications({ phase, saveFailed }: AudioSegmentState): void {
  const { t } = useTranslation();
  useEffect(() => {
    const id = AUDIO_SEGMENT_TOAST_ID;
    if (phase === 'saving') notify.loading(t('chat.quickCapture.toast.savingRecording'), { id });
    else if (saveFailed) {
      const onClick = () => window.zelu?.listening.retryAudioSegment();
      const action = { label: t('chat.quickCapture.button.retry'), onClick, keepOpen: true };
      notify.error(t('chat.quickCapture.alert.saveRecordingFailed'), { id, action, duration: 0 });
    } else notify.dismiss(id);
  }, [phase, saveFailed, t]);
  useEffect(() => () => notify.dismiss(AUDIO_SEGMENT_TOAST_ID), []);
}

function useRecordingReports(state: AudioSegmentState): void {
  const chatId = useListeningState().session?.chat_id;
  useEffect(() => {
    const report = reports.follow(state, Date.now());
    if (report?.event === 'started')
      trackEvent(ANALYTICS_EVENTS.RECORDING_STARTED, chatId === undefined ? {} : { chat_id: String(chatId) });
    if (report?.event === 'stopped') trackEvent(ANALYTICS_EVENTS.RECORDING_STOPPED, report.properties);
  }, [state, chatId]);
}
