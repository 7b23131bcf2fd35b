import { existsSync, mkdirSync, readFileSync, readlinkSync, renameSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { sleep } from '../../common/time.ts';
import { writeOwnerOnlyFileAtomicSync } from '../owner-only-file.ts';
import { crashDumpsOf } from './chromium-process.ts';

/** What a browser offers on its own would be in the way of an application, and some of it on the disk. */
const PREFERENCES = {
  // It remembers what was typed into forms.
  autofill: { profile_enabled: false, credit_card_enabled: false },
  credentials_enable_service: false,
  // Without this, it would offer to translate the dialogs of whoever uses the application in another language than the system.
  translate: { enabled: false },
  // A document that may reach no server could name one to connect to beforehand, and tell it something by that name.
  net: { network_prediction_options: 2 },
};

/** Says in a profile which version of all this it was prepared by. */
const VERSION_FILE = 'Prepared';
const VERSION = '2';
/** Says in a profile that nothing in it may stay. */
const FORGOTTEN_FILE = 'Forgotten';

/** Makes a Chromium profile one for an application: a new one, or one that an older version has made. No Chromium may hold it. */
export function prepareProfile(directory: string): void {
  removeForgottenProfile(directory);
  const own = join(directory, 'Default');
  // What was typed into the pages of the last run, for a browser that would open them again.
  rmSync(join(own, 'Sessions'), { recursive: true, force: true });
  const version = join(directory, VERSION_FILE);
  if (readText(version) === VERSION) return;
  // The service once let Chromium keep what it answered.
  rmSync(join(own, 'Cache'), { recursive: true, force: true });
  mkdirSync(own, { recursive: true });
  const file = join(own, 'Preferences');
  writeOwnerOnlyFileAtomicSync(file, JSON.stringify({ ...readPreferences(file), ...PREFERENCES }));
  writeOwnerOnlyFileAtomicSync(version, VERSION);
}

function readText(file: string): string | undefined {
  try {
    return readFileSync(file, 'utf8');
  } catch {
    return undefined;
  }
}

/** Chromium begins anew with a file that it can't read, too. */
function readPreferences(file: string): Partial<typeof PREFERENCES> {
  try {
    return JSON.parse(readText(file) ?? '{}');
  } catch {
    return {};
  }
}

/** Has everything that pages have left in the profile go once its Chromium has ended. The answered disposer takes that back. */
export function forgetProfile(directory: string): Disposer {
  const mark = join(directory, FORGOTTEN_FILE);
  if (existsSync(mark)) return () => {};
  writeOwnerOnlyFileAtomicSync(mark, '');
  return () => rmSync(mark, { force: true });
}

/** Removes a profile in which nothing may stay. */
export function removeForgottenProfile(directory: string): void {
  const remains = `${directory}.forgotten`;
  try {
    if (existsSync(join(directory, FORGOTTEN_FILE))) {
      // They hold what the pages had in memory.
      rmSync(crashDumpsOf(dirname(directory)), { recursive: true, force: true });
      // The mark goes along, so that another start, which may begin at this moment, finds both or neither.
      renameSync(directory, remains);
    }
    rmSync(remains, { recursive: true, force: true, maxRetries: 3 });
  } catch {
    // The next start tries again.
  }
}

/** A Chromium that has not let go of its profile by then hangs. */
const RELEASE_TIMEOUT_MS = 10_000;

/**
 * Waits until no Chromium holds the profile any more: that of an application that has just ended goes a moment later.
 * One that crashed has left the links by which it held it, and they are taken away. Where the computer has another name
 * since, Chromium would take the holder for one on another computer, and ask the user. A holder that lives keeps its links.
 */
export async function releaseProfile(directory: string, timeout = RELEASE_TIMEOUT_MS): Promise<void> {
  for (const end = Date.now() + timeout; ; await sleep(20)) {
    const holder = holderOf(directory);
    if (holder === undefined) return;
    if (!isRunningWith(holder, `--user-data-dir=${directory}`)) break;
    if (Date.now() > end) return;
  }
  for (const name of ['SingletonLock', 'SingletonSocket', 'SingletonCookie']) rmSync(join(directory, name), { force: true });
}

/** Whether a Chromium holds the profile, or one that crashed has left it so. */
export const isHeld = (directory: string): boolean => holderOf(directory) !== undefined;

/**
 * Resolves when the Chromium that has just been started with this switch, and no other, holds the profile, so that further starts
 * hand their addresses over to it. That of another Zelu, which finds out that it may not open, would take them with it.
 */
export async function heldProfile(directory: string, ownSwitch: string, timeout = RELEASE_TIMEOUT_MS): Promise<void> {
  for (const end = Date.now() + timeout; Date.now() < end; await sleep(5)) {
    const holder = holderOf(directory);
    if (holder !== undefined && isRunningWith(holder, ownSwitch)) return;
  }
}

function holderOf(directory: string): number | undefined {
  try {
    // The link leads to "<computer>-<process>".
    return Number(readlinkSync(join(directory, 'SingletonLock')).split('-').at(-1));
  } catch {
    return undefined;
  }
}

function isRunningWith(pid: number, word: string): boolean {
  try {
    process.kill(pid, 0);
    if (process.platform !== 'linux') return true;
    // The number may have gone to another program since. Chromium soon puts spaces between the words of its command line.
    return readFileSync(`/proc/${pid}/cmdline`, 'utf8').replaceAll('\0', ' ').includes(`${word} `);
  } catch {
    return false;
  }
}
