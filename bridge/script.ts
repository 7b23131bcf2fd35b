import type { PagePort } from '../common/page-port.ts';
import { decodeZeluPreloadState } from '../common/preload-state.ts';
import { toThemePreference } from '../common/theme.ts';
import { createZeluApi } from './api.ts';
import { applyDocumentThemePreference, applyStartupSplashVisibility, markFullScreen } from './document.ts';

/** What the desktop shell hands to the bridge script of a window. */
declare const pagePort: PagePort;
declare const processArguments: readonly string[];

const state = decodeZeluPreloadState(processArguments);
if (!state) throw new Error('[Zelu preload] failed to decode --zelu-preload-state argv');

if (state.app.platform === 'darwin') pagePort.listen('window.onFullScreenChanged', markFullScreen);

applyStartupSplashVisibility();
// When a page is loaded again, the theme may have changed since its window was created. The colour scheme has not:
// it follows the present theme, and so does a document without a mark.
const { theme: firstTheme } = state.appearance;
const isOutdated = firstTheme !== 'system' && !matchMedia(`(prefers-color-scheme: ${firstTheme})`).matches;
applyDocumentThemePreference(isOutdated ? 'system' : firstTheme);
pagePort.listen('appearance.onChanged', (value: unknown) => {
  const theme = toThemePreference(value);
  if (theme) applyDocumentThemePreference(theme);
});

Object.defineProperty(window, 'zelu', { value: createZeluApi(pagePort, state), enumerable: true });
