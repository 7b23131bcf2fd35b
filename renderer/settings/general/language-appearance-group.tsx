import Monitor from 'lucide-react/icons/monitor';
import Moon from 'lucide-react/icons/moon';
import Sun from 'lucide-react/icons/sun';
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { SUPPORTED_UI_LANGUAGES } from '../../../common/i18n/languages.ts';
import { FOLLOW_SYSTEM_UI_LANGUAGE, normalizeUiLanguageChoice } from '../../i18n/language.ts';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { SegmentedControl } from '../../ui/controls/segmented-control.tsx';
import { DropdownMenu } from '../../ui/menus/dropdown-menu.tsx';
import type { SettingsData, SystemControls } from '../controls.ts';
import { isSystemKeySaving } from '../display.ts';
import { ControlGroup, ControlRow } from '../rows.tsx';

interface RowProps {
  data: SettingsData;
  system: SystemControls;
}

export const LanguageAppearanceGroup = memo(function LanguageAppearanceGroup(props: RowProps) {
  const { t } = useTranslation();
  return (
    <ControlGroup title={t('settings.general.group.languageAppearance')}>
      <LanguageRow {...props} />
      <ThemeRow {...props} />
    </ControlGroup>
  );
});

function LanguageRow({ data, system }: RowProps) {
  const { t } = useTranslation();
  const choice = data.uiLanguageChoice;
  const isSaving = isSystemKeySaving(system, 'language');
  const choose = (key: string) => {
    const language = normalizeUiLanguageChoice(key);
    if (!isSaving && language !== choice) system.onUpdate?.({ kind: 'language', language }, 'language');
  };
  return (
    <ControlRow label={t('settings.general.language.label')} help={t('settings.general.language.help')} busy={isSaving}>
      <DropdownMenu
        label={t('settings.general.language.label')}
        size="md"
        value={choice}
        options={[
          { key: FOLLOW_SYSTEM_UI_LANGUAGE, label: t('settings.system.language.followSystem'), disabled: isSaving },
          ...SUPPORTED_UI_LANGUAGES.map(({ code, nativeName }) => ({ key: code, label: nativeName, disabled: isSaving })),
        ]}
        onValueChange={choose}
      />
    </ControlRow>
  );
}

function ThemeRow({ data, system }: RowProps) {
  const { t } = useTranslation();
  const { onUpdate } = system;
  return (
    <ControlRow label={t('settings.field.theme')}>
      <SegmentedControl
        label={t('settings.field.theme')}
        appearance="raised"
        value={data.themePreference ?? 'system'}
        options={[
          { value: 'system', label: t('settings.system.language.followSystem'), icon: <Monitor {...iconStroke(16)} aria-hidden /> },
          { value: 'light', label: t('settings.option.light'), icon: <Sun {...iconStroke(16)} aria-hidden /> },
          { value: 'dark', label: t('settings.option.dark'), icon: <Moon {...iconStroke(16)} aria-hidden /> },
        ]}
        saving={isSystemKeySaving(system, 'appearance.theme')}
        disabled={!onUpdate}
        onChange={(theme) => onUpdate?.({ kind: 'theme', theme }, 'appearance.theme')}
      />
    </ControlRow>
  );
}
