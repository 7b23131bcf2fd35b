import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { CorrectTextError, CorrectTextResponse, DictionaryCorrectionStatus } from '../../common/services/dictionary.ts';
import type { PageDocument } from '../../platform/desktop/api.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import { registerDictionaryIpc } from './requests.ts';

let directory: string;
const correctText = vi.fn();
const showSaveDialog = vi.fn();

beforeEach(() => {
  vi.resetAllMocks();
  directory = mkdtempSync(join(tmpdir(), 'zelu-dictionary-'));
});
afterEach(() => rmSync(directory, { recursive: true }));

async function ask(method: string, payload?: unknown) {
  const handlers = new Map<string, (payload: unknown, sender: PageDocument) => unknown>();
  const requests = { handle: (channel: string, handler: never) => void handlers.set(channel, handler) } as RequestRegistry;
  registerDictionaryIpc(requests, { dictionary: { correctText } as never }, { showSaveDialog });
  return handlers.get(`dictionary.${method}`)?.(payload, { window: { isDestroyed: false } } as PageDocument);
}

const correction = { requestId: 'r', originalText: 'a', correctedText: 'b', scope: 'all', target: { kind: 'insight', insightId: '7' } };

it.each([
  [correction, { requestId: 'r', scope: 2, target: { kind: { $case: 'insight', insight: { insightId: '7' } } } }],
  [
    { ...correction, scope: 'selection', target: { kind: 'other' } },
    { scope: 1, target: {} },
  ],
  [
    { ...correction, target: { kind: 'markdownResource', resourceId: 'f', contentState: 'draft', expectedTurnSeq: 3 } },
    { target: { kind: { markdownResource: { resourceId: 'f', contentState: 2, expectedTurnSeq: 3 } } } },
  ],
])('asks the service for %o', async (request, message) => {
  correctText.mockResolvedValue(CorrectTextResponse.create());
  expect(await ask('correctText', request)).toMatchObject({ ok: true });
  expect(correctText.mock.lastCall).toMatchObject([message]);
});

it.each([
  [
    { error: CorrectTextError.CORRECT_TEXT_ERROR_OK, dictionaryStatus: DictionaryCorrectionStatus.DICTIONARY_CORRECTION_STATUS_SAVED },
    { ok: true, correctedCount: 0, dictionaryStatus: 'saved' },
  ],
  [
    { correctedCount: 2, currentActiveVersion: 3 },
    { ok: true, correctedCount: 2, dictionaryStatus: 'not-saved', currentActiveVersion: 3 },
  ],
  [
    { error: CorrectTextError.CORRECT_TEXT_ERROR_CONFLICT, message: 'changed' },
    { ok: false, reason: 'conflict', message: 'changed' },
  ],
  [
    { error: 99, message: 'new' },
    { ok: false, reason: 'invalid', message: 'new' },
  ],
])('answers %o as %o', async (response, answer) => {
  correctText.mockResolvedValue(CorrectTextResponse.create(response));
  expect(await ask('correctText', correction)).toMatchObject(answer);
});

it('answers a correction that can not be asked for as unavailable', async () => {
  correctText.mockRejectedValue(new Error('status 4'));
  expect(await ask('correctText', correction)).toEqual({ ok: false, reason: 'unavailable', message: 'status 4' });
  expect(await ask('correctText', {})).toMatchObject({ ok: false, reason: 'unavailable' });
});

it.each([
  ['report', 'report.csv'],
  ['My.CSV', 'My.CSV'],
  ['../a/b:c?.csv', 'b-c-.csv'],
  ['  two \n words ', 'two - words.csv'],
  ['.hidden', 'Zelu-dictionary.csv'],
  [undefined, 'Zelu-dictionary.csv'],
])('proposes for %j the file %s', async (defaultFileName, name) => {
  expect(await ask('exportCsv', { csv: 'a', defaultFileName })).toEqual({ ok: false, reason: 'cancelled', message: 'Export cancelled.' });
  expect(basename(showSaveDialog.mock.lastCall?.[0].path)).toBe(name);
});

it('saves a text of up to 4 MiB as a file of the user', async () => {
  const path = join(directory, 'terms.csv');
  showSaveDialog.mockResolvedValue(path);
  const csv = 'é'.repeat(2 * 1024 * 1024);
  for (const payload of [{ csv: `${csv}a` }, { csv: '' }, undefined]) {
    expect(await ask('exportCsv', payload)).toEqual({ ok: false, reason: 'export-failed', message: 'Nothing to export.' });
  }
  expect(await ask('exportCsv', { csv })).toEqual({ ok: true, path });
  expect(readFileSync(path, 'utf8')).toBe(csv);
  expect(statSync(path).mode & 0o777).toBe(0o666 & ~process.umask());
});

it('leaves nothing behind when the file can not be written', async () => {
  const taken = join(directory, 'terms.csv');
  mkdirSync(taken);
  showSaveDialog.mockResolvedValue(taken);
  expect(await ask('exportCsv', { csv: 'a' })).toMatchObject({ ok: false, reason: 'export-failed', message: 'Export failed.' });
  expect(readdirSync(directory)).toEqual(['terms.csv']);
});
