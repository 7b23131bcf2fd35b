import { writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { runnerImport } from 'vite';

/**
 * Learns anew how orders are read, after a change of `tests/support/everyday/` or `tests/support/oneself/`: what each message wants, what
 * is new on the list is called and when it is due, what becomes of to-dos that are there, how sure all that is, and what a routine is
 * to do. Its result is committed.
 */

const root = fileURLToPath(new URL('..', import.meta.url));
const load = async (path) => (await runnerImport(`${root}/${path}`, { configFile: false, root })).module;
const { writeWeights } = await load('service/language/regression.ts');
const write = (folder, weights) => writeFileSync(`${root}/service/assistant/${folder}/weights.json`, writeWeights(weights));

const { learnKinds } = await load('tests/support/everyday/learn-kinds.ts');
write('message-kinds', await learnKinds());
const { learnNewTodos } = await load('service/assistant/new-todos/learn-new-todos.ts');
const { readOrders } = await load('tests/support/everyday/new-todos.ts');
write('new-todos', await learnNewTodos(readOrders()));
const { learnFromAll } = await load('tests/support/everyday/learn-said.ts');
write('said-of-todos', await learnFromAll());
const { learnSure } = await load('tests/support/everyday/learn-sure.ts');
write('sure-of-orders', await learnSure());
const { learnRoutineWork } = await load('tests/support/everyday/learn-routine-work.ts');
writeFileSync(`${root}/service/routines/asked-work.json`, writeWeights(learnRoutineWork()));
const { learnStandingOrders } = await load('tests/support/everyday/learn-standing-orders.ts');
const { isOne, kinds } = learnStandingOrders();
writeFileSync(`${root}/service/routines/standing-orders.json`, writeWeights(isOne));
writeFileSync(`${root}/service/routines/standing-kinds.json`, writeWeights(kinds));
process.exit();
