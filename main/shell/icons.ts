import { join } from 'node:path';
import { platform } from '../../platform/desktop/system.ts';
import { buildDirectory } from './identity.ts';

const iconPath = (name: string) => join(buildDirectory, 'icons', name);

/** On macOS, a window has no icon of its own. */
export const windowIconPath = () => (platform() === 'darwin' ? undefined : iconPath('icon.png'));

/** The menu bar of macOS tints a black glyph by itself. */
export const trayIconPath = () => iconPath(platform() === 'darwin' ? 'trayTemplate.png' : 'icon.png');
