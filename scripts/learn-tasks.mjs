import { writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { runnerImport } from 'vite';

/**
 * Learns anew what explains a task, and which tasks are worth a to-do, after a change of the talks in `tests/support/talk/noted`
 * or of how tasks are found. Its result is committed. With "--judge", it only tells how well that works for talks that were left out.
 */

const root = fileURLToPath(new URL('..', import.meta.url));
const load = async (path) => (await runnerImport(`${root}/${path}`, { configFile: false, root })).module;
const learning = () => load('tests/support/talk/learn-tasks.ts');
const { judgeLeftOut, learnExplanations } = await learning();
if (process.argv[2] === '--judge') console.table(await judgeLeftOut());
else {
  const { writeWeights } = await load('service/language/regression.ts');
  const write = (name, weights) => writeFileSync(`${root}/service/language/talk/${name}.json`, writeWeights(weights));
  write('explained-by', await learnExplanations());
  // What is worth a to-do depends on what explains it, so that this is read anew.
  const { learnTasks } = await learning();
  write('useful-tasks', await learnTasks());
}
process.exit();
