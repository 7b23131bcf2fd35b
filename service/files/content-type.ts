import { lookup } from 'mrmime';
import type { StoredFile } from './files.ts';

/** What browsers take a file for. */
export const contentTypeOf = ({ name, type }: Pick<StoredFile, 'name' | 'type'>): string =>
  lookup(type) ?? lookup(name) ?? 'application/octet-stream';
