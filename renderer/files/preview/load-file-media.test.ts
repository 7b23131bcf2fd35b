// @vitest-environment jsdom
import JsZip from 'jszip';
import { afterEach, expect, it, vi } from 'vitest';
import { startI18n } from '../../i18n/language.ts';
import { loadFileMediaContent, TEXT_PREVIEW_MAX_BYTES, textContentFromBuffer } from './load-file-media.ts';
import { SLIDE_LINES_MAX, slidesFromPptxBuffer } from './slides.ts';
import { unpackedSize } from './unpacked-size.ts';
import { wrapDocumentHtml } from './word-document.ts';

startI18n();
afterEach(() => vi.unstubAllGlobals());

const textOf = (bytes: Uint8Array) => textContentFromBuffer('text', bytes);

it('cuts long texts, and replaces what it can’t read', () => {
  const long = new TextEncoder().encode(`${'a'.repeat(TEXT_PREVIEW_MAX_BYTES - 1)}é`);
  expect(textOf(long)).toMatchObject({ text: `${'a'.repeat(TEXT_PREVIEW_MAX_BYTES - 1)}\ufffd`, truncated: true });
  expect(textOf(long.subarray(1))).toMatchObject({ truncated: false });
  expect(textOf(new TextEncoder().encode('\ufeffnaïve'))).toEqual({ kind: 'text', format: 'plain', text: 'naïve', truncated: false });
});

async function deck(slides: Readonly<Record<string, readonly string[]>>) {
  const zip = new JsZip();
  for (const [name, runs] of Object.entries(slides))
    zip.file(name, `<p:sld xmlns:p="p" xmlns:a="a">${runs.map((run) => `<a:t>${run}</a:t>`).join('')}</p:sld>`);
  return slidesFromPptxBuffer(await zip.generateAsync({ type: 'uint8array' }));
}

it('reads the slides of a deck in the order of their numbers', async () => {
  const path = (name: string) => `ppt/slides/${name}.xml`;
  const { slides, truncated } = await deck({
    [path('slide10')]: ['Last'],
    [path('slide2')]: ['Plan', 'Plan', ' May ', '', 'May', 'Plan'],
    [path('slide1')]: [],
    [path('slide3')]: ['not <closed'],
    'ppt/slideLayouts/slideLayout1.xml': ['Click to add'],
  });
  expect(slides).toEqual([
    { index: 1, lines: [] },
    { index: 2, title: 'Plan', lines: ['May', 'May', 'Plan'] },
    { index: 3, lines: [] },
    { index: 4, title: 'Last', lines: [] },
  ]);
  expect(truncated).toBe(false);
  const lines = Array.from({ length: SLIDE_LINES_MAX + 2 }, (_, index) => `Line ${index}`);
  expect(await deck({ [path('slide1')]: lines })).toMatchObject({ truncated: true, slides: [{ lines: { length: SLIDE_LINES_MAX } }] });
  expect(await deck({ 'other.xml': [] })).toEqual({ slides: [], truncated: false });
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

it('reads nothing that becomes too large when it is unpacked', async () => {
  const zip = new JsZip().file('a.xml', new Uint8Array(1000)).file('b.xml', new Uint8Array(24));
  const data = await zip.generateAsync({ type: 'uint8array', compression: 'DEFLATE' });
  expect(unpackedSize(data)).toBe(1024);
  expect(unpackedSize(new Uint8Array(100))).toBe(0);
  // The last entry says that it holds four gigabytes.
  const lastEntry = data.length - 22 - 'b.xml'.length - 46;
  data.fill(255, lastEntry + 24, lastEntry + 28);
  vi.stubGlobal('zelu', { resource: { readBytes: async () => ({ ok: true, value: { data, contentType: '' } }) } });
  await expect(loadFileMediaContent({ resourceId: 'r1', kind: 'sheet' })).rejects.toThrow('This file is too large to preview');
});
