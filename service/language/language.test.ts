import { expect, it } from 'vitest';
import { wordsOf } from './language.ts';

it('finds the words of a text that never pauses, without keeping everybody waiting', () => {
  const endless = 'x'.repeat(500_000);
  expect(wordsOf(`It isn't ${endless}`)).toEqual([endless]);
});
