import { expect, it } from 'vitest';
import { stableTextKeys } from '../../ui/text-keys.ts';
import { splitRecapBody } from './recap-body.ts';

it.each([
  ['nothing', ' \n\n', []],
  ['text before the first heading', '\nBefore\n## One\nText', ['null: Before', 'One: Text']],
  ['headings without text', '## One\n\n## Two\nText\n## Three', ['One: ', 'Two: Text', 'Three: ']],
  ['smaller headings', '## One\n### Part\nText', ['One: ### Part\nText']],
  ['line ends of another system', '## One \r\n\r\nFirst\r\nSecond\r\n## Two\r\nText', ['One: First\r\nSecond', 'Two: Text']],
  ['code', '````\n```\n## no\n```js\n````\n## One\n~~~\n## no', ['null: ````\n```\n## no\n```js\n````', 'One: ~~~\n## no']],
])('cuts %s', (_, body, expected) => {
  const sections = splitRecapBody(body);
  expect(sections.map(({ title, markdown }) => `${title}: ${markdown}`)).toEqual(expected);
  // A correction counts in the whole text.
  for (const { prefix, markdown } of sections) expect(body.startsWith(prefix + markdown)).toBe(true);
});

it('finds its own place for a section whose text came before', () => {
  expect(splitRecapBody('Same\n## One\nSame').map(({ prefix }) => prefix)).toEqual(['', 'Same\n## One\n']);
});

it('gives equal texts different keys', () => {
  expect(stableTextKeys(['a', 'a', 'a#1', 'a'])).toEqual(['a', 'a#2', 'a#1', 'a#3']);
});
