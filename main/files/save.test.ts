import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ResourceDownloadChunk, ResourceRecord } from '../../common/services/resource/resource.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';
import { MAX_PDF_MARKDOWN_BYTES, registerResourceIpc, safeFileName } from './save.ts';

vi.mock('./pdf.ts', () => ({
  async *renderMarkdownPdf(_: unknown, markdown: string, title: string) {
    yield Buffer.from(`${title}: ${markdown}`);
  },
}));

let directory: string;
const showSaveDialog = vi.fn();
const getAccessToken = vi.fn();
const fetchResourceDetail = vi.fn();
let chunks: Partial<ResourceDownloadChunk>[];

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-save-'));
  vi.resetAllMocks();
  getAccessToken.mockResolvedValue('token');
  showSaveDialog.mockImplementation(async () => join(directory, 'chosen.md'));
  fetchResourceDetail.mockResolvedValue({ error: '', resource: ResourceRecord.create({ name: 'Plan: A', resType: 'md' }) });
  chunks = [{ data: Buffer.from('one ') }, { data: Buffer.from('two'), done: true }];
});
afterEach(() => rmSync(directory, { recursive: true }));

async function ask(method: 'download' | 'exportPdf', payload: object = { resourceId: ' r ' }, isConnected = true) {
  const downloadResource = (_: unknown, callback: (event: object) => void) => {
    for (const chunk of chunks) callback({ type: 'message', value: ResourceDownloadChunk.create(chunk) });
    callback({ type: 'completed' });
    return () => {};
  };
  const client = { resource: { fetchResourceDetail, downloadResource } } as unknown as ZeluClient;
  const handlers = new Map<string, (payload: unknown, sender: PageDocument) => unknown>();
  const requests = { handle: (channel: string, handler: never) => void handlers.set(channel, handler) } as RequestRegistry;
  registerResourceIpc(requests, { getAccessToken }, isConnected ? client : undefined, { showSaveDialog, printToPdf: vi.fn() });
  return handlers.get(`resource.${method}`)?.(payload, { window: { isDestroyed: false } } as PageDocument);
}

const proposed = () => showSaveDialog.mock.lastCall?.[0].path.split('/').at(-1);

it('saves a file where the user wants it, for other programs to read', async () => {
  const path = join(directory, 'chosen.md');
  writeFileSync(path, 'old');
  expect(await ask('download')).toEqual({ ok: true, path });
  expect([readFileSync(path, 'utf8'), statSync(path).mode & 0o777, proposed()]).toEqual(['one two', 0o644, 'Plan- A.md']);
  expect(fetchResourceDetail).toHaveBeenCalledWith({ resourceId: 'r' });
});

it('leaves what was there when a download fails', async () => {
  writeFileSync(join(directory, 'chosen.md'), 'old');
  chunks = [{ data: Buffer.from('half') }];
  expect(await ask('download')).toEqual({ ok: false, reason: 'download-failed', message: 'the download ended early' });
  expect([readdirSync(directory), readFileSync(join(directory, 'chosen.md'), 'utf8')]).toEqual([['chosen.md'], 'old']);
});

it('saves under a name of any length', async () => {
  const name = `${'会'.repeat(83)}.md`;
  showSaveDialog.mockResolvedValue(join(directory, name));
  expect(await ask('download')).toMatchObject({ ok: true });
  expect(readdirSync(directory)).toEqual([name]);
});

it('says why nothing was saved', async () => {
  expect(await ask('download', { resourceId: ' ' })).toMatchObject({ reason: 'download-failed', message: 'Resource id is missing.' });
  expect(await ask('download', undefined, false)).toMatchObject({ reason: 'not-configured' });
  getAccessToken.mockResolvedValue(null);
  expect(await ask('download')).toMatchObject({ reason: 'signed-out', message: 'Sign in to download this resource.' });
  showSaveDialog.mockResolvedValue(undefined);
  expect(await ask('download')).toMatchObject({ reason: 'cancelled', message: 'Download cancelled.' });
});

it('still saves a file of which nothing is known, but prints none', async () => {
  fetchResourceDetail.mockRejectedValue(new Error('status 4'));
  expect(await ask('download', { resourceId: 'r', fileName: ' a.txt ' })).toMatchObject({ ok: true });
  expect(proposed()).toBe('a.txt');
  expect(await ask('exportPdf')).toEqual({ ok: false, reason: 'export-failed', message: 'status 4' });
  fetchResourceDetail.mockResolvedValue({ error: '', resource: ResourceRecord.create({ name: 'a.txt', resType: 'txt' }) });
  expect(await ask('exportPdf')).toMatchObject({ message: 'Only Markdown files can be exported as PDF.' });
});

it('prints Markdown under the name of its file', async () => {
  const resource = ResourceRecord.create({ name: 'Call with Dr. Smith', resType: 'markdown' });
  fetchResourceDetail.mockResolvedValue({ error: '', resource });
  expect(await ask('exportPdf')).toEqual({ ok: true, path: join(directory, 'chosen.md.pdf') });
  expect(proposed()).toBe('Call with Dr. Smith.pdf');
  expect(readFileSync(join(directory, 'chosen.md.pdf'), 'utf8')).toBe('Call with Dr. Smith: one two');
  chunks = [{ totalSize: MAX_PDF_MARKDOWN_BYTES + 1 }];
  expect(await ask('exportPdf')).toMatchObject({ reason: 'export-failed', message: 'Markdown file is too large to export.' });
});

it.each([
  ['a/b:c\td', 'MD', 'a-b-c-d.md'],
  [' ', '', 'resource'],
  ['Call with Dr. Smith', 'md', 'Call with Dr. Smith.md'],
  ['notes.log', 'txt', 'notes.log'],
  ['notes', 'markdown', 'notes'],
  ['Budget.xlsx', 'xlsx', 'Budget.xlsx'],
  [`${'会'.repeat(99)}.docx`, 'docx', `${'会'.repeat(83)}.docx`],
  ['x'.repeat(300), 'pdf', `${'x'.repeat(251)}.pdf`],
])('makes of the name %j with type %j: %j', (name, type, expected) => {
  expect(safeFileName(name, type)).toBe(expected);
});
