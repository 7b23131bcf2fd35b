import { expect, it } from 'vitest';
import { correctAny } from './correct-lines.ts';

it.each([
  ['The street party is on 12 June. We named it Beanfest.', 'Beanfest is a week later, on 19 June', /19 June\. We named it Beanfest/],
  ['I don’t run any more.', 'Went out this morning and loved it. I run again', 'I run again'],
  ['I don’t eat bread any more', 'scrap what I told you about bread, I eat it again', ''],
  ['I teach yoga on Tuesday evenings', 'Have to fix a mistake: yoga is on Mondays, not Tuesdays', 'I teach yoga on Monday evenings'],
  ['The cleaner comes on Fridays', 'the cleaner swaps her days, from next month she comes on Wednesdays', ''],
  [
    'The boat goes into the water on 3 April. She’s called Puffin.',
    'Puffin can’t go in before 17 April',
    'Puffin can’t go in before 17 April',
  ],
  ['No calls before ten', 'calls before ten are fine again', 'Calls before ten are fine again'],
  ['My boss is called Petra', 'I’ve got a new boss, Jonas', 'I’ve got a new boss, Jonas'],
  ['Deadline for the grant is 31 March', 'grant deadline has been extended', 'Grant deadline has been extended'],
  ['I work for Fernhill as a designer', 'I’ve left Fernhill', 'I’ve left Fernhill'],
  ['My number is 555 018', 'that number was wrong', ''],
  ['My dog is called Rufus', 'Rufus died on Sunday', ''],
  ['No sugar for me since Easter, I sleep like a stone', 'Ate a whole cake, so the no sugar thing is over', ''],
  ['I own three hens and a bicycle', 'Two hens now', 'I own two hens and a bicycle'],
  ['I volunteer at the museum on Sundays', 'the museum doesn’t need me on Sundays any more', /doesn’t need me/],
  ['My sister is staying with us till March', 'my sister moved out yesterday', ''],
  ['We keep the bikes in the cellar', 'bikes are in the garden shed now', /garden shed/],
  ['I’m hosting the street party', 'Ben’s hosting the street party instead', /^Ben’s hosting/],
  ['I eat no gluten', 'the doctor says gluten’s fine for me', /fine for me$/],
  ['I work for Fernhill', 'Fernhill let me go on Friday', ''],
  ['Grandma’s party is on 2 May', 'grandma’s party is a day later', ''],
  // The wrong figure is named
  ['Once we have moved, I see nobody on Monday afternoons', 'my free afternoon is Tuesday, not Monday', /on Tuesday afternoons$/],
  ['The kitchen costs 4600 with the oven', 'small correction on the money, it’s 4300 not 4600', /costs 4300 with/],
  ['I’m allergic to penicillin', 'Got tested, I can have penicillin', ''],
  ['Nothing in the evenings, please', 'evenings are fine again', 'Evenings are fine again'],
  ['I teach yoga on Tuesdays', 'I don’t teach yoga on Tuesdays any more, so the review is on a Monday', /^I don’t teach yoga/],
  ['We have had the boat since 2014', 'we have had the boat since 2015, not 2014', 'We have had the boat since 2015'],
  ['My dentist is Dr Hale', 'I’ve changed dentist, Dr Moss is nicer', /changed dentist/],
])('lets go of “%s” after “%s”', (told, later, now) => {
  expect(correctAny([told], later, []).texts[0]).toEqual(typeof now === 'string' ? now : expect.stringMatching(now));
});

it.each([
  ['I teach yoga on Tuesday evenings', 'need a new yoga mat by Friday'],
  ['The cleaner comes on Fridays', 'the cleaner can’t come this Friday'],
  ['I don’t eat bread any more', 'the kids eat bread again'],
  ['My son is called Paul.', 'Paul moved back home'],
  ['I play the cello', 'my sister gave up the cello'],
  ['I sing in a choir', 'music for working, no singing please'],
  ['The code of the blue gate is 4712.', 'They changed the code of the red gate, 4713'],
  ['We need 40 chairs for the wedding', 'the chairs cost 3 euros each'],
  ['I have three kids', 'one of the kids isn’t well'],
  ['The plumber is called Finch', 'forget what I said about the plumber, I was just grumpy'],
  ['Dad’s shoe size is 43', 'Please forget Dad’s shoe size, no, sorry, forget the other thing, I was just grumpy'],
  ['I work from home on Mondays', 'I’m not home on Monday'],
  ['I see nobody on Monday afternoons', 'Mum’s afternoon is Tuesday, not Monday'],
  ['The kitchen costs 4600', 'it’s 4 chairs, not 6'],
  ['No calls before nine, that’s me dropping Ben off', 'Ben asked for a dog. I said no. He has been with us since May'],
  ['I volunteer at the food bank', 'the bank’s closed till Monday'],
  ['I play the piano', 'my sister plays the piano now, too'],
  ['My husband is a nurse', 'my husband is off on Friday'],
  ['My husband is a nurse', 'the nurse said no more salt'],
  ['I sing in a choir', 'the choir trip is cancelled'],
  // Both name the same part of a day, or the same place, and go on about something else
  ['I’m at the fair 2 to 5 May, so no calls in the mornings', 'a goose got into the shop this morning. we chased it out and it was fine'],
  ['No calls in the mornings', 'that was a fine morning'],
  ['I have the keys of the depot till June', 'the new girl got lost in the depot. she quit'],
  ['My mum never answers the phone', 'I’m a single mum, so it has to wait till six'],
  // Or the same everyday word
  ['I can’t take anything spicy', 'always tell me the truth, I can take it'],
  ['One step at a time, please', 'no more jazz, please'],
  ['I did my 500 hours of training in Porto', 'music for a party, 2 hours'],
  ['I’m deaf in my right ear', 'I’m rather deaf in the left ear'],
  ['I have two grandchildren', 'two are off sick'],
  ['I have arthritis in both hands', 'typing with one finger today, left hand'],
  ['I live in Porto', 'wanna live in a lighthouse so bad'],
  // Another number or day, of something else
  ['I’m 68 and have never owned a car', 'retired since 2019 and I still don’t own a car'],
  ['I work from home on Thursdays', 'I don’t work Thursdays, so let’s have the interview on a Monday'],
  ['I gave up smoking four years ago', 'my uncle gave up smoking at seventy-six'],
  ['I gave up smoking four years ago', 'I used to smoke 30 a day'],
  ['I drink six cups of tea a day', 'nine hours on the train, send tea'],
  ['I teach two or three classes a week', 'I taught classes for 9 hours'],
  ['I’ve got three dogs', 'the new neighbour is nice, she has five dogs'],
  ['im vegetarian', 'the trainee is a vegetarian now'],
  ['I’ve got a bad back', 'I’ve got a blister on the left'],
  ['Ida’s birthday is on 3 March', 'Ida has stopped eating meat'],
  // Both can be so
  ['I get headaches from cheap perfume', 'I get headaches from loud music'],
  ['I’m hopeless with maps', 'I’m hopeless with names'],
])('keeps “%s” after “%s”', (told, later) => {
  expect(correctAny([told], later, []).texts).toEqual([told]);
});
