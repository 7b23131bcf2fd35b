import { expect, it } from 'vitest';
import { asItStands } from './later-words.ts';

it.each<[task: string, later: string[], now: string | undefined]>([
  ['call the vet on Monday', ['No wait, on Tuesday.'], 'call the vet on Tuesday'],
  ['call the vet on Monday', ['I mean tomorrow.'], 'call the vet tomorrow'],
  ['call the vet tomorrow', ['Or rather Friday, I’m busy.'], 'call the vet on Friday'],
  ['open the hall at seven', ['Sorry, at six thirty.'], 'open the hall at six thirty'],
  ['open the hall on Friday at 7:00', ['Hang on, at 6:30.'], 'open the hall on Friday at 6:30'],
  ['open the hall on Friday at seven', ['No wait, on Saturday at eight.'], 'open the hall on Saturday at eight'],
  ['call the vet tomorrow morning', ['Sorry, Friday afternoon.'], 'call the vet on Friday afternoon'],
  ['order three cakes', ['No wait, make it four cakes.'], 'order four cakes'],
  [
    'have the fence back up by next weekend',
    ['I’m busy.', 'Actually, not next weekend.', 'Saturday the 26th, then.'],
    'have the fence back up by Saturday the 26th',
  ],
  [
    'write to the parents tonight',
    ['Wait until I’ve talked to Paul, please.', 'Oh, right.', 'Tomorrow, then.'],
    'write to the parents tomorrow',
  ],
  ['order a ladder', ['We have one.', 'Scrap that.'], undefined],
  ['send me a list of the books', ['That’s it.', 'Then I don’t need that list.'], undefined],
  ['order forty chairs', ['No, make that sixty.'], 'order sixty chairs'],
  ['order 40 chairs', ['Sorry, 60.'], 'order 60 chairs'],
  ['call the designer on Monday', ['She’s away then.', 'I will call the designer on Thursday instead.'], 'call the designer on Thursday'],
  ['call the designer on Monday', ['Let’s do it tomorrow instead.'], 'call the designer tomorrow'],
  ['call the designer', ['Forget the call, Tom calls.'], undefined],
  ['send the old contract', ['I won’t need to send it.'], undefined],
  ['order two cakes on Monday', ['Scratch that, on Friday.'], 'order two cakes on Friday'],
  // What is about something else.
  ['order the plates for the cake', ['Forget the cake.'], 'order the plates for the cake'],
  ['call the designer', ['Don’t forget the call.'], 'call the designer'],
  [
    'call the designer on Monday',
    ['They offer us Thursday instead.', 'I will ring the bank on Friday instead.'],
    'call the designer on Monday',
  ],
  ['order forty chairs', ['Sorry, I have two meetings.'], 'order forty chairs'],
  ['order forty chairs', ['I mean, thirty of us are coming.'], 'order forty chairs'],
  ['call the designer on Monday', ['I’ll paint it on Friday instead.'], 'call the designer on Monday'],
  ['call the vet on Monday', ['I mean, it’s only a dog.', 'The shop is open on Friday.'], 'call the vet on Monday'],
  ['call the vet on Monday', ['Sorry, I have to go.', 'See you on Thursday.'], 'call the vet on Monday'],
])('"%s" after %j is "%s"', async (task, later, now) => {
  expect(await asItStands(task, later)).toBe(now);
  // Who looks again finds the same.
  if (now) expect(await asItStands(now, later)).toBe(now);
});
