import AudioLines from 'lucide-react/icons/audio-lines';
import ChevronRight from 'lucide-react/icons/chevron-right';
import type { CSSProperties, Ref, TransitionEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../ui/controls/button.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import type { PresenceState } from '../ui/transitions/presence.ts';
import styles from './intro.module.css';
import { RestingRoutineMarks } from './routine-marks.tsx';
import { listeningRoutinesActive, type RoutineRoster } from './routine-roster.ts';

export interface ListeningTimelineIntroProps {
  roster: RoutineRoster;
  presence: PresenceState;
  onTransitionEnd: (event: TransitionEvent) => void;
  dockSlotRef: Ref<HTMLSpanElement>;
  /** So wide is the free place beside the heading. Unknown at first. */
  dockWidth: number | undefined;
}

/** Says who listens, until something has come of it. */
export function ListeningTimelineIntro({ roster, presence, onTransitionEnd, dockSlotRef, dockWidth }: ListeningTimelineIntroProps) {
  const { t } = useTranslation();
  const { routines, paused, onOpenRoutinesPage } = roster;
  const count = listeningRoutinesActive(roster).length;
  const state = routines === null ? 'loading' : count === 0 ? 'off' : 'listening';
  return (
    <div
      role="status"
      className={styles.intro}
      data-state={state}
      data-presence={presence}
      aria-busy={state === 'loading' || undefined}
      onTransitionEnd={onTransitionEnd}
    >
      {state === 'off' && (
        <div className={styles.lead}>
          <ListeningMark resting />
          <div className={styles.heading}>
            <h2>{t('listening.workspace.noRoutinesListening')}</h2>
            <span ref={dockSlotRef} className={styles.slot}>
              {routines && routines.length > 0 && dockWidth !== undefined && <RestingRoutineMarks roster={roster} maxWidth={dockWidth} />}
            </span>
          </div>
          <p>{t('listening.workspace.noRoutinesListeningBody')}</p>
          <Button shape="pill" className={styles.open} onClick={() => onOpenRoutinesPage()}>
            {t('listening.workspace.openRoutines')}
            <ChevronRight {...iconStroke(14)} aria-hidden />
          </Button>
        </div>
      )}
      {state === 'listening' && (
        <div className={styles.lead}>
          <ListeningMark />
          <div className={styles.heading}>
            <h2>{t(paused ? 'listening.workspace.routinesPaused' : 'listening.workspace.routinesListening', { count })}</h2>
            <DockSlot ref={dockSlotRef} />
          </div>
          <p>{t(paused ? 'listening.workspace.routinesPausedBody' : 'listening.workspace.routinesListeningBody')}</p>
        </div>
      )}
      {state !== 'off' && <GhostRows />}
    </div>
  );
}

/** Stays above the rows, once there are some. */
export function ListeningTimelineHeader({ paused, dockSlotRef }: { paused: boolean; dockSlotRef: Ref<HTMLSpanElement> }) {
  const { t } = useTranslation();
  return (
    <div className={styles.header}>
      <ListeningMark />
      <span>{t(paused ? 'listening.workspace.routinesPausedShort' : 'listening.workspace.listeningNow')}</span>
      <DockSlot ref={dockSlotRef} />
    </div>
  );
}

const ListeningMark = ({ resting = false }: { resting?: boolean }) => (
  <span className={styles.mark} data-resting={resting || undefined} aria-hidden>
    <AudioLines {...iconStroke(16)} />
  </span>
);

/** Keeps the place of the routines' marks, which glide from one heading to the other. */
const DockSlot = ({ ref }: { ref: Ref<HTMLSpanElement> }) => <span ref={ref} className={styles.slot} />;

/** What is to come: a source and a text each, in per cent of the width. */
const GHOST_ROWS = [
  { label: 13, text: 59 },
  { label: 18, text: 73 },
  { label: 11, text: 48 },
];

const GhostRows = () => (
  <div className={styles.ghosts} aria-hidden>
    {GHOST_ROWS.map(({ label, text }) => (
      <div key={label} style={{ '--ghost-label': `${label}%`, '--ghost-text': `${text}%` } as CSSProperties} />
    ))}
  </div>
);
