import Copy from 'lucide-react/icons/copy';
import Share from 'lucide-react/icons/share';
import { useTranslation } from 'react-i18next';
import { Button } from '../../ui/controls/button.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { LoadFailedState } from '../../ui/messages/state-message.tsx';
import { RoutineSheet, useLastShown } from '../directory/routine-sheet.tsx';
import { RoutineSheetAction, RoutineSheetBody } from '../directory/routine-sheet-body.tsx';
import type { RoutineCopyView } from './copy-view.ts';
import { RoutineSharePreparing } from './preparing.tsx';
import styles from './sheets.module.css';

export interface RoutineShareSheetProps {
  open: boolean;
  /** Another one for each time that the copy is read. */
  read: number;
  state: 'loading' | 'ready' | 'failed';
  preview: RoutineCopyView | null;
  linkStatus: 'idle' | 'creating' | 'created';
  controls: {
    readonly onClose: () => void;
    readonly onRetry: () => void;
    readonly onShare: () => void;
    readonly onCopy: () => void;
  };
}

/** Shows the owner of a routine what others will see, and gives the link away. */
export function RoutineShareSheet({ open, read, state, preview, linkStatus, controls }: RoutineShareSheetProps) {
  const { t } = useTranslation();
  const shown = useLastShown(preview);
  const { onClose, onRetry, onShare, onCopy } = controls;
  const isCreated = linkStatus === 'created';
  const Glyph = isCreated ? Copy : Share;
  const button = (
    <Button
      variant="primary"
      fullWidth
      size="lg"
      disabled={state !== 'ready' || !shown}
      pending={linkStatus === 'creating'}
      onClick={isCreated ? onCopy : onShare}
    >
      <span key={linkStatus} className={styles.label}>
        <Glyph {...iconStroke(16)} aria-hidden />
        {t(isCreated ? 'sidekick.share.copyLink' : 'common.share')}
      </span>
    </Button>
  );

  const content = () => {
    if (state === 'loading') {
      return (
        <div className={styles.waiting}>
          <div className={styles.place}>
            <RoutineSharePreparing key={read} />
          </div>
          <RoutineSheetAction>{button}</RoutineSheetAction>
        </div>
      );
    }
    if (state === 'failed' || !shown) {
      return (
        <div className={styles.message}>
          <LoadFailedState title={t('sidekick.share.loadError')} action={{ label: t('common.retry'), onClick: onRetry }} />
        </div>
      );
    }
    return <RoutineSheetBody {...shown} note={t('sidekick.share.privacyNote')} action={button} />;
  };
  return (
    <RoutineSheet
      open={open}
      label={t('sidekick.share.dialogLabel', { name: shown?.name ?? '' })}
      busy={linkStatus === 'creating'}
      onClose={onClose}
    >
      {content()}
    </RoutineSheet>
  );
}
