import { writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { runnerImport } from 'vite';

/**
 * Learns anew where chapters begin and what names them, from the talks in `tests/support/talk/noted`. Tells how well that goes
 * with talks that it hasn't learned from, and all titles that come of it. Its result is committed.
 */

const root = fileURLToPath(new URL('..', import.meta.url));
const { module } = await runnerImport(`${root}/tests/support/talk/learn-chapters.ts`, { configFile: false, root });
const { judgeLearning, learnSubjects, learnTitles, readDivided, writeWeights } = module;
const talks = await readDivided();
console.table(judgeLearning(talks, (title, isRight) => console.log(isRight ? '✓' : '✗', title)));
writeFileSync(`${root}/service/timeline/subject-weights.json`, writeWeights(learnSubjects(talks)));
writeFileSync(`${root}/service/timeline/title-weights.json`, writeWeights(learnTitles(talks)));
process.exit();
