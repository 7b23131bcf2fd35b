import { expect, it } from 'vitest';
import {
  applyReplacements,
  DEEPLINK_SENTINEL_PREFIX,
  decodeDeepLinkSentinel,
  encodeZeluDeepLinks,
  escapeMarkdownLinkText,
  INLINE_QUOTE_SENTINEL_HREF,
  zeluMarkdownToCopyText,
} from './product-links.ts';

const link = (escaped: string) => DEEPLINK_SENTINEL_PREFIX + escaped;
const quote = (passage: string) => `[${passage}](${INLINE_QUOTE_SENTINEL_HREF})`;

it.each([
  ['a task', '[Ask](zelu://task/t1)', `[Ask](${link('zelu%3A%2F%2Ftask%2Ft1')})`],
  ['a title', '[Ask]( zelu://task/t1 "Now")', `[Ask]( ${link('zelu%3A%2F%2Ftask%2Ft1')} "Now")`],
  ['capitals', '[Ask](ZELU://task/t1)', `[Ask](${link('ZELU%3A%2F%2Ftask%2Ft1')})`],
  ['parentheses', '[Plan (old)](zelu://topic/a(b)c).', `[Plan (old)](${link('zelu%3A%2F%2Ftopic%2Fa%28b%29c')}).`],
  ['an escaped target', '[Plan](zelu://topic/a\\)b)!', `[Plan](${link('zelu%3A%2F%2Ftopic%2Fa%29b')})!`],
  ['only what is marked', 'One\n\n[Ask](zelu://task)\n\n\nTwo  \n', `One\n\n[Ask](${link('zelu%3A%2F%2Ftask')})\n\n\nTwo  \n`],
  ['a link in angle brackets', '[Ask](<zelu://task/t1>) <zelu://task/t1>', null],
  ['a link by reference', '[Ask][it]\n\n[it]: zelu://task/t1', null],
  ['code', '`[Ask](zelu://task/t1)`\n\n```\n<quote>a</quote>\n```', null],
  ['two quotes', '<quote>a</quote> and <QUOTE id="1">b]</quote >', `${quote('a')} and ${quote('b\\]')}`],
  ['a quote on lines of its own', 'So:\n\n<quote>\nWe *wait*.\n</quote>\n\nEnd', `So:\n\n${quote('\nWe *wait*.\n')}\n\nEnd`],
  ['a link in a quote', '<quote>[Ask](zelu://task)</quote>', quote('\\[Ask\\](zelu://task)')],
  ['a quote in a link', '[By <quote>Tom</quote>](https://a.example)', null],
  ['a quote over two paragraphs', '<quote>a\n\nb</quote>', null],
  ['a quote without an end', 'a <quote>b', null],
])('prepares %s for drawing', (_, source, expected) => {
  expect(encodeZeluDeepLinks(source)).toBe(expected ?? source);
});

it.each([
  ['a[0]', 'a\\[0\\]'],
  ['`a[0]` and ``b`[1]``', '`a[0]` and ``b`[1]``'],
  ['\\_a\\_ \\[b\\]', '\\_a\\_ \\[b\\]'],
  ['\\`[c]\\`', '\\`\\[c\\]\\`'],
  ['C:\\new [x]\\', 'C:\\new \\[x\\]\\\\'],
])('keeps the look of %s inside a link', (source, expected) => {
  expect(escapeMarkdownLinkText(source)).toBe(expected);
});

it.each([
  ['[The **Lisbon** `v2` launch](zelu://topic/detail?id=t1) <quote>is *late*</quote>.', '#The Lisbon v2 launch is *late*.'],
  ['[Ask](zelu://task/t1), [a page](https://example.com)', null],
  ['[A](zelu://topics/t1)', null],
  ['[A](zelu://topics/t1)\n\n[B](zelu://topic/detail?id=t2)', '#A\n\n#B'],
  ['First\r\n\r\n<quote>second</quote>\r\n', 'First\r\n\r\nsecond\r\n'],
  ['<quote>One\n\ntwo</quote>, `<quote>`', 'One\n\ntwo, `<quote>`'],
])('copies %s', (source, expected) => {
  expect(zeluMarkdownToCopyText(source)).toBe(expected ?? source);
});

it('reads only targets that it could have written', () => {
  const read = (rest: string) => decodeDeepLinkSentinel(link(rest));
  expect(read('zelu%3A%2F%2Ftask')).toBe('zelu://task');
  expect(['zelu%3A%2F%2Ftask%', 'https%3A%2F%2Fexample.com', ''].map(read)).toEqual([undefined, undefined, undefined]);
  expect([undefined, '#top', 'zelu://task'].map(decodeDeepLinkSentinel)).toEqual([undefined, undefined, undefined]);
});

it('passes over a replacement inside another', () => {
  const replacements = [
    { start: 4, end: 5, text: '!' },
    { start: 1, end: 3, text: '-' },
    { start: 2, end: 5, text: '?' },
  ];
  expect(applyReplacements('abcdef', replacements)).toBe('a-d!f');
});
