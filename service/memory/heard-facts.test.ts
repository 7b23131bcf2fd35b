import { expect, it } from 'vitest';
import { heardIn } from './heard-facts.ts';

it.each([
  ['I’m not climbing up there, I’ve got a bad knee.', ['I’ve got a bad knee']],
  ['Saturday is no good, I teach Saturday mornings.', ['I teach Saturday mornings']],
  ['No, no, I hear you.', []],
  ['We work on Saturdays.', []],
  ['I’ve got the keys.', []],
])('learns of “%s”, said in a meeting, %j', (sentence, told) => {
  expect(heardIn(sentence).map(({ text }) => text)).toEqual(told);
});
