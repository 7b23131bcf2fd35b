import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ZipFile } from 'yazl';
import { BundleManager, distributionUrl, isVersion, parseBundleManifest } from './bundles.ts';

const DISTRIBUTION = { channel: 'stable', target: 'darwin-arm64' };

let root: string;
let bundles: string;
let server: Server;
let address: string;
let archive: Buffer;
/** Laid over what the manifest says of this platform, or answered in place of it. */
let release: object;
let version: string;
let requests: string[];

const digest = (bytes: Buffer) => createHash('sha256').update(bytes).digest('hex');
const manifest = (changes: object = {}) => ({
  schemaVersion: 1,
  channel: 'stable',
  version,
  commit: 'a'.repeat(40),
  platforms: { 'darwin-arm64': { url: `${address}/agent.zip`, sha256: digest(archive), size: archive.length, ...release } },
  ...changes,
});

async function pack(files: Record<string, string>, mode?: number): Promise<Buffer> {
  const zip = new ZipFile();
  for (const [name, text] of Object.entries(files)) zip.addBuffer(Buffer.from(text), name, { mode, compress: text.length > 100 });
  zip.end();
  return buffer(zip.outputStream);
}

/** The same archive with another text of the same length. */
const replaced = (bytes: Buffer, text: string, other: string) => Buffer.from(bytes.toString('latin1').replaceAll(text, other), 'latin1');

function install(version: string, file = 'bundle.js'): void {
  mkdirSync(join(bundles, version), { recursive: true });
  writeFileSync(join(bundles, version, file), '');
}

const manager = (options = {}) =>
  new BundleManager({ rootDirectory: root, manifestUrl: `${address}/latest.json`, fetch, distribution: DISTRIBUTION, ...options });

const leftBehind = () =>
  [join(root, 'downloads'), bundles]
    .flatMap((folder) => (existsSync(folder) ? readdirSync(folder) : []))
    .filter((name) => !isVersion(name));

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  root = mkdtempSync(join(tmpdir(), 'zelu-bundles-'));
  bundles = join(root, 'bundles', 'stable', 'darwin-arm64');
  archive = await pack({ 'bundle.js': 'hello', 'words/en.txt': 'words' });
  [release, version, requests] = [{}, '0.1.9', []];
  server = createServer(({ url = '' }, response) => {
    requests.push(url);
    if (url === '/latest.json') response.end(JSON.stringify(manifest()));
    else if (url === '/agent.zip') response.end(archive);
    else response.writeHead(404).end();
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});

afterEach(() => {
  vi.restoreAllMocks();
  server.closeAllConnections();
  server.close();
  rmSync(root, { recursive: true });
});

it('installs the first version before it is run', async () => {
  // Zelu was killed while it fetched one.
  mkdirSync(join(root, 'downloads'));
  writeFileSync(join(root, 'downloads', 'half.zip.part'), '');
  install('.staging-1');
  const { directory, entry } = await manager().prepare(new AbortController().signal);
  expect([directory, readFileSync(entry, 'utf8'), readFileSync(join(directory, 'words', 'en.txt'), 'utf8')]).toEqual([
    join(bundles, '0.1.9'),
    'hello',
    'words',
  ]);
  expect(leftBehind()).toEqual([]);
});

it('runs what is installed at once, and a newer version the next time', async () => {
  install('0.1.8');
  const bundles = manager();
  const { signal } = new AbortController();
  const before = await bundles.prepare(signal);
  expect([before.directory.endsWith('0.1.8'), await bundles.installedVersions()]).toEqual([true, ['0.1.8']]);
  await vi.waitFor(async () => expect(await bundles.installedVersions()).toEqual(['0.1.9', '0.1.8']), 10_000);
  await bundles.release();
  expect(await bundles.installedVersions()).toEqual(['0.1.9']);
  expect((await bundles.prepare(signal)).directory).toMatch(/0\.1\.9$/);
  await bundles.release();
  expect(requests).toEqual(['/latest.json', '/agent.zip', '/latest.json']);
});

it('knows what is installed, the newest first', async () => {
  for (const name of ['0.1.10', '0.1.9', '0.2.0-beta.1', '0.2.0', '.staging-1', 'v0.3.0', '0.4']) install(name);
  install('0.5.0', 'other.js');
  symlinkSync(join(bundles, '0.2.0'), join(bundles, '0.6.0'));
  expect(await manager().installedVersions()).toEqual(['0.2.0', '0.2.0-beta.1', '0.1.10', '0.1.9']);
});

