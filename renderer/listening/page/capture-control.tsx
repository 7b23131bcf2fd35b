import BookmarkPlus from 'lucide-react/icons/bookmark-plus';
import { useTranslation } from 'react-i18next';
import { ClipClock } from '../../captures/clip-clock.tsx';
import type { QuickCaptureControls } from '../../captures/quick-capture-controls.ts';
import { QuickCaptureMenu, type QuickCaptureMenuProps } from '../../captures/quick-capture-menu.tsx';
import { LiquidGlass } from '../../glass/liquid-glass.tsx';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { useKeptFocus } from '../kept-focus.ts';
import { RecordingMark } from '../listening-marks.tsx';
import styles from './action-bar.module.css';

/** The bar reaches 4 px beyond its buttons. */
const PLACEMENT = { side: 'top', align: 'center', sideOffset: 8 } as const;

export interface ListeningCaptureControlProps {
  controls: QuickCaptureControls;
  /** The page shows the running session. */
  enabled: boolean;
  generateRecap: NonNullable<QuickCaptureMenuProps['generateRecap']>;
  onMenuOpenChange: (open: boolean) => void;
}

/** Opens the menu with all that can be added to the session, or ends the clip that is being recorded. */
export function ListeningCaptureControl({ controls, enabled, generateRecap, onMenuOpenChange }: ListeningCaptureControlProps) {
  const { t } = useTranslation();
  const { visible, busy, audioStartedAt, onStopAudio } = controls;
  const isOffered = enabled && visible;
  const clipStartedAt = isOffered ? audioStartedAt : null;
  const focus = useKeptFocus(`${clipStartedAt === null}:${busy}`);
  const capture = (
    <button type="button" className={styles.control} data-action="capture" disabled={!isOffered || busy}>
      <BookmarkPlus {...iconStroke(16)} aria-hidden />
      {t('listening.workspace.capture')}
    </button>
  );
  return (
    <LiquidGlass {...focus} className={styles.surface} contentClassName={styles.content} interactive={isOffered && !busy}>
      {clipStartedAt !== null && (
        <button
          type="button"
          className={styles.control}
          data-action="capture-audio"
          aria-label={t('listening.workspace.stopRecording')}
          data-tooltip={t('listening.workspace.stopRecording')}
          onClick={onStopAudio}
        >
          <RecordingMark />
          <ClipClock startedAt={clipStartedAt} />
        </button>
      )}
      {clipStartedAt === null &&
        (isOffered ? (
          <QuickCaptureMenu
            controls={controls}
            generateRecap={generateRecap}
            trigger={capture}
            placement={PLACEMENT}
            contentClassName={styles.menu}
            onOpenChange={onMenuOpenChange}
          />
        ) : (
          capture
        ))}
    </LiquidGlass>
  );
}
