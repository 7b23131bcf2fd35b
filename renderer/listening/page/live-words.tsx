import type { ParseKeys } from 'i18next';
import { memo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { CaptureMuteSnapshot } from '../../../common/capture.ts';
import type { PageLoad, RecapTranscript } from '../../recaps/recap-state.ts';
import { ListeningTranscriptPill } from '../../transcript/transcript-pill.tsx';
import type { AssignSpeaker } from '../../transcript/transcript-row.tsx';
import { liveCaptionIdle } from '../caption/caption-idle.ts';
import { useListeningLiveTranscript, visibleListeningTranscriptDrafts } from '../caption/live-drafts.ts';

export interface LiveWordsProps {
  transcript: RecapTranscript;
  /** The session runs, or is about to. */
  live: boolean;
  mute: CaptureMuteSnapshot;
  onTranscriptOpenChange: (open: boolean) => void;
  onLoadOlder: () => Promise<PageLoad>;
  onRetry: () => void;
  onAssignSpeaker: AssignSpeaker;
}

/**
 * The words that are being spoken, and the transcript behind them. They change ten times a second, so they are drawn apart
 * from the rest of the page.
 */
export const LiveWords = memo(
  ({ transcript, live, mute, onTranscriptOpenChange, onLoadOlder, onRetry, onAssignSpeaker }: LiveWordsProps) => {
    const { t } = useTranslation();
    const drafts = useListeningLiveTranscript();
    const [open, setOpen] = useState(false);
    const idle = liveCaptionIdle({
      microphoneAvailable: mute.available.microphone,
      microphoneMuted: mute.state.microphone,
      systemAudioAvailable: mute.available.systemAudio,
      systemAudioMuted: mute.state.systemAudio,
    });
    const change = (next: boolean) => {
      if (next === open) return;
      setOpen(next);
      onTranscriptOpenChange(next);
    };
    return (
      <ListeningTranscriptPill
        open={open}
        onOpenChange={change}
        live={live}
        transcript={transcript}
        liveTranscript={visibleListeningTranscriptDrafts(drafts, mute.state, !live || mute.paused)}
        idleLabel={t(live ? (idle.labelKey as ParseKeys) : 'listening.workspace.transcript')}
        captureOff={!live || idle.captureOff}
        onLoadOlder={onLoadOlder}
        onRetry={onRetry}
        onAssignSpeaker={onAssignSpeaker}
      />
    );
  },
);
