import type { LucideIcon } from 'lucide-react';
import Mic from 'lucide-react/icons/mic';
import MicOff from 'lucide-react/icons/mic-off';
import Volume2 from 'lucide-react/icons/volume-2';
import VolumeX from 'lucide-react/icons/volume-x';
import type { ComponentProps } from 'react';
import { useTranslation } from 'react-i18next';
import type { CaptureChannel, CaptureMuteSnapshot } from '../../common/capture.ts';
import { classNames } from '../ui/class-names.ts';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import styles from './capture-channels.module.css';

/** The sources that this device records, each of which can be muted. */

export interface CaptureChannelAction {
  readonly id: CaptureChannel;
  readonly muted: boolean;
  readonly label: string;
  readonly Icon: LucideIcon;
  readonly onToggle: () => void;
}

export interface CaptureChannelToggles {
  readonly onToggleMicrophone: () => void;
  readonly onToggleSystemAudio: () => void;
}

export function useCaptureChannelActions(
  { state, available }: CaptureMuteSnapshot,
  { onToggleMicrophone, onToggleSystemAudio }: CaptureChannelToggles,
): CaptureChannelAction[] {
  const { t } = useTranslation();
  const actions: CaptureChannelAction[] = [
    {
      id: 'microphone',
      muted: state.microphone,
      label: t(state.microphone ? 'meeting.capsule.live.micUnmute' : 'meeting.capsule.live.micMute'),
      Icon: state.microphone ? MicOff : Mic,
      onToggle: onToggleMicrophone,
    },
    {
      id: 'systemAudio',
      muted: state.systemAudio,
      label: t(state.systemAudio ? 'meeting.capsule.live.systemAudioUnmute' : 'meeting.capsule.live.systemAudioMute'),
      Icon: state.systemAudio ? VolumeX : Volume2,
      onToggle: onToggleSystemAudio,
    },
  ];
  return actions.filter(({ id }) => available[id]);
}

export interface CaptureChannelMenuCardProps extends ComponentProps<'div'> {
  channels: readonly CaptureChannelAction[];
  disabled: boolean;
}

export function CaptureChannelMenuCard({ channels, disabled, className, ...attributes }: CaptureChannelMenuCardProps) {
  const { t } = useTranslation();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for forms.
    <div role="group" aria-label={t('listening.workspace.captureChannels')} className={classNames(styles.card, className)} {...attributes}>
      {channels.map(({ id, muted, label, Icon, onToggle }) => (
        <button
          key={id}
          type="button"
          aria-label={label}
          aria-pressed={muted}
          data-muted={muted || undefined}
          disabled={disabled}
          onClick={onToggle}
        >
          <Icon {...iconStroke(16)} aria-hidden />
          <span>{label}</span>
        </button>
      ))}
    </div>
  );
}
