import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { afterAll, beforeAll } from 'vitest';

/**
 * Lets time pass at once for the main process and the service of a file's journeys, as if the computer had slept: answers what
 * sets how far their clocks are ahead. Timers keep to the real time. To be called before `prepareJourneys`.
 */
export function prepareLeaps(): (milliseconds: number) => void {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-later-'));
  const file = join(directory, 'milliseconds');
  const set = (milliseconds: number) => writeFileSync(file, String(milliseconds));
  const { NODE_OPTIONS = '' } = process.env;
  beforeAll(() => {
    set(0);
    const script = pathToFileURL(join(import.meta.dirname, 'later.mjs'));
    Object.assign(process.env, { JOURNEY_LATER: file, NODE_OPTIONS: `${NODE_OPTIONS} --import ${script}` });
  });
  afterAll(() => {
    Object.assign(process.env, { NODE_OPTIONS });
    rmSync(directory, { recursive: true });
  });
  return set;
}
