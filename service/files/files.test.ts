import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sharp from 'sharp';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Accounts } from '../accounts/accounts.ts';
import { Broker } from '../broker.ts';
import { openStore, type Store } from '../store.ts';
import { Files } from './files.ts';
import { drawSmallPicture } from './small-picture.ts';

let directory: string;
let store: Store;
let broker: Broker;
let files: Files;
let ada: number;
let grace: number;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-files-'));
  store = openStore(directory);
  broker = new Broker(store, () => {});
  const accounts = new Accounts(store, Date.now);
  [ada, grace] = ['ada', 'grace'].map((name) => accounts.enter({ email: `${name}@example.com` }, 'email').account) as [number, number];
  files = new Files(join(directory, 'files'), store, broker);
});
afterEach(() => {
  store.close();
  rmSync(directory, { recursive: true });
});

const kept = (account: number) => readdirSync(join(directory, 'files', String(account)));

async function add(content: Uint8Array | string, account = ada) {
  const fields = { name: 'a photo.png', type: 'png', source: 'uploads', source_id: '0', tag: '' };
  const id = await files.add(account, { ...fields, content: Buffer.from(content) });
  return files.find(account, id)!;
}

it('keeps a file for its account alone, and tells that it is there', async () => {
  const told: unknown[] = [];
  broker.subscribe(ada, ({ module, case: $case, objectId, payload }) => told.push([module, $case, objectId, payload]));
  const file = await add('contents');
  expect(file).toMatchObject({ id: expect.stringMatching(/^[0-9a-z]{10}$/), size: 8 });
  expect(String(await files.read(ada, file))).toBe('contents');
  expect(files.find(grace, file.id)).toBeUndefined();
  expect(told).toEqual([['resource', 'created', file.id, { fields: expect.objectContaining({ name: 'a photo.png', size: 8 }) }]]);
});

it('leaves nothing of a file whose account has gone, or whose storing was cut short', async () => {
  const file = await add('kept');
  await add('of another');
  new Accounts(store, Date.now).delete(grace);
  await expect(add('late', grace)).rejects.toThrow('FOREIGN KEY');
  expect(kept(grace)).toEqual([]);
  for (const name of ['0123456789', '0123456789.webp', `${file.id}.webp`]) writeFileSync(join(directory, 'files', String(ada), name), '');
  files = new Files(join(directory, 'files'), store, broker);
  expect(kept(ada)).toHaveLength(3);
  expect(String(await files.read(ada, file))).toBe('kept');
  await files.removeAll(ada);
  expect(readdirSync(join(directory, 'files'))).toEqual([String(grace)]);
});

it('puts a file together from its parts, for one account, and keeps none that lacks a part', async () => {
  const fields = { name: 'a.txt', type: 'txt', source: 'uploads', source_id: '0', tag: '' };
  await files.append(ada, 'u', 0, Buffer.from('one '));
  await files.append(ada, 'u', 4, Buffer.from('two'));
  // Somebody else has signed in meanwhile.
  await expect(files.append(grace, 'u', 7, Buffer.from('!'))).rejects.toThrow('missing');
  await expect(files.finish(grace, 'u', 7, fields)).rejects.toThrow('no such upload');
  const id = await files.finish(ada, 'u', 7, fields);
  expect(String(await files.read(ada, files.find(ada, id)!))).toBe('one two');
  await files.append(ada, 'v', 0, Buffer.from('one'));
  await expect(files.finish(ada, 'v', 7, fields)).rejects.toThrow('missing');
  expect(kept(ada)).toEqual([id]);
});

it.each([
  ['GPL-3', 'other', 'Everyone may copy this', 'txt'],
  ['binding.gyp', 'gyp', '{ "targets": [] }', 'txt'],
  ['Makefile', 'other', 'test:', 'other'],
  ['plan.dwg', 'dwg', 'AC1032\0\0', 'dwg'],
])('takes %s of the type %s that holds %j for %s', async (name, type, content, shown) => {
  const id = await files.add(ada, { name, type, source: 'uploads', source_id: '0', tag: '', content: Buffer.from(content) });
  expect(files.find(ada, id)?.type).toBe(shown);
});

it('finds what a page says, not how it is written', async () => {
  const fields = { name: 'groups.html', type: 'html', source: 'uploads', source_id: '0', tag: '' };
  const id = await files.add(ada, { ...fields, content: Buffer.from('<p class="note">Who may <b>mount</b></p>') });
  expect(files.texts.of(id)).toEqual(['Who may mount']);
  await files.rewrite(ada, files.find(ada, id)!, '<p>Who may eject</p>');
  expect(files.texts.of(id)).toEqual(['Who may eject']);
});

it('keeps nothing of an upload whose sender has gone', async () => {
  files = new Files(join(directory, 'files'), store, broker, 50);
  await files.append(ada, 'u', 0, Buffer.from('one'));
  await expect.poll(() => kept(ada)).toEqual([]);
  await expect(files.append(ada, 'u', 3, Buffer.from('two'))).rejects.toThrow('missing');
});

const photo = (width: number, height: number) => sharp({ create: { width, height, channels: 3, background: 'teal' } });

it.each([
  ['a photo taken upright', () => photo(1200, 800).withMetadata({ orientation: 6 }).jpeg(), [320, 480]],
  ['a small picture', () => photo(20, 10).png(), [20, 10]],
  ['a GIF', () => photo(960, 480).gif(), [480, 240]],
  ['a WebP', () => photo(480, 960).webp(), [240, 480]],
  ['an AVIF', () => photo(960, 960).avif(), [480, 480]],
])('draws %s small', async (_, picture, size) => {
  const file = await add(await picture().toBuffer());
  await files.smallPicture(ada, file);
  const { format, width, height, orientation } = await sharp(join(directory, 'files', String(ada), `${file.id}.webp`)).metadata();
  expect([format, width, height, orientation]).toEqual(['webp', ...size, undefined]);
});

it('knows how large a picture is as it stands', async () => {
  const upright = await photo(1200, 800).withMetadata({ orientation: 6 }).jpeg().toBuffer();
  expect(await files.pictureSize(ada, await add(upright))).toEqual({ format: 'jpeg', width: 800, height: 1200 });
  expect(await files.pictureSize(ada, await add('not at all'))).toBeUndefined();
});

it.each([
  ['a text that claims to be a picture', () => 'not at all'],
  ['a vector image', () => '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><rect width="9" height="9"/></svg>'],
  ['a TIFF', () => photo(9, 9).tiff().toBuffer()],
  ['half a photo', async () => (await photo(900, 900).jpeg().toBuffer()).subarray(0, 3000)],
  ['more pixels than anybody has', () => photo(10_001, 10_000).png().toBuffer()],
])('draws nothing of %s', async (_, content) => {
  await expect(add(await content()).then((file) => files.smallPicture(ada, file))).rejects.toThrow();
});

it('leaves room for other files while pictures are drawn that take long', async () => {
  const { id } = await add(await photo(3000, 3000).png({ progressive: true }).toBuffer());
  const drawn = vi.fn();
  const draw = () => drawSmallPicture(join(directory, 'files', String(ada), id)).then(drawn);
  const drawings = Array.from({ length: 6 }, draw);
  // The library loads at the first picture.
  await vi.waitFor(() => expect(sharp.counters().process).toBeGreaterThan(1));
  await add('a small file');
  expect(drawn).not.toHaveBeenCalled();
  await Promise.all(drawings);
});
