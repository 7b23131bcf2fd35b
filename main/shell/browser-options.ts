import type { BrowserOptions } from '../../platform/desktop/browser.ts';
import { systemLocale } from '../../platform/desktop/locale.ts';
import { APP_DISPLAY_NAME, buildDirectory } from './identity.ts';
import { remoteDebuggingSwitches } from './launch-settings.ts';

/** How Chromium is started for Zelu's windows, whichever process does it. */
export function browserOptions(chromium: string, userDataDirectory: string, logFile: string | undefined) {
  // Task lists group windows by their class, so the two editions stay apart.
  const switches = [`--accept-lang=${systemLocale()}`, `--class=${APP_DISPLAY_NAME}`, ...remoteDebuggingSwitches()];
  return { buildDirectory, userDataDirectory, chromium, switches, logFile } satisfies BrowserOptions;
}
