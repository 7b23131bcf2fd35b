// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { CHAT_ATTACHMENT_MAX_BYTES, chooseFiles, pastedContent, pastePlan } from './offered-files.ts';

/**
 * The size is overridden on the object itself, so the limit can be tested without holding that
 * many bytes.
 */
const fileOf = (name: string, size = 1, type = '') => Object.defineProperty(new File(['x'], name, { type }), 'size', { value: size });
const small = ['a.txt', 'b.txt', 'c.txt'].map((name) => fileOf(name));
const large = fileOf('film.mov', CHAT_ATTACHMENT_MAX_BYTES + 1);

// A file over the limit uses up no place: with one place, "a.txt" is still taken. That row also
// has a surplus, but "tooLarge" is told before "tooMany". A file of exactly the limit fits.
it.each([
  [small, 9, ['a.txt', 'b.txt', 'c.txt'], undefined],
  [small, 2, ['a.txt', 'b.txt'], 'tooMany'],
  [small, 0, [], 'tooMany'],
  [[large, ...small], 9, ['a.txt', 'b.txt', 'c.txt'], 'tooLarge'],
  [[large, ...small], 1, ['a.txt'], 'tooLarge'],
  [[fileOf('whole.mov', CHAT_ATTACHMENT_MAX_BYTES)], 9, ['whole.mov'], undefined],
] as const)('takes what fits, and says what doesn’t: %#', (files, places, taken, refusal) => {
  const chosen = chooseFiles({ files }, places);
  expect([chosen.files.map(({ name }) => name), chosen.refusal]).toEqual([taken, refusal]);
});

const PIXEL = 'data:image/PNG;base64,iVBORw0KGgo=';
/**
 * Has just the three members that pastedContent reads. With files given, the types are "Files"
 * alone, so any HTML would be ignored.
 */
const paste = (data: Record<string, string>, files: readonly File[] = []) =>
  pastedContent({ types: files.length > 0 ? ['Files'] : Object.keys(data), files, getData: (type: string) => data[type] ?? '' } as never);
/**
 * Writes each file as its name and type, so a file without a type ends in a space, as "Plan.pdf "
 * does. An undefined "unreadable" needs no mention in the rows, because toEqual passes over it.
 */
const planOf = (...given: Parameters<typeof paste>) => {
  const { offered, ...plan } = pastePlan(paste(...given), { kind: 'none' });
  return { ...plan, ...(offered && { files: offered.files.map(({ name, type }) => `${name} ${type}`), unreadable: offered.unreadable }) };
};

// The repeated picture is dropped before numbering, so the SVG becomes number 2, and its ending
// stops at the "+". Text that is only an address, or that comes with a file that isn't an image,
// is left out. An unreadable picture is reported only when there is no caption to paste instead.
it.each<[string, Parameters<typeof paste>, object]>([
  ['words', [{ 'text/plain': 'Hi' }], { text: 'Hi' }],
  ['the words of a page', [{ 'text/html': '<p>Hi <b>Tom</b></p>' }], { text: 'Hi Tom' }],
  [
    'pictures with their caption, each once',
    [
      {
        'text/html': `<img src="${PIXEL}"><img src="${PIXEL}"><img src="data:image/svg+xml;base64,PHN2Zy8+">A room`,
        'text/plain': 'A room',
      },
    ],
    { files: ['pasted-image-1.png image/png', 'pasted-image-2.svg image/svg+xml'], text: 'A room' },
  ],
  [
    'a picture with its address',
    [{ 'text/plain': 'https://a.example/1.png' }, [fileOf('1.png', 1, 'image/png')]],
    { files: ['1.png image/png'] },
  ],
  ['a document with its name', [{ 'text/plain': 'Plan.pdf' }, [fileOf('Plan.pdf')]], { files: ['Plan.pdf '] }],
  ['a picture that can’t be read', [{ 'text/html': '<img src="file:///1.png">' }], { files: [], unreadable: true }],
  ['such a picture with a caption', [{ 'text/html': '<img src="file:///1.png">A room' }], { text: 'A room' }],
  ['rich text with pictures', [{ 'text/plain': 'A \uFFFCroom' }], { wantsRichTextImages: true, text: 'A room' }],
])('pastes %s', (_, given, expected) => {
  expect(planOf(...given)).toEqual(expected);
});

it('prefers files that were copied in the system’s file manager', () => {
  // Copied files are returned before the pasted text is looked at, so the path doesn't end up in
  // the draft. The two bytes give the size expected below, and "tooLarge" is passed on.
  const copied = { kind: 'files', files: [{ name: 'a.txt', data: new Uint8Array(2) }], tooLarge: true, unreadable: false } as const;
  const { offered, text } = pastePlan(paste({ 'text/plain': '/home/mara/a.txt' }), copied);
  expect([offered?.files[0]?.name, offered?.files[0]?.size, offered?.tooLarge, text]).toEqual(['a.txt', 2, true, undefined]);
});
