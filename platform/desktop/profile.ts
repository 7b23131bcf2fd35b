import { mkdirSync, readFileSync, readlinkSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { sleep } from '../../common/time.ts';
import { writeOwnerOnlyFileAtomicSync } from '../owner-only-file.ts';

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

/** Makes a Chromium profile one for an application: a new one, or one that an older version has made. */
export function prepareProfile(directory: string): void {
  const file = join(directory, 'Default', 'Preferences');
  const stored = readPreferences(file);
  if (stored.net?.network_prediction_options === PREFERENCES.net.network_prediction_options) return;
  mkdirSync(dirname(file), { recursive: true });
  writeOwnerOnlyFileAtomicSync(file, JSON.stringify({ ...stored, ...PREFERENCES }));
}

/** Chromium begins anew with a file that it can't read, too. */
function readPreferences(file: string): Partial<typeof PREFERENCES> {
  try {
    return JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    return {};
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
