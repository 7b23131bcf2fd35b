import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { PlatformSwitch } from '../../glass/platform-switch.tsx';
import { ControlGroup, ControlRow } from '../rows.tsx';
import { AudioDeviceRows } from './audio-device-rows.tsx';
import type { CaptureSource, SoundControls } from './use-settings-native-controls.ts';

interface SoundProps {
  controls: SoundControls;
}

export const SoundRecordingGroup = memo(function SoundRecordingGroup({ controls }: SoundProps) {
  const { t } = useTranslation();
  return (
    <ControlGroup title={t('settings.general.group.soundRecording')}>
      <CaptureSourceRow
        controls={controls}
        source="captureMicrophoneEnabled"
        other="captureSystemAudioEnabled"
        label={t('settings.captureSources.microphone')}
        help={t('settings.captureSources.microphone.help')}
      />
      <CaptureSourceRow
        controls={controls}
        source="captureSystemAudioEnabled"
        other="captureMicrophoneEnabled"
        label={t('settings.captureSources.systemAudio')}
        help={t('settings.captureSources.systemAudio.help')}
      />
      <AudioDeviceRows controls={controls} />
      <VoiceEnhancementRow controls={controls} />
    </ControlGroup>
  );
});

interface CaptureSourceRowProps extends SoundProps {
  source: CaptureSource;
  other: CaptureSource;
  label: string;
  help: string;
}

function CaptureSourceRow({ controls, source, other, label, help }: CaptureSourceRowProps) {
  const { t } = useTranslation();
  const { captureSources, canEditCaptureSources, captureSourcesLocked, savingCaptureSource, onSetCaptureSource } = controls;
  const isOn = captureSources?.[source] ?? true;
  const isLastOn = isOn && captureSources?.[other] === false;
  const reason =
    (!canEditCaptureSources && t('settings.captureSources.unsupported')) ||
    (captureSourcesLocked && t('settings.audioDevice.locked')) ||
    (isLastOn && t('settings.captureSources.keepOne'));
  return (
    <ControlRow label={label} help={reason || help}>
      <PlatformSwitch
        key={captureSources ? 'stored' : 'default'}
        label={label}
        checked={isOn}
        saving={savingCaptureSource === source}
        // Two changes at once could turn both off, which turns both on again.
        disabled={!!reason || !captureSources || savingCaptureSource !== null}
        onChange={(enabled) => onSetCaptureSource(source, enabled)}
      />
    </ControlRow>
  );
}

function VoiceEnhancementRow({ controls }: SoundProps) {
  const { t } = useTranslation();
  const { voiceEnhancementEnabled, savingVoiceEnhancement, onSetVoiceEnhancement } = controls;
  if (!onSetVoiceEnhancement) return null;
  const label = t('settings.voiceEnhancement.title');
  return (
    <ControlRow label={label} help={t('settings.voiceEnhancement.help')}>
      <PlatformSwitch label={label} checked={voiceEnhancementEnabled} saving={savingVoiceEnhancement} onChange={onSetVoiceEnhancement} />
    </ControlRow>
  );
}
