import type { Dirent } from 'node:fs';
import { readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';

const MAX_ZIPPED_CRASH_DUMPS = 5;

export interface CrashDump {
  readonly name: string;
  readonly path: string;
}

/** The newest dumps in a directory and the ones right below it, each name once. Dumps above `maxBytes` are left out. */
export async function findCrashDumps(root: string, maxBytes: number): Promise<CrashDump[]> {
  const below = (await listEntries(root)).filter((entry) => entry.isDirectory()).map(({ name }) => join(root, name));
  const found: (CrashDump & { readonly mtimeMs: number })[] = [];
  for (const directory of [root, ...below]) {
    for (const { name } of await listEntries(directory)) {
      if (!name.endsWith('.dmp')) continue;
      const path = join(directory, name);
      const file = await stat(path).catch(() => undefined);
      if (file?.isFile() && file.size <= maxBytes) found.push({ name, path, mtimeMs: file.mtimeMs });
    }
  }
  found.sort((one, other) => other.mtimeMs - one.mtimeMs);
  const isNewest = ({ name }: CrashDump, index: number) => found.findIndex((dump) => dump.name === name) === index;
  return found.filter(isNewest).slice(0, MAX_ZIPPED_CRASH_DUMPS);
}

const listEntries = (directory: string): Promise<Dirent[]> => readdir(directory, { withFileTypes: true }).catch(() => []);
