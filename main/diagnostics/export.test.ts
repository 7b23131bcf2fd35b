import { mkdirSync, mkdtempSync, readdirSync, rmSync, truncateSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { DesktopWindow } from '../../platform/desktop/api.ts';
import { readZip } from '../../tests/support/zip.ts';
import { writeDiagnosticArchiveAtomic } from './archive.ts';
import { exportDiagnosticLogs } from './export.ts';

let directory: string;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-export-'));
});
afterEach(() => rmSync(directory, { recursive: true }));

const exportTo = (path: string | undefined) =>
  exportDiagnosticLogs({
    desktop: { showSaveDialog: async () => path, versions: async () => ({}), crashDumpDirectory: join(directory, 'crashes') },
    logsDirectory: join(directory, 'logs'),
    userProfile: () => null,
    window: { isDestroyed: true } as DesktopWindow,
  });

function write(path: string, text: string, length = text.length): void {
  const file = join(directory, path);
  mkdirSync(join(file, '..'), { recursive: true });
  writeFileSync(file, text);
  truncateSync(file, length);
}

it('takes each log of up to 20 MiB, and the five newest dumps', async () => {
  write('logs/empty.log', '');
  write('logs/full.log', 'full', 20 * 2 ** 20);
  write('logs/too-long.log', 'too long', 20 * 2 ** 20 + 1);
  mkdirSync(join(directory, 'logs', 'folder'));
  const dumps = ['a.dmp', 'pending/b.dmp', 'pending/c.dmp', 'done/c.dmp', 'done/d.dmp', 'e.dmp', 'f.dmp', 'pending/too/deep.dmp', 'g.txt'];
  for (const [age, path] of dumps.entries()) {
    write(`crashes/${path}`, path);
    utimesSync(join(directory, 'crashes', path), 1000 - age, 1000 - age);
  }

  const path = join(directory, 'logs.zip');
  expect(await exportTo(path)).toEqual({ ok: true, path });
  const files = readZip(path);
  const crashes = ['a', 'b', 'c', 'd', 'e'].map((name) => `crashes/${name}.dmp`);
  expect([...files.keys()].sort()).toEqual([...crashes, 'logs/empty.log', 'logs/full.log', 'metadata.json']);
  expect([...files.keys()].slice(-5)).toEqual(crashes);
  expect(files.get('logs/full.log')).toHaveLength(20 * 2 ** 20);
  expect(String(files.get('crashes/c.dmp'))).toBe('pending/c.dmp');
  expect(JSON.parse(String(files.get('metadata.json'))).userProfile).toBeNull();
});

it('leaves everything as it is when the user gives up', async () => {
  expect(await exportTo(undefined)).toEqual({ ok: false, reason: 'cancelled', message: 'Export cancelled.' });
  expect(readdirSync(join(directory, 'logs'))).toEqual([]);
});

it('leaves no half archive behind, and the old one in its place', async () => {
  write('logs.zip', 'old');
  async function* entries() {
    yield { name: 'first', bytes: Buffer.alloc(1_000_000) };
    throw new Error('No more');
  }
  await expect(writeDiagnosticArchiveAtomic(join(directory, 'logs.zip'), entries())).rejects.toThrow('No more');
  expect(readdirSync(directory)).toEqual(['logs.zip']);
});
