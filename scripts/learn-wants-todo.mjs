import { writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { runnerImport } from 'vite';

/** Learns anew which messages put something on the list, after a change of `tests/support/everyday/` or `tests/support/oneself/`. Its result is committed. */

const root = fileURLToPath(new URL('..', import.meta.url));
const load = async (path) => (await runnerImport(`${root}/${path}`, { configFile: false, root })).module;
const { learnNew } = await load('tests/support/everyday/learn-new.ts');
const { writeWeights } = await load('service/language/regression.ts');
writeFileSync(`${root}/service/assistant/wants-todo/weights.json`, writeWeights(await learnNew()));
process.exit();
