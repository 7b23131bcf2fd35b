// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { type PickKind, QUICK_CAPTURE_MAX_UPLOAD_BYTES } from '../../common/quick-capture.ts';
import { chooseCaptures } from './picked-files.ts';

const file = (name: string, { type = '', size = 1 } = {}) =>
  Object.defineProperty(new File(['a'], name, { type }), 'size', { value: size });

it.each<[PickKind, string, { type?: string; size?: number }, string | undefined]>([
  ['mixed', 'Board.JPG', {}, 'photo'],
  ['mixed', 'Talk.mov', {}, 'video'],
  ['mixed', 'Agenda.md', { type: 'image/png' }, 'file'],
  ['mixed', 'pasted', { type: 'image/png' }, 'photo'],
  ['mixed', 'notes', { type: 'text/plain;charset=utf-8' }, 'file'],
  ['mixed', 'pasted', { type: 'video/mp4' }, 'video'],
  ['mixed', 'Setup.exe', {}, undefined],
  ['media', 'Agenda.pdf', {}, undefined],
  ['file', 'Board.png', {}, undefined],
  ['file', 'Empty.txt', { size: 0 }, undefined],
  ['media', 'Largest.mp4', { size: QUICK_CAPTURE_MAX_UPLOAD_BYTES }, 'video'],
  ['media', 'Larger.mp4', { size: QUICK_CAPTURE_MAX_UPLOAD_BYTES + 1 }, undefined],
])('takes of "%s" the file %s %o as %s', (kind, name, fields, captureType) => {
  const { files, hasRejected } = chooseCaptures([file(name, fields)], kind);
  expect([files[0]?.captureType, hasRejected]).toEqual([captureType, captureType === undefined]);
});

it('takes ten files, and tells of more', () => {
  const files = Array.from({ length: 11 }, (_, index) => file(`${index}.txt`));
  expect(chooseCaptures(files.slice(1), 'mixed')).toMatchObject({ files: { length: 10 }, hasRejected: false });
  expect(chooseCaptures(files, 'mixed')).toMatchObject({ files: { length: 10 }, hasRejected: true });
});
