import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { RequestRegistry } from '../bridge/requests.ts';
import { Lifecycle } from './lifecycle.ts';
import { registerStorageCopies, StorageCopies } from './storage-copies.ts';

let directory: string;
beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-copies-'));
});
afterEach(() => rmSync(directory, { recursive: true }));

const draft = (value: string | null, changedAt: number) => ({ key: 'zelu.chat.drafts.v1', value, changedAt }) as const;

it('is on the disk within a second, with the newest of each entry', async () => {
  const copies = new StorageCopies(directory, 'here');
  for (const copy of [draft('New', 2), draft('Old', 1)]) await copies.keep(copy);
  const stored = () => readFileSync(join(directory, 'zelu-storage-copies.json'), 'utf8');
  await vi.waitFor(() => expect(stored()).toContain('New'), { timeout: 1000 });
  expect(await new StorageCopies(directory, 'here').all()).toEqual([draft('New', 2)]);
  await copies.keep(draft(null, 3));
  await copies.flush();
  expect(stored()).not.toContain('New');
});

it('has what was typed while Zelu quit, until its last window closed', async () => {
  const copies = new StorageCopies(directory, 'here');
  const stored = () => new StorageCopies(directory, 'here').all();
  let atExit: ReturnType<typeof stored> | undefined;
  const lifecycle = new Lifecycle({
    mayQuit: async () => true,
    closeWindows: () => copies.keep(draft('See you at eight', 2)),
    exit: () => (atExit = stored()),
  });
  registerStorageCopies({ handle: () => {} } satisfies RequestRegistry, lifecycle, copies);
  await copies.keep(draft('See you at', 1));
  await lifecycle.quit();
  expect(await atExit).toEqual([draft('See you at eight', 2)]);
});

it('gives other servers the choice of language alone', async () => {
  const copies = new StorageCopies(directory, 'here');
  const language = { key: 'zelu.uiLanguageChoice', value: 'de', changedAt: 1 } as const;
  for (const copy of [draft('Mine', 1), language]) await copies.keep(copy);
  await copies.flush();
  expect(await new StorageCopies(directory, 'there').all()).toEqual([language]);
});
