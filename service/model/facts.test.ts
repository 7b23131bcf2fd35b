import { expect, it } from 'vitest';
import { isHeldIn, sharedFacts, withoutUnsaidMonths, wordsOfText } from './facts.ts';

const GIVEN =
  'Carla: The kitchen costs four thousand dollars, and it comes on the 12th of April. Ask Mr. Novak. The painter comes on the twentieth.';

it.each([
  ['The kitchen costs $4,000 and comes on April 12.', false],
  ['Die Küche kommt am 12. April und kostet 4000 Dollar.', false],
  ['Die Küche kostet 4.000 Dollar.', false],
  ['Die Küche kostet 1.400 Dollar.', true],
  ['La cuisine arrive le 12 avril.', false],
  ['Carla said that Novak knows more.', false],
  ['The painter comes on April 20.', false],
  ['It costs $5,000.', true],
  ['Sie kommt am 12. Mai.', true],
  ['It comes on Friday.', true],
  ['Peter said so.', true],
  ['Ask Mr. Nowak.', true],
])('knows whether "%s" makes something up', (text, isInvented) => {
  expect(isHeldIn(text, wordsOfText(GIVEN))).toBe(!isInvented);
});

it.each([
  ['They pay $4,000', 'that is four thousand dollars', true],
  ['They pay 4,000', 'they want twenty four thousand', false],
  ['Loggers 4 and 7 are broken', 'logger four is broken and number seven too', true],
  ['They pay 205', 'they want two hundred and five', true],
  ['They pay 4 euros', 'they want four thousand', false],
  ['They meet at 3:30 on Friday', 'friday at half past three', true],
  ['They meet on Fridays', 'every friday', true],
  ['They meet on Monday', 'friday would be good', false],
  ['They ask Contoso', 'we could ask them', false],
  ['The party is on May 3', 'on the third of may', true],
])('compares "%s" with "%s" as people say it', (line, said, isHeld) => {
  expect(isHeldIn(line, said)).toBe(isHeld);
});

it('takes a month away that nobody has said', () => {
  expect(withoutUnsaidMonths('Closed from December 22 to 3 January', 'from the twenty second to the third')).toBe(
    'Closed from the 22nd to the 3rd',
  );
  expect(withoutUnsaidMonths('Closed on December 22', 'closed from december on')).toBe('Closed on December 22');
});

it('counts what two texts share', () => {
  expect(sharedFacts('Dear Carla, the kitchen comes on April 12 and costs $4,000.', GIVEN)).toBe(4);
  expect(sharedFacts('Dear Carla, one of us comes on Friday.', GIVEN)).toBe(1);
});
