import { lstatSync, mkdirSync, mkdtempSync, readdirSync, realpathSync, renameSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { basename, join, relative } from 'node:path';
import { fileURLToPath } from 'node:url';
import { isRunning } from '../platform/is-running.mjs';

/**
 * Where builds lie. A running Zelu still reads pages and code from its own, so each new one gets a folder of its own
 * in `builds/`; `build` leads to the newest. What nobody runs any more goes with the next build.
 */

export const root = fileURLToPath(new URL('..', import.meta.url));
export const buildDirectory = join(root, 'build');
const builds = join(root, 'builds');
/** In a build's folder, the processes that need it leave a file with this and their number. */
const USER_MARK = 'used-by-';

const use = (directory) => writeFileSync(join(directory, `${USER_MARK}${process.pid}`), '');

/** Keeps the newest build for as long as this process runs, and answers its folder; nothing when there is none. */
export function holdBuild() {
  try {
    const directory = realpathSync(buildDirectory);
    // Earlier versions built into this folder itself.
    if (directory === buildDirectory) return undefined;
    use(directory);
    return directory;
  } catch {
    return undefined;
  }
}

/** The files that make up a build, seen from its folder. */
export const partsOf = (directory) =>
  readdirSync(directory, { recursive: true, withFileTypes: true })
    .filter((entry) => !entry.isDirectory() && !entry.name.startsWith(USER_MARK))
    .map(({ parentPath, name }) => relative(directory, join(parentPath, name)))
    .sort();

/** Makes a folder that stays until this process has ended. */
export function createFolder() {
  mkdirSync(builds, { recursive: true });
  const directory = mkdtempSync(join(builds, 'zelu-'));
  use(directory);
  return directory;
}

/** Whether a process that still runs needs the folder. What is none, or leads to none, was left by an interrupted build. */
function isUsed(directory) {
  try {
    return readdirSync(directory).some((file) => file.startsWith(USER_MARK) && isRunning(Number(file.slice(USER_MARK.length))));
  } catch {
    return false;
  }
}

function removeUnused() {
  const newest = basename(realpathSync(buildDirectory));
  for (const name of readdirSync(builds)) {
    const directory = join(builds, name);
    if (name !== newest && !isUsed(directory)) rmSync(directory, { recursive: true, force: true });
  }
}

async function fill(directory, work) {
  try {
    await work(directory);
  } catch (failure) {
    rmSync(directory, { recursive: true, force: true });
    throw failure;
  }
}

/** Fills a new folder, then makes it the newest build, and answers it. */
export async function addBuild(work) {
  const directory = createFolder();
  await fill(directory, work);
  const link = `${directory}.link`;
  symlinkSync(directory, link, 'junction');
  const isLink = lstatSync(buildDirectory, { throwIfNoEntry: false })?.isSymbolicLink();
  // Only a link can be replaced in one step, and not on every system.
  if (!isLink || process.platform === 'win32') rmSync(buildDirectory, { recursive: true, force: true });
  renameSync(link, buildDirectory);
  removeUnused();
  return directory;
}

/** Fills a folder beside the given one, and then puts it in its place. */
export async function replaceBuild(directory, work) {
  const next = createFolder();
  await fill(next, work);
  const last = `${next}.last`;
  renameSync(directory, last);
  renameSync(next, directory);
  rmSync(last, { recursive: true, force: true });
}
