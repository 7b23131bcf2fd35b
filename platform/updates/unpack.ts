import { createWriteStream } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { dirname, resolve, sep } from 'node:path';
import { pipeline } from 'node:stream/promises';

/** Unpacks an archive into a new folder. None of its files can get outside, and none can lead there. */
export async function unpack(archive: string, directory: string): Promise<void> {
  const { openPromise } = await import('yauzl');
  const opened = await openPromise(archive);
  await mkdir(directory, { mode: 0o700 });
  for await (const entry of opened.eachEntry()) {
    if (entry.fileName.endsWith('/')) continue;
    const file = resolve(directory, entry.fileName);
    if (!file.startsWith(directory + sep)) throw new Error(`The package names a file outside its folder: ${entry.fileName}`);
    await mkdir(dirname(file), { recursive: true });
    await pipeline(await opened.openReadStreamPromise(entry), createWriteStream(file, { flags: 'wx' }));
  }
}
