import { expect, it } from 'vitest';
import { mergeHearings } from './merged-hearings.ts';
import { END } from './tokens.ts';
import type { Word } from './word-times.ts';

const looks = new Float32Array();

/** Words of half a second, each with how unlikely it is. A term has a star. */
function heard(text: string, sinceMs = 0): Word[] {
  const words = text.split(' ').map((part, at): Word => {
    const [, word = '', star, unlikely] = /^([^*/]+)(\*?)\/?(.*)$/.exec(part) ?? [];
    const token = { token: at + 3, likelihood: -Number(unlikely), looks, ...(star && { isTerm: true as const }) };
    return { text: word, startMs: sinceMs + at * 500, endMs: sinceMs + (at + 1) * 500, tokens: [token] };
  });
  const endMs = words.at(-1)?.endMs ?? 0;
  return [...words, { text: '', startMs: endMs, endMs, tokens: [{ token: END, likelihood: 0, looks }] }];
}

it.each([
  ['the likelier of two words', 'The bridge/1 is clothed/3 today.', 'The fridge/2 is closed/1 today.', 'The bridge is closed today.'],
  ['a word that one lacks', 'Send me/0.1 report/4 now.', 'Send me/0.3 the/0.5 report/0.1 now.', 'Send me the report now.'],
  ['no word that is too many', 'We we/2 meet/1 at noon.', 'We meet/1 at noon.', 'We meet at noon.'],
  ['another end', 'It is late/1 now/3', 'It is later./0.5', 'It is later.'],
  ['a term that is a little less likely', 'Ask Velmora*/4 again.', 'Ask well/1 more/2 again.', 'Ask Velmora again.'],
  ['no term in place of clear words', 'Ask Velmora*/4 again.', 'Ask for/0.2 more/0.1 again.', 'Ask for more again.'],
])('takes %s', (_, one, other, merged) => {
  for (const words of [mergeHearings(heard(one), heard(other)), mergeHearings(heard(other), heard(one))])
    expect(words.map(({ text }) => text).join(' ')).toBe(`${merged} `);
});

it('lets no word begin before the last one has ended', () => {
  const words = mergeHearings(heard('We meat/2 on Friday.'), heard('We meet/1 on Friday.', 200));
  expect(words.map(({ startMs, endMs }) => [startMs, endMs]).slice(0, 4)).toEqual([
    [0, 500],
    [700, 1200],
    [1200, 1700],
    [1700, 2000],
  ]);
});
