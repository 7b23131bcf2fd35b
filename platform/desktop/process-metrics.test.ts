import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { expect, it } from 'vitest';
import { ProcessMetrics } from './process-metrics.ts';

it.runIf(process.platform === 'linux')('measures processes and all that they have started', async () => {
  // However little a busy computer leaves to it, it has worked for so long, and woken up so often.
  const work = 'while (process.cpuUsage().user < 150_000); let times = 0; setInterval(() => ++times === 50 && console.log("done"), 2)';
  const child = spawn(process.execPath, ['-e', work], { stdio: ['ignore', 'pipe', 'inherit'] });
  try {
    const metrics = new ProcessMetrics();
    expect(metrics.read([process.pid, child.pid!]).filter(({ pid }) => pid === child.pid)).toHaveLength(1);
    await once(child.stdout, 'data');
    const found = metrics.read([process.pid]).find(({ pid }) => pid === child.pid);
    expect(found?.cumulativeCpuSeconds).toBeGreaterThan(0.1);
    expect(found?.idleWakeupsPerSecond).toBeGreaterThan(5);
    expect(found?.workingSetKib).toBeGreaterThan(10_000);
    expect(found?.peakWorkingSetKib).toBeGreaterThanOrEqual(found?.workingSetKib ?? Infinity);
  } finally {
    child.kill();
  }
});
