import { expect, it } from 'vitest';
import { type StreamingCache, stabilizeStreamingMarkdown } from './streaming-source.ts';

const drawn = (source: string) => stabilizeStreamingMarkdown(source, null).source;

it.each([
  ['Text\n- ', 'Text\n'],
  ['Text\n- a', null],
  ['1.', ''],
  ['a\n  2) ', 'a\n'],
  ['1234567890.', null],
  ['a\n| b', 'a\n'],
  ['a\n| b |\n', null],
  ['```js\nrun()\n- ', null],
  ['```\n| a', null],
  ['```\n```\n| a', '```\n```\n'],
  ['````\n```\n- ', null],
  ['````\n````js\n- ', null],
  ['```\n~~~\n- ', null],
  ['```\n\t  ``` \r\n- ', '```\n\t  ``` \r\n'],
])('draws of the unfinished %j no line that may still change its kind', (source, expected) => {
  expect(drawn(source)).toBe(expected ?? source);
});

it('gives the same whether a text grew or came at once', () => {
  const text = '# A\n\n- b\n- c\n\n```ts\n- x\n| y\n```\n\n| d | e |\n| - | - |\n| 1 | 2 |\n';
  let cache: StreamingCache | null = null;
  for (let end = 1; end <= text.length; end++) {
    const part = text.slice(0, end);
    const step = stabilizeStreamingMarkdown(part, cache);
    expect(step.source).toBe(drawn(part));
    cache = step.cache;
  }
  expect(stabilizeStreamingMarkdown('Another\n| text', cache).source).toBe('Another\n');
});
