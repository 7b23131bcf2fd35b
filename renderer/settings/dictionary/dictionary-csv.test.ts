import { expect, it } from 'vitest';
import { dictionaryCsvFromItems, dictionaryCsvParts } from './dictionary-csv.ts';

const split = async (text: string) => {
  const parts = await dictionaryCsvParts(new File([text], 'a.csv'));
  return Promise.all(parts.map(async (part) => Buffer.from(await part.arrayBuffer()).toString()));
};
const rows = (count: number) => Array.from({ length: count }, (_, row) => ({ term: `Zoë, “${row}”` }));

it('gives a long file to the service in parts, each with its heading', async () => {
  const all = dictionaryCsvFromItems([...rows(999), { term: 'term' }, ...rows(1500)]);
  const parts = await split(all);
  expect(parts.map((part) => part.split('\r\n').length - 1)).toEqual([1000, 1001, 502]);
  expect(parts[1]?.startsWith('term\r\nterm\r\n"Zoë, “0”"\r\n')).toBe(true);
  expect(parts.map((part, place) => (place === 0 ? part : part.slice('term\r\n'.length))).join('')).toBe(all);
});

it.each([
  ['an empty file', '', 1],
  ['a thousand rows', 'a\n'.repeat(1000), 1],
  ['a line break in quotes', `${'"a\nb"\n'.repeat(999)}"c\nd"`, 1],
  ['a quotation mark that never ends', `"a\n${'b\n'.repeat(1000)}`, 2],
])('counts the rows of %s', async (_, text, count) => {
  expect(await split(text)).toHaveLength(count);
});
