import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { DEFAULT_ZELU_PREFERENCES, type ZeluPreferences } from '../../../common/preferences.ts';
import { PlatformSwitch } from '../../glass/platform-switch.tsx';
import type { SettingsControls } from '../controls.ts';
import { ControlGroup, ControlRow } from '../rows.tsx';
import type { DesktopPreference } from './use-desktop-preferences.ts';

interface PreferenceGroupProps {
  /** Absent until they are known. */
  preferences: ZeluPreferences | undefined;
  system: SettingsControls['system'];
}

export const WindowStartupGroup = memo(function WindowStartupGroup({
  platform,
  ...group
}: PreferenceGroupProps & { platform: string | undefined }) {
  const { t } = useTranslation();
  return (
    <ControlGroup title={t('settings.general.group.windowStartup')}>
      <PreferenceRow
        {...group}
        preference="floatingWindowEnabled"
        label={t('settings.general.floatingToolbar.label')}
        help={t('settings.general.floatingToolbar.help')}
      />
      <PreferenceRow
        {...group}
        preference="keepRunningOnClose"
        label={t('settings.general.keepRunning.label')}
        help={t('settings.general.keepRunning.help')}
      />
      {(platform === 'darwin' || platform === 'win32') && (
        <PreferenceRow
          {...group}
          preference="launchAtLogin"
          label={t('settings.field.launchAtLogin')}
          help={t('settings.general.launchAtLogin.help')}
        />
      )}
    </ControlGroup>
  );
});

export const MeetingsGroup = memo(function MeetingsGroup({
  canNameSpeakers,
  ...group
}: PreferenceGroupProps & { canNameSpeakers: boolean }) {
  const { t } = useTranslation();
  // Without it no meeting is noticed, so the others do nothing. They keep their values.
  const isOff = group.preferences?.meetingDetectionEnabled === false;
  return (
    <ControlGroup title={t('settings.general.group.meetings')}>
      <PreferenceRow
        {...group}
        preference="meetingDetectionEnabled"
        label={t('settings.field.meetingDetection')}
        help={t('settings.system.meetingDetection.help')}
      />
      <PreferenceRow
        {...group}
        preference="meetingAutoStartEnabled"
        label={t('settings.field.meetingAutoStart')}
        help={t('settings.system.meetingAutoStart.help')}
        disabled={isOff}
      />
      {canNameSpeakers && (
        <PreferenceRow
          {...group}
          preference="meetingSpeakerIdentificationEnabled"
          label={t('settings.field.meetingSpeakerIdentification')}
          help={t('settings.system.meetingSpeakerIdentification.help')}
          disabled={isOff}
        />
      )}
    </ControlGroup>
  );
});

interface PreferenceRowProps extends PreferenceGroupProps {
  preference: DesktopPreference;
  label: string;
  help: string;
  disabled?: boolean;
}

function PreferenceRow({ preferences, system, preference, label, help, disabled = false }: PreferenceRowProps) {
  const { savingDesktopPreferences, onSetDesktopPreference } = system;
  return (
    <ControlRow label={label} help={help} disabled={disabled}>
      <PlatformSwitch
        // A new one, which doesn't move from the default to what is stored.
        key={preferences ? 'stored' : 'default'}
        label={label}
        checked={(preferences ?? DEFAULT_ZELU_PREFERENCES)[preference]}
        saving={savingDesktopPreferences.includes(preference)}
        disabled={disabled}
        onChange={(enabled) => onSetDesktopPreference(preference, enabled)}
      />
    </ControlRow>
  );
}
