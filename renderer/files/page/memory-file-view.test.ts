import { beforeAll, expect, it } from 'vitest';
import { setupI18n } from '../../../common/i18n/i18n.ts';
import { mapArtifactVersions, mapFileDetail } from './memory-file-view.ts';
import { MEDIA_PREVIEW_AUTOLOAD_MAX_BYTES } from './resource-view.ts';

beforeAll(() => void setupI18n());

const NOW = Date.parse('2027-03-05T12:00:00Z');
const place = { locale: 'en', now: NOW };
const seconds = NOW / 1000;
const NO_VERSIONS = { status: 'unavailable', versions: [] } as const;

const detail = (answer: unknown) => mapFileDetail(answer, NO_VERSIONS, place);
const stored = { file_id: 'f', resource_id: 'f', size_bytes: 10 };

it.each<[string, object, object | undefined, object]>([
  ['a PDF whose mode nobody names', { ...stored, file_type: 'pdf' }, {}, { mode: 'pdf', renderable: false, media: { kind: 'pdf' } }],
  ['no preview', { ...stored, title: 'a.md' }, undefined, { mode: 'unavailable', renderable: false }],
  [
    'a text that came along',
    { title: 'a.py' },
    { mode: 'text', payload: { content: ' x = 1 ' } },
    { text: 'x = 1', textFormat: 'code', codeLanguage: 'python' },
  ],
  [
    'Markdown that came along',
    { title: 'example.com/a', file_type: 'link' },
    { mode: 'markdown', payload: 'See https://example.com/a' },
    { mode: 'text', text: 'See https://example.com/a', textFormat: 'markdown' },
  ],
  [
    'a text that is put together',
    { title: 'a.md' },
    { mode: 'text', content_digest: 'Two points', payload: { items: ['One ', { title: 'Two', summary: 'more' }, 3] } },
    { text: 'Two points\nOne\nTwo: more', textFormat: 'plain' },
  ],
  [
    'the file behind a digest, not the digest',
    { ...stored, title: 'a.md' },
    { mode: 'text', content_digest: 'c0ffee' },
    { renderable: false, media: { kind: 'markdown', revisionKey: 'digest:c0ffee', autoLoad: true } },
  ],
  [
    'an empty note',
    { file_type: 'note', title: 'Milk' },
    { mode: 'text', payload: '' },
    { renderable: true, text: '', textFormat: 'markdown', keepLineBreaks: true },
  ],
  ['a page that came along', { file_type: 'html' }, { mode: 'html', payload: { html: '<p>a</p>' } }, { html: '<p>a</p>' }],
  ['a page that is stored', { ...stored, file_type: 'html' }, { payload: { html: '<p>a</p>' } }, { media: { kind: 'html' } }],
  [
    'highlights',
    { title: 'a' },
    { highlights: [' ', 'One', { highlight_id: 'h', quote: 'Two' }, 7] },
    {
      highlights: [
        { id: 'highlight-1', text: 'One' },
        { id: 'h', text: 'Two' },
      ],
    },
  ],
])('previews %s', (_, file, preview, expected) => {
  expect(detail({ file, preview }).preview).toMatchObject(expected);
});

it('reads contents again exactly when they may have changed', () => {
  const keyOf = (change: object, content_digest?: string) =>
    detail({ file: { ...stored, title: 'a.md', active_version: 1, updated_at: 5, ...change }, preview: { content_digest } }).preview.media
      ?.revisionKey;
  expect([keyOf({}), keyOf({ updated_at: 6 }), keyOf({ size_bytes: undefined })]).toEqual([
    'resource:1:5:10',
    'resource:1:6:10',
    'resource:1:5:unknown',
  ]);
  expect(keyOf({ updated_at: 6 }, 'd')).toBe(keyOf({}, 'd'));
});

it('loads contents by itself unless they are large, or nobody knows how large', () => {
  const loads = (size_bytes?: number) => detail({ file: { ...stored, title: 'a.md', size_bytes }, preview: {} }).preview.media?.autoLoad;
  const most = MEDIA_PREVIEW_AUTOLOAD_MAX_BYTES;
  expect([loads(most), loads(most + 1), loads()]).toEqual([true, false, false]);
});

it.each<[object, object]>([
  [
    { title: 'a.md', file_type: 'md', size_bytes: 2048, origin: 'zelu_generated', updated_at: seconds - 7200, created_at: 0 },
    { id: 'file-0', title: 'a.md', typeLabel: 'MD', sizeLabel: '2 KB', originLabel: 'Zelu generated', updated: '2h ago', created: '' },
  ],
  [
    { file_type: 'note', title: 'Buy milk', summary: 'Buy milk' },
    { title: 'Note', typeLabel: '' },
  ],
  [
    { file_type: 'note', title: 'Groceries', summary: 'Buy milk' },
    { title: 'Groceries', typeLabel: 'Note' },
  ],
])('heads a file with %j', (file, header) => {
  expect(detail({ file }).header).toMatchObject(header);
});

it.each<[object, object | undefined]>([
  [
    { source: { source_kind: 'chat', title: 'Trip', quote: 'Write it down', occurred_at: seconds - 60 } },
    { label: 'Chat', title: 'Trip', quote: 'Write it down', time: '1m ago' },
  ],
  [{ file: { source_ref: { label: 'upload' } } }, { label: 'Uploaded file' }],
  [{ source: { title: 'Trip' } }, { label: 'Source', title: 'Trip' }],
  [{ source: {} }, undefined],
])('names the source of %j', (answer, source) => {
  const mapped = detail(answer).source;
  expect(mapped).toEqual(source && expect.objectContaining(source));
});

it('lists the versions of a file, if it has any', () => {
  const view = mapArtifactVersions({ versions: [{ version_no: 3, is_current: true, change_summary: 'Saved edit' }, {}] }, false, place);
  expect(view).toMatchObject({
    status: 'available',
    versions: [
      { versionNo: 3, current: true, changeSummary: 'Saved edit' },
      { versionNo: 2, current: false },
    ],
  });
  const statuses = [mapArtifactVersions({ versions: [] }, false, place), mapArtifactVersions(undefined, true, place)];
  expect(statuses.map(({ status }) => status)).toEqual(['empty', 'error']);
});
