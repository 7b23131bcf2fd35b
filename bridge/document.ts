import type { ThemePreference } from '../common/theme.ts';

/** The marks on a page's root element that its style rules go by. */

/** Runs at once, or the moment the root element appears: that is before anything is painted. */
function withRootElement(mark: (root: HTMLElement) => void): void {
  if (document.documentElement) return mark(document.documentElement);
  const observer = new MutationObserver(() => {
    if (!document.documentElement) return;
    observer.disconnect();
    mark(document.documentElement);
  });
  observer.observe(document, { childList: true });
}

/** "system" leaves no mark. */
export function applyDocumentThemePreference(theme: ThemePreference): void {
  withRootElement((root) => {
    if (theme === 'system') {
      root.removeAttribute('data-zelu-theme');
      root.style.removeProperty('color-scheme');
    } else {
      root.setAttribute('data-zelu-theme', theme);
      root.style.setProperty('color-scheme', theme);
    }
  });
}

/** The pill's page is told by its address; all others belong to the main window. */
const isFloatingWindow = () => new URLSearchParams(location.search).get('floating') === '1';

/** Only the main window shows the static splash while its page starts. */
export function applyStartupSplashVisibility(): void {
  withRootElement((root) => root.toggleAttribute('data-zelu-main-window-splash', !isFloatingWindow()));
}

export function markFullScreen(fullScreen: boolean): void {
  withRootElement((root) => root.toggleAttribute('data-macos-fullscreen', fullScreen));
}
