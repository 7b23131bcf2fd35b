/*
 * Pins down when something told earlier gives way to a later message, and what then stands in its
 * place. insteadNow has three kinds of answer: a text that replaces the old one, an empty text
 * where the old one is gone without a successor, and undefined where both hold. The first table
 * covers the first two, the second table the third. The last table is about withFiguresOf, which
 * keeps the old sentence and changes only its figures. Mind the order of arguments: insteadNow
 * takes the older text first, withFiguresOf the later one.
 */
import { expect, it } from 'vitest';
import { withFiguresOf } from './days-and-numbers.ts';
import { insteadNow } from './outdated.ts';

// A third entry is needed where only part of the message replaces the old text. "Choir has moved"
// names no day and "it's Mondays from now on" no choir, so otherwiseIn has to compare the whole
// sentence. With the bins, the second part is enough by itself and "Annoying" is left out. For the
// regatta, REPORT cuts off "Anna called and". The school fair loses "in the hall" because
// insteadOfDay answers there: GONE_DAY finds the refused 12, and of the parts between commas the
// first about the fair with another date, the 19th, is taken.
it.each([
  ['I have choir on Tuesdays', 'Choir has moved, it’s Mondays from now on'],
  ['The dog gets her vaccination on 3 May at 9', 'The vet can only do the vaccination at 9:45'],
  ['The bike tour starts in Passau on Friday the 7th of May', 'We start the bike tour a day later, on the Saturday'],
  ['The bins go out on Wednesdays', 'Annoying, they now come for the bins on Fridays', 'They now come for the bins on Fridays'],
  ['My pottery class starts at 7', 'Pottery class doesn’t start until half past seven these days'],
  ['The spare key is behind the rain barrel', 'Put the spare key under the doormat, the barrel leaks'],
  ['Our chimney sweep is Mr Lindqvist', 'New chimney sweep! She’s called Petra Holm'],
  [
    'The orchestra rehearsal is on 14 May in the town hall',
    'So the orchestra called. Rehearsal is on the 15th',
    'Rehearsal is on the 15th',
  ],
  [
    'The alarm code at the bakery is 8080',
    'they changed the alarm code at the bakery, 9191',
    'They changed the alarm code at the bakery, 9191',
  ],
  ['The kayak rental costs 30 a day', 'The kayak rental wants 45 a day, robbery'],
  ['I’m allergic to penicillin', 'Doctor tested me, turns out I’m not allergic to penicillin', 'Turns out I’m not allergic to penicillin'],
  ['We meet in room 4', 'We meet in room 6 now'],
  ['My birthday is on 12 May.', 'Actually, my birthday is the 14th', 'My birthday is the 14th'],
  ['The regatta is on 10 July', 'Anna called and the regatta is the 11th, not the 10th', 'The regatta is the 11th, not the 10th'],
  ['The school fair is on 12 June', 'Forget the 12th. The fair is on 19 June now, in the hall', 'The fair is on 19 June now'],
  ['We’re moving on Saturday 8 May', 'The van is only free a week later, which kills the 8th for our move', ''],
  // Given up, whatever it is called by now
  ['I have choir on Tuesdays', 'No more choir for me, I quit', ''],
  ['I sing in a choir on Tuesdays', 'The choir’s off', ''],
  ['We keep an allotment by the canal', 'We handed the allotment back', ''],
  ['I’m standing for the parish council', 'I’ve pulled out of the parish council thing', ''],
  ['I’m buying a share in the boat', 'No to the boat. Too much money', ''],
  ['I have the keys to the church hall', 'Gave the church hall keys back', ''],
  ['We’re moving to Leeds in autumn', 'We’re staying put, Leeds can wait', ''],
  ['I’m training for a triathlon', 'Gave the triathlon a miss, my shoulder hurts', ''],
  ['I’m the new treasurer', 'Told them no to the treasurer thing after all', ''],
  ['I run the book club', 'Nadia runs the book club from now on', ''],
  ['I’m walking a marathon in May', 'My knee says no marathon this year', ''],
  ['My sister’s wedding is on 4 June', 'They’ve put the wedding off till autumn', ''],
  ['From April I water the allotment on Sundays', 'I’m not doing the allotment after all, my knee hurts', ''],
  ['I lead the scouts on Thursdays', 'We’ve given up the scouts', ''],
  ['We feed the goats on Sundays', 'We are not doing the goats any more', ''],
  ['Pudding has the vet on 12 March at 10', 'The vet has cancelled Pudding’s appointment', ''],
  ['I’m going to Norway in June', 'Norway’s off, we can’t afford it', ''],
  ['We’re going to a wedding in Leeds on 8 May', 'The wedding is off', ''],
  ['I play the cello in a quartet', 'Sold the cello to a student yesterday', ''],
  ['I sing in the church choir', 'left the choir last week', ''],
  ['I work Mondays and Thursdays', 'They have cut my hours, just Mondays for me now', ''],
  ['I teach on Mondays and Thursdays, so no calls then', 'I’m only teaching Mondays till my back is better', ''],
  ['I’m running for treasurer in June', 'I’m not running after all', ''],
  ['I’m running for treasurer in June', 'Forget the treasurer thing', ''],
  // True for a day only
  ['The allotment meeting is on the 20th at 5', 'The allotment meeting is today at 6', ''],
])('knows that “%s” no longer holds after “%s”', (told, later, now = later) => {
  // The default fills in the whole later message where a row has two entries. It would do so for a
  // written undefined as well, so a case where both texts hold can't stand in this table. An empty
  // text is no missing entry and is compared as it is: "just Mondays for me now" leaves one of the
  // two days told, and isOnFewerDays ends the old text without offering a new one.
  expect(insteadNow(told, later)).toBe(now);
});

