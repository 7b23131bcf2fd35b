import ChevronUp from 'lucide-react/icons/chevron-up';
import { useId, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { TranscriptDrafts } from '../../common/listening.ts';
import { liveCaptionText } from '../listening/caption/live-drafts.ts';
import { ListeningLiveTranscript } from '../listening/caption/live-transcript.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { useFloatingPanelDismiss } from '../ui/panels/use-floating-panel-dismiss.ts';
import { usePresence } from '../ui/transitions/presence.ts';
import { ListeningFocusTranscript, type TranscriptViewProps } from './focus-transcript.tsx';
import styles from './transcript-pill.module.css';

export interface ListeningTranscriptPillProps extends TranscriptViewProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** What may be shown of the words that are being spoken. */
  liveTranscript: TranscriptDrafts;
  /** What is said while no words are heard. */
  idleLabel: string;
  captureOff: boolean;
}

/** The live words on one line, out of which the whole transcript rises. */
export function ListeningTranscriptPill({
  open,
  onOpenChange,
  liveTranscript,
  idleLabel,
  captureOff,
  ...view
}: ListeningTranscriptPillProps) {
  const { t } = useTranslation();
  const panelId = useId();
  const pill = useRef<HTMLDivElement>(null);
  const toggle = useRef<HTMLButtonElement>(null);
  const { mounted, state, onTransitionEnd } = usePresence(open, 'artifactPanel');
  const close = () => onOpenChange(false);
  useFloatingPanelDismiss({ open, triggerRef: toggle, panelRef: pill, onClose: close, ownedPortalSelector: '[role="menu"]' });
  const text = liveCaptionText(liveTranscript);
  return (
    <div ref={pill} className={styles.pill}>
      {mounted && (
        <div id={panelId} className={styles.panel} data-surface data-state={state} inert={!open} onTransitionEnd={onTransitionEnd}>
          <h2>{t('listening.workspace.transcript')}</h2>
          <ListeningFocusTranscript {...view} liveTranscript={text} showCaption={false} />
        </div>
      )}
      <div className={styles.line}>
        <ListeningLiveTranscript text={text} idleLabel={idleLabel} captureOff={captureOff} />
        <button
          ref={toggle}
          type="button"
          aria-label={t('listening.workspace.transcript')}
          aria-expanded={open}
          aria-controls={mounted ? panelId : undefined}
          data-listening-action="transcript"
          onClick={() => onOpenChange(!open)}
        >
          <ChevronUp {...iconStroke(16)} aria-hidden />
        </button>
      </div>
    </div>
  );
}
