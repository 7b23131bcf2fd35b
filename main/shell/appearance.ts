import { join } from 'node:path';
import { Generation } from '../../common/generation.ts';
import { SerialQueue } from '../../common/serial-queue.ts';
import { type ThemePreference, toThemePreference } from '../../common/theme.ts';
import type { Desktop } from '../../platform/desktop/api.ts';
import { readOwnerOnlyFile, writeOwnerOnlyFileAtomic } from '../../platform/owner-only-file.ts';
import type { PageBroadcast, RequestRegistry } from '../bridge/requests.ts';

const DEFAULT_THEME: ThemePreference = 'system';

async function readStoredThemePreference(path: string): Promise<ThemePreference> {
  try {
    const stored = JSON.parse((await readOwnerOnlyFile(path)) ?? 'null');
    return toThemePreference(stored?.theme) ?? DEFAULT_THEME;
  } catch {
    return DEFAULT_THEME;
  }
}

/**
 * Applies the stored theme and lets the pages read and change it. The desktop's theme source is the one truth
 * while Zelu runs: it changes at once, and the file follows.
 */
export async function registerAppearanceIpc(
  requests: RequestRegistry,
  desktop: Pick<Desktop, 'themeSource'> & PageBroadcast,
  userDataDirectory: string,
): Promise<void> {
  const path = join(userDataDirectory, 'zelu-appearance.json');
  const changes = new Generation();
  const writes = new SerialQueue();
  desktop.themeSource = await readStoredThemePreference(path);

  requests.handle('appearance.getTheme', () => desktop.themeSource);
  requests.handle('appearance.setTheme', async (value) => {
    const theme = toThemePreference(value);
    if (theme === null || theme === desktop.themeSource) return desktop.themeSource;
    const isLatest = changes.next();
    desktop.themeSource = theme;
    await writes.run(() => writeOwnerOnlyFileAtomic(path, JSON.stringify({ theme })));
    if (isLatest()) desktop.broadcast('appearance.onChanged', theme);
    return desktop.themeSource;
  });
}
