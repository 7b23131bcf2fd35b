/*
 * Turns routines into round marks for a dock, in two variants that share one inner component. The
 * resting variant takes all routines of a roster, and a click opens the page of that routine. The
 * listening variant takes just the active ones and adds a further mark; a click toggles a
 * routine's chat or, on the further mark, the list.
 */
import Ellipsis from 'lucide-react/icons/ellipsis';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { ListeningRoutine } from '../listening/routines/routine-list.ts';
import { RoutineDock } from '../routines/dock/routine-dock.tsx';
import { RoutineAvatarFrame, SidekickIcon } from '../routines/sidekick-icon.tsx';
import { useDebouncedValue } from '../ui/use-debounced-value.ts';
import styles from './routine-marks.module.css';
import { isActive, listeningRoutinesActive, type RoutineRoster } from './routine-roster.ts';

/** The routines' round marks in the timeline. */

export const INTRO_MARK_SIZE = 28;
export const HEADER_MARK_SIZE = 22;
const MARK_GAP = 6;

/**
 * The 'more' mark brings its translated label along, because `markLabel` is a plain function and
 * can't call the translation hook.
 */
type Mark =
  | { readonly kind: 'routine'; readonly routine: ListeningRoutine; readonly dimmed?: boolean }
  | { readonly kind: 'more'; readonly label: string };

/**
 * The prefix keeps the keys apart: even a routine with the id `more` gets `routine:more`, which
 * doesn't clash with the last mark.
 */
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
  // `|| undefined` drops the attribute. React would write `data-inactive="false"` for false, and a
  // selector that asks only whether it is present would still match.
  return (
    <span className={styles.routine} data-inactive={dimmed || !isActive(routine) || undefined}>
      <SidekickIcon icon={routine.icon} iconUrl={routine.iconUrl} size={size} />
    </span>
  );
}

interface RoutineMarksProps {
  marks: readonly Mark[];
  moreMark?: Mark;
  size: number;
  maxWidth: number;
  animated?: boolean;
  onClick: (mark: Mark) => void;
}

function RoutineMarks({ marks, moreMark, size, maxWidth, animated = false, onClick }: RoutineMarksProps) {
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
      animateLayout={animated}
      onItemClick={onClick}
      aria-label={t('listening.workspace.routines')}
    />
  );
}

/** All routines of a session in which none listens. */
export function RestingRoutineMarks({ roster, maxWidth }: Pick<ListeningRoutineMarksProps, 'roster' | 'maxWidth'>) {
  const { routines, onOpenRoutinesPage } = roster;
  // Routines that aren't known yet give an empty row. Inactive ones are kept, and `renderMark`
  // flags them.
  const marks = useMemo(() => (routines ?? []).map((routine): Mark => ({ kind: 'routine', routine })), [routines]);
  const open = (mark: Mark) => mark.kind === 'routine' && onOpenRoutinesPage(mark.routine.id);
  return <RoutineMarks marks={marks} size={INTRO_MARK_SIZE} maxWidth={maxWidth} onClick={open} />;
}

interface ListeningRoutineMarksProps {
  roster: RoutineRoster;
  size: number;
  maxWidth: number;
  /** They go from one heading to the other. */
  moving: boolean;
}

/** So long after a routine came or went, the row may move. Otherwise it would also fly when the page gets another size. */
const CHANGE_MS = 600;

/** The routines that listen, and behind them the way to all others. */
export function ListeningRoutineMarks({ roster, size, maxWidth, moving }: ListeningRoutineMarksProps) {
  const { t } = useTranslation();
  // While the roster is paused, even active routines are drawn as inactive.
  const { paused: dimmed } = roster;
  // Joined to one text because texts compare by value, while a newly filtered array would differ
  // in each render and look like a change.
  const ids = listeningRoutinesActive(roster)
    .map(({ id }) => id)
    .join(' ');
  // When b joins a, `ids` is already `a b` but the debounced text is still `a`, so the row may
  // move until the delay has let it catch up.
  const isChanging = useDebouncedValue(ids, CHANGE_MS) !== ids;
  const marks = useMemo(
    () => listeningRoutinesActive(roster).map((routine): Mark => ({ kind: 'routine', routine, dimmed })),
    [roster, dimmed],
  );
  const moreMark = useMemo<Mark>(() => ({ kind: 'more', label: t('listening.workspace.allRoutines') }), [t]);
  return (
    <RoutineMarks
      marks={marks}
      moreMark={moreMark}
      size={size}
      maxWidth={maxWidth}
      animated={moving || isChanging}
      onClick={(mark) => (mark.kind === 'routine' ? roster.onToggleRoutineChat(mark.routine.id) : roster.onToggleRoutineList())}
    />
  );
}
