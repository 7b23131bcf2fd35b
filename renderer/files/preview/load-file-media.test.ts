// @vitest-environment jsdom
import { afterEach, expect, it, vi } from 'vitest';
import { wrapDocumentHtml } from '../../../common/documents/word-page.ts';
import { startI18n } from '../../i18n/language.ts';
import { loadFileMediaContent, TEXT_PREVIEW_MAX_BYTES, textContentFromBuffer } from './load-file-media.ts';

startI18n();
afterEach(() => vi.unstubAllGlobals());

const textOf = (bytes: Uint8Array) => textContentFromBuffer('text', bytes);

it('cuts long texts, and replaces what it can’t read', () => {
  const long = new TextEncoder().encode(`${'a'.repeat(TEXT_PREVIEW_MAX_BYTES - 1)}é`);
  expect(textOf(long)).toMatchObject({ text: `${'a'.repeat(TEXT_PREVIEW_MAX_BYTES - 1)}\ufffd`, truncated: true });
  expect(textOf(long.subarray(1))).toMatchObject({ truncated: false });
  expect(textOf(new TextEncoder().encode('\ufeffnaïve'))).toEqual({ kind: 'text', format: 'plain', text: 'naïve', truncated: false });
});

it('lets no link lead out of a document', () => {
  const page = wrapDocumentHtml('<p><a href="https://example.com">out</a> <a href="#note">within</a> <a id="note"></a></p>');
  const links = new DOMParser().parseFromString(page, 'text/html').querySelectorAll('a');
  expect(Array.from(links, ({ target }) => target)).toEqual(['_blank', '', '']);
});

it('says what is wrong with a file that is too large, and passes on other refusals', async () => {
  const refuse = (reason: string) =>
    vi.stubGlobal('zelu', { resource: { readBytes: async () => ({ ok: false, reason, message: 'the file is gone' }) } });
  const load = () => loadFileMediaContent({ resourceId: 'r1', kind: 'markdown' });
  refuse('too-large');
  await expect(load()).rejects.toMatchObject({
    message: 'This file is too large to preview. Download it to view the content.',
    cause: { reason: 'too-large' },
  });
  refuse('not-found');
  await expect(load()).rejects.toMatchObject({ reason: 'not-found', message: 'the file is gone' });
});

it('gives no frame the address of a page that can’t be had', async () => {
  const previewHtml = async () => ({ ok: true, url: 'http://preview/r1' });
  const load = (detail: object) => {
    vi.stubGlobal('zelu', { resource: { previewHtml, detail: async () => detail } });
    return loadFileMediaContent({ resourceId: 'r1', kind: 'html' });
  };
  expect(await load({ ok: true, value: {} })).toMatchObject({ content: { kind: 'html', url: 'http://preview/r1' } });
  await expect(load({ ok: false, reason: 'unavailable', message: 'status 6' })).rejects.toMatchObject({ reason: 'unavailable' });
});
