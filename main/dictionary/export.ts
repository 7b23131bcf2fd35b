import { randomUUID } from 'node:crypto';
import { chmod, rename, rm, writeFile } from 'node:fs/promises';
import { basename, dirname, extname, join } from 'node:path';

const CSV_EXTENSION = '.csv';
export const FALLBACK_FILE_NAME = 'Zelu-dictionary.csv';
// biome-ignore lint/suspicious/noControlCharactersInRegex: File names can't hold them everywhere.
const UNSAFE_FILE_NAME_CHARS = /[<>:"/\\|?*\0-\x1f]/g;

/** Turns a proposed name into one that every file system accepts. */
export function toCsvFileName(proposed: string): string {
  const name = basename(proposed).replace(UNSAFE_FILE_NAME_CHARS, '-').replace(/\s+/g, ' ').trim();
  if (name === '' || name.startsWith('.')) return FALLBACK_FILE_NAME;
  return extname(name).toLowerCase() === CSV_EXTENSION ? name : name + CSV_EXTENSION;
}

const USUAL_PERMISSIONS = 0o644;

/**
 * Writes a file for the user, with the usual rights. All other files of this process can be read by their owner only. The
 * file appears when it is complete.
 */
export async function writeUserFileAtomic(path: string, text: string): Promise<void> {
  const work = join(dirname(path), `.${basename(path)}.${randomUUID()}.tmp`);
  try {
    await writeFile(work, text, { flag: 'wx', flush: true });
    await chmod(work, USUAL_PERMISSIONS);
    await rename(work, path);
  } catch (failure) {
    await rm(work, { force: true }).catch(() => {}); // The first failure tells more.
    throw failure;
  }
}
