import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeAll, describe, it } from 'vitest';
import { startDiagnosticLogging } from '../main/diagnostics/logs.ts';
import { attachWindowDiagnosticLogging } from '../main/diagnostics/window-failures.ts';
import type { DesktopShell, PageWindow } from '../platform/desktop/shell.ts';
import { diagnosticLogName } from '../platform/diagnostic-log.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { logsDirectory } from '../tests/support/logs.ts';
import { openBlank, openShell, run } from '../tests/support/shell.ts';
import { until } from '../tests/support/wait.ts';
import { median, report } from './support.ts';

const journey = prepareJourneys({ isContinued: true });

/** Opens a window beside the others: a page that nobody can see would run slower. */
async function openFollowed(shell: DesktopShell, x = 0): Promise<PageWindow> {
  const window = openBlank(shell, { bounds: { x, y: 50, width: 600, height: 400 } });
  attachWindowDiagnosticLogging(window, 'main');
  await until(() => run(window, '"port" in window'));
  return window;
}

it('starts as fast with the logs of a week', async () => {
  const directory = logsDirectory(journey.home);
  const timeOfStart = async (files: number) => {
    rmSync(directory, { recursive: true, force: true });
    mkdirSync(directory, { recursive: true });
    for (let each = 0; each < files; each++) {
      // Those of the eighth day are read line by line, since some of their lines are too old.
      const time = Date.now() - (each % 8) * 86_400_000;
      const lines = [time - 3_600_000, time + 3_600_000].map((line) =>
        `${new Date(line).toISOString()} INFO A line of a log\n`.repeat(1000),
      );
      writeFileSync(join(directory, diagnosticLogName('zelu-main', time)), lines.join(''));
    }
    const application = journey.start();
    const shown = await until(() => /first main window shown: ([\d.]+) ms/.exec(application.output)?.[1], 'the window');
    await application.stop();
    return Number(shown);
  };
  const ratios: number[] = [];
  for (let round = 0; round < 8; round++) {
    const empty = await timeOfStart(0);
    const full = await timeOfStart(500);
    // The first round fills the profile.
    if (round > 0) ratios.push(full / empty);
  }
  report({ name: 'start with 500 log files, against none', value: median(ratios), unit: 'times', most: 1.1 });
});

describe('a page that logs', () => {
  let shell: DesktopShell;
  beforeAll(async () => {
    startDiagnosticLogging(journey.home.userData);
    shell = await openShell(journey);
  });

  it('keeps nothing of it', async () => {
    const memoryAfterLogging = async (isFollowed: boolean) => {
      const window = await openFollowed(shell);
      const session = await window.opened;
      if (!isFollowed) await session.send('Runtime.disable');
      let count = 0;
      window.on('console-message', () => count++);
      await run(window, 'for (let each = 0; each < 10_000; each++) console.log("A record:", { each, list: Array(1000).fill(each) })');
      if (isFollowed) await until(() => count === 10_000);
      // The last records are let go a moment later.
      await new Promise((resolve) => setTimeout(resolve, 500));
      await session.send('HeapProfiler.collectGarbage');
      return (await session.send('Runtime.getHeapUsage')).usedSize;
    };
    const ratio = (await memoryAfterLogging(true)) / (await memoryAfterLogging(false));
    report({ name: 'memory of a page after 10,000 logged records, against no log', value: ratio, unit: 'times', most: 1.2 });
  });

  it('leaves the others alone', async () => {
    const [quiet, loud] = [await openFollowed(shell), await openFollowed(shell, 700)];
    shell.handle('bench.echo', (value: unknown) => value);
    const timeOfRequests = () =>
      run<number>(
        quiet,
        `(async () => {
          const start = performance.now();
          for (let each = 0; each < 100; each++) await port.request('bench.echo', each);
          return performance.now() - start;
        })()`,
      );
    await timeOfRequests();
    const [silent, noisy]: [number[], number[]] = [[], []];
    // Short turns, so that a busy moment of the machine slows both.
    for (let round = 0; round < 30; round++) {
      silent.push(await timeOfRequests());
      await run(loud, 'timer = setInterval(() => { for (let each = 0; each < 10; each++) console.info("A record:", { each }) }, 10), 0');
      noisy.push(await timeOfRequests());
      await run(loud, 'clearInterval(timer)');
    }
    report({
      name: 'requests while another page logs 1,000 lines a second',
      value: median(noisy) / median(silent),
      unit: 'times',
      most: 1.5,
    });
  });
});
