/*
 * Pins how an order in plain words becomes a list of jobs and a display name. Text goes through
 * readWork, and its result goes straight into nameOf. The tables separate three outcomes: a
 * definite reading, no reading at all, and a reading marked as a guess.
 */
import { expect, it } from 'vitest';
import { nameOf, readWork } from './read-work.ts';

// Each row holds the order, its jobs joined by spaces in the order found, and the name. Reminders
// and news are named after the words left once the asking is stripped: “Order me a pizza” loses
// “me”. The last row's name is cut to 39 characters, ellipsis included.
it.each([
  ['list my to-dos', 'todos', 'To-dos that are due'],
  ['tell me what I have to do today', 'todos', 'To-dos that are due'],
  ['sum up my week', 'meetings', 'Meetings'],
  ['list the open questions', 'questions', 'Open questions'],
  ['list what was promised and what was decided in my meetings', 'promises decisions', 'Promises and decisions'],
  ['list what was decided about the budget', 'news', 'Budget'],
  ['Keep an eye on the Lisbon office', 'news', 'The Lisbon office'],
  ['Lisbon let me know', 'news', 'Lisbon'],
  ['I want to know what people say about our new logo', 'news', 'Our new logo'],
  ['the budget comes up, note it', 'news', 'Budget'],
  ['write down the action items', 'promises', 'Promises'],
  ['list who promised what', 'promises', 'Promises'],
  ['list everything people promised me during the week', 'promises-of-others', 'Promises of others'],
  ['tell me what the others have promised', 'promises-of-others', 'Promises of others'],
  ['write down who wants to do what', 'promises', 'Promises'],
  ['I want to see what I still owe people', 'own-promises', 'My promises'],
  ['show me what the week looks like', 'agenda', 'Calendar'],
  ['look through my notes for the day ahead', 'notes', 'Notes for the day ahead'],
  ['tell me what is in my calendar and look through my notes for the day ahead', 'agenda notes', 'Calendar and notes for the day ahead'],
  ['tell me what is open with her', 'questions', 'Open questions'],
  ['remind me of the open points', 'questions', 'Open questions'],
  ['tell me if there is something new about the glue or the dock', 'news', 'The glue or the dock'],
  ['tell me what Greta said', 'news', 'Greta'],
  ['please remind me to call Anna, thanks', 'reminder', 'Call Anna'],
  ['write me a short summary', 'meetings', 'Meetings'],
  ['Write a list of my to-dos', 'todos', 'To-dos that are due'],
  ['Send a summary to Nora', 'reminder', 'Send a summary to Nora'],
  ['Order me a pizza', 'reminder', 'Order a pizza'],
  ['Translate my meeting notes into German', 'reminder', 'Translate my meeting notes into German'],
  ['At lunch remind me to take a walk', 'reminder', 'Take a walk'],
  ['Keep me in the loop about the Falcon launch', 'news', 'The Falcon launch'],
  ['send the invoices', 'reminder', 'Send the invoices'],
  ['send me a summary of my meetings', 'meetings', 'Meetings'],
  ['remind me to write to everybody who has been at the summer fair', 'reminder', 'Write to everybody who has been at the…'],
])('reads what to do in “%s”', (text, jobs, name) => {
  // Without a second argument no schedule or meeting side applies, so “sum up my week” stays with
  // meetings.
  const work = readWork(text);
  // An unread order gives undefined here and fails as a mismatch, since nameOf can't take
  // undefined.
  expect([work?.jobs.join(' '), work && nameOf(work).name]).toEqual([jobs, name]);
});

// “…” is stripped to nothing as an ending, so readWork returns before looking for jobs.
it.each(['', 'watch it', 'tell me', '…'])('finds nothing to do in “%s”', (text) => {
  expect(readWork(text)).toBeUndefined();
});

// Once “tell me” is gone, “how the project is going” starts like a clause, which marks it as a
// guess.
it.each(['tell me what nobody has taken care of', 'tell me how the project is going'])('only guesses what “%s” wants to know', (text) => {
  expect(readWork(text)?.isGuess).toBe(true);
});
