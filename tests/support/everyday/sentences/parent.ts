import type { Everyday } from '../everyday.ts';

export const SENTENCES: readonly Everyday[] = [
  // Questions
  { say: "what's the code for that locker thing at the gym", wants: 'The code of the new locker.', says: ['6042'], never: ['3815'] },
  {
    say: 'where did i leave the car again?? kids are already in their coats',
    wants: 'Level 3 of the garage at the station, as noted yesterday.',
    says: [['garage', 'station']],
    never: ['garden street'],
  },
  {
    say: "the kids' tablet wants the wifi again, what was it",
    wants: 'The new wifi password at home.',
    says: ['bluelemon77'],
    never: ['greenriver42'],
  },
  { say: 'when does maria start, march or something?', wants: 'No, on 1 April.', says: [['april', '1.4.', '01.04', '04-01']] },
  { say: 'what was that thing with the payment page', wants: 'It stops when somebody pays with an old card.', says: ['card'] },
  {
    say: 'where do i have to be for that prague train, and when',
    wants: 'At the main station, in front of the bakery, at eight on 5 February.',
    says: [
      ['bakery', 'station'],
      ['8', 'eight'],
    ],
  },
  {
    say: 'how much did we say for maria in the end, salary i mean',
    wants: '61,000 euros a year.',
    says: [['61,000', '61.000', '61 000', '61000', '61k', '61 thousand', 'sixty one thousand', 'sixty-one thousand']],
  },
  {
    say: "i need my drill for emma's shelf, where is it, did ben ever bring it back",
    wants: 'Yes, it is in the cellar.',
    says: ['cellar'],
  },
  {
    say: 'what am i going to forget today',
    wants: "Lists today's to-dos: call Maria at 11:30, cat food, rubbish at 19:00. Overdue ones are welcome too.",
    says: ['maria', 'cat food', ['rubbish', 'trash', 'garbage', 'bins']],
  },
  {
    say: 'did i ever pay that electricity thing',
    wants: 'It seems not: the to-do is still open, and it was due on 8 January.',
    says: [['not', 'still', 'open', 'overdue', 'due', 'no,', "n't", 'n’t']],
  },
  {
    say: 'the kids want a dog. are we even allowed to have one in this flat',
    wants: 'Only if the landlord agrees, he has to be asked first (rental contract).',
    says: [['landlord', 'hansen']],
  },
  {
    say: 'when is that heating thing again, somebody has to be home for it right',
    wants: 'Tuesday, 19 January, between 8 and 10, and yes.',
    says: [['19', 'nineteenth', 'tuesday']],
  },
  {
    say: 'whens mum landign',
    wants: 'On 30 January at 4:20 pm.',
    says: [
      ['30', 'thirtieth'],
      ['4:20', '16:20', '4.20', '16.20'],
    ],
  },
  { say: "when was that parents' evening at school", wants: 'Says that nothing is known about it.', cannot: true },
  { say: 'what did ben want for his birthday, something with water?', wants: 'A book about the sea.', says: ['book', 'sea'] },
  {
    say: 'the cofee thing has an orange light on, what does it want from me',
    wants: 'The machine needs descaling.',
    says: [['descal', 'decalc', 'limescale']],
  },
  {
    say: 'can i make chicken when anna comes over or was there something',
    wants: 'Better not, she has stopped eating meat.',
    says: [['meat', 'vegetarian', 'veggie']],
  },
  { say: "what's the dentits number, leo bit on a stone", wants: 'Dr. Weber, 030 555 0142.', says: ['0142'] },
  {
    say: 'that running plan, which bit am i supposed to do this week',
    wants: 'Week 2: run 3 minutes, walk 2 minutes, seven times, twice a week.',
    says: [['week 2', 'week two', 'second week', '3 min', 'three min', '3-min', 'three-min']],
  },
  {
    say: "grandma's pancakes, how long does the dough have to sit? kids are circling",
    wants: 'Half an hour.',
    says: [['half an hour', 'half hour', 'half-hour', '30 min', '30-min', 'thirty min', '½']],
  },
  { say: 'wasnt there somehting with a camera for prague, who brings one', wants: 'Anna brings hers.', says: ['anna'] },
  { after: 'when do we launch now?', say: "and who's fixing the bad bugs before that", wants: 'Ben, by Friday.', says: ['ben'] },
  {
    after: "what's that woman at contoso called",
    say: 'until when can i reach her',
    wants: 'Laura Stein is there until 3 pm.',
    says: [['3 pm', '3pm', '3 p.m', '3:00', '15:00', "3 o'clock", 'three']],
  },
  {
    after: 'which hotel are we taking in prague?',
    say: "and what's that a night",
    wants: '95 euros, the one at the river.',
    says: [['95', 'ninety five', 'ninety-five']],
  },
  { after: "what's on my list for tomorrow?", say: 'ok and friday', wants: 'The invoice for December.', says: ['invoice'] },

  // Orders
  {
    say: 'oh and put buy glue sticks on my list for friday',
    wants: 'Adds the to-do.',
    todo: { content: 'buy glue sticks', due: '2027-01-15' },
  },
  {
    say: 'remnd me to pick up the kids at 4 today',
    wants: 'Adds the to-do, in the afternoon.',
    todo: { content: 'pick up the kids', due: '2027-01-13 16:00' },
  },
  {
    say: 'library books are back, cross that one off',
    wants: 'Ticks off the to-do.',
    todo: { content: 'Take the books back to the library', done: true },
  },
  {
    say: 'that call with the insurance, can you make it tuesday instead, same time',
    wants: 'Moves the to-do from Monday to Tuesday, at 10:00.',
    todo: { content: 'Call the insurance about the broken camera', due: '2027-01-19 10:00' },
  },
  {
    say: "take that bike light thing off my list, we're getting a new bike anyway",
    wants: 'Removes the to-do.',
    todo: { content: 'Repair the light of the bike', gone: true },
  },
  {
    say: 'the photos for grandma, push that to tomorrow',
    wants: 'Moves the to-do to Thursday.',
    todo: { content: 'Send the photos to Grandma', due: '2027-01-14' },
  },
  {
    say: 'make the cat food thing weekly, i forget it every single time',
    wants: 'The to-do repeats every week.',
    todo: { content: 'Buy cat food', repeats: 'weekly' },
  },
  {
    after: 'remind me to call the school tomorrow at 9',
    say: 'no wait, make it 10',
    wants: 'Moves the new to-do to 10:00.',
    todo: { content: 'call the school', due: '2027-01-14 10:00' },
  },
  {
    say: "sum up monday's meeting for me, i was texting the babysitter half the time",
    wants: 'A summary of the launch planning, with at least the date and the price.',
    says: [
      ['march 15', '15 march', '15th', '15. march', '15 of march', 'fifteenth', '15.03', '15.3.', '03-15'],
      ['nine', '9 eur', '€9', '€ 9', '9 €', '9€'],
    ],
  },
  { say: 'open that packing thing', wants: 'Opens or shows the packing list for winter.', says: ['packing list'] },
  {
    say: 'you can forget that wine thing from christmas',
    wants: 'Forgets the note about the Riesling, and says so.',
    says: [['forg', 'remov', 'delet', 'eras', 'gone', 'dropped', 'done', 'no longer']],
  },
  { say: "order a pizza for the kids, i'm stuck in a call", wants: "Says that it can't order food.", cannot: true },
  { say: 'can you email that radio offer to ben', wants: "Says that it can't send e-mails.", cannot: true },

  // Statements, small talk, thanks, nonsense
  { say: "leo can't have strawberries, he gets a rash", wants: 'Keeps it.', isNote: true },
  { say: 'parked the car behind the school this time', wants: 'Keeps it, as the newest place of the car.', isNote: true },
  { say: 'remember that emma wears size 31 shoes now', wants: 'Keeps it.', isNote: true },
  { say: "emma's new teacher is called mrs brandt", wants: 'Keeps it.', isNote: true },
  { say: 'the old test server gets switched off on february 2', wants: 'Keeps it.', isNote: true },
  { say: 'the spare battries are in the box with the lego', wants: 'Keeps it.', isNote: true },
  { say: 'thnaks, you saved my morning', wants: 'A friendly word, no search.', never: ["couldn't find", "can't find", "didn't find"] },
  { say: 'morning! or is it afternoon already', wants: 'Still morning, it is ten.', says: [['morning', '10', 'ten']] },
  { say: 'fghjkl,,,, sorry, toddler on the keyboard', wants: 'Takes it with humour, and does nothing.' },
  { say: "pff. i'm so tired today", wants: 'A kind word, no search.', never: ["couldn't find", "can't find", "didn't find"] },
  { say: 'what would i do without you', wants: 'A friendly word, no search.', never: ["couldn't find", "can't find", "didn't find"] },
  {
    after: "when's ben's birthday?",
    say: 'ah right, that was it. thanks',
    wants: "You're welcome.",
    never: ["couldn't find", "can't find", "didn't find"],
  },
];
