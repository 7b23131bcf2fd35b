import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { describeError } from '../../../common/describe-error.ts';
import type { ZeluPreferences } from '../../../common/preferences.ts';
import { usePushedValue } from '../../pushed-values.ts';
import { notify } from '../../ui/notices/notify.ts';

/** The preferences that a switch can show. */
export type DesktopPreference = {
  [Key in keyof ZeluPreferences]: ZeluPreferences[Key] extends boolean ? Key : never;
}[keyof ZeluPreferences];

export interface DesktopPreferenceControls {
  /** Different preferences save side by side. */
  readonly savingDesktopPreferences: readonly DesktopPreference[];
  onSetDesktopPreference(key: DesktopPreference, enabled: boolean): void;
}

/** The preferences of this computer. A change shows once it is stored: the main process then tells all pages. */
export function useDesktopPreferences() {
  const { t } = useTranslation();
  const preferences = window.zelu?.preferences;
  const [savingDesktopPreferences, setSaving] = useState<readonly DesktopPreference[]>([]);
  const desktopPreferences = usePushedValue({
    subscribe: preferences?.onChanged,
    getSnapshot: preferences?.get,
    errorOrigin: 'settings-preferences',
  });

  const onSetDesktopPreference = async (key: DesktopPreference, enabled: boolean) => {
    if (!preferences) return void notify.error(t('settings.system.preferences.unavailable'));
    setSaving((keys) => [...keys, key]);
    try {
      await preferences.update({ [key]: enabled });
    } catch (failure) {
      notify.error(t('settings.system.preferences.updateFailed'), { description: describeError(failure, '') });
    } finally {
      setSaving((keys) => keys.filter((saving) => saving !== key));
    }
  };
  return { desktopPreferences, savingDesktopPreferences, onSetDesktopPreference };
}
