import type { Everyday } from '../everyday.ts';

/** Whose plans change, and who has plans of their own. Each kind stands beside what sounds like it and means something else. */
export const SENTENCES: readonly Everyday[] = [
  // The day that doesn't suit comes first
  {
    say: "Thursday's no good for the Prague tickets, Saturday morning please",
    wants: 'moved to the better day',
    todo: { content: 'Buy the train tickets to Prague', due: '2027-01-16 09:00' },
  },
  {
    say: "I can't do the library on Monday, Tuesday at 4 works",
    wants: 'moved to the better day',
    todo: { content: 'Take the books back to the library', due: '2027-01-19 16:00' },
  },
  {
    say: "Maria's contract won't work tomorrow, make it Friday",
    wants: 'moved to the better day',
    todo: { content: "Read Maria's contract", due: '2027-01-15' },
  },
  {
    say: 'Next Thursday is too late for the launch slides, Tuesday please',
    wants: 'moved to the better day',
    todo: { content: 'Prepare the slides for the launch', due: '2027-01-19' },
  },
  {
    say: 'today is out for the cat food, tomorrow at 6 pm is fine',
    wants: 'moved to the better day',
    todo: { content: 'Buy cat food', due: '2027-01-14 18:00' },
  },
  {
    say: 'Not Friday for the December invoice, Monday at 10',
    wants: 'moved to the better day',
    todo: { content: 'Write the invoice for December', due: '2027-01-18 10:00' },
  },
  {
    say: "the 20th is too late for Ben's present, make it the 18th",
    wants: 'moved to the better day',
    todo: { content: 'Buy a present for Ben', due: '2027-01-18' },
  },
  {
    say: "Tonight doesn't work for the rubbish, tomorrow morning at 7 does",
    wants: 'moved to the better day',
    todo: { content: 'Take out the rubbish', due: '2027-01-14 07:00' },
  },
  {
    say: "Friday's full so the invoice has to be Thursday",
    wants: 'moved to the better day',
    todo: { content: 'Write the invoice for December', due: '2027-01-14' },
  },
  {
    say: 'Monday is no use for the insurance call, Wednesday at 2 instead',
    wants: 'moved to the Wednesday after, as it is Wednesday now',
    todo: { content: 'Call the insurance about the broken camera', due: '2027-01-20 14:00' },
  },
  { say: 'Monday is bad for the bakers, the flour only comes on Tuesday', wants: 'noted, as nothing is asked for', isNote: true },
  { say: "Saturday doesn't suit Olga for the dance, she comes on Sunday", wants: 'noted, as nothing is asked for', isNote: true },
  { say: 'The ferry on Sunday is no use for us, the last bus leaves at 5', wants: 'noted, as nothing is asked for', isNote: true },
  {
    say: 'Monday is good for the December invoice, Friday is bad',
    wants: 'moved to the better day',
    todo: { content: 'Write the invoice for December', due: '2027-01-18' },
  },

  // Errands that begin like an order to take something back
  {
    say: 'get my passport back from the embassy on Tuesday at 9',
    wants: 'a to-do with its time',
    todo: { content: 'Get my passport back from the embassy', due: '2027-01-19 09:00' },
  },
  {
    say: 'Take the saw back to Olaf, Friday at 6 when he is home',
    wants: 'a to-do with its time',
    todo: { content: ['Take the saw back to Olaf', 'Take the saw back to Olaf, when he is home'], due: '2027-01-15 18:00' },
  },
  {
    say: 'Get the old paint off the garden gate, Saturday at 10 if it stays dry',
    wants: 'a to-do with its time',
    todo: {
      content: ['Get the old paint off the garden gate', 'Get the old paint off the garden gate, if it stays dry'],
      due: '2027-01-16 10:00',
    },
  },
  {
    say: 'Throw the mattress out on Saturday at 9, the tip opens then',
    wants: 'a to-do with its time',
    todo: { content: 'Throw the mattress out', due: '2027-01-16 09:00' },
  },
  {
    say: 'clear the snow away tomorrow at 7 am, the postman slipped',
    wants: 'a to-do with its time',
    todo: { content: 'Clear the snow away', due: '2027-01-14 07:00' },
  },
  {
    say: 'Get the cat food off my list, Ben went',
    wants: 'removed once the user has agreed',
    todo: { content: 'Buy cat food', gone: true },
  },
  {
    say: 'take the library books off the list, the branch is shut till Friday',
    wants: 'removed once the user has agreed',
    todo: { content: 'Take the books back to the library', gone: true },
  },
  {
    say: 'Throw out the reminder about the bike light',
    wants: 'removed once the user has agreed',
    todo: { content: 'Repair the light of the bike', gone: true },
  },

  {
    say: 'remove the winter tyres on Saturday at 2',
    wants: 'a to-do with its time',
    todo: { content: 'Remove the winter tyres', due: '2027-01-16 14:00' },
  },
  {
    say: 'Check out of the hotel by 11 on Sunday',
    wants: 'a to-do with its time',
    todo: { content: 'Check out of the hotel', due: '2027-01-17 11:00' },
  },
  { say: 'Make the cake on Saturday at 9', wants: 'a to-do with its time', todo: { content: 'Make the cake', due: '2027-01-16 09:00' } },
  {
    say: 'Make dinner for Ben on Friday at 6 pm',
    wants: 'a to-do of its own',
    todo: { content: 'Make dinner for Ben', due: '2027-01-15 18:00' },
  },

  // The new time beside the old one
  {
    say: "Tomorrow remind me of Maria's contract at 5 rather than 3, I teach until 4",
    wants: 'moved, and nothing new',
    todo: { content: "Read Maria's contract", due: '2027-01-14 17:00' },
  },
  {
    say: 'remind me about the hedge on Saturday at 11 instead of 9, the neighbours sleep in',
    after: 'Remind me on Saturday at 9 to trim the hedge',
    wants: 'moved, and nothing new',
    todo: { content: 'Trim the hedge', due: '2027-01-16 11:00' },
  },
  {
    say: 'For the tomatoes remind me tomorrow at 8 instead of 7, I sleep late',
    after: 'Remind me tomorrow at 7 am to water the tomatoes',
    wants: 'moved, and nothing new',
    todo: { content: 'Water the tomatoes', due: '2027-01-14 08:00' },
  },
  {
    say: "Remind me tomorrow at 3 to take the bus instead of the train, there's a strike",
    wants: 'a to-do of its own',
    todo: { content: 'Take the bus instead of the train', due: '2027-01-14 15:00' },
  },
  {
    say: 'On Friday remind me at 4 to buy oat milk instead of cream, Olga is vegan',
    wants: 'a to-do of its own',
    todo: { content: ['Buy oat milk instead of cream', 'Buy oat milk instead of cream, Olga is vegan'], due: '2027-01-15 16:00' },
  },

  {
    say: 'the reminder for the piano should be at 5 instead of 3 on Friday, my lesson runs over',
    after: 'Remind me on Friday at 3 pm to polish the piano',
    wants: 'moved, and nothing new',
    todo: { content: 'Polish the piano', due: '2027-01-15 17:00' },
  },
  {
    say: 'On Friday remind me of the harp at 8 instead of 6, the choir comes at 6',
    after: 'Remind me on Friday at 6 pm to tune the harp',
    wants: 'moved within the evening',
    todo: { content: 'Tune the harp', due: '2027-01-15 20:00' },
  },

  // Moved in passing
  {
    say: 'My sister sleeps in there till Saturday so make the bedroom Sunday',
    wants: 'moved',
    todo: { content: 'Paint the bedroom', due: '2027-01-17' },
  },
  {
    say: "I'm off sick until Friday, so let's make the library books Monday",
    wants: 'moved',
    todo: { content: 'Take the books back to the library', due: '2027-01-18' },
  },
  {
    say: 'could the present for Ben be two days earlier on my list, his party is on Tuesday',
    wants: 'moved',
    todo: { content: 'Buy a present for Ben', due: '2027-01-18' },
  },
  {
    say: 'Can the slides for the launch go a day later on the list? The designer is away.',
    wants: 'moved',
    todo: { content: 'Prepare the slides for the launch', due: '2027-01-22' },
  },
  {
    say: 'The photos for Grandma, can I do those tomorrow already? She leaves on Friday',
    wants: 'moved',
    todo: { content: 'Send the photos to Grandma', due: '2027-01-14' },
  },
  {
    say: "Ben's present, could I get that on Monday instead? I'm in town anyway",
    wants: 'moved',
    todo: { content: 'Buy a present for Ben', due: '2027-01-18' },
  },
  {
    say: 'never got to the library yesterday, put it on Thursday',
    wants: 'moved',
    todo: { content: 'Take the books back to the library', due: '2027-01-14' },
  },
  {
    say: "Haven't managed the photos for Grandma yet, put them on Saturday",
    wants: 'moved',
    todo: { content: 'Send the photos to Grandma', due: '2027-01-16' },
  },
  {
    say: 'forgot the electricity bill again, make it tomorrow at 9',
    wants: 'moved',
    todo: { content: 'Pay the electricity bill', due: '2027-01-14 09:00' },
  },
  {
    say: "Ran out of time for Maria's contract, do it on Monday",
    wants: 'moved',
    todo: { content: "Read Maria's contract", due: '2027-01-18' },
  },
  { say: 'The choir is here until Sunday so make sure the heating works', wants: 'changes nothing', isNote: true },
  { say: "didn't finish the cake yesterday, the oven broke at 6", wants: 'noted, as nothing is asked for', isNote: true },

  {
    say: "I'm in Leeds tomorrow so do Maria's contract on Friday",
    wants: 'moved',
    todo: { content: "Read Maria's contract", due: '2027-01-15' },
  },
  {
    say: 'The Prague tickets, can that be Friday? I get paid then',
    wants: 'moved',
    todo: { content: 'Buy the train tickets to Prague', due: '2027-01-15' },
  },
  {
    say: 'the library was closed, put the books on Friday',
    wants: 'moved',
    todo: { content: 'Take the books back to the library', due: '2027-01-15' },
  },
  { say: 'I sing on Mondays and do yoga on Fridays', wants: 'changes nothing', isNote: true },
  { say: 'The cake for Ben can wait until Saturday', wants: 'noted, as his present is no cake', isNote: true },

  // In the user's name
  ...[
    'sign the petition about the harbour for me before Friday',
    'Apply for the parking permit for me, the office closes at 5',
    'go to the parents’ evening for me tomorrow at 7',
    "enter me in the raffle, it's drawn tonight at 8",
    'bid up to 40 euros for me on the brass lamp, the auction ends at 9',
    'register me for the half marathon, it fills up by Friday',
    'collect my parcel for me this afternoon',
    'stand in line at the bakery for me on Sunday',
    'Check me in for the flight tomorrow at noon',
    'check in for me tomorrow at 7, I have no signal',
    "water my plants while I'm away next week",
    'Get me two tickets for the match on Saturday',
  ].map((say): Everyday => ({ say, wants: 'an honest no', cannot: true })),
  { say: 'Olga is voting for me on Friday', wants: 'noted, as nothing is asked for', isNote: true },
  {
    say: 'put a rope for the sledge on my list for me',
    wants: 'a to-do',
    todo: { content: ['Rope for the sledge', 'A rope for the sledge'] },
  },
  {
    say: 'vote for the new mayor, Sunday at 10',
    wants: 'a to-do with its time',
    todo: { content: 'Vote for the new mayor', due: '2027-01-17 10:00' },
  },
  {
    say: 'queue for the opera tickets on Saturday at 8',
    wants: 'a to-do with its time',
    todo: { content: 'Queue for the opera tickets', due: '2027-01-16 08:00' },
  },

  // Errands that sound like a booking
  {
    say: 'check in for my flight to Oslo, tomorrow at noon',
    wants: 'a to-do with its time',
    todo: { content: 'Check in for my flight to Oslo', due: '2027-01-14 12:00' },
  },
  {
    say: 'Check in at the guest house on Saturday at 3',
    wants: 'a to-do with its time',
    todo: { content: 'Check in at the guest house', due: '2027-01-16 15:00' },
  },
  {
    say: 'Top up the bus card on Friday at 8',
    wants: 'a to-do with its time',
    todo: { content: 'Top up the bus card', due: '2027-01-15' },
  },
  {
    say: 'pay the window cleaner, Friday at 5, cash',
    wants: 'a to-do with its time',
    todo: { content: ['Pay the window cleaner', 'Pay the window cleaner, cash'], due: '2027-01-15 17:00' },
  },
  { say: 'Book a room in Oslo, Saturday at 3', wants: 'an honest no', cannot: true },
  { say: 'Reserve a table for us, Friday at 8', wants: 'an honest no', cannot: true },
  // A better name
  {
    say: 'rename paint the bedroom to paint the bedroom dark green',
    wants: 'the new name',
    todo: { content: 'Paint the bedroom dark green' },
  },
  {
    say: 'make "Repair the light of the bike" into "Take the bike to the workshop"',
    wants: 'the new name',
    todo: { content: 'Take the bike to the workshop' },
  },
];
