import { expect, it } from 'vitest';
import { filePreviewKind } from './preview-kind.ts';

it.each([
  [{}, 'unknown'],
  [{ fileType: 'note', mimeType: 'image/png' }, 'note'],
  [{ fileType: 'PDF', mimeType: 'text/html' }, 'pdf'],
  [{ fileType: '.bmp' }, 'image'],
  [{ fileType: '.heic', mimeType: 'image/heic' }, 'unknown'],
  [{ mimeType: 'video/x-msvideo' }, 'unknown'],
  [{ fileType: 'ts', mimeType: 'video/mp2t' }, 'text'],
  [{ fileType: 'other', mimeType: 'text/plain' }, 'text'],
  [{ mimeType: 'text/html' }, 'html'],
  [{ mimeType: 'text/markdown' }, 'markdown'],
  [{ mimeType: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet' }, 'sheet'],
  [{ format: 'zip', previewMode: 'deck' }, 'slides'],
])('tells the kind of %j', (words, kind) => {
  expect(filePreviewKind(words)).toBe(kind);
});
