import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { BuildInfo } from '../../common/preload-state.ts';

/** Who the application is: its edition, name, version and build. */

/** The folder that holds the built main process and the packaged files. */
export const buildDirectory = import.meta.dirname;

const PACKAGED_APP_EDITION_FILE = 'app-edition.txt';

export type AppEdition = 'dev' | 'production';

/** The text of a packaged file, or nothing when it is missing or empty. */
export function readPackagedFile(name: string, directory = buildDirectory): string | undefined {
  try {
    return readFileSync(join(directory, name), 'utf8').trim() || undefined;
  } catch {
    return undefined;
  }
}

export const isPackaged = existsSync(join(buildDirectory, 'packaged'));

export function appEdition(packaged: boolean, directory = buildDirectory): AppEdition {
  return !packaged || readPackagedFile(PACKAGED_APP_EDITION_FILE, directory) === 'dev' ? 'dev' : 'production';
}

export const APP_EDITION = appEdition(isPackaged);
export const APP_DISPLAY_NAME = APP_EDITION === 'dev' ? 'Zelu Dev' : 'Zelu';
export const appVersion = () => BUILD_VERSION;
export const BUILD_INFO: BuildInfo = { version: appVersion(), commitHash: BUILD_COMMIT, status: BUILD_STATUS };
