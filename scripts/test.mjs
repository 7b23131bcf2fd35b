import { statSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findChromium } from '../platform/programs.mjs';
import { changedSince, journeysOf, sharedCommit } from './changed.mjs';
import { endLeftovers, markAll } from './leftovers.mjs';
import { installPackages, installPrograms, main } from './setup.mjs';

/**
 * Everything that must hold: types, lint, unit tests, and journeys through the real application.
 * `npm test recaps` runs the tests of one feature, and a path or a part of a file's name those of its files.
 * `npm test changed` is for daily work: it runs the unit tests that import what has changed, and the journeys of its features.
 */

const root = fileURLToPath(new URL('..', import.meta.url));
/** Where features have folders of their own. */
const WORLDS = ['common', 'main', 'renderer', 'service', 'tests/journeys'];

/** A busy machine makes a few files fail. What breaks more of them isn't chance, and would take long one by one. */
const MOST_BY_CHANCE = 12;
/** How many of these run at once when they are repeated: few leave each other enough of the machine, and one alone has all of it. */
const REPEATED_AT_ONCE = [3, 1];

const testsOf = (file, state) => [...file.children.allTests(state)];
const countTests = (file, state) => testsOf(file, state).length;
// A file that could not even be read or prepared has no failed test, but failed all the same.
const countFailures = (file) => (file.ok() ? 0 : Math.max(1, countTests(file, 'failed')));
const sum = (files, count) => files.reduce((total, file) => total + count(file), 0);
const nameTests = (file, state) => testsOf(file, state).map(({ fullName }) => `${file.relativeModuleId}: ${fullName}`);

/** The name of a feature stands for its folders and for the files that have its name. Vitest looks for these texts in the paths. */
function filterFor(word) {
  const isFeature = WORLDS.some((world) => statSync(join(root, world, word), { throwIfNoEntry: false })?.isDirectory());
  return isFeature ? [`/${word}/`, `/${word}.`] : [word];
}

/** Runs the tests in files whose paths contain one of the filters, or all. */
async function runTests(options, filters) {
  const { createVitest } = await import('vitest/node');
  const vitest = await createVitest('test', { ...options, watch: false });
  try {
    return await runWith(vitest, filters);
  } finally {
    await vitest.close();
  }
}

async function runWith(vitest, filters) {
  const { testModules, unhandledErrors } = await vitest.start(filters);
  let strayErrors = unhandledErrors.length;
  const failedFirst = testModules.filter((file) => !file.ok());
  const names = new Map(failedFirst.map((file) => [file, nameTests(file, 'failed')]));
  if (failedFirst.length <= MOST_BY_CHANCE) {
    for (const atOnce of REPEATED_AT_ONCE) {
      const failed = failedFirst.filter((file) => !latest(vitest, file).ok());
      for (let next = 0; next < failed.length; next += atOnce) {
        const some = failed.slice(next, next + atOnce);
        console.log(`\nOnce more, in peace: ${some.map(({ relativeModuleId }) => relativeModuleId).join(', ')}`);
        const again = await vitest.runTestSpecifications(some.map((file) => file.toTestSpecification()));
        strayErrors += again.unhandledErrors.length;
      }
    }
  }
  const shaky = failedFirst.filter((file) => latest(vitest, file).ok());
  const files = vitest.state.getTestModules();
  return {
    passed: sum(files, (file) => countTests(file, 'passed')),
    failed: sum(files, countFailures) + strayErrors,
    skipped: files.flatMap((file) => nameTests(file, 'skipped')),
    shaky: shaky.flatMap((file) => (names.get(file).length > 0 ? names.get(file) : [file.relativeModuleId])),
  };
}

/** The file as it stands after its last run. */
const latest = (vitest, { moduleId }) => vitest.state.getTestModules().find((file) => file.moduleId === moduleId);

/** Runs what the words ask for. */
async function runAsked(words) {
  if (String(words) === 'changed') return runChanged();
  const { parseCLI } = await import('vitest/node');
  const { filter, options } = parseCLI(['vitest', 'run', '--project=unit', '--project=journeys*', ...words]);
  return runTests(options, filter.flatMap(filterFor));
}

async function runChanged() {
  const commit = sharedCommit();
  const journeys = journeysOf(changedSince(commit));
  const results = [];
  const run = async (options, filters) => {
    try {
      results.push(await runTests(options, filters));
    } catch (failure) {
      // What has changed may be in no test's way.
      if (failure.code !== 'VITEST_FILES_NOT_FOUND') throw failure;
    }
  };
  await run({ project: ['unit'], changed: commit });
  if (journeys.length > 0) await run({ project: ['journeys*'] }, journeys);
  return {
    passed: sum(results, ({ passed }) => passed),
    failed: sum(results, ({ failed }) => failed),
    skipped: results.flatMap(({ skipped }) => skipped),
    shaky: results.flatMap(({ shaky }) => shaky),
  };
}

async function checkOnceInstalled() {
  await installPackages();
  const { check } = await import('./check.mjs');
  return check();
}

await main(async () => {
  // Where the programs are missing, too, they take as long as the checks.
  const [failedChecks] = await Promise.all([checkOnceInstalled(), installPrograms({ forTests: true })]);
  process.env.ZELU_TEST_CHROMIUM = findChromium();
  markAll();
  const { passed, failed, skipped, shaky } = await runAsked(process.argv.slice(2));
  const left = endLeftovers();
  if (left.length > 0) console.log(`Left running by the tests:\n  ${left.join('\n  ')}`);
  if (failedChecks.length > 0) console.log(`Failed checks: ${failedChecks.join(', ')}`);
  if (shaky.length > 0) console.log(`Shaky, as they passed only in peace:\n  ${shaky.join('\n  ')}`);
  if (skipped.length > 0) console.log(`Skipped:\n  ${skipped.join('\n  ')}`);
  const allFailed = failed + failedChecks.length;
  console.log(`${passed} passed, ${allFailed} failed, ${skipped.length} skipped`);
  return allFailed > 0 ? 1 : 0;
});
// What a test has left open in this process would keep it running.
process.exit();
