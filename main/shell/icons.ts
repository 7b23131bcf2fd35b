import { join } from 'node:path';
import { platform } from '../../platform/desktop/system.ts';
import { buildDirectory } from './identity.ts';

const iconPath = (name: string) => join(buildDirectory, 'icons', name);

/** As large as desktops show it. A larger one would take a while to read, at every start. */
const SMALL_ICON = 'icon-128.png';

/** On macOS, a window has no icon of its own. */
export const windowIconPath = () => (platform() === 'darwin' ? undefined : iconPath(SMALL_ICON));

/** The menu bar of macOS tints a black glyph by itself. */
export const trayIconPath = () => iconPath(platform() === 'darwin' ? 'trayTemplate.png' : SMALL_ICON);
