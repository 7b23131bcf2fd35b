import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { main, setUp } from './setup.mjs';

/** Measures what Zelu must cost, and prints it beside the last values, which stand in `bench/results.json`. */

const format = (value) => (value >= 100 ? Math.round(value).toLocaleString('en') : value.toFixed(2));

await main(async () => {
  const { chromium } = await setUp({ forTests: true });
  const { build, isBuilt, root } = await import('./build.mjs');
  if (!isBuilt()) await build();
  const file = join(tmpdir(), `zelu-bench-${process.pid}.jsonl`);
  const { status } = spawnSync(
    process.execPath,
    [join(root, 'node_modules/vitest/vitest.mjs'), 'run', '--project', 'bench', ...process.argv.slice(2)],
    {
      cwd: root,
      stdio: 'inherit',
      env: { ...process.env, ZELU_BENCH_ROWS: file, ZELU_TEST_CHROMIUM: chromium },
    },
  );
  // Nothing was measured: the lines above say why.
  if (!existsSync(file)) return 1;
  const rows = readFileSync(file, 'utf8')
    .trim()
    .split('\n')
    .map((line) => JSON.parse(line));
  rmSync(file);

  const resultsFile = join(root, 'bench', 'results.json');
  const last = JSON.parse(readFileSync(resultsFile, 'utf8'));
  let failed = status === 0 ? 0 : 1;
  for (const { name, value, unit, most = Infinity, least = -Infinity, fixedWork } of rows) {
    const good = value <= most && value >= least;
    if (!good) failed++;
    const budget = most < Infinity ? `at most ${format(most)}` : least > -Infinity ? `at least ${format(least)}` : '';
    const before = last[name] === undefined ? '' : `last ${format(last[name])}`;
    const pace = fixedWork ? `(a fixed piece of work takes ${format(fixedWork)} ms here)` : '';
    const figure = `${format(value)} ${unit}`.padStart(16);
    console.log(`${good ? '✓' : '✗'} ${name.padEnd(56)} ${figure}   ${budget.padEnd(20)} ${before.padEnd(12)} ${pace}`.trimEnd());
    last[name] = Number(value.toPrecision(4));
  }
  writeFileSync(resultsFile, `${JSON.stringify(last, null, 2)}\n`);
  return failed > 0 ? 1 : 0;
});
