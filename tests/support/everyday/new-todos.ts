import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { readLives } from './typed.ts';

/** What people put on their lists, with its names and times marked. What one person wrote stands together. */
export const readOrders = (): string[] => [
  ...readFileSync(join(import.meta.dirname, 'new-todos.txt'), 'utf8')
    .split('\n')
    .filter(Boolean),
  ...readLives().flatMap(({ messages }) => messages.flatMap(({ kind, marked }) => (kind === 'new' ? marked : []))),
];