it.each<[string, () => unknown, string, object?]>([
  ['an agent of another size', () => Object.assign(release, { size: archive.length + 1 }), 'bundle_size_mismatch'],
  ['another agent', () => Object.assign(release, { sha256: '0'.repeat(64) }), 'bundle_hash_mismatch'],
  ['an agent that is too large', () => Object.assign(release, { size: 20 }), 'bundle_download_too_large', { maxArchiveBytes: 20 }],
  ['a missing agent', () => Object.assign(release, { url: `${address}/other` }), 'bundle_download_failed'],
  ['an agent that is too old', () => (version = '0.1.6'), 'bundle_features_unsupported'],
  ['a manifest that is missing', () => {}, 'bundle_manifest_failed', { manifestUrl: 'missing' }],
  ['no address', () => {}, 'bundle_manifest_url_not_configured', { manifestUrl: undefined }],
  ['an archive without a script', async () => (archive = await pack({ 'agent/bundle.js': '' })), 'bundle_entry_missing'],
  ['a link', async () => (archive = await pack({ 'bundle.js': '/etc/passwd' }, 0o120777)), 'bundle_archive_invalid'],
  ['an archive that unpacks to too much', () => {}, 'bundle_archive_invalid', { maxExtractedBytes: 9 }],
  ['no archive', () => (archive = Buffer.from('hello')), 'bundle_archive_invalid'],
  [
    'a file outside the folder',
    async () => (archive = replaced(await pack({ 'bundle.js': '', 'xx/escaped.js': 'out' }), 'xx/', '../')),
    'bundle_archive_invalid',
  ],
  [
    'a file that is longer than it says',
    async () => {
      archive = await pack({ 'bundle.js': 'x'.repeat(1000) });
      // The sizes are in the record of the archive's end.
      archive.writeUInt32LE(10, archive.indexOf('PK\x01\x02', 0, 'latin1') + 24);
    },
    'bundle_archive_invalid',
  ],
])('refuses %s, and leaves no file behind', async (_, prepare, reason, options) => {
  await prepare();
  const { manifestUrl } = { manifestUrl: '', ...options };
  const bundles = manager({ ...options, ...(manifestUrl === 'missing' && { manifestUrl: `${address}/none` }) });
  await expect(bundles.prepare(new AbortController().signal)).rejects.toThrow(reason);
  expect([await bundles.installedVersions(), leftBehind(), existsSync(join(root, 'bundles', 'stable', 'escaped.js'))]).toEqual([
    [],
    [],
    false,
  ]);
});

it('follows no allowed address to one that is not', async () => {
  const answer = Object.defineProperty(new Response(JSON.stringify(manifest())), 'url', { value: 'http://elsewhere.test/latest.json' });
  await expect(manager({ fetch: async () => answer }).prepare(new AbortController().signal)).rejects.toThrow('bundle_url_invalid');
});

it('stops in the middle of a download', async () => {
  const cancel = new AbortController();
  const halting: typeof fetch = (input, init) => {
    if (String(input).endsWith('.zip')) cancel.abort(new Error('enough'));
    return fetch(input, init);
  };
  await expect(manager({ fetch: halting }).prepare(cancel.signal)).rejects.toThrow('enough');
  expect(leftBehind()).toEqual([]);
});

it.each<[string, object, string | undefined]>([
  ['one', {}, undefined],
  [
    'a digest in capital letters',
    { platforms: { 'darwin-arm64': { url: 'https://a.test/', sha256: 'A'.repeat(64), size: 1 } } },
    undefined,
  ],
  ['another form', { schemaVersion: 2 }, 'manifest'],
  ['another channel', { channel: 'beta' }, 'manifest'],
  ['two numbers', { version: '1.2' }, 'manifest'],
  ['a zero in front', { version: '1.02.3' }, 'manifest'],
  ['a version before the release', { version: '1.2.3-beta' }, 'manifest'],
  ['a commit in capital letters', { commit: 'A'.repeat(40) }, 'manifest'],
  ['no agent for this computer', { platforms: {} }, 'manifest'],
  [
    'an address that is open to others',
    { platforms: { 'darwin-arm64': { url: 'http://a.test/', sha256: 'a'.repeat(64), size: 1 } } },
    'url',
  ],
])('reads a manifest with %s', (_, changes, fault) => {
  const read = () => parseBundleManifest(manifest(changes), DISTRIBUTION).version;
  if (fault) expect(read).toThrow(`bundle_${fault}_invalid`);
  else expect(read()).toBe('0.1.9');
});

it('takes agents from safe addresses only', () => {
  for (const url of ['https://a.test/x', 'http://127.0.0.1:80/x']) expect(distributionUrl(url)).toBe(url);
  for (const url of ['http://localhost/x', 'ftp://127.0.0.1/x', 'file:///x'])
    expect(() => distributionUrl(url)).toThrow('bundle_url_invalid');
});
