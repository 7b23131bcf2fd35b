import { expect, it } from 'vitest';
import { artworkKind, type FileArtworkSource, fileTypeIconKindForExtension, typeIconKind } from './artwork-kind.ts';

it.each<[string, FileArtworkSource['previewKind'], Partial<FileArtworkSource>, string]>([
  ['Q3 budget.XLSX', 'unknown', {}, 'sheet'],
  ['Q3 budget.XLSX', 'pdf', {}, 'pdf'],
  ['notes', 'text', {}, 'text'],
  ['notes', 'text', { typeLabel: 'Markdown' }, 'md'],
  ['notes', 'text', { typeLabel: 'constructor' }, 'text'],
  ['notes.constructor', 'unknown', {}, 'backup'],
  ['archive.zip', 'unknown', { typeLabel: 'PDF' }, 'backup'],
  ['report.2024', 'text', {}, 'text'],
  ['a.verylongext', 'unknown', {}, 'backup'],
  ['photo.HEIC ', 'unknown', {}, 'image'],
  ['a.pdf', 'pdf', { listeningChatId: '' }, 'recap'],
  ['a.pdf', 'pdf', { insightId: '' }, 'pdf'],
  ['a.pdf', 'pdf', { insightId: 'i' }, 'insight'],
])('draws "%s" (%s) %o as "%s"', (title, previewKind, more, kind) => {
  expect(artworkKind({ title, previewKind, ...more })).toBe(kind);
});

it('finds an extension with one dot, a blank or capitals around it', () => {
  expect([' .DOCX ', 'md', '..md', ''].map(fileTypeIconKindForExtension)).toEqual(['doc', 'md', undefined, undefined]);
});

it('draws a text by its label', () => {
  expect([typeIconKind('text', ' '), typeIconKind('text', 'csv'), typeIconKind('text', 'zip')]).toEqual(['text', 'sheet', 'backup']);
});
