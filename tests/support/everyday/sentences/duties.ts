import type { Everyday } from '../everyday.ts';

/** What people have to do and only tell, what they put off, and days that they count. */
export const SENTENCES: readonly Everyday[] = [
  {
    say: "My nephew's costume has to get sewn by Thursday",
    wants: 'A to-do on Thursday, 14 January',
    todo: {
      content: ["sew my nephew's costume", "my nephew's costume has to get sewn", "get my nephew's costume sewn"],
      due: '2027-01-14',
    },
  },
  {
    say: "On the 19th at 7 pm I've got to feed Greta's parrot",
    wants: 'A to-do on 19 January at 19:00',
    todo: { content: "feed Greta's parrot", due: '2027-01-19 19:00' },
  },
  { say: "I'll have to defrost the fridge one of these days", wants: 'A to-do without a time', todo: { content: 'defrost the fridge' } },
  {
    say: "I won't get to the library before Thursday",
    wants: 'The to-do about the library books moves to Thursday',
    todo: { content: 'Take the books back to the library', due: '2027-01-14' },
  },
  {
    say: 'The launch slides will have to be Monday',
    wants: 'The to-do about the slides moves to Monday',
    todo: { content: 'Prepare the slides for the launch', due: '2027-01-18' },
  },
  {
    say: 'Aunt Olga arrives on the 26th and I have to make the guest bed on the 25th',
    wants: 'A to-do on 25 January. The 26th is when the aunt arrives',
    todo: { content: 'make the guest bed', due: '2027-01-25' },
  },
  {
    say: 'remind me to pay in the cheque at 1 the bank locks up at 2',
    wants: 'A to-do today at 13:00. 2 is when the bank closes',
    todo: { content: ['pay in the cheque', 'pay in the cheque, the bank locks up at 2'], due: '2027-01-13 13:00' },
  },
  {
    say: 'The fence wants painting and Saturday looks dry, so remind me',
    wants: 'A to-do on Saturday, 16 January',
    todo: { content: ['paint the fence', 'the fence wants painting'], due: '2027-01-16' },
  },
  {
    say: 'Parrot food. Sunday. Must get some.',
    wants: 'One to-do on Sunday, 17 January',
    todo: { content: ['parrot food', 'get parrot food', 'get some parrot food', 'buy parrot food'], due: '2027-01-17' },
  },
  {
    say: 'Damn, the aquarium! I must clean it on Sunday',
    wants: 'A to-do on Sunday, 17 January',
    todo: { content: 'clean the aquarium', due: '2027-01-17' },
  },
  {
    say: 'Remind me to bleed the radiators on the third Thursday of February',
    wants: 'A to-do on 18 February',
    todo: { content: 'bleed the radiators', due: '2027-02-18' },
  },
  {
    say: 'On the last Monday of this month, remind me to read the gas meter',
    wants: 'A to-do on 25 January',
    todo: { content: 'read the gas meter', due: '2027-01-25' },
  },
  {
    say: 'remind me to repot the basil Sunday after next',
    wants: 'A to-do on 24 January',
    todo: { content: 'repot the basil', due: '2027-01-24' },
  },
  {
    say: "Beginning Friday, I'm supposed to gargle each night at 10 pm",
    wants: 'A daily to-do at 22:00, first on Friday, 15 January',
    todo: { content: 'gargle', due: '2027-01-15 22:00', repeats: 'daily' },
  },
  {
    say: 'Could I get a nudge on Fridays to weigh the parrot?',
    wants: 'A weekly to-do, first on Friday, 15 January',
    todo: { content: 'weigh the parrot', due: '2027-01-15', repeats: 'weekly' },
  },
  {
    say: "An hour ahead of Friday's 7 pm play, remind me to charge the camera",
    wants: 'A to-do on Friday at 18:00',
    todo: { content: 'charge the camera', due: '2027-01-15 18:00' },
  },
  {
    say: 'Remind me to look for meteors at 3 tonight',
    wants: 'A to-do in the coming night, on 14 January at 3:00',
    todo: { content: 'look for meteors', due: '2027-01-14 03:00' },
  },
  {
    say: 'remind me at the start of next week to cancel the magazine',
    wants: 'A to-do on Monday, 18 January',
    todo: { content: 'cancel the magazine', due: '2027-01-18' },
  },
  {
    say: 'Launch slides: all ready since yesterday',
    wants: 'Ticks off the to-do about the slides',
    todo: { content: 'Prepare the slides for the launch', done: true },
  },
  {
    say: 'Grandma loved the photos I sent her',
    wants: 'Ticks off the to-do about the photos',
    todo: { content: 'Send the photos to Grandma', done: true },
  },
  {
    say: 'remind me after the lecture to charge my laptop',
    wants: 'A to-do without a time, and the question when to be reminded',
    todo: { content: ['charge my laptop', 'charge my laptop after the lecture'] },
  },
  { say: 'Add oil the hinges to my to-dos, whenever', wants: 'A to-do without a time', todo: { content: 'oil the hinges' } },
  {
    say: 'Remind me to unplug the iron at 11, for real this time',
    wants: 'A to-do today at 11:00',
    todo: { content: 'unplug the iron', due: '2027-01-13 11:00' },
  },
  {
    say: "I've got to pick up the kids' skates on Saturday",
    wants: 'what has to be done is a to-do',
    todo: { content: "pick up the kids' skates", due: '2027-01-16' },
  },
  {
    say: "We'll need to return the drill to Karl by the 20th",
    wants: 'what has to be done is a to-do',
    todo: { content: 'return the drill to Karl', due: '2027-01-20' },
  },
  {
    say: "Oh dear, I still have to write Grandad's card at some point",
    wants: 'what has to be done is a to-do',
    todo: { content: "write Grandad's card" },
  },
  {
    say: 'Every Sunday evening I have to wind the old clock',
    wants: 'what has to be done is a to-do',
    todo: { content: 'wind the old clock', due: '2027-01-17', repeats: 'weekly' },
  },
  { say: 'I must iron the tablecloths', wants: 'what has to be done is a to-do', todo: { content: 'iron the tablecloths' } },
  {
    say: 'The hall floor must be polished by Monday',
    wants: 'what has to be done is a to-do',
    todo: { content: ['the hall floor must be polished', 'polish the hall floor', 'get the hall floor polished'], due: '2027-01-18' },
  },
  {
    say: "I'm supposed to bring a salad to the club on Friday",
    wants: 'what has to be done is a to-do',
    todo: { content: 'bring a salad to the club', due: '2027-01-15' },
  },
  { say: 'My sister has to sew a costume by Thursday', wants: 'that is her duty', isNote: true },
  { say: 'I had to sew a costume on Monday', wants: 'that is over', isNote: true },
  { say: 'You have to be eighteen to join the diving club', wants: 'keeps it', isNote: true },
  { say: 'I have to wear glasses since last year', wants: 'keeps it', isNote: true },
  { say: "The cat food can't happen before tomorrow", wants: 'it moves', todo: { content: 'Buy cat food', due: '2027-01-14' } },
  {
    say: "I'll only manage the invoice on Sunday",
    wants: 'it moves',
    todo: { content: 'Write the invoice for December', due: '2027-01-17' },
  },
  {
    say: 'Too tired for the slides on the 21st, the 23rd then',
    wants: 'it moves',
    todo: { content: 'Prepare the slides for the launch', due: '2027-01-23' },
  },
  { say: "I'd sooner ring Maria at 4", wants: 'it moves', todo: { content: 'Call Maria', due: '2027-01-13 16:00' } },
  {
    say: 'The present for Ben has to wait until Saturday, my wallet is empty',
    wants: 'it moves',
    todo: { content: 'Buy a present for Ben', due: '2027-01-16' },
  },
  {
    say: "I can't get round to the library books until Friday",
    wants: 'it moves',
    todo: { content: 'Take the books back to the library', due: '2027-01-15' },
  },
  { say: "I won't get to Berlin before Thursday", wants: 'keeps it', isNote: true },
  { say: 'The launch party will be on Monday', wants: 'keeps it', isNote: true },
  { say: "The library won't open before Thursday", wants: 'keeps it', isNote: true },
  {
    say: 'My brother lands at 6 and I have to make the bed by 5',
    wants: 'only its own time counts',
    todo: { content: 'make the bed', due: '2027-01-13 17:00' },
  },
  {
    say: 'Remind me to hand in the essay at 3 the office shuts at 4',
    wants: 'only its own time counts',
    todo: { content: ['hand in the essay', 'hand in the essay, the office shuts at 4'], due: '2027-01-13 15:00' },
  },
  {
    say: 'The gutter needs clearing and Sunday stays dry, so remind me',
    wants: 'only its own time counts',
    todo: { content: ['clear the gutter', 'the gutter needs clearing'], due: '2027-01-17' },
  },
  {
    say: 'The inspector visits on the 22nd so I have to tidy the shed on the 21st',
    wants: 'only its own time counts',
    todo: { content: 'tidy the shed', due: '2027-01-21' },
  },
  {
    say: 'Remind me to fetch the cake tomorrow at 2 because the guests come at 3',
    wants: 'only its own time counts',
    todo: { content: 'fetch the cake', due: '2027-01-14 14:00' },
  },
  {
    say: 'We have visitors on Saturday and I need to buy wine on Friday',
    wants: 'only its own time counts',
    todo: { content: 'buy wine', due: '2027-01-15' },
  },
  {
    say: 'Remind me at 5 to tell Greta the film starts at 8',
    wants: 'the film is what Greta is to know',
    todo: { content: 'tell Greta the film starts at 8', due: '2027-01-13 17:00' },
  },
  {
    say: 'Light bulbs. Saturday. Need to buy some.',
    wants: 'one to-do',
    todo: { content: ['light bulbs', 'buy light bulbs', 'buy some light bulbs'], due: '2027-01-16' },
  },
  { say: 'Oh no, the hamster! I have to feed it at 6', wants: 'one to-do', todo: { content: 'feed the hamster', due: '2027-01-13 18:00' } },
  {
    say: 'Gosh, my bike! I need to pump it up tomorrow',
    wants: 'one to-do',
    todo: { content: ['pump my bike up', 'pump up my bike'], due: '2027-01-14' },
  },
  {
    say: 'On the second Tuesday in March remind me to prune the roses',
    wants: 'the day that is counted',
    todo: { content: 'prune the roses', due: '2027-03-09' },
  },
  {
    say: 'Remind me to send the form on the first Monday of next month',
    wants: 'the day that is counted',
    todo: { content: 'send the form', due: '2027-02-01' },
  },
  {
    say: 'remind me to ring the vicar two weeks on Friday',
    wants: 'the day that is counted',
    todo: { content: 'ring the vicar', due: '2027-01-29' },
  },
  {
    say: 'In two weeks on Monday remind me to renew the pass',
    wants: 'the day that is counted',
    todo: { content: 'renew the pass', due: '2027-01-25' },
  },
  {
    say: 'Remind me daily at 9 pm to stretch, starting tomorrow',
    wants: 'it begins on that day',
    todo: { content: 'stretch', due: '2027-01-14 21:00', repeats: 'daily' },
  },
  {
    say: 'Can I have a reminder on Mondays to air the cellar?',
    wants: 'it begins on that day',
    todo: { content: 'air the cellar', due: '2027-01-18', repeats: 'weekly' },
  },
  {
    say: 'Remind me on Tuesdays to polish the trumpet',
    wants: 'it begins on that day',
    todo: { content: 'polish the trumpet', due: '2027-01-19', repeats: 'weekly' },
  },
  {
    say: "Half an hour ahead of tomorrow's 3 pm lesson, remind me to tune the violin",
    wants: 'the time that is worked out',
    todo: { content: 'tune the violin', due: '2027-01-14 14:30' },
  },
  {
    say: 'Remind me to take the bread out at 1 tonight',
    wants: 'the time that is worked out',
    todo: { content: 'take the bread out', due: '2027-01-14 01:00' },
  },
  {
    say: 'remind me at the beginning of next week to call the roofer',
    wants: 'the time that is worked out',
    todo: { content: 'call the roofer', due: '2027-01-18' },
  },
  {
    say: 'Remind me after the weekend to pay the club',
    wants: 'the time that is worked out',
    todo: { content: 'pay the club', due: '2027-01-18' },
  },
  {
    say: 'Remind me before the weekend to buy charcoal',
    wants: 'the time that is worked out',
    todo: { content: 'buy charcoal', due: '2027-01-15' },
  },
  { say: 'Electricity bill: all settled', wants: 'it is done', todo: { content: 'Pay the electricity bill', done: true } },
  { say: 'Ben loved the present I got him', wants: 'it is done', todo: { content: 'Buy a present for Ben', done: true } },
  { say: 'Add sweep the attic to my list, no hurry at all', wants: 'only the task', todo: { content: 'sweep the attic' } },
  {
    say: 'Remind me to lock the shed at 9, really important',
    wants: 'only the task',
    todo: { content: 'lock the shed', due: '2027-01-13 21:00' },
  },
  { say: 'Remind me to feed the fish at 6 sharp', wants: 'only the task', todo: { content: 'feed the fish', due: '2027-01-13 18:00' } },
  { say: 'Remind me at 4 or so to water the ferns', wants: 'only the task', todo: { content: 'water the ferns', due: '2027-01-13 16:00' } },
  {
    say: "Remind me to call the dentist tomorrow at 10, don't let me skip it",
    wants: 'only the task',
    todo: { content: 'call the dentist', due: '2027-01-14 10:00' },
  },
];
