import { expect, it } from 'vitest';
import { languageReader } from '../../language/reader.ts';
import { readPlan } from './read-plans.ts';

it.each([
  ['I have to call the dentist tonight', 'Call the dentist'],
  ['Tomorrow at quarter past 8 I’ve got to drop the keys at the office', 'Drop the keys at the office'],
  ['we need to return the van on Friday by 5', 'Return the van'],
  ['Physio appointment on Thursday at 10:30', 'Physio appointment'],
  ['saturday 9am load van', 'Load van'],
  ['tonight at ten have a look at the cow that is ill', 'Have a look at the cow that is ill'],
])('takes "%s" for something to be done', async (text, thing) => {
  expect((await readPlan(text, languageReader))?.thing).toBe(thing);
});

it.each([
  'The nurse comes on Friday at 9',
  'Emma has swimming every Tuesday at 4',
  'Thursday I’m in Berlin at 9',
  'Dinner with Ben on Friday',
  'Opening hours Monday 9 to 5',
  'Swimming pool open daily until 9 pm',
  'Staff meeting moved to Thursday at 9',
  'I have to admit the concert tonight was great',
  'Anna left for Rome yesterday at 5',
])('leaves what only tells something: "%s"', async (text) => {
  expect(await readPlan(text, languageReader)).toBeUndefined();
});
