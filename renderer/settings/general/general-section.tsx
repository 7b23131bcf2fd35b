import type { SettingsControls, SettingsData } from '../controls.ts';
import { GroupStack } from '../rows.tsx';
import { LanguageAppearanceGroup } from './language-appearance-group.tsx';
import { NotificationsGroup } from './notifications-group.tsx';
import { MeetingsGroup, WindowStartupGroup } from './preference-groups.tsx';
import { SoftwareGroup } from './software-group.tsx';
import { SoundRecordingGroup } from './sound-recording-group.tsx';
import { SystemPermissionsGroup } from './system-permissions-group.tsx';
import { ToneGroup } from './tone-group.tsx';

export interface GeneralSectionProps extends Pick<SettingsControls, 'system' | 'permissions' | 'tone'> {
  data: SettingsData;
}

export function GeneralSection({ data, system, permissions, tone }: GeneralSectionProps) {
  const { desktopPreferences, platformCapabilities, microphonePermission, meetingCaptureSupported = false, release } = data;
  return (
    <GroupStack>
      <LanguageAppearanceGroup data={data} system={system} />
      {tone && <ToneGroup tone={tone} />}
      <WindowStartupGroup preferences={desktopPreferences} platform={platformCapabilities?.platform} system={system} />
      <SystemPermissionsGroup microphone={microphonePermission} capabilities={platformCapabilities} controls={permissions} />
      <SoundRecordingGroup controls={permissions} />
      <NotificationsGroup permissions={data.userInfo?.permissions} system={system} />
      <MeetingsGroup preferences={desktopPreferences} canNameSpeakers={meetingCaptureSupported} system={system} />
      {release && <SoftwareGroup release={release} updates={system} />}
    </GroupStack>
  );
}
