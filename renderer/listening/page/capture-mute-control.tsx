import Mic from 'lucide-react/icons/mic';
import MicOff from 'lucide-react/icons/mic-off';
import { useId } from 'react';
import { useTranslation } from 'react-i18next';
import type { CaptureMuteSnapshot } from '../../../common/capture.ts';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { CaptureChannelMenuCard, type CaptureChannelToggles, useCaptureChannelActions } from '../capture-channels.tsx';
import { useRevealMenu } from '../use-reveal-menu.ts';
import styles from './action-bar.module.css';

export interface ListeningCaptureMuteControlProps extends CaptureChannelToggles {
  mute: CaptureMuteSnapshot;
  disabled: boolean;
  /** Something else stands where the menu would. */
  menuSuppressed?: boolean;
  onToggleAll: () => void;
}

/** The glass around it may stretch, and would take it along. */
const openInTopLayer = (card: HTMLElement | null): void => card?.showPopover?.();

/** Pauses and resumes all that is recorded, and offers each source while the pointer or the focus is there. */
export function ListeningCaptureMuteControl({
  mute,
  disabled,
  menuSuppressed = false,
  onToggleAll,
  ...toggles
}: ListeningCaptureMuteControlProps) {
  const { t } = useTranslation();
  const { open: isRevealed, triggerRef, containerProps } = useRevealMenu();
  const open = isRevealed && !menuSuppressed;
  const cardId = useId();
  const channels = useCaptureChannelActions(mute, toggles);
  if (channels.length === 0) return null;
  const { paused } = mute;
  const Icon = paused ? MicOff : Mic;
  return (
    <div className={styles.mute} {...containerProps}>
      <button
        ref={triggerRef}
        type="button"
        className={styles.control}
        aria-label={t(paused ? 'meeting.capsule.live.captureResume' : 'meeting.capsule.live.capturePause')}
        aria-pressed={paused}
        aria-expanded={open}
        aria-controls={open ? cardId : undefined}
        data-action="pause"
        data-gated={(!paused && channels.some(({ muted }) => muted)) || undefined}
        disabled={disabled}
        onClick={onToggleAll}
      >
        <Icon {...iconStroke(16)} aria-hidden />
      </button>
      {open && (
        <CaptureChannelMenuCard
          ref={openInTopLayer}
          id={cardId}
          className={styles.card ?? ''}
          popover="manual"
          channels={channels}
          disabled={disabled}
        />
      )}
    </div>
  );
}
