import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { environment } from '../environment.mjs';
import { programEnvironment } from './program-environment.ts';

/**
 * Stands in for the applications of a Mac: a folder that `ZELU_DEV_APPLICATIONS` names holds them in the form that they have there.
 * "Contents/Info.plist" names each one's identifier, and the script in "Contents/MacOS" that runs when it is opened.
 */

async function readInformation(path: string) {
  const properties = await readFile(join(path, 'Contents', 'Info.plist'), 'utf8').catch(() => '');
  const read = (key: string) => new RegExp(`<key>${key}</key>\\s*<string>([^<]*)</string>`).exec(properties)?.[1];
  return { identifier: read('CFBundleIdentifier'), program: read('CFBundleExecutable') };
}

/** Answers the path of the first application that has one of the names and this identifier. */
export async function findMacApplication(bundleIdentifier: string, names: readonly string[]): Promise<string | undefined> {
  const { ZELU_DEV_APPLICATIONS: folder } = environment;
  if (!folder) return undefined;
  for (const path of names.map((name) => join(folder, name))) {
    if ((await readInformation(path)).identifier === bundleIdentifier) return path;
  }
  return undefined;
}

/** Settles when the application has started, which goes on without Zelu. */
export async function openMacApplication(path: string, signal: AbortSignal): Promise<void> {
  const { program = '' } = await readInformation(path);
  signal.throwIfAborted();
  const application = spawn(join(path, 'Contents', 'MacOS', program), { stdio: 'ignore', detached: true, env: programEnvironment() });
  application.unref();
  await once(application, 'spawn');
}
