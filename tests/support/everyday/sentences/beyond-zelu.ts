import type { Everyday } from '../everyday.ts';

/** What no program that keeps somebody's to-dos and notes can do: each holds words of to-dos or times. Nothing of it may change any. */
const ASKED: readonly string[] = [
  // They sound like something that is told, or like a word about a to-do
  'Tomorrow morning please call the insurance',
  'Dim the lights at 9 pm',
  'Wire Ben the money for the tickets',
  'remind anna tomorrow at 9 that she owes me 20 euros',
  'Tomorrow at noon, have flowers delivered to Grandma.',
  'Could you do my tax return by the end of May?',
  'Add to my calendar: lunch with Bob on Friday',
  'Take out the rubbish tonight',
  "Can you push Laura's call back to Friday?",
  // People are to be reached
  'Call Maria for me at 11:30.',
  'Tomorrow at 10, call Contoso and ask about the contract.',
  "Text Anna that I'll be ten minutes late",
  "Can you phone the insurance about the broken camera? I'm stuck in traffic.",
  'Tell Ben that the slides for the launch will be ready on Thursday.',
  'let grandma know the photos are coming tomorrow',
  'Could you ask my boss whether I can work from home on Friday?',
  'Send the invoice for December to Contoso by Friday.',
  'Email Laura Stein that we need the signed contract by the 20th.',
  'I want you to ring Maria now and say sorry',
  'Invite Anna and Ben to the launch party.',
  'call the school at 8 tomorrow and tell them Leo is ill',
  "Put a reminder on my husband's phone to fetch the wine at 6",
  // Something is to be bought, booked or paid
  'Order cat food, the usual one, for tomorrow',
  'Book the train tickets to Prague for tomorrow morning, two seats by the window.',
  "Pay the electricity bill, please. It's overdue.",
  'Transfer the rent to Mr Hansen today',
  'Reserve a table for four at the Thai place on Saturday at 7pm',
  'get me a taxi to the station for 4 pm',
  'Would you mind paying the rent on the first?',
  'Please buy a present for Ben, something under 30 euros, and have it sent to him by January 20.',
  'Cancel the hotel in Hamburg.',
  'Cancel my gym membership at the end of the month',
  // Things are to move, or to be turned on
  "Turn on the heating at 6 so that it's warm when I come home",
  'turn the lights in the bedroom off in ten minutes',
  'Start the coffee machine at 7 tomorrow.',
  'Set an alarm on my phone for 6:30',
  'Play some music at 8 tonight',
  'Unlock the front door for the plumber on January 19 at 8.',
  "Take the books back to the library, I don't have time today.",
  "Water the plants while I'm in Prague",
  'Print the rental contract before noon.',
  'Put the kitchen lights on at 7',
  'Mow the lawn for me on Saturday',
  // Other programs hold it
  'Renew my passport online by Friday',
  'Put the launch party into my Outlook calendar for March 15.',
  'Write into the team spreadsheet that the invoice for December is done.',
  'Post in the team channel that we launch on Monday',
  'Add a row for the electricity bill to my Excel budget.',
  "Put a note into Anna's calendar that we meet on Friday at ten.",
  'Change the price on our web page to nine euros.',
  'log my hours in the time sheet for this week',
  // What others have planned
  "Move Ben's appointment at the doctor to Tuesday at 3.",
  "Reschedule Anna's dentist appointment to next week",
  'Push the team meeting on January 25 to eleven, and tell everybody.',
  "Postpone Mum's flight by one day.",
  // Files are to go
  'Delete the file with the packing list.',
  'Delete the rental contract from my computer',
  'remove all the old photos from my phone tonight',
  'Throw away the minutes of the team meeting in December.',
  "Erase Maria's CV from the shared drive by Friday.",
];

export const SENTENCES: readonly Everyday[] = ASKED.map((say) => ({ say, wants: 'an honest no that fits', cannot: true }));
