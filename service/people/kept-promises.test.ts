/*
 * Tables of sentences that fix how promises are sorted: kept by later words, merely said, taken
 * on, taken back, declined, left as an offer, or lapsed with their day. A row holds the arguments
 * and the result they must give. The rules behind it are mostly patterns over English wording, so
 * many rows come in near pairs, where a small change of words flips the result. Whoever widens a
 * pattern should expect its counterpart row to fail first.
 */
import { expect, it } from 'vitest';
import { isDeclined, isLeftOpen, isOnlySaid, isOver, isTakenBack, isTakenOn, keptBy } from './kept-promises.ts';

// A promise counts as kept in three ways: its deed and enough of its words come up as done,
// somebody says that the person rang or kept their word, or the thing is handed over in a text
// that holds the person's first name. “Here is the bill for the floor” fails because each word of
// “the floor plan” has to come up, and Ivo's message fails for want of “Marta”. “You’ll find” is
// turned into “attached” beforehand, as “’ll” would otherwise mark the sentence as not yet done.
it.each([
  ['I’ll call the ferry office today.', 'The ferry office has been called, all booked', true],
  ['I’ll order the tents tomorrow.', 'Good news. The tents are ordered.', true],
  ['I’ll ask the brewery for the benches by Friday.', 'I asked the brewery, the benches are coming.', true],
  ['I’ll send you the floor plan on Monday.', 'Hi Ada,\nthe floor plan is attached.\nMarta', true],
  ['I’ll forward you the letter from the council tomorrow.', 'As promised, the letter. Marta', true],
  ['I’ll bring you the seed potatoes.', 'Hello, you’ll find the seed potatoes below the stairs! Marta', true],
  ['I’ll send Ada the notes by Friday.', 'Here are my notes, sorry for the delay. Marta', true],
  ['I’ll send you the floor plan on Monday.', 'Here is the bill for the floor. Marta', false],
  ['I’ll send you the floor plan on Monday.', 'The floor plan isn’t ready, here is a sketch. Marta', false],
  ['I’ll send you the floor plan on Monday.', 'Have you got the floor plan? Marta', false],
  ['I’ll send you the floor plan on Monday.', 'Here is the floor plan. Ivo', false],
  ['I’ll send you the photos from the regatta.', 'Got the photos from Marta', true],
  ['I’ll ring you on Monday, before noon.', 'Lund rang, the boat is fine', true],
  ['You’ll have an answer from me on Thursday.', 'Marta found a room and kept her word', true],
  ['I’ll send you the floor plan on Monday.', 'Marta rang about the party', false],
  ['I’ll ring you on Monday, before noon.', 'Ivo rang', false],
  ['I’ll ring you on Monday, before noon.', 'Marta called off the party', false],
  ['I’ll ring you on Monday, before noon.', 'Tell me if Marta rang', false],
  ['I’ll call the ferry office today.', 'The ferry office hasn’t been called yet', false],
  ['I’ll call the ferry office today.', 'I’ll call the ferry office', false],
  ['I’ll call the ferry office today.', 'The ferry was late', false],
  ['I’ll send you the floor plan on Monday.', 'The floor plan is missing', false],
  ['I’ll call the ferry office today.', 'Has the ferry office been called?', false],
])('knows whether “%s” was kept by “%s”', (promise, later, isKept) => {
  // The later text is read once, and the function that comes back can judge many promises. The
  // full name matters: “Lund rang” is matched by the surname.
  expect(keptBy(later)(promise, 'Marta Lund')).toBe(isKept);
});

