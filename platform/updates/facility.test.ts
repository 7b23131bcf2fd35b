import { createHash, generateKeyPairSync, sign } from 'node:crypto';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { ZipFile } from 'yazl';
import type { ReleaseInformation } from '../../common/release-feed.mjs';
import { type UnpackedUpdate, UpdateFacility } from './facility.ts';

const makers = generateKeyPairSync('ed25519');
const others = generateKeyPairSync('ed25519');
let directory: string;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-updates-'));
  writeFileSync(join(directory, 'key.pem'), makers.publicKey.export({ type: 'spki', format: 'pem' }));
});
afterEach(() => rmSync(directory, { recursive: true }));

async function pack(files: Readonly<Record<string, string>>): Promise<Buffer> {
  const archive = new ZipFile();
  for (const [name, text] of Object.entries(files)) archive.addBuffer(Buffer.from(text), name, { compress: false });
  archive.end();
  return buffer(archive.outputStream as never);
}

interface Published {
  /** What the feed hands out, if that isn't what was signed. */
  readonly sent?: Buffer | ReadableStream;
  readonly key?: typeof makers;
  readonly information?: Partial<ReleaseInformation>;
  /** What answers in place of the feed. */
  readonly stranger?: string;
  readonly restart?: (version: string) => Promise<void>;
}

/** A facility whose feed has published a package. */
function setUp(archive: Buffer, { sent = archive, key = makers, information = {}, stranger, restart = async () => {} }: Published = {}) {
  const text = JSON.stringify({
    ...{ version: '2.1.0', compatibilityEpoch: 1, path: 'package.zip', size: archive.length, contents: '', time: '' },
    sha512: createHash('sha512').update(archive).digest('hex'),
    ...information,
  });
  const signature = sign(null, Buffer.from(text), key.privateKey).toString('base64');
  const answers: Readonly<Record<string, () => Response>> = {
    'http://feed/updates/latest.json': () => new Response(stranger ?? JSON.stringify({ information: text, signature })),
    'http://feed/updates/package.zip': () => new Response(sent instanceof ReadableStream ? sent : new Uint8Array(sent)),
  };
  const installAtEnd = vi.fn(async (_: UnpackedUpdate | undefined) => {});
  const facility = new UpdateFacility({
    currentVersion: '2.0.0',
    publicKeyFile: join(directory, 'key.pem'),
    cacheDirectory: directory,
    fetch: async (input) => answers[String(input)]?.() ?? new Response(null, { status: 404 }),
    installAtEnd,
    restart,
  });
  facility.setFeed('http://feed/updates');
  return { facility, installAtEnd };
}

const leftFolders = () => readdirSync(join(directory, 'zelu-updates'));

it('unpacks what the makers have signed, and hands it on', async () => {
  const restart = vi.fn(async () => {});
  const { facility, installAtEnd } = setUp(await pack({ 'main.js': 'new', 'pages/index.html': '<p>' }), { restart });
  facility.on('error', () => {});
  const percents: number[] = [];
  facility.on('progress', ({ percent }) => percents.push(percent));
  expect(await facility.check()).toMatchObject({ isUpdate: true, information: { version: '2.1.0' } });
  await facility.download();
  const [[first], [update]] = installAtEnd.mock.calls as [[undefined], [UnpackedUpdate]];
  expect(first).toBeUndefined();
  const unpacked = ['main.js', 'pages/index.html'].map((name) => readFileSync(join(update.directory, name), 'utf8'));
  expect([unpacked, percents.at(-1)]).toEqual([['new', '<p>'], 100]);
  // What is looked up meanwhile changes nothing of it.
  facility.setFeed('http://elsewhere');
  await expect(facility.check()).rejects.toThrow('404');
  await facility.quitAndInstall();
  expect(restart).toHaveBeenCalledWith('2.1.0');
  // The next download takes its place.
  facility.setFeed('http://feed/updates');
  await facility.check();
  await facility.download();
  expect(leftFolders()).toHaveLength(1);
});

it('refuses a newer version that others have signed, and needs no signature for an older one', async () => {
  const archive = await pack({ a: '' });
  await expect(setUp(archive, { key: others }).facility.check()).rejects.toThrow("isn't signed");
  const old = setUp(archive, { key: others, information: { version: '2.0.0' } }).facility;
  expect(await old.check()).toMatchObject({ isUpdate: false });
  await expect(old.download()).rejects.toThrow('No newer version');
});

const withOneByte = (archive: Buffer) => archive.with(40, (archive[40] as number) ^ 1) as Buffer;

it.each<[string, (archive: Buffer) => Buffer]>([
  ['has one other byte', withOneByte],
  ['is too short', (archive) => archive.subarray(0, -1)],
  ['is too long', (archive) => Buffer.concat([archive, archive])],
])('leaves nothing of a package that %s, and nothing to install', async (_, change) => {
  const archive = await pack({ 'main.js': 'new' });
  const { facility, installAtEnd } = setUp(archive, { sent: change(archive) });
  const told: unknown[] = [];
  facility.on('error', (failure) => told.push(String(failure)));
  await facility.check();
  await expect(facility.download()).rejects.toThrow("isn't the one that the makers have signed");
  expect([installAtEnd.mock.calls, leftFolders()]).toEqual([[[undefined]], []]);
  expect(told).toEqual(["Error: The package isn't the one that the makers have signed."]);
});

it.each([
  '<html>Log in to the network',
  'null',
  '{"information":"null","signature":""}',
  '{"information":"{\\"version\\":7}","signature":""}',
  '{"information":"{\\"version\\":\\"2.1.0. Your computer is infected!\\"}","signature":""}',
])('says in plain words that %s is no release', async (stranger) => {
  const { facility } = setUp(await pack({}), { stranger });
  await expect(facility.check()).rejects.toThrow("The server for updates gives an answer that Zelu doesn't understand.");
});

it('reads no information without an end', async () => {
  const { facility } = setUp(await pack({}), { stranger: ' '.repeat(2_000_000) });
  await expect(facility.check()).rejects.toThrow('cut off');
});

it('gives up a download of which nothing comes any more', async () => {
  const archive = await pack({ 'main.js': 'new' });
  const { facility } = setUp(archive, { sent: new ReadableStream({ start: (sender) => sender.enqueue(archive.subarray(0, 9)) }) });
  await facility.check();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const hasBegun = once(facility, 'progress');
  const end = expect(facility.download()).rejects.toThrow('cut off');
  await hasBegun;
  vi.advanceTimersByTime(60_000);
  await end;
  expect(leftFolders()).toEqual([]);
});

it('writes no file outside the folder of the package', async () => {
  const archive = await pack({ 'aa/evil': 'x' });
  const leading = Buffer.from(archive.toString('latin1').replaceAll('aa/evil', '../evil'), 'latin1');
  const { facility } = setUp(leading);
  await facility.check();
  await expect(facility.download()).rejects.toThrow();
  expect(leftFolders()).toEqual([]);
});
