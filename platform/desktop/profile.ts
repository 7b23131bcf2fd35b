import { existsSync, mkdirSync, readFileSync, readlinkSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** A browser remembers what was typed into forms and offers it again. In an application, that would be in the way and on the disk. */
const PREFERENCES = {
  autofill: { profile_enabled: false, credit_card_enabled: false },
  credentials_enable_service: false,
};

/** Makes a new Chromium profile one for an application. */
export function prepareProfile(directory: string): void {
  const file = join(directory, 'Default', 'Preferences');
  if (existsSync(file)) return;
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, JSON.stringify(PREFERENCES));
}

/**
 * Takes away the links by which a Chromium that crashed still holds its profile. Where the computer has another name since,
 * Chromium would take the holder for one on another computer, and ask the user. A holder that lives keeps its links.
 */
export function releaseProfile(directory: string): void {
  let holder: string;
  try {
    holder = readlinkSync(join(directory, 'SingletonLock'));
  } catch {
    return;
  }
  // The link leads to "<computer>-<process>".
  if (isUsing(Number(holder.split('-').at(-1)), directory)) return;
  for (const name of ['SingletonLock', 'SingletonSocket', 'SingletonCookie']) rmSync(join(directory, name), { force: true });
}

function isUsing(pid: number, directory: string): boolean {
  try {
    process.kill(pid, 0);
    if (process.platform !== 'linux') return true;
    // The number may have gone to another program since.
    const words = readFileSync(`/proc/${pid}/cmdline`, 'utf8').split('\0');
    return words.includes(`--user-data-dir=${directory}`);
  } catch {
    return false;
  }
}
