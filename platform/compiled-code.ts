import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { basename, join } from 'node:path';
import { Script } from 'node:vm';
import { writeOwnerOnlyFileAtomicSync } from './owner-only-file.ts';

/**
 * Runs the bundle with the name of this file, and keeps what V8 has compiled of it for the next start. That is a third of
 * what such a large program needs to come up. From version 22 on, Node could do it by itself.
 */

const { dirname: directory, filename } = import.meta;
const modules = new Map<string, { exports: unknown }>();
const requirePackage = createRequire(filename);
/** What no earlier start has compiled for this version of Node, by the file in which that is to be kept. */
const fresh = new Map<string, Script>();

function load(name: string): unknown {
  const known = modules.get(name);
  if (known) return known.exports;
  const file = join(directory, name);
  const code = readFileSync(file);
  // V8 itself would take any code of the same length for the one that it knows.
  const compiled = `${file}.${createHash('sha1').update(code).digest('hex')}.compiled`;
  // The build leaves no letter beyond ASCII in it, and so it is read at once.
  const script = new Script(code.toString('latin1'), { filename: file, cachedData: readIfThere(compiled) });
  if (script.cachedDataRejected !== false) fresh.set(compiled, script);
  const module = { exports: {} };
  modules.set(name, module);
  const require = (id: string) => (id.startsWith('./') ? load(id.slice(2)) : requirePackage(id));
  script.runInThisContext()(module.exports, require, module, file, directory);
  return module.exports;
}

function readIfThere(file: string): Buffer | undefined {
  try {
    return readFileSync(file);
  } catch {
    return undefined;
  }
}

// By the end, V8 has compiled all that a start needs.
process.once('exit', () => {
  try {
    for (const [file, script] of fresh) writeOwnerOnlyFileAtomicSync(file, script.createCachedData());
  } catch {} // Without it, the next start takes as long as this one.
});

load(`${basename(filename, '.js')}.cjs`);
