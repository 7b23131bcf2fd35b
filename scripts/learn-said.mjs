import { writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { runnerImport } from 'vite';

/** Learns anew what becomes of a to-do by what is said of it, after a change of `tests/support/everyday/` or `tests/support/oneself/`. Its result is committed. */

const root = fileURLToPath(new URL('..', import.meta.url));
const load = async (path) => (await runnerImport(`${root}/${path}`, { configFile: false, root })).module;
const { learnFromAll } = await load('tests/support/everyday/learn-said.ts');
const { writeWeights } = await load('service/language/regression.ts');
writeFileSync(`${root}/service/assistant/said-of-todos/weights.json`, writeWeights(await learnFromAll()));
process.exit();
