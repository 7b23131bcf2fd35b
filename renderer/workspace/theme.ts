import { type ThemePreference, toThemePreference } from '../../common/theme.ts';

const THEME_ATTRIBUTE = 'data-zelu-theme';

function applyRendererThemePreference(theme: ThemePreference): void {
  const root = document.documentElement;
  changeColorsAtOnce(() => {
    if (theme === 'system') {
      root.removeAttribute(THEME_ATTRIBUTE);
      root.style.removeProperty('color-scheme');
    } else {
      root.setAttribute(THEME_ATTRIBUTE, theme);
      root.style.colorScheme = theme;
    }
  });
}

/** Controls fade from one colour to the next. In a new theme they would stay behind in the old one, white in the dark. */
function changeColorsAtOnce(change?: () => void): void {
  const root = document.documentElement;
  root.toggleAttribute('data-theme-changes', true);
  change?.();
  // The new colours must hold before anything may fade again.
  root.getBoundingClientRect();
  root.removeAttribute('data-theme-changes');
}

/** The system changes its theme by itself, such as in the evening. */
export const followSystemTheme = (): void =>
  matchMedia('(prefers-color-scheme: dark)').addEventListener('change', () => changeColorsAtOnce());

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
