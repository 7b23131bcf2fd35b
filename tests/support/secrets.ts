import { spawnSync } from 'node:child_process';
import type { Journey } from './journey.ts';

/** Whether somebody gets in who gets hold of the data or the logs. Addresses that were opened in the browser don't count. */
export const isWritten = ({ outputs, home }: Journey, secret: string): boolean =>
  outputs.join().includes(secret) || spawnSync('grep', ['-rqF', '--exclude=addresses', '-e', secret, home.directory]).status !== 1;
