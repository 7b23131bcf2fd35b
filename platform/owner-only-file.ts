import { randomUUID } from 'node:crypto';
import { readdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

/**
 * The files of the main process, the native runtime and the local service: only their owner may read them, from their
 * creation on, and they are always replaced as a whole, so that a reader or a crash finds the old or the new contents.
 */

const OWNER_ONLY = 0o600;
const temporaryPath = (path: string) => `${path}.${randomUUID()}.tmp`;
const TEMPORARY_NAME = /\.[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}\.tmp$/;

export async function writeOwnerOnlyFileAtomic(path: string, contents: string | Uint8Array): Promise<void> {
  const temporary = temporaryPath(path);
  try {
    await writeFile(temporary, contents, { mode: OWNER_ONLY, flush: true });
    await rename(temporary, path);
  } catch (failure) {
    await rm(temporary, { force: true }).catch(() => {});
    throw failure;
  }
}

/** For the few moments that can't wait, such as the closing of a window. */
export function writeOwnerOnlyFileAtomicSync(path: string, contents: string | Uint8Array): void {
  const temporary = temporaryPath(path);
  try {
    writeFileSync(temporary, contents, { mode: OWNER_ONLY, flush: true });
    renameSync(temporary, path);
  } catch (failure) {
    try {
      rmSync(temporary, { force: true });
    } catch {
      // The first failure tells more.
    }
    throw failure;
  }
}

/** Removes what killed writes have left in a folder. Only for the start, before anything is written there. */
export function removeTemporaryFiles(directory: string): void {
  try {
    for (const name of readdirSync(directory)) if (TEMPORARY_NAME.test(name)) rmSync(join(directory, name), { force: true });
  } catch {
    // No folder yet, or one that the first write will complain about.
  }
}
