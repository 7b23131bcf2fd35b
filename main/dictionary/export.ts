import { basename, extname } from 'node:path';
import { toFileName, withoutUnsafeCharacters } from '../../platform/user-file.ts';

const CSV_EXTENSION = '.csv';
export const FALLBACK_FILE_NAME = 'Zelu-dictionary.csv';

/** Turns a proposed name into one that every file system accepts. */
export function toCsvFileName(proposed: string): string {
  const name = withoutUnsafeCharacters(basename(proposed));
  if (name === '' || name.startsWith('.')) return FALLBACK_FILE_NAME;
  const extension = extname(name);
  return extension.toLowerCase() === CSV_EXTENSION ? toFileName(basename(name, extension), extension) : toFileName(name, CSV_EXTENSION);
}
