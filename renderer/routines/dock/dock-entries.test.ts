import { expect, it } from 'vitest';
import { routineDockEntries } from './dock-entries.ts';

const live = (keys: string) => [...keys].map((key) => ({ key, item: key }));
const show = (entries: ReturnType<typeof routineDockEntries<string>>) =>
  entries.map(({ key, leaving }) => (leaving ? `(${key})` : key)).join('');

it.each([
  ['first shows what there is', ['abc'], 'abc'],
  ['keeps what leaves behind the one before it', ['abc', 'ac'], 'a(b)c'],
  ['takes on a new order', ['abcd', 'dca'], 'dca(b)'],
  ['takes back what comes again while it leaves', ['abc', 'ac', 'acb'], 'acb'],
  ['puts what is new at its place', ['ac', 'abc'], 'abc'],
  ['lets all leave', ['ab', ''], '(a)(b)'],
])('%s', (_, steps, expected) => {
  const entries = steps.reduce<ReturnType<typeof routineDockEntries<string>>>((last, keys) => routineDockEntries(last, live(keys)), []);
  expect(show(entries)).toBe(expected);
});
