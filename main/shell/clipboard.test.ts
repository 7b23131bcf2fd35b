import { mkdirSync, mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { readCopiedFiles, readRichTextClipboardImages } from './clipboard.ts';

let directory: string;
const path = (name: string) => join(directory, name);

beforeAll(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-copied-'));
  for (const name of ['a.txt', 'b.txt', 'large.mov']) writeFileSync(path(name), name);
  truncateSync(path('large.mov'), 50 * 1024 * 1024 + 1);
  mkdirSync(path('folder'));
});
afterAll(() => rmSync(directory, { recursive: true }));

it.each([
  ['two files', ['a.txt', 'b.txt'], ['a.txt', 'b.txt'], false, false],
  ['a folder and a file', ['folder', 'a.txt'], ['a.txt'], false, true],
  ['a file that is too large', ['large.mov', 'a.txt'], ['a.txt'], true, false],
  ['a file that has gone', ['gone.txt'], [], false, true],
  ['more than there is room for', Array(12).fill('a.txt'), Array(9).fill('a.txt'), false, true],
  ['nothing that has a path', [], [], false, true],
])('reads %s', async (_, names, expected, tooLarge, unreadable) => {
  const copied = await readCopiedFiles({ readCopiedFiles: async () => names.map(path), readCopiedPictures: async () => [] });
  if (copied.kind === 'none') throw new Error('There were files');
  expect([copied.files.map(({ data }) => String(Buffer.from(data))), copied.tooLarge, copied.unreadable]).toEqual([
    expected,
    tooLarge,
    unreadable,
  ]);
});

it('reads no file by another address, and none where something else was copied', async () => {
  const read = (paths?: string[]) => readCopiedFiles({ readCopiedFiles: async () => paths, readCopiedPictures: async () => [] });
  expect(await read(['trash:///a.txt'])).toEqual({ kind: 'files', files: [], tooLarge: false, unreadable: true });
  expect(await read()).toEqual({ kind: 'none' });
  expect(await read(['/proc/self/environ'])).toMatchObject({ files: [{ data: new Uint8Array() }] });
});

it('takes those of the first eight pictures that pages can show', async () => {
  const names = ['a.svg', 'b.PNG', '../c.jpg', 'empty.png', ...Array(6).fill('d.gif')];
  const pictures = names.map((name) => ({ name, data: new Uint8Array(name === 'empty.png' ? 0 : 1) }));
  const images = await readRichTextClipboardImages({ readCopiedFiles: async () => undefined, readCopiedPictures: async () => pictures });
  expect(images.map(({ name, type }) => `${name} ${type}`)).toEqual([
    'b.PNG image/png',
    'c.jpg image/jpeg',
    ...Array(4).fill('d.gif image/gif'),
  ]);
});
