import { expect, it } from 'vitest';
import { withLaterFigures } from './later-figures.ts';

const IS_SAME = '';

it.each<[said: string, holds: string, ...texts: string[]]>([
  ['what follows "no wait"', 'The ferry leaves at five.', 'The ferry leaves at six.', 'No wait, at five.'],
  ['what the next sentence says', 'It’s for 90 people.', 'It’s for 80 people.', 'Oh, wait, she wrote again.', 'It’s 90 now.'],
  ['what is said within the sentence', 'We need 70 screws.', 'We need 60, no, sorry, 70 screws.'],
  ['what somebody else has settled', 'Let’s meet on Thursday.', 'Let’s meet on Friday.', 'I’m away until the weekend.', 'Thursday, then.'],
  ['what is named instead', 'He charges 75 a day.', 'He charges 80 a day.', 'That’s a lot.', 'He wrote back, it’s 75, not 80.'],
  ['the day that is left', 'The plumber comes on Monday.', 'The plumber comes on Tuesday.', 'He can’t do Tuesday.', 'He says Monday.'],
  ['the month of the other day', 'From the 4th of May.', 'From the 3rd of May.', 'It’s closed on the 3rd.', 'So the 4th.'],
  ['the last of several', 'The rent is $1,200.', 'The rent is $1,400.', 'Make it $1,300.', 'Or rather, $1,200.'],
  ['a sum, not a time', IS_SAME, 'The train leaves at seven.', 'Oh, sorry.', 'Thirty euros each way.'],
  ['a number of the same things', IS_SAME, 'There are four open problems.', 'Yeah, I mean, we need two more weeks.'],
  ['a number of that size', IS_SAME, 'It takes three weeks.', 'Oh, sorry, I looked it up.', 'It’s only 6,000.'],
  ['what comes after “I mean” and something else', IS_SAME, 'Could they live with eight?', 'I mean, she won’t be happy.', 'They need six.'],
  ['what comes after an interruption', IS_SAME, 'They pay 45.', 'Can I, sorry, I was calculating just now?', 'We sell about 350.'],
  ['half past for a full hour', 'We start at 8:30.', 'We start at eight o’clock.', 'No, wait, 8:30.'],
  ['a whole date wherever it stands', 'We open on 10 May.', 'We open on 3 May.', 'There’s a race that day.', '10 May, then.'],
  [
    'another date for one that is out',
    'Say the 4th of April?',
    'Say Saturday the 28th?',
    'The big van’s out on the 28th.',
    'Somebody has booked it.',
    'Oh, no.',
    'So that’d be the 4th of April.',
  ],
  ['no day of every week', IS_SAME, 'Nobody’s here on a Friday.', 'Let’s meet on Friday.', 'Thursday, then.'],
  [
    'what somebody is right about',
    'The nurse is in on Tuesday.',
    'The nurse is in on Monday.',
    'Isn’t it Tuesday?',
    'You’re right, Tuesday.',
  ],
  [
    'what is left of a sum',
    'We’ve got £425 in the account.',
    'We’ve got £640 in the account.',
    'The 640 was before the rent.',
    'It’s 425.',
  ],
  ['a price that has gone up since', 'It’s £45 a team.', 'It’s £35 a team.', 'The hall costs £60.', 'It’s gone up as well.', '£45 a team.'],
  ['a price that people were sorry for', 'They want £7.20.', 'They want £6.50.', 'It’s £7.20, sorry.'],
  ['a price with another unit', 'A wash is £1.50.', 'A wash is two pounds.', 'It’s gone down.', 'It’s £1.50.'],
  ['no price of something else', IS_SAME, 'The hall costs £60.', 'It’s £35 a team.', 'It’s £45 a team now.'],
  ['the first of a month', 'He moves in on the first of May.', 'He moves in on the first of April.', 'First of May, then.'],
  ['a number that has changed', 'We need 16 rooms.', 'We need 14 rooms.', 'It’s 16 now.'],
  ['what a short "no" corrects', 'There are 36 pitches.', 'There are 38 pitches.', 'No, 36.'],
  ['neither of two days to choose from', IS_SAME, 'Wednesday or Thursday?', 'Thursday, then.'],
  ['a day without "on"', 'It goes out today.', 'It goes out on Friday.', 'No wait, today.'],
  ['what is to come, and not what was', IS_SAME, 'I was there on Friday.', 'Thursday, then.'],
])('takes up %s', async (_, holds, ...texts) => {
  expect((await withLaterFigures(texts))[0]).toBe(holds || texts[0]);
});
