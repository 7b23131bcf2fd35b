import { useEffect, useState } from 'react';
import { applyUiLanguageChoice, currentUiLanguageChoice } from '../i18n/language.ts';
import { useServerRoute } from '../server/auth-state.tsx';
import { notify } from '../ui/notices/notify.ts';
import { useSteadyRecord } from '../use-steady-record.ts';
import { applyAndPersistRendererThemePreference } from '../workspace/theme.ts';
import type { SettingsControls, SettingsData, SettingsStatus, SystemControls } from './controls.ts';
import { READ_ONLY_CONTROLS } from './idle-controls.ts';
import { SettingsPage, type SettingsPageProps } from './settings-page.tsx';
import { useSettingsThemePreference } from './theme-preference.ts';
import { useSettingsDictionary } from './use-settings-dictionary.ts';
import { useSettingsLogout } from './use-settings-logout.ts';
import { useSettingsNativeControls } from './use-settings-native-controls.ts';
import { useSettingsServerData } from './use-settings-server-data.ts';

export interface SettingsRouteProps extends Pick<SettingsPageProps, 'requestedSection' | 'onClose' | 'beforeSectionChange'> {
  tone: SettingsControls['tone'];
}

/**
 * Everything that the settings read and do, for as long as they are open, whichever section is shown. The records that come of it
 * stay the same ones until something in them changes.
 */
export function SettingsRoute({ tone, ...page }: SettingsRouteProps) {
  const { enabled, locale } = useServerRoute();
  const server = useSettingsServerData({ enabled, locale });
  const { themePreference, onThemePreferenceChanged } = useSettingsThemePreference();
  const [uiLanguageChoice, setUiLanguageChoice] = useState(currentUiLanguageChoice);
  const dictionary = useSettingsDictionary({ enabled });
  const native = useSettingsNativeControls();
  const { loggingOut, onLogout } = useSettingsLogout();
  useSettingsErrorToast(server.error);

  const onUpdate: SystemControls['onUpdate'] = (update) => {
    if (update.kind === 'theme') {
      applyAndPersistRendererThemePreference(update.theme);
      onThemePreferenceChanged(update.theme);
    } else if (update.kind === 'language') {
      applyUiLanguageChoice(update.language);
      setUiLanguageChoice(update.language);
    }
  };

  const data: SettingsData = useSteadyRecord({ ...server.page, dictionary: dictionary.data, themePreference, uiLanguageChoice });
  const status: SettingsStatus = useSteadyRecord({ loading: server.loading, loggingOut });
  const controls: SettingsControls = useSteadyRecord({
    ...READ_ONLY_CONTROLS,
    permissions: useSteadyRecord(native.permissions),
    system: useSteadyRecord({ ...READ_ONLY_CONTROLS.system, onUpdate }),
    dictionary: useSteadyRecord(dictionary.controls),
    tone,
  });
  return <SettingsPage {...page} data={data} status={status} controls={controls} onLogout={onLogout} />;
}

/** One notice for whatever the sections couldn't read. What a control has failed to do, it says itself. */
function useSettingsErrorToast(error: string | null): void {
  useEffect(() => {
    if (error !== null) notify.error(error, { id: 'settings-error' });
  }, [error]);
}
