import { existsSync, readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';

/** The user's folder for downloads, or the home directory where there is none. */
export function downloadsDirectory(home = homedir(), { XDG_CONFIG_HOME }: NodeJS.ProcessEnv = process.env): string {
  const folder = configuredDownloads(home, XDG_CONFIG_HOME || join(home, '.config')) ?? join(home, 'Downloads');
  return existsSync(folder) ? folder : home;
}

/** Desktops on Linux keep the places of such folders in a file, since their names follow the user's language. */
function configuredDownloads(home: string, configuration: string): string | undefined {
  try {
    const folders = readFileSync(join(configuration, 'user-dirs.dirs'), 'utf8');
    return /^XDG_DOWNLOAD_DIR="(.+)"/m.exec(folders)?.[1]?.replace('$HOME', home);
  } catch {
    return undefined;
  }
}
