/*
 * Checks how a sentence is taken apart into the time at which a routine runs and the rest, which
 * says what to do. The first table holds texts with one clear time, the second those whose words
 * for a time fit no routine, and the tests after them cover texts without a time, hours that can
 * mean two things, and very long input. Of the outcome, when is the time that was understood,
 * unclear the words that couldn't be kept to, and choices the times among which somebody has to
 * pick. Expected times are given in words, as describeWhen puts them.
 */
import { expect, it } from 'vitest';
import { describeWhen, type When } from './plan.ts';
import { readTimes } from './read-times.ts';

/**
 * For listening, describeWhen gives nothing, so these words stand in. They are the user's own but
 * for “you”, which lets the test below turn them back into something that can be read.
 */
const describe = (when: When) => describeWhen(when) || 'While you listen';

// Each row holds the text, the time in words and what is left of the text. Where only a part of
// the day is named, a usual hour is filled in: 8:00 am for a morning, 4:00 pm for an afternoon,
// 7:00 pm for an evening, and an hour ahead for “before each meeting”. A bare hour is taken for
// the likelier half of the day, so “at 9” is 9:00 am but “Thursdays at 5” is 5:00 pm. Words that
// belong to the task stay in the rest, such as “at 5” in “fetch Emil at 5”.
it.each([
  ['Every weekday at 9 list my to-dos', 'Weekdays at 9:00 am', 'list my to-dos'],
  ['List my to-dos on Mondays and Thursdays at 8:30', 'Mondays and Thursdays at 8:30 am', 'List my to-dos'],
  ['Each morning tell me what is due', 'Every day at 8:00 am', 'tell me what is due'],
  ['Every morning at 6:30, list my to-dos', 'Every day at 6:30 am', 'list my to-dos'],
  ['every two hours remind me to drink', 'Every 2 hours', 'remind me to drink'],
  ['Every hour from 9 to 5 remind me to stretch', 'Every hour from 9:00 am to 5:00 pm', 'remind me to stretch'],
  ['On the first of every month remind me to pay the rent', 'On the 1st of each month at 8:00 am', 'remind me to pay the rent'],
  ['every month on the 15th and the last at noon', 'On the 15th and last day of each month at 12:00 pm', ''],
  ['after each meeting list the open questions', 'After each meeting', 'list the open questions'],
  ['When a meeting ends, list who promised what', 'After each meeting', 'list who promised what'],
  ['While I listen, note what is said about the budget', 'While you listen', 'note what is said about the budget'],
  ['Tell me when someone mentions the budget', 'While you listen', 'Tell me the budget'],
  ['Whenever the budget comes up, note it', 'While you listen', 'the budget comes up, note it'],
  ['Summarize every meeting', 'After each meeting', 'Summarize meeting'],
  ['Write a summary of each meeting', 'After each meeting', 'Write a summary'],
  ['While I listen, tell me when somebody mentions the deadline', 'While you listen', 'tell me the deadline'],
  ['Every Friday list what was promised during my meetings', 'Fridays at 8:00 am', 'list what was promised during my meetings'],
  ['Friday afternoons, sum up the week', 'Fridays at 4:00 pm', 'sum up the week'],
  ['Every evening at 8 remind me to call mum', 'Every day at 8:00 pm', 'remind me to call mum'],
  ['Give me a weekly summary', 'Mondays at 8:00 am', 'Give me a summary'],
  ['Thursdays at 5 remind me to send the weekly numbers', 'Thursdays at 5:00 pm', 'remind me to send the weekly numbers'],
  ['Give me a daily overview on Mondays', 'Mondays at 8:00 am', 'Give me a daily overview'],
  ['Mon-Fri 8am to-dos', 'Weekdays at 8:00 am', 'to-dos'],
  ['Every Wed and Fri at half past nine list decisions', 'Wednesdays and Fridays at 9:30 am', 'list decisions'],
  ['Every day at noon and at 6 pm list what is due', 'Every day at 12:00 pm and 6:00 pm', 'list what is due'],
  ['before each meeting tell me what was open', 'An hour before each meeting', 'tell me what was open'],
  ['Remind me at 9 every day to take my pills before breakfast', 'Every day at 9:00 am', 'Remind me to take my pills before breakfast'],
  [
    'every day except Sunday at 9 list to-dos',
    'Mondays, Tuesdays, Wednesdays, Thursdays, Fridays, and Saturdays at 9:00 am',
    'list to-dos',
  ],
  ['Every morning and evening remind me to take my pills', 'Every day at 8:00 am and 7:00 pm', 'remind me to take my pills'],
  ['Every morning and evening at 7 feed the cat', 'Every day at 7:00 am and 7:00 pm', 'feed the cat'],
  ['every morning at 7 and every evening at 9 feed the cat', 'Every day at 7:00 am and 9:00 pm', 'feed the cat'],
  ['Fridays 16.00 sum up my meetings', 'Fridays at 4:00 pm', 'sum up my meetings'],
  ['Every weekday at seven twenty remind me to leave', 'Weekdays at 7:20 am', 'remind me to leave'],
  ['Every weekday at lunchtime remind me to eat', 'Weekdays at 12:00 pm', 'remind me to eat'],
  ['Every 1st and 15th remind me to pay the staff', 'On the 1st and 15th of each month at 8:00 am', 'remind me to pay the staff'],
  ['Every day at 4 remind me to fetch Emil at 5', 'Every day at 4:00 pm', 'remind me to fetch Emil at 5'],
  ['Prepare me for every meeting', 'An hour before each meeting', 'Prepare me for meeting'],
  ['Every other Friday at 4 sum up my week', 'Every other Friday at 4:00 pm', 'sum up my week'],
  ['every two weeks on Thursday at 10 water the ferns', 'Every other Thursday at 10:00 am', 'water the ferns'],
  ['the first Monday of each month list decisions', 'On the first Monday of each month at 8:00 am', 'list decisions'],
  ['every 2nd and 4th Tuesday at noon bring cake', 'On the second and fourth Tuesday of each month at 12:00 pm', 'bring cake'],
  ['after each meeting with Anna list the promises', 'After each Anna meeting', 'list the promises'],
  ['after every back class: wipe the mats', 'After each back class', 'wipe the mats'],
  ['After every call ends, list the promises', 'After each meeting', 'list the promises'],
  ['After my lectures remind me to rest', 'After each lecture', 'remind me to rest'],
  ['ten minutes before each meeting tell me what was open', '10 minutes before each meeting', 'tell me what was open'],
  ['get me ready for my meetings half an hour before they start', '30 minutes before each meeting', 'get me ready for them'],
  ['Prepare me before each call with Dr. Patel', 'An hour before each Patel meeting', 'Prepare me'],
  ['Before I see a patient, brief me. Half an hour ahead is enough', '30 minutes before each patient meeting', 'brief me.'],
  ['Each evening at 7, Monday to Friday, sum up', 'Weekdays at 7:00 pm', 'sum up'],
  ['mon + thu 17:45 swimming bag', 'Mondays and Thursdays at 5:45 pm', 'swimming bag'],
  ['to-dos every morning 8', 'Every day at 8:00 am', 'to-dos'],
  ['8.20 every morning water the orchids', 'Every day at 8:20 am', 'water the orchids'],
  ['Every morning at 8, no wait, make that half past nine', 'Every day at 9:30 am', ''],
  ['Mon Wed Fri 21:00 stretch', 'Mondays, Wednesdays, and Fridays at 9:00 pm', 'stretch'],
  ['weekdays 10 to 6 every 2 hrs stretch', 'Weekdays every 2 hours from 10:00 am to 6:00 pm', 'stretch'],
  ['a quarter hour ahead of my calls brief me', '15 minutes before each meeting', 'brief me'],
  ['48 hours before each meeting brief me', '2 days before each meeting', 'brief me'],
  ['24 hours before each interview brief me', 'A day before each interview', 'brief me'],
  ['Half an hour before I meet anyone from outside the club, brief me', '30 minutes before each meeting', 'brief me'],
  ['15 minutes before a meeting with people from outside (police, press) brief me', '15 minutes before each meeting', 'brief me'],
  ['Mondays at 9, before the team meeting, list the open questions', 'Mondays at 9:00 am', 'list the open questions'],
])('reads “%s”', (text, when, rest) => {
  const read = readTimes(text);
  // Both are compared at once, so that a failure shows the time and the rest side by side. Where
  // no time was read, undefined stands in its place and the row fails without describeWhen being
  // called.
  expect([read.when && describe(read.when), read.rest]).toEqual([when, rest]);
  // What Zelu writes can be written back.
  expect(readTimes(when.replace('While you', 'While I')).when).toEqual(read.when);
});

