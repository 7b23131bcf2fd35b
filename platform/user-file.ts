import { randomBytes } from 'node:crypto';
import { rmSync } from 'node:fs';
import { chmod, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, extname, join } from 'node:path';
import { lookup } from 'mrmime';

/** The files that users choose a place for. Other programs may read them, unlike all others of this process. */

const USUAL_PERMISSIONS = 0o644;
/** What every file system takes. */
const MAX_NAME_BYTES = 255;
// biome-ignore lint/suspicious/noControlCharactersInRegex: File names can't hold them everywhere.
const UNSAFE_CHARACTERS = /[<>:"/\\|?*\0-\x1f]/g;

/** Those of office programs, which the table of types leaves out. */
const OFFICE_ENDING = /^\.(?:docx|docm|xlsx?|xlsm|xlsb|pptx?|pptm|od[tsp]|pages|numbers|key)$/i;

/** Writes a file that appears when it is complete. One that is there already stays until then. */
export async function writeUserFileAtomic(path: string, content: string | Uint8Array | AsyncIterable<Uint8Array>): Promise<void> {
  // Short, since the chosen name may be as long as names can be.
  const work = join(dirname(path), `.${randomBytes(8).toString('hex')}.part`);
  // Where the application quits meanwhile, nobody would ever find the rest.
  const remove = () => rmSync(work, { force: true });
  process.once('exit', remove);
  try {
    await writeFile(work, content, { flag: 'wx', flush: true });
    await chmod(work, USUAL_PERMISSIONS);
    await rename(work, path);
  } catch (failure) {
    await rm(work, { force: true }).catch(() => {}); // The first failure tells more.
    throw failure;
  } finally {
    process.off('exit', remove);
  }
}

/** A name without signs that some file system refuses. */
export const withoutUnsafeCharacters = (name: string) => name.replace(UNSAFE_CHARACTERS, '-').replace(/\s+/g, ' ').trim();

/** The ending of a name, with its dot, where it names a kind of file. "Call with Dr. Smith" has none. */
export function fileEnding(name: string): string {
  const ending = extname(name);
  return lookup(ending) || OFFICE_ENDING.test(ending) ? ending : '';
}

/** Cuts a name that is too long, but not its ending. */
export function toFileName(stem: string, ending: string): string {
  const bytes = Buffer.from(stem);
  const room = MAX_NAME_BYTES - Buffer.byteLength(ending);
  // As a stream, the decoder leaves out a sign that was cut in two.
  return (bytes.length > room ? new TextDecoder().decode(bytes.subarray(0, room), { stream: true }).trimEnd() : stem) + ending;
}
