import { writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { runnerImport } from 'vite';

/**
 * Learns anew which tasks are worth a to-do, after a change of the talks in `tests/support/talk/noted` or of how tasks are found.
 * Its result is committed. With "--judge", it only tells how well that works for talks that were left out.
 */

const root = fileURLToPath(new URL('..', import.meta.url));
const load = async (path) => (await runnerImport(`${root}/${path}`, { configFile: false, root })).module;
const { judgeLeftOut, learnTasks } = await load('tests/support/talk/learn-tasks.ts');
if (process.argv[2] === '--judge') console.table(await judgeLeftOut());
else {
  const { writeWeights } = await load('service/language/regression.ts');
  writeFileSync(`${root}/service/language/talk/useful-tasks.json`, writeWeights(await learnTasks()));
}
process.exit();
