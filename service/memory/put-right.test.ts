/*
 * Shows how a correction, written as people write them in a chat, changes what was said before.
 * The first test takes one sentence at a time, with cases that must be left alone at its end; the
 * second takes two sentences that depend on the same correction.
 */
import { expect, it } from 'vitest';
import { putRight } from './put-right.ts';

// Each row holds what was said, the correction, and the sentence expected. What the correction
// doesn't touch has to stay: "11 Quay Street" replaces the street and number, but "Conwy" remains.
// Undefined means that no sentence may come back.
it.each([
  ['My brother Otto is deaf in one ear', 'sorry, the left ear, and it’s Emil not Otto', 'My brother Emil is deaf in the left ear'],
  ['Ben can’t eat peanuts', 'No, it’s sesame he can’t eat. Peanuts are fine.', 'Ben can’t eat sesame. Peanuts are fine.'],
  ['Ben is allergic to peanuts', 'no wait, sesame', 'Ben is allergic to sesame'],
  ['Ida’s address is 4 Quay Street, Conwy', 'wait no, she moved. 11 Quay Street', 'Ida’s address is 11 Quay Street, Conwy'],
  [
    'Ida needs the van by the 20th, she has a concert',
    'the 22nd, sorry. and it’s a recording not a concert',
    'Ida needs the van by the 22nd, she has a recording',
  ],
  ['The gate code is 4711.', 'Oops, 4712', 'The gate code is 4712.'],
  ['The gate code is 4711.', 'sorry, it’s 4712!', 'The gate code is 4712.'],
  ['The spare key is under the red pot', 'no, the blue pot', 'The spare key is under the blue pot'],
  ['We always meet at the museum.', 'Oh, sorry, at the library.', 'We always meet at the library.'],
  ['Our plumber is Mr Finch.', 'Wait, it’s Mr Fitch', 'Our plumber is Mr Fitch.'],
  ['Our cat is called Miso', '*Milo', 'Our cat is called Milo'],
  ['The bins are collected on Tuesdays', 'not Tuesdays, Thursdays', 'The bins are collected on Thursdays'],
  ['Our new address, 8 Mill Row', 'no wait 6. 8 is the neighbours', 'Our new address, 6 Mill Row'],
  ['The mooring costs 640 a year', 'sorry, it’s 610, I had last year’s letter', 'The mooring costs 610 a year'],
  // What takes the place of what isn't certain
  ['The gate code is 4711.', 'No, 4712 or 4713', undefined],
  ['The gate code is 4711.', 'No, the shed has 4712', undefined],
  ['Room 3 has the code 4711.', 'Sorry, 4', undefined],
  ['Otto lives with Emil', 'No, Ida', undefined],
  ['The barn is next to the church', 'No, the museum', undefined],
  ['My brother arrives on the 4th', 'No, he left on the 5th', undefined],
])('puts “%s” right by “%s”', (text, correction, right) => {
  // The sentence goes in as a list of one. The optional access lets a missing result count as
  // undefined, which the last rows expect.
  expect(putRight([text], correction)?.[0]).toBe(right);
});

it('puts right whatever follows from it', () => {
  // The name is in both sentences, the ear only in the first, so one correction has to make two
  // changes here and one there, and keep the order.
  const told = ['My brother Otto is deaf in one ear', 'My brother is called Otto.'];
  expect(putRight(told, 'sorry, the left ear, and it’s Emil not Otto')).toEqual([
    'My brother Emil is deaf in the left ear',
    'My brother is called Emil.',
  ]);
});
