import { expect, it } from 'vitest';
import { textOf } from './texts.ts';

const TEXT = 'Schlüssel\n';

it.each([
  ['UTF-8', Buffer.from(TEXT), TEXT],
  ['UTF-8 with a mark', Buffer.from(`\uFEFF${TEXT}`), TEXT],
  ['UTF-16', Buffer.from(`\uFEFF${TEXT}`, 'utf16le'), TEXT],
  ['the encoding of older programs', Buffer.from(TEXT, 'latin1'), TEXT],
  ['no text', Uint8Array.of(0x50, 0x4b, 3, 4, 0xe9), undefined],
  ['half a UTF-16 character', Uint8Array.of(0xff, 0xfe, 0x53), undefined],
])('reads %s', (_, bytes, text) => {
  expect(textOf(bytes)).toBe(text);
});