// The second value is what the user is told wasn't understood, in their own words. Sometimes that
// is the whole phrase, sometimes only the part that doesn't fit: of “every day at 9 or 10” it is
// “or 10”. Pieces from several places are joined by a space, without the “and” between them.
// “Every Monday at 9 and every Friday at 4” fails because a plan keeps one list of weekdays and
// one of times, which couldn't say that 9 belongs to Monday alone.
it.each([
  ['Every Monday and every other Friday list decisions', 'Every Monday every other Friday'],
  ['before every important meeting brief me', 'before every important meeting'],
  ['While I listen, list the open questions every 20 minutes', 'every 20 minutes'],
  ['every 3 days remind me to water the plants', 'every 3 days'],
  ['every 5 hours remind me to drink', 'every 5 hours'],
  ['twice a day list my to-dos', 'twice a day'],
  ['Every Monday at 9 and every Friday at 4 list my to-dos', 'Every Monday at 9 every Friday at 4'],
  ['after each meeting on Fridays list the promises', 'after each meeting on Fridays'],
  ['Remind me to stretch every hour during work', 'during work'],
  ['every night at 9 New York time list my to-dos', 'New York time'],
  ['every month on a Tuesday at 9 list my to-dos', 'on a Tuesday'],
  ['every day in May at 9 list my to-dos', 'in May'],
  ['every day at 9 or 10 list my to-dos', 'or 10'],
  ['Remind me every day to look at 3 houses', 'at 3'],
  ['Every day at 25:00 list my to-dos', 'Every day at 25:00'],
  ['every second day at 9 list my to-dos', 'every second day'],
  ['at the end of every quarter list decisions', 'at the end of every quarter'],
  ['every weekday at 9, but not on holidays, list my to-dos', 'but not on holidays'],
  ['every day from 9 to 5 list my to-dos', 'from 9 to 5'],
  ['the evening of every Monday', 'evening of every Monday'],
  ['Give me a daily summary at night', 'at night'],
  ['List my to-dos every day before breakfast', 'before breakfast'],
  ['Every day at nine 31 remind me to stretch', '31'],
  ['Every day when I come home remind me to feed the cat', 'when I come home'],
  ['Every night before bed remind me to stretch', 'before bed'],
])('takes “%s” for no other time', (text, unclear) => {
  // A time or choices beside the unclear words would fail this too, since toEqual only overlooks
  // keys that are undefined. So a half-understood time can't slip through as a plan.
  expect(readTimes(text)).toEqual({ unclear, rest: expect.any(String) });
});

