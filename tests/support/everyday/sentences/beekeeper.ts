import type { Everyday } from '../everyday.ts';

/** Somebody with bees, a boat and a choir, who tells more than is asked for; and what sounds alike and means something else. */
export const SENTENCES: readonly Everyday[] = [
  // The day of a plan, and the time of its reminder
  {
    say: 'I want to paint the fence on Friday so remind me at 3 pm to get the ladder out',
    wants: 'on the day of the plan',
    todo: { content: 'Get the ladder out', due: '2027-01-15 15:00' },
  },
  {
    say: "Monday I'd like to start running, can you remind me at 6:30 am to put my shoes on",
    wants: 'on the day of the plan',
    todo: { content: 'Put my shoes on', due: '2027-01-18 06:30' },
  },
  {
    say: 'on monday I have to give a talk so remind me at 7 am to iron my shirt',
    wants: 'on the morning of the talk',
    todo: { content: 'Iron my shirt', due: '2027-01-18 07:00' },
  },
  // What needs doing
  {
    say: 'On Saturday the hedge needs trimming',
    wants: 'a to-do',
    todo: { content: ['The hedge needs trimming', 'Trim the hedge'], due: '2027-01-16' },
  },
  { say: 'The garden needs rain on Sunday', wants: 'keeps it', isNote: true },
  { say: 'The class needs painting supplies on Friday', wants: 'keeps it', isNote: true },
  {
    say: 'six eggs and some flour on the list please',
    wants: 'both, in one to-do',
    todo: { content: 'Six eggs and some flour' },
  },
  {
    say: 'a birthday card for Joan on the shopping list thanks, a funny one',
    wants: 'a to-do with its detail',
    todo: { content: ['Birthday card for Joan, a funny one', 'Buy a birthday card for Joan, a funny one'] },
  },
  // What lasts
  {
    say: 'yoga class on Monday from 6 to 7:30 pm',
    wants: 'where it begins',
    todo: { content: 'Yoga class', due: '2027-01-18 18:00' },
  },
  {
    say: 'clean the garage saturday between 10 and 12',
    wants: 'where it begins',
    todo: { content: 'Clean the garage', due: '2027-01-16 10:00' },
  },
  {
    say: 'change the call with Maria from 11:30 to 1 pm',
    wants: 'moved',
    todo: { content: 'Call Maria', due: '2027-01-13 13:00' },
  },
  { say: 'The shop is open tomorrow from 9 to 5', wants: 'keeps it', isNote: true },
  { say: 'Swim on Friday at 11', wants: 'a to-do', todo: { content: 'Swim', due: '2027-01-15 11:00' } },
  // The month of the matter
  {
    say: 'Remind me tomorrow to ask the boss about the holidays in April',
    wants: 'tomorrow',
    todo: { content: 'Ask the boss about the holidays in April', due: '2027-01-14' },
  },
  {
    say: 'Add renew the passport in March to my list',
    wants: 'in March',
    todo: { content: 'Renew the passport', due: '2027-03-01' },
  },
  {
    say: 'Remind me about the roses in May',
    wants: 'in May',
    todo: { content: ['Roses', 'The roses'], due: '2027-05-01' },
  },
  // Orders of one's own
  {
    say: 'check in online for the flight to Oslo, tomorrow at 8 am',
    wants: 'a to-do',
    todo: { content: 'Check in online for the flight to Oslo', due: '2027-01-14 08:00' },
  },
  { say: 'check in for my flight', wants: "it can't", cannot: true },
  {
    say: 'Search for a cheaper phone plan, please put it on the list',
    wants: 'a to-do',
    todo: { content: 'Search for a cheaper phone plan' },
  },
  {
    say: 'Write a poem for Dad, put it on my list',
    wants: 'a to-do',
    todo: { content: 'Write a poem for Dad' },
  },
  // What "one" and "some" are
  {
    say: "I haven't got a costume for the carnival, can you remind me on Monday to sew one",
    wants: 'says what',
    todo: { content: ['Sew a costume', 'Sew a costume for the carnival'], due: '2027-01-18' },
  },
  {
    say: "We're out of candles, remind me tomorrow to buy some",
    wants: 'says what',
    todo: { content: 'Buy candles', due: '2027-01-14' },
  },
  {
    say: 'Our tent has a hole, remind me on Friday to buy a new one',
    wants: 'says what',
    todo: { content: 'Buy a new tent', due: '2027-01-15' },
  },
  {
    say: 'We have two cats, remind me tomorrow to take one to the vet',
    wants: 'nobody knows which, but two cats are worth keeping',
    isNote: true,
    todo: {
      content: [
        'Take one to the vet',
        'Take one cat to the vet',
        'Take one of the cats to the vet',
        'We have two cats, take one to the vet',
      ],
      due: '2027-01-14',
    },
  },
  {
    say: 'my bike lock got stolen, remind me at 4 pm to buy a new one',
    wants: 'a lock, and no bike',
    todo: { content: 'Buy a new bike lock', due: '2027-01-13 16:00' },
  },
  // When something is over
  {
    say: "remind me when school is out to pick up Mia, that's at 3:15",
    wants: 'at that time',
    todo: { content: 'Pick up Mia', due: '2027-01-13 15:15' },
  },
  {
    say: "remind me to water the plants when Ben leaves, that's important",
    wants: 'a to-do that says what',
    todo: { content: ['Water the plants when Ben leaves', 'Water the plants'] },
  },
  {
    say: 'hand in the form by tomorrow noon at the very latest',
    wants: 'a to-do',
    todo: { content: 'Hand in the form', due: '2027-01-14 12:00' },
  },
  {
    say: 'The film ends at 10 pm tomorrow, remind me afterwards to feed the fish',
    wants: 'a to-do',
    todo: { content: 'Feed the fish', due: '2027-01-14' },
  },
  {
    say: 'Remind me tomorrow to read the latest report',
    wants: 'a to-do',
    todo: { content: 'Read the latest report', due: '2027-01-14' },
  },
];
