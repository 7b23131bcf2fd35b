import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { AudioDeviceRows } from './audio-device-rows.tsx';
import type { SettingsControls, SettingsData } from './controls.ts';
import { LanguageAppearanceGroup } from './language-appearance-group.tsx';
import { NotificationsGroup } from './notifications-group.tsx';
import { ControlGroup, GroupStack } from './rows.tsx';
import { ToneGroup } from './tone-group.tsx';
import type { SoundControls } from './use-settings-native-controls.ts';

export interface GeneralSectionProps extends Pick<SettingsControls, 'system' | 'permissions' | 'tone'> {
  data: SettingsData;
}

export function GeneralSection({ data, system, permissions, tone }: GeneralSectionProps) {
  return (
    <GroupStack>
      <LanguageAppearanceGroup data={data} system={system} />
      {tone && <ToneGroup tone={tone} />}
      <SoundRecordingGroup permissions={permissions} />
      <NotificationsGroup permissions={data.userInfo?.permissions} system={system} />
    </GroupStack>
  );
}

const SoundRecordingGroup = memo(function SoundRecordingGroup({ permissions }: { permissions: SoundControls }) {
  const { t } = useTranslation();
  return (
    <ControlGroup title={t('settings.general.group.soundRecording')}>
      <AudioDeviceRows controls={permissions} />
    </ControlGroup>
  );
});
