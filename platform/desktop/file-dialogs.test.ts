import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { setupI18n } from '../../common/i18n/i18n.ts';
import { FakeDesktop } from '../../tests/support/fake-desktop.ts';
import { lookAt, showOpenDialog, showSaveDialog } from './file-dialogs.ts';

let directory: string;

beforeAll(() => {
  setupI18n([], { language: 'en' });
  directory = mkdtempSync(join(tmpdir(), 'zelu-save-'));
  for (const name of ['b', 'A']) mkdirSync(join(directory, name));
  for (const name of ['file 10', 'file 9', '.hidden']) writeFileSync(join(directory, name), '');
  symlinkSync(join(directory, 'b'), join(directory, 'linked'));
  symlinkSync(join(directory, 'nowhere'), join(directory, 'broken'));
});
afterAll(() => rmSync(directory, { recursive: true }));

it.each([
  ['the proposed file', 'logs.zip', 'logs.zip'],
  ['a path of its own', '$/other.zip', 'other.zip'],
  ['a folder', '$/', ''],
])('shows the folder of %s, and keeps the name on the way to another', async (_, text, name) => {
  const { entries, failure } = await lookAt(text.replace('$', directory), directory);
  expect(failure).toBeUndefined();
  expect(entries.map((entry) => entry.name)).toEqual(['..', 'A', 'b', 'linked', 'broken', 'file 9', 'file 10']);
  expect([entries[0]?.path, entries[1]?.path, entries[5]?.path]).toEqual([
    `${tmpdir()}/${name}`,
    `${directory}/A/${name}`,
    `${directory}/file 9`,
  ]);
});

it('offers files of some types, and all folders', async () => {
  const typed = join(directory, 'b', 'A Photo.JPG');
  writeFileSync(typed, '');
  writeFileSync(join(directory, 'b', 'jpg'), '');
  mkdirSync(join(directory, 'b', 'Trips'));
  const { entries } = await lookAt(`${directory}/b/`, directory, ['png', 'jpg']);
  expect(entries.slice(1)).toMatchObject([{ name: 'Trips' }, { name: 'A Photo.JPG', path: typed }]);
});

it('says why a folder has nothing to show, and leads out of it', async () => {
  const { entries, failure } = await lookAt('gone/logs.zip', directory);
  expect(failure).toBe('This folder doesn’t exist.');
  expect(entries).toEqual([{ name: '..', isFolder: true, path: `${directory}/logs.zip` }]);
});

it('asks for files no longer than there is a window that wants them', async () => {
  const desktop = new FakeDesktop();
  const asker = desktop.openWindow({ path: '/', bridgeScript: '', scriptArguments: [] });
  const chosen = showOpenDialog(desktop.api, '', { title: 'Add files', extensions: ['txt'], asker });
  asker.destroy();
  expect([await chosen, desktop.windows.at(-1)?.isDestroyed]).toEqual([[], true]);
});

it('asks before it replaces a file whose ending the user has not typed', async () => {
  const desktop = new FakeDesktop();
  const taken = join(directory, 'Report.pdf');
  writeFileSync(taken, '');
  const chosen = showSaveDialog(desktop.api, '', { path: join(directory, 'Plan.pdf'), extensions: ['pdf'] });
  const [channel] = desktop.windows.at(-1)?.options.scriptArguments ?? [];
  const save = (text: string, replaces = false) => desktop.ask(`${channel}.save`, { text, replaces });
  expect([await save('Report'), await save('Report.PDF/'), await save('b')]).toEqual([{ taken: 'Report.pdf' }, 'folder', 'folder']);
  expect(await save('Report', true)).toBe('accepted');
  expect(await chosen).toBe(taken);
});
