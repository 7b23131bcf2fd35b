import Monitor from 'lucide-react/icons/monitor';
import Moon from 'lucide-react/icons/moon';
import Sun from 'lucide-react/icons/sun';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { COMPLETE, SUPPORTED_UI_LANGUAGES } from '../../common/i18n/languages.ts';
import { applyUiLanguageChoice, currentUiLanguageChoice, FOLLOW_SYSTEM_UI_LANGUAGE, normalizeUiLanguageChoice } from '../i18n/language.ts';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { SegmentedControl } from '../ui/controls/segmented-control.tsx';
import { DropdownMenu } from '../ui/menus/dropdown-menu.tsx';
import { applyAndPersistRendererThemePreference } from '../workspace/theme.ts';
import { AudioDeviceRows } from './audio-device-rows.tsx';
import { ControlGroup, ControlRow } from './rows.tsx';
import { useSettingsThemePreference } from './theme-preference.ts';
import { useSettingsNativeControls } from './use-settings-native-controls.ts';

export function GeneralSection() {
  const { t } = useTranslation();
  return (
    <>
      <ControlGroup title={t('settings.general.group.languageAppearance')}>
        <LanguageRow />
        <ThemeRow />
      </ControlGroup>
      <SoundRecordingGroup />
    </>
  );
}

function SoundRecordingGroup() {
  const { t } = useTranslation();
  const { permissions } = useSettingsNativeControls();
  return (
    <ControlGroup title={t('settings.general.group.soundRecording')}>
      <AudioDeviceRows controls={permissions} />
    </ControlGroup>
  );
}

function LanguageRow() {
  const { t } = useTranslation();
  const [choice, setChoice] = useState(currentUiLanguageChoice);
  // Whoever has chosen another one before keeps it.
  const offered = SUPPORTED_UI_LANGUAGES.filter(({ code }) => COMPLETE.includes(code) || code === choice);
  const choose = (key: string) => {
    const next = normalizeUiLanguageChoice(key);
    if (next === choice) return;
    applyUiLanguageChoice(next);
    setChoice(next);
  };
  return (
    <ControlRow label={t('settings.general.language.label')} help={t('settings.general.language.help')}>
      <DropdownMenu
        label={t('settings.general.language.label')}
        size="md"
        value={choice}
        options={[
          { key: FOLLOW_SYSTEM_UI_LANGUAGE, label: t('settings.system.language.followSystem') },
          ...offered.map(({ code, nativeName }) => ({ key: code, label: nativeName })),
        ]}
        onValueChange={choose}
      />
    </ControlRow>
  );
}

function ThemeRow() {
  const { t } = useTranslation();
  const { themePreference, onThemePreferenceChanged } = useSettingsThemePreference();
  return (
    <ControlRow label={t('settings.field.theme')}>
      <SegmentedControl
        label={t('settings.field.theme')}
        appearance="raised"
        value={themePreference ?? 'system'}
        options={[
          { value: 'system', label: t('settings.system.language.followSystem'), icon: <Monitor {...iconStroke(16)} aria-hidden /> },
          { value: 'light', label: t('settings.option.light'), icon: <Sun {...iconStroke(16)} aria-hidden /> },
          { value: 'dark', label: t('settings.option.dark'), icon: <Moon {...iconStroke(16)} aria-hidden /> },
        ]}
        onChange={(theme) => {
          applyAndPersistRendererThemePreference(theme);
          onThemePreferenceChanged(theme);
        }}
      />
    </ControlRow>
  );
}
