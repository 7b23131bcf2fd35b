// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import type { StorageCopy } from '../common/storage-copies.ts';
import { keepStorageCopy, restoreStorage } from './storage-copies.ts';

const KEY = 'zelu.chat.main.draft.v1';
const copies: StorageCopy[] = [];
vi.stubGlobal('zelu', { storageCopies: { keep: (copy: StorageCopy) => copies.push(copy) } });

function write(text: string): void {
  localStorage.setItem(KEY, text);
  keepStorageCopy(KEY);
}

beforeEach(() => {
  localStorage.clear();
  copies.length = 0;
});

it('brings back what a crash took, and lets a newer entry stand, also when the clock was set back', () => {
  write('First');
  const onDisk = { ...localStorage };
  vi.spyOn(Date, 'now').mockReturnValueOnce(0);
  write('Second');
  restoreStorage(copies.slice(0, 1));
  expect(localStorage.getItem(KEY)).toBe('Second');

  localStorage.clear();
  for (const [key, value] of Object.entries(onDisk)) localStorage.setItem(key, value);
  restoreStorage(copies.slice(1));
  expect(localStorage.getItem(KEY)).toBe('Second');
});

it('removes again what was removed', () => {
  write('Sent');
  restoreStorage([{ key: KEY, value: null, changedAt: Date.now() + 1 }]);
  expect(localStorage.getItem(KEY)).toBeNull();
});

it('copies what an older version has stored', () => {
  localStorage.setItem(KEY, 'Old');
  restoreStorage([]);
  expect(copies).toMatchObject([{ key: KEY, value: 'Old' }]);
});
