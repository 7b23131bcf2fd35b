import { beforeAll, expect, it } from 'vitest';
import { setupI18n } from '../../common/i18n/i18n.ts';
import type { FilePreviewKind } from '../ui/files/artwork-kind.ts';
import { fileFormatLabel, fileIconLabel, fileOriginLabel, fileSourceLabel, formatFileSize } from './file-labels.ts';
import { fileInlineMediaKind, fileInlineTextFormat, filePreviewMode, parseImageMetadata } from './file-preview.ts';

beforeAll(() => void setupI18n());

it.each<[mode: string, kind: FilePreviewKind, extension: string, mimeType: string, media: unknown]>([
  ['PDF', 'text', 'doc', '', { kind: 'pdf' }],
  ['', 'image', 'png', '', { kind: 'image' }],
  ['', 'text', 'docx', 'text/html', { kind: 'docx' }],
  ['', 'text', 'doc', 'text/plain', undefined],
  ['', 'text', 'rtf', '', undefined],
  ['', 'unknown', 'jsonl', '', { kind: 'text' }],
  ['', 'slides', 'pptx', '', { kind: 'slides' }],
  ['', 'slides', 'key', '', undefined],
  ['', 'unknown', 'py', '', { kind: 'code', codeLanguage: 'python' }],
  ['', 'unknown', 'constructor', '', undefined],
  ['structured_page', 'unknown', '', '', { kind: 'text' }],
  ['', 'sheet', 'tsv', '', { kind: 'csv' }],
  ['', 'text', 'hpp', '', { kind: 'code', codeLanguage: 'cpp' }],
  ['', 'text', 'makefile', '', { kind: 'text' }],
  ['', 'unknown', 'tif', 'image/tiff', undefined],
  ['', 'unknown', '', 'application/vnd.ms-excel', { kind: 'sheet' }],
  ['', 'unknown', '', 'text/markdown', { kind: 'markdown' }],
  ['', 'note', '', '', { kind: 'markdown' }],
  ['deck', 'audio', 'mp3', '', undefined],
])('in mode "%s", shows a file of kind %s, ".%s" and "%s" as %j', (mode, kind, extension, mimeType, media) => {
  expect(fileInlineMediaKind(filePreviewMode(mode, kind), kind, extension, mimeType)).toEqual(media);
});

it('tells a mode that it does not know from none', () => {
  expect([filePreviewMode('deck', 'audio'), filePreviewMode('', 'audio'), filePreviewMode('MARKDOWN', 'unknown')]).toEqual([
    'unknown',
    'unavailable',
    'text',
  ]);
  expect([fileInlineTextFormat('text', 'mdx'), fileInlineTextFormat('text', 'ts'), fileInlineTextFormat('text', '')]).toEqual([
    { format: 'markdown' },
    { format: 'code', codeLanguage: 'typescript' },
    { format: 'plain' },
  ]);
});

it.each([
  [
    { format: ' PNG ', width: 640, height: 480 },
    { format: 'png', width: 640, height: 480 },
  ],
  [{ format: 'png', width: 0, height: 480 }, undefined],
  [{ format: 'png', width: 640, height: 480.5 }, undefined],
  [{ format: ' ', width: 640, height: 480 }, undefined],
  [undefined, undefined],
])('reads %j as the size %j', (value, size) => {
  expect(parseImageMetadata(value)).toEqual(size);
});

it.each<[title: string, fileType: string, kind: FilePreviewKind, label: string]>([
  ['Plan', 'listening-recap', 'markdown', 'Listening recap'],
  ['Plan.pdf', '', 'pdf', 'PDF'],
  ['Plan.docx', 'docx', 'text', 'DOCX'],
  ['Plan.2024', '', 'note', 'Note'],
  ['Plan.2024', 'image', 'image', 'Image'],
  ['Plan.odd', '', 'unknown', ''],
])('calls "%s" of type "%s" and kind %s "%s"', (title, fileType, kind, label) => {
  expect(fileFormatLabel(title, fileType, '', '', kind)).toBe(label);
});

it('says in few words where a file comes from, and leaves out what says nothing', () => {
  expect([fileSourceLabel('Uploaded file'), fileSourceLabel('weekly_plan')]).toEqual(['Uploaded file', 'Weekly Plan']);
  expect([fileOriginLabel('zelu_generated'), fileOriginLabel('chat')]).toEqual(['Zelu generated', '']);
  expect([fileIconLabel('a.md', '', '', ''), fileIconLabel('a', 'image', '', 'TEXT/CSV'), fileIconLabel('a', 'image', '', '')]).toEqual([
    'MD',
    'CSV',
    '',
  ]);
});

it.each([
  [0, ''],
  [Number.NaN, ''],
  [1023, '1,023 B'],
  [1024, '1 KB'],
  [1536, '1.5 KB'],
  [10_240, '10 KB'],
  [1_048_575, '1,024 KB'],
  [3000 * 1024 ** 3, '3,000 GB'],
])('writes %d bytes as "%s"', (bytes, text) => {
  expect(formatFileSize(bytes, 'en')).toBe(text);
});