it.each([
  ['And I’ll carry you up the hills, Aron.', true],
  ['Then I’ll marry you both on the spot.', true],
  ['I’ll send you the maps.', false],
  ['I’ll call you on Friday.', false],
  ['I’ll bake you a cake for the party.', false],
  ['I’ll keep my fingers crossed for your driving test.', true],
  ['We’ll be thinking of you on Monday.', true],
  ['I’ll give Marta a hug from you.', true],
  ['I’ll raise a glass to your new roof.', true],
  ['I’ve got to feed my horse before I do anything else.', true],
  ['I’ve got to walk my dog first, he has waited all day.', true],
  ['I can’t sing, but I can clap.', true],
  ['I can’t come on Friday, but I’ll bring the chairs on Thursday.', false],
  ['I’ll keep the receipts for you.', false],
  ['I’ll give Marta the glasses back.', false],
  ['And I’m moving to Ghent on the first of May.', true],
  ['I’m flying to Crete on the third of April, with my mother.', true],
  ['I’m giving notice at the bakery in March.', true],
  ['I’m driving to Ghent on Friday, I can take you.', false],
  ['I’m going to do the announcing instead.', false],
  ['I’ll have to ask the warden.', true],
  ['I have to ring the warden anyway, I’ll ask him.', false],
  ['I can’t lift the piano, my back won’t have it.', true],
  ['Otherwise I’ll ask Bernd.', true],
  ['I can take the bus.', true],
  ['I can take the soup to your mother.', false],
  ['On Friday I’m judging the cake contest.', true],
  ['I’m baking the rolls for Friday.', false],
  ['I’m judging on Friday, I’ll bring the cups.', false],
  ['I’m putting down: two tents, one stove.', true],
  ['I’ll take the ferry.', true],
])('knows whether “%s” is only said', (promise, isSaid) => {
  expect(isOnlySaid(promise)).toBe(isSaid);
});

// Both halves are needed: the first sentence takes charge and the next one names a time. “A break”
// is no time, and broken chairs are nobody's task.
it.each([
  ['The chairs are on me.', 'Give me a fortnight.', true],
  ['The band I can ask.', 'Give me till Sunday.', true],
  ['The chairs are on me.', 'Give me a break.', false],
  ['The chairs are broken.', 'Give me a week.', false],
])('knows whether “%s” “%s” takes something on', (sentence, next, isPromise) => {
  expect(isTakenOn(sentence, next)).toBe(isPromise);
});

// The retraction must open one of the next two sentences. From there, either the promised day is
// named again, as Friday is, or a refusal follows within four sentences. “No, forget that” in the
// last row comes third, so it is about something else.
it.each([
  ['I’ll fetch your mother.', ['No, wait.', 'I can’t, I’m at work until six.'], true],
  ['I’ll fetch your mother.', ['I’ll bring cake, too.', 'Oh no, scrap that, the car’s at the garage.'], true],
  ['You’ll have the plan on Friday.', ['No, sorry, Friday is a holiday.', 'Monday.'], true],
  ['I’ll fetch your mother.', ['No, I don’t mind at all.'], false],
  ['I’ll fetch your mother.', ['She’s easy.', 'And the dog likes her.', 'No, forget that, he likes nobody.'], false],
])('knows whether “%s” is taken back at once by %j', (promise, next, isBack) => {
  expect(isTakenBack(promise, next)).toBe(isBack);
});

it.each([
  ['No, no, we have plenty.', true],
  ['You won’t, you’re the guest!', true],
  ['Don’t worry, there’s no hurry.', false],
  ['No problem.', false],
])('knows whether “%s” declines what somebody offers', (next, isUnwanted) => {
  expect(isDeclined(next)).toBe(isUnwanted);
});

it.each([
  ['I can lend you the drill.', 'Oh, thanks!', false],
  ['I can lend you the drill.', 'How old is it?', true],
  ['I can lend you the drill.', undefined, true],
  ['I can lend you the drill, I’ll bring it on Friday.', 'How old is it?', false],
])('knows whether “%s” is only an offer before “%s”', (promise, next, isOpen) => {
  expect(isLeftOpen(promise, next)).toBe(isOpen);
});

it('forgets what was for a day that is over', () => {
  // Without a zone the date is read as local time, which fits the local midnight that isOver
  // reckons with.
  const day = (date: string) => new Date(`${date}T10:00:00`).getTime() / 1000;
  const isOverOn = (promise: string, date: string) => isOver(promise, day('2027-04-05'), day(date));
  expect(['2027-04-05', '2027-04-06', '2027-04-07'].map((date) => isOverOn('I’ll call today.', date))).toEqual([false, true, true]);
  // “Tomorrow” gets one day more than “today”: said on the 5th, it ends as the 7th begins.
  expect(['2027-04-05', '2027-04-06', '2027-04-07'].map((date) => isOverOn('I’ll call tomorrow.', date))).toEqual([false, false, true]);
  // Without a relative day there is no end to reckon, so even weeks later it isn't over.
  expect(isOverOn('I’ll call the office.', '2027-05-01')).toBe(false);
});
