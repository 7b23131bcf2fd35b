import { expect, it } from 'vitest';
import { contentTypeOf } from './content-type.ts';

it.each([
  ['pier.mts', 'mts', 'text/plain'],
  ['Plan', 'pdf', 'application/pdf'],
  ['Scan.TIF', 'other', 'image/tiff'],
  ['Makefile', 'other', 'text/plain'],
  ['Plan.odd', 'other', 'application/octet-stream'],
])('takes "%s" of the type "%s" for %s', (name, type, contentType) => {
  expect(contentTypeOf({ name, type })).toBe(contentType);
});
