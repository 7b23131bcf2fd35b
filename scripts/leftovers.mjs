import { readdirSync, readFileSync } from 'node:fs';

/** Whatever is started from now on has this variable, also what outlives the process that started it. Each Zelu of a journey has a mark of its own beside it. */
const MARK = 'TEST_RUN';

export function markAll() {
  process.env[MARK] = `${process.pid}-${Date.now()}`;
}

/**
 * Ends what was started since `markAll` and still runs, and answers its command lines. Whoever reads the output of the tests would
 * wait for it, as it holds the other end.
 */
export function endLeftovers() {
  const mark = `${MARK}=${process.env[MARK]}\0`;
  if (process.platform !== 'linux' || !process.env[MARK]) return [];
  return readdirSync('/proc').flatMap((pid) => {
    if (!/^\d+$/.test(pid) || Number(pid) === process.pid) return [];
    try {
      if (!readFileSync(`/proc/${pid}/environ`, 'utf8').includes(mark)) return [];
      const command = readFileSync(`/proc/${pid}/cmdline`, 'utf8').replaceAll('\0', ' ').trim();
      process.kill(Number(pid), 'SIGKILL');
      return [command];
    } catch {
      // It has ended meanwhile.
      return [];
    }
  });
}
