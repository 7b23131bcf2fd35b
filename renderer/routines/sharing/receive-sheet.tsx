import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { EmptyState, LoadFailedState } from '../../ui/messages/state-message.tsx';
import { SkeletonBlock, SkeletonLine } from '../../ui/surfaces/skeleton.tsx';
import { RoutineSheet, useLastShown } from '../directory/routine-sheet.tsx';
import { RoutineSheetBody } from '../directory/routine-sheet-body.tsx';
import type { RoutineCopyView } from './copy-view.ts';
import styles from './sheets.module.css';

export interface RoutineShareReceiveSheetProps {
  open: boolean;
  state: 'loading' | 'ready' | 'unavailable' | 'failed';
  routine: RoutineCopyView | null;
  /** The user has this routine. */
  added: boolean;
  enabling: boolean;
  controls: {
    readonly onClose: () => void;
    readonly onRetry: () => void;
    readonly onView: () => void;
    readonly onEnable: () => void;
  };
}

/** Shows a routine that somebody else has shared, and turns it on. */
export function RoutineShareReceiveSheet({ open, state, routine, added, enabling, controls }: RoutineShareReceiveSheetProps) {
  const { t } = useTranslation();
  const shown = useLastShown(routine);
  const { onClose, onRetry, onView, onEnable } = controls;

  const content = () => {
    if (state === 'loading') return <RoutineSheetSkeleton />;
    if (state === 'unavailable') {
      return (
        <div className={styles.message}>
          <EmptyState title={t('sidekick.share.receive.unavailable')} text={t('sidekick.share.receive.unavailableHint')} />
        </div>
      );
    }
    if (state === 'failed' || !shown) {
      return (
        <div className={styles.message}>
          <LoadFailedState title={t('sidekick.share.receive.loadError')} action={{ label: t('common.retry'), onClick: onRetry }} />
        </div>
      );
    }
    const action = (
      <Button variant="primary" fullWidth size="lg" pending={enabling} onClick={added ? onView : onEnable}>
        {t(added ? 'sidekick.share.receive.view' : 'sidekick.library.enable')}
      </Button>
    );
    return <RoutineSheetBody {...shown} action={action} />;
  };
  return (
    <RoutineSheet open={open} label={shown?.name ?? t('sidekick.share.receive.dialogLabel')} busy={enabling} onClose={onClose}>
      {content()}
    </RoutineSheet>
  );
}

/** Stands for a routine that is still to come. */
export function RoutineSheetSkeleton() {
  const { t } = useTranslation();
  return (
    <div className={styles.skeleton} role="status" aria-label={t('common.loading')}>
      <div>
        <SkeletonBlock width={48} height={48} radius="full" />
        <div>
          <SkeletonLine width="36%" height={24} />
          <SkeletonLine width="80%" height={16} />
        </div>
      </div>
      <SkeletonBlock height={104} radius="xl" />
      <SkeletonBlock height={220} radius="xl" />
    </div>
  );
}
