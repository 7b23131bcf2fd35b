import { expect, it } from 'vitest';
import { plainWords } from './plain-words.ts';

it.each([
  ['Okay, it’s $4,000.', 'okay it’s four thousand dollars'],
  [
    'It’s $21,500 with everything, or €1.2 million.',
    'it’s twenty-one thousand five hundred dollars with everything or one point two million euros',
  ],
  ['“The follow-up”: $1, or £2.50!', 'the follow-up one dollar or two pounds fifty'],
  ['Is 15% (or 3.5 %) enough?', 'is fifteen percent or three point five percent enough'],
  ['At 3:30, 9.30 or 10:05 a.m., not at 9:00 or 6pm.', 'at three thirty nine thirty or ten oh five am not at nine or six pm'],
  [
    'By 2 March, March 2nd or the 21st of March 2027.',
    'by the second of march the second of march or the twenty-first of march twenty twenty-seven',
  ],
  [
    'On the 7th we had 250 guests, in 1987 1,200.',
    'on the seventh we had two hundred fifty guests in nineteen eighty-seven one thousand two hundred',
  ],
  ['In May 15 people left.', 'in may fifteen people left'],
  ['Mr. Silva is in No. 5, 10-15 minutes away, 24/7.', 'mister silva is in number five ten to fifteen minutes away twenty-four seven'],
  ['It may be Q3 & it’s the 3D one – of 0151.', 'it may be q3 and it’s the 3d one of zero one five one'],
  ['', ''],
])('says "%s"', (written, words) => {
  expect(plainWords(written)).toBe(words);
});

it('keeps the spelling of terms', () => {
  expect(plainWords('Ask Brightwater’s people for the .NET 5 Form, please.', ['Brightwater’s', '.NET', '5'])).toBe(
    'ask Brightwater’s people for the .NET 5 form please',
  );
});