it('says nothing where none is named, and all that an hour can mean', () => {
  // “Tomorrow at 9” happens once and makes no routine, so it stays in the rest untouched, and
  // isn't called unclear either.
  for (const text of ['Keep an eye on Lisbon', 'Remind me tomorrow at 9 to call Anna', '']) expect(readTimes(text)).toEqual({ rest: text });
  // Neither half of the day is likelier for 6, so both come back, the morning first.
  expect(readTimes('Every day at 6 remind me to run').choices?.map(describe)).toEqual(['Every day at 6:00 am', 'Every day at 6:00 pm']);
  // To-dos are listed in the morning, but tablets are taken at both.
  expect(readTimes('Every day at 7 tablets').when).toBeDefined();
  // With true as the second argument, the reader no longer settles on one half of the day for 7
  // but offers both.
  expect(readTimes('Every day at 7 tablets', true).choices?.map(describe)).toEqual(['Every day at 7:00 am', 'Every day at 7:00 pm']);
});

// Only the time taken counts here, not what is read. The limit is shared by all the calls, the
// nine short texts and the long one.
it('holds up nobody with strange texts', () => {
  const started = performance.now();
  // A count with a fraction is rounded down by repeat: “every ” has 6 characters, so it is
  // repeated 83 times and makes 498. Each text comes close to 500 characters that way.
  for (const words of ['every ', 'on the first and ', 'Monday, ', 'at 9 and ', 'weekly on ', 'after my ', '1', ' ', 'from 9 to '])
    readTimes(words.repeat(500 / words.length));
  // This makes 100,000 characters. Going over the rest of the text again for each word would pass
  // the limit by far, so a change to how times are found must not bring that in.
  readTimes('every day '.repeat(10_000));
  expect(performance.now() - started).toBeLessThan(500);
});
