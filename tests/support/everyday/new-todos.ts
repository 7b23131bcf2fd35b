import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { readLives, type TypedLife } from './typed.ts';

/** What people put on their lists, with its names and times marked. */

export const readPlainOrders = (): string[] =>
  readFileSync(join(import.meta.dirname, 'new-todos.txt'), 'utf8')
    .split('\n')
    .filter(Boolean);

export const newIn = (lives: readonly TypedLife[]): string[] =>
  lives.flatMap(({ messages }) => messages.flatMap(({ kind, marked }) => (kind === 'new' ? marked : [])));

export const readOrders = (): string[] => [...readPlainOrders(), ...newIn(readLives())];
