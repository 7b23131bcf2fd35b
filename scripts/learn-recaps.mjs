import { writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { runnerImport } from 'vite';

/**
 * Learns anew which lines a recap needs, after a change of the talks in `tests/support/talk/noted` or of what `worth.ts` sees in a line.
 * Its result is committed. With "--judge" and maybe names of talks, it only tells how well that works for talks that were left out.
 */

const root = fileURLToPath(new URL('..', import.meta.url));
const load = async (path) => (await runnerImport(`${root}/${path}`, { configFile: false, root })).module;
const { judgeLeftOut, learnWorth } = await load('tests/support/talk/learn-worth.ts');
const [mode, ...names] = process.argv.slice(2);
if (mode === '--judge') console.table(await judgeLeftOut(names));
else {
  const { writeWeights } = await load('service/language/regression.ts');
  writeFileSync(`${root}/service/recaps/worth.json`, writeWeights(await learnWorth()));
}
process.exit();
