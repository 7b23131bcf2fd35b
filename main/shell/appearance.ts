import { join } from 'node:path';
import * as v from 'valibot';
import { Generation } from '../../common/concurrency/generation.ts';
import { toThemePreference } from '../../common/theme.ts';
import type { Desktop } from '../../platform/desktop/api.ts';
import { JsonFile } from '../../platform/json-file.ts';
import type { PageBroadcast, RequestRegistry } from '../bridge/requests.ts';

const Appearance = v.object({
  theme: v.pipe(v.unknown(), v.transform(toThemePreference), v.picklist(['system', 'light', 'dark'])),
});

/**
 * Applies the stored theme and lets the pages read and change it. The desktop's theme source is the one truth
 * while Zelu runs: it changes at once, and the file follows.
 */
export async function registerAppearanceIpc(
  requests: RequestRegistry,
  desktop: Pick<Desktop, 'themeSource'> & PageBroadcast,
  userDataDirectory: string,
): Promise<void> {
  const file = new JsonFile(join(userDataDirectory, 'zelu-appearance.json'), Appearance);
  const changes = new Generation();
  desktop.themeSource = (await file.read())?.theme ?? 'system';

  requests.handle('appearance.getTheme', () => desktop.themeSource);
  requests.handle('appearance.setTheme', async (value) => {
    const theme = toThemePreference(value);
    if (theme === null || theme === desktop.themeSource) return desktop.themeSource;
    const isLatest = changes.next();
    desktop.themeSource = theme;
    await file.write({ theme });
    if (isLatest()) desktop.broadcast('appearance.onChanged', theme);
    return desktop.themeSource;
  });
}
