import { expect, it } from 'vitest';
import { spoken } from '../../tests/support/meeting.ts';
import { languageReader as reader } from '../language/reader.ts';
import { chapterTitles } from './chapter-titles.ts';

const HELLO = ['Hello, Rosa!', 'Hi! Your camera is upside down.', 'Is it? I can see my lamp.'];
const ROOF = [
  'So, the roof.',
  'Rosa, did the man come on Monday?',
  'He did. He says that Mr. Olsen has to move his ladder.',
  'The roof is old, and so is the ladder.',
  'Thank you, Rosa.',
];
const GARDEN = ['What about the garden?', 'Rosa has planted the tulips.', 'The tulips need water, and the garden needs a fence.'];

it.each<[what: string, chapters: readonly (readonly string[])[], speakers: readonly string[], titles: readonly string[]]>([
  ['things that people come back to, and never whom they talk to', [HELLO, ROOF, GARDEN], [], ['', 'Roof', 'Garden']],
  ['no speaker whose name is known', [HELLO, ['Is it Olsen?', 'Olsen has a boat.']], ['Peer Olsen'], ['', 'Boat']],
  [
    'what was announced, and neither relatives nor dates',
    [
      HELLO,
      [
        'What else?',
        'Oh, the spare key.',
        'My sister had it, I think.',
        'Until the 10th.',
        'My sister has lost it.',
        'Then we need a locksmith on the 10th.',
      ],
    ],
    [],
    ['', 'Spare key'],
  ],
])('calls chapters after %s', async (_, chapters, speakers, titles) => {
  const parts = await Promise.all(chapters.map(async (texts) => (await spoken(texts, reader)).flatMap(({ sentences }) => sentences)));
  expect(chapterTitles(parts, speakers)).toEqual(titles);
});
