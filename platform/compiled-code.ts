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

function load(name: string): unknown {
  const known = modules.get(name);
  if (known) return known.exports;
  const file = join(directory, name);
  const code = readFileSync(file);
  // V8 itself would take any code of the same length for the one that it knows.
  const compiled = `${file}.${createHash('sha1').update(code).digest('hex')}.compiled`;
  const script = new Script(code.toString('latin1'), { filename: file, cachedData: readIfThere(compiled) });
  // Another version of Node can't use it. By the end, V8 has compiled all that a start needs.
  if (script.cachedDataRejected !== false) process.once('exit', () => keep(compiled, script.createCachedData()));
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

function keep(file: string, data: Buffer): void {
  try {
    writeOwnerOnlyFileAtomicSync(file, data);
  } catch {} // Without it, the next start takes as long as this one.
}

load(`${basename(filename, '.js')}.cjs`);
