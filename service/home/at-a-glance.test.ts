import { expect, it } from 'vitest';
import { quote, quoteWithSource } from '../language/write-markdown.ts';
import { atAGlance } from './at-a-glance.ts';

const said = (text: string, source: string) => quoteWithSource({ text, source });

it.each([
  [
    [said('Standup', 'At 9:59 am, with Leah and Ben.'), said('Lunch at Mario’s', 'At 12:30 pm.')],
    'Standup at 9:59 am · Lunch at Mario’s at 12:30 pm',
  ],
  [[`> ${quote('Fair')}  \n${said('Holiday', 'All day.')}`, said('Standup', 'At 9:00 am.')], 'Fair (+1) all day · Standup at 9:00 am'],
  [
    [said('Lunch', 'At 1:00 pm.'), 'This comes later:', said('Fair', 'Tomorrow, all day.')],
    'Lunch at 1:00 pm · This comes later: Fair tomorrow, all day',
  ],
  [
    [said('Lunch', 'Tomorrow, Monday, May 11, at 9:00 am, with Ben.'), said('Fair', 'Friday, May 15, at 7:30 pm.')],
    'Lunch Monday, May 11, at 9:00 am · Fair Friday, May 15, at 7:30 pm',
  ],
  [['This was decided:', `- ${quote('We ship it')}\n- ${quote('Leah calls them')}`], 'This was decided: We ship it · Leah calls them'],
  [[said('The hall is booked', 'From [Planning](zelu://recap), the recap of today.'), 'It rains.'], 'The hall is booked · It rains.'],
  [[said('The hall is booked', 'Ana [Planning](zelu://recap) Tue, 11:04 am'), 'It rains.'], 'The hall is booked · It rains.'],
  [[''], ''],
])('tells things apart where there is one line for them: %j', (blocks, line) => {
  expect(atAGlance(blocks.join('\n\n'))).toBe(line);
});
