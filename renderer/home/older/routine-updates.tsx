import { useTranslation } from 'react-i18next';
import { SidekickIcon } from '../../routines/sidekick-icon.tsx';
import { SectionHeader } from '../../ui/surfaces/section-header.tsx';
import { SkeletonStack } from '../../ui/surfaces/skeleton.tsx';
import type { RoutineOutput, RoutineUpdate } from './desktop-home.ts';
import styles from './older-home.module.css';
import { ForYouSectionState } from './section-state.tsx';
import { ForYouOutputItem, ForYouUpdateCard } from './update-card.tsx';

export interface RoutineUpdateActions {
  /** With a date where one of the routine's outputs leads there. */
  onOpenRoutine?: ((routineId: string, outputDate?: string) => void) | undefined;
  onOpenTask?: ((taskId: string) => void) | undefined;
  onOpenResource?: ((resourceId: string) => void) | undefined;
  onOutputOpen?: ((routineId: string, outputId: string, target: 'resource' | 'task' | 'routine') => void) | undefined;
}

export interface ForYouRoutineUpdatesProps extends RoutineUpdateActions {
  routines: readonly RoutineUpdate[];
  loading: boolean;
  failed: boolean;
  onRetry?: (() => void) | undefined;
}

const LISTED_OUTPUTS = 2;

/** The newest that each routine has found. */
export function ForYouRoutineUpdates({ routines, loading, failed, onRetry, ...actions }: ForYouRoutineUpdatesProps) {
  const { t } = useTranslation();
  const shown = routines.filter(({ items }) => items.length > 0);
  const isEmpty = !loading && shown.length === 0;
  const { onOpenRoutine } = actions;
  return (
    <section className={styles.section} data-empty={isEmpty || undefined}>
      <SectionHeader size="md" title={t('forYou.home.routineUpdates')} />
      {loading && (
        <div role="status" aria-label={t('forYou.home.loadingRoutines')}>
          <ForYouUpdateCard>
            {[0, 1].map((row) => (
              <div key={row} className={styles.loadingRow}>
                <SkeletonStack lines={[60, 90]} />
              </div>
            ))}
          </ForYouUpdateCard>
        </div>
      )}
      {isEmpty && (
        <ForYouSectionState
          message={t(failed ? 'forYou.home.routinesUnavailable' : 'forYou.home.noRoutineUpdates')}
          onRetry={failed ? onRetry : undefined}
        />
      )}
      {shown.map(({ id, name, icon, iconUrl, totalCount, items }) => (
        <div key={id} className={styles.routine}>
          {name && (
            <button type="button" className={styles.routineName} disabled={!onOpenRoutine} onClick={() => onOpenRoutine?.(id)}>
              <SidekickIcon icon={icon} {...(iconUrl && { iconUrl })} size={24} />
              {name}
            </button>
          )}
          <ForYouUpdateCard onViewMore={!loading && totalCount > LISTED_OUTPUTS && onOpenRoutine ? () => onOpenRoutine(id) : undefined}>
            {items.map((item) => (
              <ForYouOutputItem key={item.id} item={item} onOpen={openingOf(id, item, actions)} />
            ))}
          </ForYouUpdateCard>
        </div>
      ))}
    </section>
  );
}

/** An output opens its own page, or else its routine. */
function openingOf(
  routineId: string,
  { id, resourceId, taskId, outputDate }: RoutineOutput,
  { onOpenResource, onOpenTask, onOpenRoutine, onOutputOpen }: RoutineUpdateActions,
): (() => void) | undefined {
  if (resourceId && onOpenResource) {
    return () => {
      onOutputOpen?.(routineId, id, 'resource');
      onOpenResource(resourceId);
    };
  }
  if (taskId && onOpenTask) {
    return () => {
      onOutputOpen?.(routineId, id, 'task');
      onOpenTask(taskId);
    };
  }
  return (
    onOpenRoutine &&
    (() => {
      onOutputOpen?.(routineId, id, 'routine');
      onOpenRoutine(routineId, outputDate);
    })
  );
}
