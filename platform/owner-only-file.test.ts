import { randomUUID } from 'node:crypto';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { removeTemporaryFiles, writeOwnerOnlyFileAtomic, writeOwnerOnlyFileAtomicSync } from './owner-only-file.ts';

let directory: string;
beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-files-'));
});
afterEach(() => rmSync(directory, { recursive: true }));

describe.each([
  ['asynchronous', writeOwnerOnlyFileAtomic],
  ['synchronous', async (path: string, contents: string) => writeOwnerOnlyFileAtomicSync(path, contents)],
])('the %s write', (_, write) => {
  it('replaces the whole file, which then only its owner may read', async () => {
    const path = join(directory, 'note');
    writeFileSync(path, 'a longer text than the new one', { mode: 0o644 });
    await write(path, 'grün');
    expect(readFileSync(path, 'utf8')).toBe('grün');
    expect(statSync(path).mode & 0o777).toBe(0o600);
    expect(readdirSync(directory)).toEqual(['note']);
  });

  it('fails without a trace when the target can not be replaced', async () => {
    const path = join(directory, 'taken');
    mkdirSync(join(path, 'inside'), { recursive: true });
    await expect(write(path, 'text')).rejects.toThrow();
    expect(readdirSync(directory)).toEqual(['taken']);
  });
});

it('sweeps up what killed writes have left, and nothing else', () => {
  const names = ['note', `note.${randomUUID()}.tmp`, 'of somebody else.tmp', randomUUID()];
  for (const name of names) writeFileSync(join(directory, name), '');
  removeTemporaryFiles(directory);
  expect(readdirSync(directory).sort()).toEqual(names.filter((_, index) => index !== 1).sort());
  removeTemporaryFiles(join(directory, 'missing'));
});