it.each([
  ['We’re moving to Leeds in May', 'Rang Tom. He isn’t moving after all'],
  ['We’re moving on Saturday 8 May', 'Forget the 8th for the dentist'],
  ['Jonas has judo on Fridays', 'Bought a new judo suit for Jonas on Monday'],
  ['The orchestra rehearsal is on 14 May', 'Baking bread for the orchestra on Sunday'],
  ['The code of the red gate is 4711.', 'The code of the blue gate is 4712.'],
  ['The code of the blue gate is 4712.', 'They changed the code of the red gate, 4713'],
  ['I drink my coffee black', 'I had three coffees today, not good'],
  ['The beekeeping course costs 120 euros', 'Bought new swimming goggles, 25 euros'],
  ['Hugo’s passport is in the blue drawer', 'My passport is in the kitchen, not in the drawer'],
  ['Anna has choir on Tuesdays', 'Ben’s choir moved to Mondays'],
  ['I have choir on Tuesdays', 'Choir is on Monday this week'],
  ['I have choir on Tuesdays', 'When is choir now, on Monday?'],
  ['I have choir on Tuesdays', 'Remind me of choir on Mondays'],
  ['The bike tour starts on Friday at 9', 'The bike shop now opens at 10'],
  ['The orchestra rehearsal is at 18:00 in the town hall', 'The town hall now opens at 9'],
  ['I have choir on Tuesdays', 'Choir was great, we sang Bach'],
  ['My birthday is on 3 May', 'Her birthday is on 4 June'],
  ['My birthday is on 3 May', 'Anna’s birthday is on the 4th'],
  ['We meet in room 4', 'We meet in room 6 on Friday'],
  ['I wake up at 6', 'I wake up at 7 today'],
  ['The Thai place has lots of things without meat', 'Anna has stopped eating meat'],
  ['The door code of the office is 7391', 'I got a new locker at the gym, the code is 6042'],
  ['I work from home on Wednesdays', 'I work from home on Fridays'],
  ['The code is 4711', 'The code is now also 4712'],
  ['Pudding has the vet on 12 March at 10', 'The vet has cancelled Pudding’s insurance'],
  ['Pudding has the vet on 12 March at 10', 'The vet hasn’t cancelled Pudding’s appointment'],
  ['I water the allotment on Sundays', 'I’m not doing the allotment this weekend'],
  ['I water the allotment on Sundays', 'My sister is not doing the allotment after all'],
  ['We meet in room 4', 'We need 6 chairs in the room where we meet'],
  ['I’m going to Norway with Ben in June', 'Ben’s off, he’s ill'],
  ['I’m going to Norway in June', 'The ferry is off'],
  ['I sell violins', 'Sold the violin'],
  ['I lead the scouts on Thursdays', 'Left the scouts at the station'],
  ['I work Mondays and Thursdays', 'Only Mondays this week'],
  ['I work Mondays and Thursdays', 'The pool only opens on Mondays'],
  ['I grew up in Norway', 'Norway’s off, we can’t afford it'],
  ['I sing in a choir on Tuesdays', 'The choir’s off this week'],
  ['I work with the dentist in Hove', 'The dentist has called back'],
  ['I don’t eat cheese', 'Gave up cheese for good'],
  ['We have a cat and a dog', 'Gave the dog a bath'],
])('keeps “%s” after “%s”', (told, later) => {
  // An empty text would be wrong here, too: insteadByNow stops at the first answer that isn't
  // undefined, so it would end a fact that still holds.
  expect(insteadNow(told, later)).toBeUndefined();
});

// What the later message leaves open comes from the old sentence: "the 11th" after "4 March"
// becomes "11 March", and the recital keeps its "at 6". A weekday that belonged to the old date
// goes with it, so "Tuesday the 4th" becomes "the 5th" and not "Tuesday the 5th". The form stays
// that of the old sentence, as in "Thursdays are my day off". With 3 and 20 told, "It has 25"
// could mean either, and nothing is changed.
it.each([
  [
    'The boiler gets its service on 4 March, the cellar has to be empty',
    'the boiler’s the 11th',
    'The boiler gets its service on 11 March, the cellar has to be empty',
  ],
  ['Leni’s recital is on Tuesday the 4th at 6', 'Recital is on the 5th', 'Leni’s recital is on the 5th at 6'],
  ['The regatta is on the 9th.', 'It’s on 12 June', 'The regatta is on 12 June.'],
  ['The hall costs 80 an evening', 'they want 95 now', 'The hall costs 95 an evening'],
  ['Ida’s wedding 8 may, she’ll be 30', 'It’s the 9th not the 8th, a sunday', 'Ida’s wedding 9 may, she’ll be 30'],
  ['Tuesdays are my day off', 'My day off is Thursday now', 'Thursdays are my day off'],
  // Which date a Saturday is, or which of two numbers is meant, isn’t said
  ['The tour starts on Friday the 7th of May', 'We start on Saturday', undefined],
  ['Room 3 has 20 chairs', 'It has 25', undefined],
  ['The tuner is called Finch', 'It’s Fitch', undefined],
])('tells “%s” with the figures of “%s”', (told, later, right) => {
  // Here undefined is written out in the rows and compared as such, since `right` has no default.
  expect(withFiguresOf(later, told)).toBe(right);
});
