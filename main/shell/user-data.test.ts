import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { APP_STORAGE_ID, DEV_APP_STORAGE_ID, LEGACY_APP_STORAGE_ID, userDataPathForEdition } from './user-data.ts';

const fs = vi.hoisted(() => ({ beforeRename: () => {} }));
vi.mock('node:fs', async (importOriginal) => {
  const original = await importOriginal<typeof import('node:fs')>();
  return {
    ...original,
    renameSync: (from: string, to: string) => {
      fs.beforeRename();
      original.renameSync(from, to);
    },
  };
});

let appData: string;
let current: string;
let legacy: string;
beforeEach(() => {
  appData = mkdtempSync(join(tmpdir(), 'zelu-data-'));
  current = join(appData, APP_STORAGE_ID);
  legacy = join(appData, LEGACY_APP_STORAGE_ID);
  fs.beforeRename = () => {};
});
afterEach(() => rmSync(appData, { recursive: true }));

function makeLegacy(): void {
  mkdirSync(join(legacy, 'SDKStorage'), { recursive: true });
  writeFileSync(join(legacy, 'SDKStorage', 'note'), 'old');
  utimesSync(join(legacy, 'SDKStorage', 'note'), 1000, 1000);
}

it('copies the older directory once, with its times, and leaves it where it is', () => {
  makeLegacy();
  expect(userDataPathForEdition(appData, 'production')).toBe(current);
  expect(readFileSync(join(current, 'SDKStorage', 'note'), 'utf8')).toBe('old');
  expect(statSync(join(current, 'SDKStorage', 'note')).mtimeMs).toBe(1_000_000);
  writeFileSync(join(legacy, 'SDKStorage', 'note'), 'changed later');
  expect(userDataPathForEdition(appData, 'production')).toBe(current);
  expect(readFileSync(join(current, 'SDKStorage', 'note'), 'utf8')).toBe('old');
});

it('creates nothing by itself, and keeps the editions apart', () => {
  makeLegacy();
  expect(userDataPathForEdition(appData, 'dev')).toBe(join(appData, DEV_APP_STORAGE_ID));
  expect(readdirSync(appData)).toEqual([LEGACY_APP_STORAGE_ID]);
  rmSync(legacy, { recursive: true });
  expect(userDataPathForEdition(appData, 'production')).toBe(current);
  expect(existsSync(current)).toBe(false);
});

it.each([
  ['works in the older directory when the copy can not be put in place', () => {}, LEGACY_APP_STORAGE_ID],
  ['takes the new directory when it has appeared meanwhile', () => mkdirSync(current), APP_STORAGE_ID],
])('%s', (_, meanwhile, answer) => {
  makeLegacy();
  fs.beforeRename = () => {
    meanwhile();
    throw new Error('refused');
  };
  expect(userDataPathForEdition(appData, 'production')).toBe(join(appData, answer));
  expect(readdirSync(appData).filter((name) => name.includes('migrating'))).toEqual([]);
});
