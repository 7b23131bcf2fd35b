import { writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { runnerImport } from 'vite';

/** Learns anew which words of an order are the name and the time of a new to-do, after a change of `tests/support/everyday/new-todos.txt`. Its result is committed. */

const root = fileURLToPath(new URL('..', import.meta.url));
const load = async (path) => (await runnerImport(`${root}/${path}`, { configFile: false, root })).module;
const { learnNewTodos } = await load('service/assistant/new-todos/learn-new-todos.ts');
const { readOrders } = await load('tests/support/everyday/new-todos.ts');
const { writeWeights } = await load('service/language/regression.ts');
writeFileSync(`${root}/service/assistant/new-todos/weights.json`, writeWeights(await learnNewTodos(readOrders())));
process.exit();
