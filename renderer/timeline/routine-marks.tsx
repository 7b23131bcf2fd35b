import Ellipsis from 'lucide-react/icons/ellipsis';
import { useTranslation } from 'react-i18next';
import type { ListeningRoutine } from '../listening/routines/routine-list.ts';
import { RoutineDock } from '../routines/routine-dock.tsx';
import { RoutineAvatarFrame, SidekickIcon } from '../routines/sidekick-icon.tsx';
import styles from './routine-marks.module.css';
import { isActive, listeningRoutinesActive, type RoutineRoster } from './routine-roster.ts';

/** The routines' round marks in the timeline. */

export const INTRO_MARK_SIZE = 28;
export const HEADER_MARK_SIZE = 22;
const MARK_GAP = 6;
const MAX_WIDTH = 360;

type Mark =
  | { readonly kind: 'routine'; readonly routine: ListeningRoutine; readonly dimmed?: boolean }
  | { readonly kind: 'more'; readonly label: string };

const markKey = (mark: Mark) => (mark.kind === 'more' ? 'more' : `routine:${mark.routine.id}`);
const markLabel = (mark: Mark) => (mark.kind === 'more' ? mark.label : mark.routine.name);

function renderMark(mark: Mark, { size }: { readonly size: number }) {
  if (mark.kind === 'more') {
    return (
      <RoutineAvatarFrame size={size}>
        <span className={styles.more}>
          <Ellipsis size={size / 2} strokeWidth={1.75} absoluteStrokeWidth aria-hidden />
        </span>
      </RoutineAvatarFrame>
    );
  }
  const { routine, dimmed = false } = mark;
  return (
    <span className={styles.routine} data-inactive={dimmed || !isActive(routine) || undefined}>
      <SidekickIcon icon={routine.icon} iconUrl={routine.iconUrl} size={size} />
    </span>
  );
}

export interface RoutineMarksProps {
  marks: readonly Mark[];
  moreMark?: Mark;
  size: number;
  maxWidth?: number;
  onClick: (mark: Mark) => void;
}

function RoutineMarks({ marks, moreMark, size, maxWidth = MAX_WIDTH, onClick }: RoutineMarksProps) {
  const { t } = useTranslation();
  return (
    <RoutineDock
      items={marks}
      moreItem={moreMark}
      itemKey={markKey}
      itemLabel={markLabel}
      renderItem={renderMark}
      maxWidth={maxWidth}
      itemSize={size}
      gap={MARK_GAP}
      onItemClick={onClick}
      aria-label={t('listening.workspace.routines')}
    />
  );
}

/** All routines of a session in which none listens. */
export const RestingRoutineMarks = ({ roster: { routines, onOpenRoutinesPage } }: { roster: RoutineRoster }) => (
  <RoutineMarks
    marks={(routines ?? []).map((routine) => ({ kind: 'routine', routine }))}
    size={INTRO_MARK_SIZE}
    onClick={(mark) => mark.kind === 'routine' && onOpenRoutinesPage(mark.routine.id)}
  />
);

/** The routines that listen, and behind them the way to all others. */
export function ListeningRoutineMarks({ roster, size, maxWidth }: { roster: RoutineRoster; size: number; maxWidth: number }) {
  const { t } = useTranslation();
  return (
    <RoutineMarks
      marks={listeningRoutinesActive(roster).map((routine) => ({ kind: 'routine', routine, dimmed: roster.paused }))}
      moreMark={{ kind: 'more', label: t('listening.workspace.allRoutines') }}
      size={size}
      maxWidth={maxWidth}
      onClick={(mark) => (mark.kind === 'routine' ? roster.onToggleRoutineChat(mark.routine.id) : roster.onToggleRoutineList())}
    />
  );
}
