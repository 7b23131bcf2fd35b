import { mkdir, rm, statfs, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join, posix } from 'node:path';
import { describeError } from '../../common/describe-error.ts';
import { platform } from '../../platform/desktop/system.ts';
import { captureMainException } from '../analytics/analytics.ts';
import { buildDirectory, isPackaged } from '../shell/identity.ts';

/** Finds out whether an update can be written and installed from where Zelu runs, before anything is downloaded. */

const MIN_AUTO_UPDATE_FREE_BYTES = 1024 ** 3;

export interface AutoUpdatePreflightContext {
  readonly platform: string;
  readonly isPackaged: boolean;
  /** The application's bundle on a Mac; elsewhere, and where it runs without one, the folder of its build. */
  readonly appPath: string;
  readonly isBundle: boolean;
  /** Gets the new build. */
  readonly installDirectory: string;
  /** Gets the download. */
  readonly cacheDirectory: string;
  readonly minimumFreeBytes: number;
}

export type PreflightReason =
  | 'mac_app_translocated'
  | 'mac_running_from_dmg'
  | 'mac_not_in_applications'
  | 'install_location_unwritable'
  | 'update_cache_unwritable'
  | 'install_location_low_space'
  | 'update_cache_low_space'
  | 'preflight_error';

export interface PreflightBlock {
  readonly status: 'blocked';
  readonly reason: PreflightReason;
  readonly path: string;
  /** For whoever looks for the cause; not translated. */
  readonly detail: string;
  readonly freeBytes: number | null;
  readonly minimumFreeBytes: number;
}

export type PreflightResult = { readonly status: 'eligible' } | PreflightBlock;

type Context = AutoUpdatePreflightContext;

const blocked = (
  reason: PreflightReason,
  path: string,
  detail: string,
  { minimumFreeBytes }: Context,
  freeBytes: number | null = null,
): PreflightBlock => ({ status: 'blocked', reason, path, detail, freeBytes, minimumFreeBytes });

/** The folder in which a Mac application is packed; nothing where the program runs without one. */
export function resolveMacAppBundlePath(executable: string): string | undefined {
  const index = executable.indexOf('.app/Contents/MacOS/');
  return index < 0 ? undefined : executable.slice(0, index + '.app'.length);
}

/** Where the system has programs keep what they can get again. */
export function defaultUpdaterCacheDirectory(system: string = platform(), env = process.env, home = homedir()): string {
  if (system === 'darwin') return join(home, 'Library', 'Caches');
  if (system === 'win32') return env.LOCALAPPDATA || join(home, 'AppData', 'Local');
  return env.XDG_CACHE_HOME || join(home, '.cache');
}

function createAutoUpdatePreflightContext(): Context {
  const bundle = platform() === 'darwin' ? resolveMacAppBundlePath(process.execPath) : undefined;
  return {
    platform: platform(),
    isPackaged,
    appPath: bundle ?? buildDirectory,
    isBundle: bundle !== undefined,
    installDirectory: dirname(bundle ?? buildDirectory),
    cacheDirectory: defaultUpdaterCacheDirectory(),
    minimumFreeBytes: MIN_AUTO_UPDATE_FREE_BYTES,
  };
}

export async function runAutoUpdatePreflight(): Promise<PreflightResult> {
  const context = createAutoUpdatePreflightContext();
  if (!context.isPackaged) return { status: 'eligible' };
  try {
    return await evaluateAutoUpdatePreflight(context);
  } catch (failure) {
    captureMainException(failure, { error_origin: 'auto-update-preflight' });
    return blocked('preflight_error', context.appPath, describeError(failure), context);
  }
}

/** The first rule that an installation breaks is the answer. */
export async function evaluateAutoUpdatePreflight(context: Context): Promise<PreflightResult> {
  const { installDirectory, cacheDirectory } = context;
  return (
    macInstallLocationBlock(context) ??
    (context.platform === 'win32' ? null : await writableDirectoryBlock(installDirectory, 'install_location_unwritable', context)) ??
    (await writableDirectoryBlock(cacheDirectory, 'update_cache_unwritable', context)) ??
    (await diskSpaceBlock(installDirectory, 'install_location_low_space', context)) ??
    (await diskSpaceBlock(cacheDirectory, 'update_cache_low_space', context)) ?? { status: 'eligible' }
  );
}

/** A Mac runs applications from places where they can't be replaced. */
function macInstallLocationBlock(context: Context): PreflightBlock | null {
  if (context.platform !== 'darwin' || !context.isBundle) return null;
  const path = posix.normalize(context.appPath);
  const isWithin = (folder: string) => path === folder || path.startsWith(`${folder}/`);
  const block = (reason: PreflightReason, detail: string) => blocked(reason, context.appPath, detail, context);
  if (path.split('/').includes('AppTranslocation')) {
    return block('mac_app_translocated', 'The current app bundle is running from an App Translocation path.');
  }
  if (isWithin('/Volumes')) return block('mac_running_from_dmg', 'The current app bundle is running from a mounted volume.');
  if (!isWithin('/Applications')) return block('mac_not_in_applications', 'The current app bundle is not installed in /Applications.');
  return null;
}

async function writableDirectoryBlock(directory: string, reason: PreflightReason, context: Context): Promise<PreflightBlock | null> {
  try {
    await ensureWritableDirectory(directory);
    return null;
  } catch (failure) {
    return blocked(reason, directory, describeError(failure), context);
  }
}

async function ensureWritableDirectory(directory: string): Promise<void> {
  await mkdir(directory, { recursive: true });
  const probe = join(directory, `.zelu-update-preflight-${process.pid}-${Date.now()}`);
  await writeFile(probe, '', { flag: 'wx' });
  try {
    await rm(probe, { force: true });
  } catch (failure) {
    await rm(probe, { force: true }).catch(() => {});
    throw failure;
  }
}

async function diskSpaceBlock(directory: string, reason: PreflightReason, context: Context): Promise<PreflightBlock | null> {
  try {
    const { bavail, bsize } = await statfs(directory);
    const free = bavail * bsize;
    return free >= context.minimumFreeBytes ? null : blocked(reason, directory, `Only ${free} bytes are available.`, context, free);
  } catch (failure) {
    return blocked('preflight_error', directory, describeError(failure), context);
  }
}
