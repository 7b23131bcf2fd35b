import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { main } from './setup.mjs';

/** Types and lint. */

const root = fileURLToPath(new URL('..', import.meta.url));
const CHECKS = {
  'types (Node)': ['tsc', '-p', 'tsconfig.node.json'],
  'types (pages)': ['tsc', '-p', 'tsconfig.dom.json'],
  'types (tests)': ['tsc', '-p', 'tsconfig.tests.json'],
  lint: ['biome', 'check', '--error-on-warnings', '--max-diagnostics=50'],
};

async function run(name, [program, ...words]) {
  const child = spawn(join(root, 'node_modules', '.bin', program), words, { cwd: root, stdio: ['ignore', 'pipe', 'pipe'] });
  let output = '';
  for (const stream of [child.stdout, child.stderr]) stream.on('data', (text) => (output += text));
  const [code] = await once(child, 'close');
  console.log(code === 0 ? `✓ ${name}` : `✗ ${name}\n${output}`);
  return code === 0;
}

/** Answers the names of the checks that failed. */
export async function check() {
  const results = await Promise.all(Object.entries(CHECKS).map(async ([name, words]) => ((await run(name, words)) ? [] : [name])));
  return results.flat();
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await main(async () => ((await check()).length > 0 ? 1 : 0));
