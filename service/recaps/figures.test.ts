import { expect, it } from 'vitest';
import { plainWords } from '../../common/plain-words.ts';
import { figuresIn } from './figures.ts';

it.each([
  ['It costs $21,500.', 'sum', 'twenty-one thousand five hundred'],
  ['We start on 21 March.', 'date', 'twenty-first'],
  ['It was forty five euros.', 'sum', 'forty five'],
])('reads the whole number in "%s"', (written, kind, value) => {
  expect(figuresIn(plainWords(written))).toMatchObject([{ kind, value }]);
});
