import { cpSync, existsSync, renameSync, rmSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { APP_EDITION, type AppEdition } from './identity.ts';

/** Where the application keeps the user's data. */

export const APP_STORAGE_ID = 'com.kestrune.zelu.desktop';
/** The older name of the same directory. */
export const LEGACY_APP_STORAGE_ID = 'ai.zelu.desktop';
export const DEV_APP_STORAGE_ID = 'com.kestrune.zelu.desktop.dev';

/** Where the operating system keeps the data of applications. The files are on the real system, whatever system a developer simulates. */
export function applicationDataDirectory(env: NodeJS.ProcessEnv = process.env): string {
  if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support');
  if (process.platform === 'win32') return env.APPDATA ?? join(homedir(), 'AppData', 'Roaming');
  return env.XDG_CONFIG_HOME || join(homedir(), '.config');
}

/** The directory that "--user-data-dir=…" names. */
function namedUserData(): string | undefined {
  const start = '--user-data-dir=';
  return process.argv.find((word) => word.startsWith(start))?.slice(start.length);
}

/** The directory of this run. */
export const findUserData = (): string => namedUserData() ?? userDataPathForEdition(applicationDataDirectory(), APP_EDITION);

/** The same, where an earlier start has left its data and no migration is due. */
export function existingUserData(): string | undefined {
  const name = APP_EDITION === 'dev' ? DEV_APP_STORAGE_ID : APP_STORAGE_ID;
  const directory = namedUserData() ?? join(applicationDataDirectory(), name);
  return existsSync(directory) ? directory : undefined;
}

/** The directory of an edition. The launcher holds the instance lock by now, since a migration may be due. */
export function userDataPathForEdition(appDataPath: string, edition: AppEdition): string {
  return edition === 'dev' ? join(appDataPath, DEV_APP_STORAGE_ID) : migratedUserDataPath(appDataPath);
}

/** Copies the data over from the older directory once. When that fails, this run works in the older one. */
function migratedUserDataPath(appDataPath: string): string {
  const current = join(appDataPath, APP_STORAGE_ID);
  const legacy = join(appDataPath, LEGACY_APP_STORAGE_ID);
  if (existsSync(current) || !existsSync(legacy)) return current;

  const copy = `${current}.migrating-${process.pid}`;
  try {
    cpSync(legacy, copy, { recursive: true, preserveTimestamps: true, verbatimSymlinks: true });
    renameSync(copy, current);
    return current;
  } catch {
    rmSync(copy, { recursive: true, force: true });
    // An older version, which doesn't know the lock, may have copied the data meanwhile.
    return existsSync(current) ? current : legacy;
  }
}

/** Whether the last run may have left a sign-in for these servers, or an older version any. */
export function mayRestoreSession(userDataDirectory: string, storageScopeId: string): boolean {
  return (
    existsSync(join(userDataDirectory, 'SDKStorage', storageScopeId, 'credentials.json')) ||
    existsSync(join(userDataDirectory, 'zelu-credentials.json'))
  );
}
