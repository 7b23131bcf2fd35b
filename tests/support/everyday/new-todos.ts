import { readFileSync } from 'node:fs';
import { join } from 'node:path';

/** What people put on their lists, with its name and its time marked. */
export const readOrders = (): string[] =>
  readFileSync(join(import.meta.dirname, 'new-todos.txt'), 'utf8')
    .split('\n')
    .filter(Boolean);
