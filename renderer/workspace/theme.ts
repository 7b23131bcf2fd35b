import { type ThemePreference, toThemePreference } from '../../common/theme.ts';

const THEME_ATTRIBUTE = 'data-zelu-theme';

function applyRendererThemePreference(theme: ThemePreference): void {
  const root = document.documentElement;
  if (theme === 'system') {
    root.removeAttribute(THEME_ATTRIBUTE);
    root.style.removeProperty('color-scheme');
  } else {
    root.setAttribute(THEME_ATTRIBUTE, theme);
    root.style.colorScheme = theme;
  }
}

/** Shows the theme at once and has the main process keep it. */
export function applyAndPersistRendererThemePreference(theme: ThemePreference): void {
  applyRendererThemePreference(theme);
  void window.zelu?.appearance?.setTheme(theme).catch(() => {});
}

/** Takes the theme that the main process has now, which may have changed since the window was created. */
export async function syncRendererThemePreference(): Promise<void> {
  const theme = toThemePreference(await window.zelu?.appearance?.getTheme().catch(() => undefined));
  if (theme) applyRendererThemePreference(theme);
}
