import { spawnSync } from 'node:child_process';
import { readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { main, setUp } from './setup.mjs';

/** Everything that must hold: types, lint, unit tests, and journeys through the real application. */

function runTests(root, chromium, words) {
  const report = join(tmpdir(), `zelu-tests-${process.pid}.json`);
  const vitest = join(root, 'node_modules', 'vitest', 'vitest.mjs');
  spawnSync(
    process.execPath,
    [vitest, 'run', '--project=unit', '--project=journeys', '--reporter=default', '--reporter=json', `--outputFile=${report}`, ...words],
    {
      cwd: root,
      stdio: 'inherit',
      // The build has set the mode of this process to "production", in which React can't be tested.
      env: { ...process.env, NODE_ENV: 'test', ZELU_TEST_CHROMIUM: chromium },
    },
  );
  try {
    return JSON.parse(readFileSync(report, 'utf8'));
  } catch {
    return { success: false, numPassedTests: 0, numFailedTests: 0, numFailedTestSuites: 1 };
  } finally {
    rmSync(report, { force: true });
  }
}

await main(async () => {
  const { chromium } = setUp({ forTests: true });
  const { build, isBuilt, root } = await import('./build.mjs');
  const { check } = await import('./check.mjs');
  if (!isBuilt()) await build();
  const failedChecks = await check();
  const { success, numPassedTests, numFailedTests, numFailedTestSuites } = runTests(root, chromium, process.argv.slice(2));
  // A test file that could not even be read has no failed test, but failed all the same.
  const failed = failedChecks.length + Math.max(numFailedTests, success ? 0 : 1);
  if (failedChecks.length > 0) console.log(`Failed checks: ${failedChecks.join(', ')}`);
  if (numFailedTestSuites > 0) console.log(`Test files with failures: ${numFailedTestSuites}`);
  console.log(`${numPassedTests} passed, ${failed} failed`);
  return failed > 0 ? 1 : 0;
});
