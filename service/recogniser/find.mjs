import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { environment } from '../../platform/environment.mjs';

/** The set-up asks this too, before anything is built. */

const LIBRARY = 'libpocketsphinx.so.3';
const MODEL = 'en-us';

/** Debian's folder of libraries has one for each kind of processor. */
function librariesOf(folder) {
  try {
    return readdirSync(folder, { withFileTypes: true }).flatMap((entry) =>
      entry.isDirectory() ? [join(folder, entry.name, LIBRARY)] : [],
    );
  } catch {
    return [];
  }
}

/** Where the recogniser's library and language model are; nothing unless both are there. `ZELU_RECOGNISER` names a folder with both. */
export function findRecogniser() {
  const { ZELU_RECOGNISER: folder } = environment;
  const library = (folder ? [join(folder, LIBRARY)] : librariesOf('/usr/lib')).find((file) => existsSync(file));
  const model = join(folder || '/usr/share/pocketsphinx/model', MODEL);
  return library && existsSync(model) ? { library, model } : undefined;
}
