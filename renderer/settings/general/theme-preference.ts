import { useEffect, useState } from 'react';
import { type ThemePreference, toThemePreference } from '../../../common/theme.ts';

/** The user's choice of theme; null until it is known. */
export function useSettingsThemePreference() {
  const [themePreference, setThemePreference] = useState<ThemePreference | null>(null);
  useEffect(() => {
    let isCurrent = true;
    window.zelu?.appearance?.getTheme().then(
      // What the user has chosen meanwhile is newer.
      (theme) => isCurrent && setThemePreference((chosen) => chosen ?? toThemePreference(theme)),
      () => {},
    );
    return () => {
      isCurrent = false;
    };
  }, []);
  return { themePreference, onThemePreferenceChanged: setThemePreference };
}
