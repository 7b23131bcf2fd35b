import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { TestHome } from './application.ts';

export const logsDirectory = ({ userData }: TestHome): string => join(userData, 'diagnostics');

/** All that stands in the diagnostic logs of one series. */
export function readLogs(home: TestHome, series: 'zelu-main' | 'zelu-renderer' | 'chromium' | 'sdk'): string {
  const directory = logsDirectory(home);
  return readdirSync(directory)
    .filter((name) => name.startsWith(`${series}-`))
    .map((name) => readFileSync(join(directory, name), 'utf8'))
    .join('');
}
