import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { FakeDesktop } from '../../tests/support/fake-desktop.ts';
import { registerAppearanceIpc } from './appearance.ts';

let directory: string;
let path: string;
let desktop: FakeDesktop;
beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-appearance-'));
  path = join(directory, 'zelu-appearance.json');
  desktop = new FakeDesktop();
});
afterEach(() => rmSync(directory, { recursive: true }));

it.each([
  ['{"theme":"深色"}', 'dark'],
  ['{"theme":"Light "}', 'light'],
  ['{"mode":"dark"}', 'system'],
  ['null', 'system'],
  ['{"theme":"da', 'system'],
])('starts with the theme that the file %s means', async (text, theme) => {
  writeFileSync(path, text);
  await registerAppearanceIpc(desktop.api, desktop.api, directory);
  expect(await desktop.ask('appearance.getTheme')).toBe(theme);
});

it('stores a new theme and tells all pages, and leaves out what changes nothing', async () => {
  await registerAppearanceIpc(desktop.api, desktop.api, directory);
  for (const value of [42, 'blue', ' SYSTEM ']) expect(await desktop.ask('appearance.setTheme', value)).toBe('system');
  expect([desktop.pushes, readdirSync(directory)]).toEqual([[], []]);
  expect(await desktop.ask('appearance.setTheme', 'ダーク')).toBe('dark');
  expect(desktop.pushes).toEqual([['appearance.onChanged', 'dark']]);
  expect(readFileSync(path, 'utf8')).toBe('{"theme":"dark"}');
});

it('ends with the last of several quick choices, and pushes only that one', async () => {
  await registerAppearanceIpc(desktop.api, desktop.api, directory);
  const answers = ['dark', 'light', 'dark', 'light'].map((theme) => desktop.ask('appearance.setTheme', theme));
  expect(await Promise.all(answers)).toEqual(['light', 'light', 'light', 'light']);
  expect(desktop.pushes).toEqual([['appearance.onChanged', 'light']]);
  expect(readFileSync(path, 'utf8')).toBe('{"theme":"light"}');
});

it('keeps a theme that can not be stored for this run, and says that it failed', async () => {
  await registerAppearanceIpc(desktop.api, desktop.api, join(directory, 'missing'));
  await expect(desktop.ask('appearance.setTheme', 'dark')).rejects.toThrow('ENOENT');
  expect([desktop.themeSource, desktop.pushes]).toEqual(['dark', []]);
});
