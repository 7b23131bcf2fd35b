/*
 * These tables pin down when a message counts as taking back the one before it. The first two pair
 * an earlier message with its follow-up; the third holds follow-ups only, all set against the same
 * sentence about peanuts.
 */
import { expect, it } from 'vitest';
import { takesBack } from './taken-back.ts';

// Two routes lead to true. "No. 4712." loses its mark, and the number left over is a value by
// itself. "Not Otto, Emil" needs no mark, since Otto is known from the earlier message.
it.each([
  ['Ben can’t eat peanuts.', 'No, it’s sesame he can’t eat. Peanuts are fine.'],
  ['Ben can’t eat peanuts.', 'no, sesame'],
  ['The ferry to Oban sails on the 4th.', 'actually the ferry sails on the 6th'],
  ['My brother arrives on Friday.', 'Sorry, he’s coming on Saturday.'],
  ['Our plumber is Mr Finch.', 'Wait, it’s Mr Fitch'],
  ['The gate code is 4711.', 'No. 4712.'],
  ['The hall costs 200.', 'I meant the hall costs 250'],
  ['Ben can eat peanuts.', 'No wait, Ben can’t eat peanuts!'],
  ['We meet at the museum.', 'Oh, sorry, at the library.'],
  ['Ida’s address is 4 Quay Street, Conwy', 'wait no, she moved. 11 Quay Street'],
  ['My brother Otto is deaf in one ear', 'oh and it’s Emil, not Otto'],
  ['My brother Otto is deaf in one ear', 'Not Otto, Emil'],
  ['The keys come on the 12th', 'The keys come on the 10th, not the 12th'],
])('takes “%s” back with “%s”', (earlier, later) => {
  expect(takesBack(later, earlier)).toBe(true);
});

// Naming a known wrong word isn't enough: "Anna lives in" leads to Lisbon, and Anna isn't in the
// earlier message.
it.each([
  ['I live in Porto.', 'Anna lives in Lisbon, not Porto'],
  ['I live in Porto.', 'Today the train to Berlin, not Porto, was full'],
  ['I live in Porto.', 'He said it’s Berlin, not Porto'],
  ['My brother is called Otto.', 'Invite Emil, not Otto'],
])('leaves “%s” after “%s”, which is about something else', (earlier, later) => {
  expect(takesBack(later, earlier)).toBe(false);
});

// "No, he’s coming on Saturday." fails here because the peanuts sentence has no day that Saturday
// could replace.
it.each([
  ['No, thanks.'],
  ['No, that’s all.'],
  ['No peanuts left at home'],
  ['Sorry, wrong chat'],
  ['Wait, what did I say about Ben?'],
  ['Actually, can you call Ben?'],
  ['Actually, remind me to buy peanuts'],
  ['Sorry, it’s raining and I have to run.'],
  ['Actually, Ben has a match on Thursday'],
  ['No, he’s coming on Saturday.'],
  ['Ben can’t eat sesame.'],
  ['I mean it'],
  ['Wait, busy'],
])('takes nothing back with “%s”', (later) => {
  expect(takesBack(later, 'Ben can’t eat peanuts.')).toBe(false);
});
