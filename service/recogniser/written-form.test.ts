import { expect, it } from 'vitest';
import { inWrittenForm } from './written-form.ts';

it.each([
  ['We sold to hundred forty tickets', 'We sold two hundred forty tickets'],
  ['To thousand five hundred people came', 'Two thousand five hundred people came'],
  ['It holds up to hundred forty people', 'It holds up to hundred forty people'],
  ['from ninety to hundred twenty', 'from ninety to hundred twenty'],
  ['Is the call at eight a. M? I thought so', 'Is the call at eight am? I thought so'],
  ['We meet at ten thirty a. m. on Monday', 'We meet at ten thirty am on Monday'],
  ['The doors close at nine p M. Please come', 'The doors close at nine pm. Please come'],
  ['It begins at 8 p m..', 'It begins at 8 pm.'],
  ['Give it an a. M. is next', 'Give it an a. M. is next'],
])('writes "%s" as people do', (heard, written) => {
  const words = heard.split(' ').map((text, at) => ({ text, startMs: at, endMs: at + 1, tokens: [] }));
  const mended = inWrittenForm(words);
  expect(mended.map(({ text }) => text).join(' ')).toBe(written);
  expect(mended.at(-1)?.endMs).toBe(words.length);
});
