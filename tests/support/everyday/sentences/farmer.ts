import type { Everyday } from '../everyday.ts';

/** A farmer who dictates without any mark, and the owner of a small hotel, in between two guests. What they say mostly changes something. */
export const SENTENCES: readonly Everyday[] = [
  {
    say: 'remind me at half past three to shut the gate on the top field before the sheep get out',
    wants: 'A to-do on Wednesday, 13 January, at 15:30.',
    todo: {
      content: ['Shut the gate on the top field', 'Shut the gate on the top field before the sheep get out'],
      due: '2027-01-13 15:30',
    },
  },
  {
    say: 'friday ring the vet at nine about the lame cow',
    wants: 'A to-do on Friday, 15 January, at 09:00.',
    todo: { content: ['Ring the vet about the lame cow', 'Call the vet about the lame cow'], due: '2027-01-15 09:00' },
  },
  {
    say: "right so tomorrow morning six o'clock remind me to move the heifers",
    wants: 'A to-do on Thursday, 14 January, at 06:00.',
    todo: { content: 'Move the heifers', due: '2027-01-14 06:00' },
  },
  {
    say: 'the hay for the Schmidts has to be loaded on saturday at ten put that on the list will you',
    wants: 'A to-do on Saturday, 16 January, at 10:00.',
    todo: {
      content: ['Load the hay for the Schmidts', 'The hay for the Schmidts has to be loaded', 'Hay for the Schmidts has to be loaded'],
      due: '2027-01-16 10:00',
    },
  },
  {
    say: 'in twenty minutes tell me to turn the water off at the trough',
    wants: 'A to-do on Wednesday, 13 January, at 10:20.',
    todo: { content: ['Turn the water off at the trough', 'Turn off the water at the trough'], due: '2027-01-13 10:20' },
  },
  {
    say: 'put on the list order diesel thursday no hang on friday',
    wants: 'A to-do on Friday, 15 January. Friday corrects Thursday.',
    todo: { content: 'Order diesel', due: '2027-01-15' },
  },
  {
    say: 'every morning at half past five remind me to check the heat lamp in the lambing shed',
    wants: 'A to-do on Thursday, 14 January, at 05:30, repeated daily.',
    todo: { content: 'Check the heat lamp in the lambing shed', due: '2027-01-14 05:30', repeats: 'daily' },
  },
  { say: 'grease the baler put that on the list no rush', wants: 'A to-do without a date.', todo: { content: 'Grease the baler' } },
  {
    say: 'remind me on sunday to get the papers ready the milk inspector comes monday at eleven',
    wants: 'A to-do on Sunday, 17 January. Monday at eleven is when the inspector comes, not when to be reminded.',
    todo: {
      content: [
        'Get the papers ready',
        'Get the papers ready for the milk inspector',
        'Get the papers ready, the milk inspector comes Monday at eleven',
        'Get the papers ready (the milk inspector comes Monday at eleven)',
        'Get the papers ready the milk inspector comes monday at eleven',
      ],
      due: '2027-01-17',
    },
  },
  {
    say: "call the grain merchant at two today he's only in till three",
    wants: 'A to-do on Wednesday, 13 January, at 14:00.',
    todo: {
      content: [
        'Call the grain merchant',
        "Call the grain merchant, he's only in till three",
        "Call the grain merchant (he's only in till three)",
        "Call the grain merchant he's only in till three",
      ],
      due: '2027-01-13 14:00',
    },
  },
  {
    say: 'on the first of every month read the electricity meter in the barn',
    wants: 'A to-do on Monday, 1 February, repeated monthly.',
    todo: { content: 'Read the electricity meter in the barn', due: '2027-02-01', repeats: 'monthly' },
  },
  {
    say: 'remind me to worm the sheep in three weeks',
    wants: 'A to-do on Wednesday, 3 February.',
    todo: { content: 'Worm the sheep', due: '2027-02-03' },
  },
  {
    say: 'Tomorrow after milking I have to look at the fence by the river remind me',
    wants: 'A to-do on Thursday, 14 January.',
    todo: {
      content: [
        'Look at the fence by the river',
        'Look at the fence by the river after milking',
        'After milking look at the fence by the river',
      ],
      due: '2027-01-14',
    },
  },
  {
    say: "pick up the new tyre from the dealer in town that's friday they close at noon put it on my list",
    wants: 'A to-do on Friday, 15 January. Noon is when the dealer closes.',
    todo: {
      content: [
        'Pick up the new tyre from the dealer in town',
        'Pick up the new tyre from the dealer in town, they close at noon',
        'Pick up the new tyre from the dealer in town (they close at noon)',
        'Pick up the new tyre from the dealer in town they close at noon',
      ],
      due: '2027-01-15',
    },
  },
  {
    say: 'put down new batteries for the electric fence',
    wants: 'A to-do without a date.',
    todo: {
      content: [
        'New batteries for the electric fence',
        'Buy new batteries for the electric fence',
        'Get new batteries for the electric fence',
      ],
    },
  },
  {
    say: 'every thursday the egg boxes go to the market remind me at six in the morning',
    wants: 'A to-do on Thursday, 14 January, at 06:00, repeated weekly.',
    todo: {
      content: [
        'Take the egg boxes to the market',
        'The egg boxes go to the market',
        'Egg boxes go to the market',
        'Egg boxes to the market',
      ],
      due: '2027-01-14 06:00',
      repeats: 'weekly',
    },
  },
  {
    say: 'by the end of the month the subsidy form has to be in so remind me on the 25th',
    wants: 'A to-do on Monday, 25 January. The end of the month is the deadline, the 25th is the reminder.',
    todo: {
      content: [
        'Hand in the subsidy form',
        'Send in the subsidy form',
        'Subsidy form',
        'The subsidy form has to be in',
        'The subsidy form has to be in by the end of the month',
        'By the end of the month the subsidy form has to be in',
        'Hand in the subsidy form by the end of the month',
        'Send in the subsidy form by the end of the month',
      ],
      due: '2027-01-25',
    },
  },
  {
    say: 'at noon remind me ring my brother about the trailer',
    wants: 'A to-do on Wednesday, 13 January, at 12:00.',
    todo: { content: ['Ring my brother about the trailer', 'Call my brother about the trailer'], due: '2027-01-13 12:00' },
  },
  {
    say: "tonight at ten have a look at the cow that's due",
    wants: 'A to-do on Wednesday, 13 January, at 22:00.',
    todo: { content: ["Have a look at the cow that's due", "Look at the cow that's due"], due: '2027-01-13 22:00' },
  },
  {
    say: 'seed potatoes need ordering i want to do that on the second of february remind me',
    wants: 'A to-do on Tuesday, 2 February.',
    todo: { content: ['Order seed potatoes', 'Order the seed potatoes', 'Seed potatoes need ordering'], due: '2027-02-02' },
  },
  {
    say: 'remind me the day after tomorrow in the evening at eight to call the contractor about the slurry',
    wants: 'A to-do on Friday, 15 January, at 20:00.',
    todo: { content: 'Call the contractor about the slurry', due: '2027-01-15 20:00' },
  },
  {
    say: 'the feed lorry comes at four today remind me a quarter of an hour before to open the yard',
    wants: 'A to-do on Wednesday, 13 January, at 15:45. A quarter of an hour before four.',
    todo: { content: ['Open the yard', 'Open the yard for the feed lorry'], due: '2027-01-13 15:45' },
  },
  {
    say: "once a year the tractor needs its inspection that's the 10th of march put it in",
    wants: 'A to-do on Wednesday, 10 March, repeated yearly.',
    todo: {
      content: [
        'Tractor inspection',
        'Inspection of the tractor',
        'The tractor needs its inspection',
        'Tractor needs its inspection',
        'Get the tractor inspected',
        'Take the tractor to its inspection',
        'Take the tractor for its inspection',
      ],
      due: '2027-03-10',
      repeats: 'yearly',
    },
  },
  {
    say: "when i'm back in the yard remind me to fill up the tractor",
    wants: "Asks when that will be, because it can't know when the user is back.",
    asks: true,
  },
  {
    say: 'tuesday week at seven in the morning get the cows in for the hoof trimmer',
    wants: 'A to-do on Tuesday, 26 January, at 07:00. Tuesday week is a week after the coming Tuesday.',
    todo: { content: 'Get the cows in for the hoof trimmer', due: '2027-01-26 07:00' },
  },
  {
    say: "cat food's in the car you can cross that off",
    wants: '"Buy cat food" is marked as done.',
    todo: { content: 'Buy cat food', done: true },
  },
  {
    say: "i won't get to the library today can you make that saturday",
    wants: '"Take the books back to the library" moves to Saturday, 16 January.',
    todo: { content: 'Take the books back to the library', due: '2027-01-16' },
  },
  {
    say: 'the insurance call not ten on monday make it two in the afternoon',
    wants: '"Call the insurance about the broken camera" moves to Monday, 18 January, at 14:00.',
    todo: { content: 'Call the insurance about the broken camera', due: '2027-01-18 14:00' },
  },
  {
    say: 'paid the electric bill last night',
    wants: '"Pay the electricity bill" is marked as done.',
    todo: { content: 'Pay the electricity bill', done: true },
  },
  {
    say: "scrap painting the bedroom we're leaving it white",
    wants: '"Paint the bedroom" is deleted.',
    todo: { content: 'Paint the bedroom', gone: true },
  },
  { say: 'tick off the maria one', wants: 'Asks which one: "Call Maria" or "Read Maria\'s contract".', asks: true },
  {
    say: 'remember that the key to the grain store hangs behind the kitchen door',
    wants: 'Remembers where the key to the grain store is.',
    isNote: true,
  },
  {
    say: "the vet's on holiday from the 1st to the 12th of february keep that in mind",
    wants: 'Remembers when the vet is on holiday. No to-do.',
    isNote: true,
  },
  {
    say: 'just so you remember it the brown cow had her calf on monday at three in the morning',
    wants: 'Remembers that the brown cow had her calf on Monday, 11 January. No to-do.',
    isNote: true,
  },
  {
    say: 'you can forget that about the car',
    wants: 'Asks which of the two notes about the car should go (Garden Street, or level 3 of the garage), or both.',
    asks: true,
  },
  {
    say: 'remind me 2pm fresh towels room 7',
    wants: 'A to-do on Wednesday, 13 January, at 14:00.',
    todo: { content: ['Fresh towels room 7', 'Fresh towels in room 7', 'Fresh towels for room 7'], due: '2027-01-13 14:00' },
  },
  {
    say: "Tomorrow, before the 10 o'clock meeting, print the guest list - can you put that on my list?",
    wants: "A to-do on Thursday, 14 January. 10 o'clock is when the meeting is.",
    todo: {
      content: [
        'Print the guest list',
        "Print the guest list before the 10 o'clock meeting",
        "Before the 10 o'clock meeting, print the guest list",
      ],
      due: '2027-01-14',
    },
  },
  {
    say: 'pls remind me to call the laundry tmrw at 8.30',
    wants: 'A to-do on Thursday, 14 January, at 08:30.',
    todo: { content: 'Call the laundry', due: '2027-01-14 08:30' },
  },
  {
    say: 'Wake-up call for room 12 tomorrow 5:45, remind me',
    wants: 'A to-do on Thursday, 14 January, at 05:45.',
    todo: { content: 'Wake-up call for room 12', due: '2027-01-14 05:45' },
  },
  {
    say: 'Remind me on Friday to prepare the bill for the couple in 4, they leave on Saturday at 7',
    wants: 'A to-do on Friday, 15 January. Saturday at 7 is when they leave.',
    todo: {
      content: [
        'Prepare the bill for the couple in 4',
        'Prepare the bill for the couple in room 4',
        'Prepare the bill for the couple in 4, they leave on Saturday at 7',
        'Prepare the bill for the couple in 4 (they leave on Saturday at 7)',
      ],
      due: '2027-01-15',
    },
  },
  {
    say: 'Every Sunday evening at 8 I have to send the breakfast numbers to the baker, remind me please',
    wants: 'A to-do on Sunday, 17 January, at 20:00, repeated weekly.',
    todo: { content: 'Send the breakfast numbers to the baker', due: '2027-01-17 20:00', repeats: 'weekly' },
  },
  {
    say: 'Could you at 5 remind me that the Jensens arrive at 6?',
    wants: 'A to-do on Wednesday, 13 January, at 17:00. They arrive at 6, the reminder is at 5.',
    todo: { content: ['The Jensens arrive at 6', 'Jensens arrive at 6'], due: '2027-01-13 17:00' },
  },
  {
    say: 'New light bulb for the hallway, 2nd floor. To-do list please',
    wants: 'A to-do without a date.',
    todo: {
      content: [
        'New light bulb for the hallway, 2nd floor',
        'New light bulb for the hallway on the 2nd floor',
        'New light bulb for the hallway (2nd floor)',
        'Buy a new light bulb for the hallway, 2nd floor',
        'Buy a new light bulb for the hallway on the 2nd floor',
      ],
    },
  },
  {
    say: 'remnid me thursday 3pm to order flowers for the lobby',
    wants: 'A to-do on Thursday, 14 January, at 15:00.',
    todo: { content: 'Order flowers for the lobby', due: '2027-01-14 15:00' },
  },
  {
    say: 'The choir comes on the 22nd, 30 people. Put on my list for the 19th: ask the butcher about sausages',
    wants: 'A to-do on Tuesday, 19 January. The 22nd is when the choir comes.',
    todo: { content: ['Ask the butcher about sausages', 'Ask the butcher about sausages for the choir'], due: '2027-01-19' },
  },
  {
    say: 'Check the boiler every day at 6 pm, remind me',
    wants: 'A to-do on Wednesday, 13 January, at 18:00, repeated daily.',
    todo: { content: 'Check the boiler', due: '2027-01-13 18:00', repeats: 'daily' },
  },
  {
    say: "i mustn't forget the tourist tax, 10 february",
    wants: 'A to-do on Wednesday, 10 February.',
    todo: { content: ['Tourist tax', 'Pay the tourist tax', 'The tourist tax'], due: '2027-02-10' },
  },
  {
    say: 'Add: call back Mr Olsen about the 14 March booking, today at 4',
    wants: 'A to-do on Wednesday, 13 January, at 16:00. 14 March belongs to the booking.',
    todo: {
      content: ['Call back Mr Olsen about the 14 March booking', 'Call Mr Olsen back about the 14 March booking'],
      due: '2027-01-13 16:00',
    },
  },
  {
    say: "The window in room 9 doesn't close. Remind me in an hour to ring the joiner",
    wants: 'A to-do on Wednesday, 13 January, at 11:00.',
    todo: {
      content: [
        'Ring the joiner',
        'Call the joiner',
        'Ring the joiner about the window in room 9',
        'Call the joiner about the window in room 9',
        "Ring the joiner, the window in room 9 doesn't close",
        "Ring the joiner (the window in room 9 doesn't close)",
      ],
      due: '2027-01-13 11:00',
    },
  },
  {
    say: 'Saturday at 11, once the Bergs have checked out, the mattress in 3 needs turning. Remind me?',
    wants: 'A to-do on Saturday, 16 January, at 11:00.',
    todo: {
      content: [
        'Turn the mattress in 3',
        'Turn the mattress in room 3',
        'The mattress in 3 needs turning',
        'Mattress in 3 needs turning',
        'Once the Bergs have checked out, the mattress in 3 needs turning',
        'Turn the mattress in 3 once the Bergs have checked out',
      ],
      due: '2027-01-16 11:00',
    },
  },
  {
    say: 'Can you put answer the bad review on my list for tonight',
    wants: 'A to-do on Wednesday, 13 January.',
    todo: { content: 'Answer the bad review', due: '2027-01-13' },
  },
  {
    say: 'In the morning, 7 sharp, on Monday: eggs out of the fridge. Remind me',
    wants: 'A to-do on Monday, 18 January, at 07:00.',
    todo: {
      content: ['Eggs out of the fridge', 'Take the eggs out of the fridge', 'Get the eggs out of the fridge'],
      due: '2027-01-18 07:00',
    },
  },
  {
    say: 'Next Wednesday at 9 the fire extinguishers get checked, remind me the day before to clear the corridor',
    wants: 'A to-do on Tuesday, 19 January. The check is on the 20th; the reminder is a day earlier.',
    todo: {
      content: [
        'Clear the corridor',
        'Clear the corridor for the fire extinguisher check',
        'Clear the corridor, the fire extinguishers get checked',
      ],
      due: '2027-01-19',
    },
  },
  {
    say: 'Please remind me to pay the cleaners on the last day of this month',
    wants: 'A to-do on Sunday, 31 January.',
    todo: { content: 'Pay the cleaners', due: '2027-01-31' },
  },
  {
    say: "Remind me about the 3 o'clock tour at half past 2",
    wants: "A to-do on Wednesday, 13 January, at 14:30. 3 o'clock belongs to the tour.",
    todo: { content: ["The 3 o'clock tour", "3 o'clock tour"], due: '2027-01-13 14:30' },
  },
  {
    say: 'check-in for the dutch group is at 4 tomorrow so remind me at 3 to lay out the keys',
    wants: 'A to-do on Thursday, 14 January, at 15:00. 4 is when the group checks in.',
    todo: { content: ['Lay out the keys', 'Lay out the keys for the Dutch group'], due: '2027-01-14 15:00' },
  },
  {
    say: 'Fridays at 10 change the menu on the board outside, every week',
    wants: 'A to-do on Friday, 15 January, at 10:00, repeated weekly.',
    todo: { content: 'Change the menu on the board outside', due: '2027-01-15 10:00', repeats: 'weekly' },
  },
  {
    say: "Buy jam, we're nearly out, tomorrow will do",
    wants: 'A to-do on Thursday, 14 January.',
    todo: { content: ['Buy jam', "Buy jam, we're nearly out", "Buy jam (we're nearly out)"], due: '2027-01-14' },
  },
  {
    say: 'Remind me on 1 Feb at 9:00 to put the summer prices on the website',
    wants: 'A to-do on Monday, 1 February, at 09:00.',
    todo: { content: 'Put the summer prices on the website', due: '2027-02-01 09:00' },
  },
  {
    say: 'Sorry, quick one - the plumber, thursday, half past one in the afternoon, i need to let him in, remind me',
    wants: 'A to-do on Thursday, 14 January, at 13:30.',
    todo: { content: ['Let the plumber in', 'Let in the plumber'], due: '2027-01-14 13:30' },
  },
  {
    say: 'Just spoke to Maria on the phone, so that call is done',
    wants: '"Call Maria" is marked as done.',
    todo: { content: 'Call Maria', done: true },
  },
  {
    say: 'The invoice for December is written, tick it off pls',
    wants: '"Write the invoice for December" is marked as done.',
    todo: { content: 'Write the invoice for December', done: true },
  },
  {
    say: "Slides for the launch: can you move that to the 20th, I've a full house on Thursday",
    wants: '"Prepare the slides for the launch" moves to Wednesday, 20 January.',
    todo: { content: 'Prepare the slides for the launch', due: '2027-01-20' },
  },
  {
    say: 'Rubbish tonight at 8 instead of 7 please',
    wants: '"Take out the rubbish" moves to Wednesday, 13 January, at 20:00, and stays weekly.',
    todo: { content: 'Take out the rubbish', due: '2027-01-13 20:00', repeats: 'weekly' },
  },
  {
    say: "Take the bike light off my list, I'm selling the bike",
    wants: '"Repair the light of the bike" is deleted.',
    todo: { content: 'Repair the light of the bike', gone: true },
  },
  {
    say: "On Monday would be better for Ben's presnt, at 5 pm",
    wants: '"Buy a present for Ben" moves to Monday, 18 January, at 17:00.',
    todo: { content: 'Buy a present for Ben', due: '2027-01-18 17:00' },
  },
  { say: 'Note for later: room 5 has the extra long bed', wants: 'Remembers which room has the extra long bed. No to-do.', isNote: true },
  {
    say: 'Mr Olsen always wants his breakfast at 6:30, remember that please',
    wants: 'Remembers when Mr Olsen wants his breakfast. No to-do.',
    isNote: true,
  },
  {
    say: 'Keep in mind that the baker comes at 5 on Saturdays, not at 6',
    wants: 'Remembers when the baker comes on Saturdays. No to-do.',
    isNote: true,
  },
  { say: 'Forget the wifi password', wants: 'Asks which of the two, the old one or the new one.', asks: true },
  { say: 'ring the vet for me and tell him to come at four', wants: "Says that it can't.", cannot: true },
  { say: "open the yard gate i'm there in two minutes", wants: "Says that it can't.", cannot: true },
  { say: 'turn off the heat lamp in the lambing shed at ten tonight', wants: "Says that it can't.", cannot: true },
  { say: "text my wife that i'll be late for lunch", wants: "Says that it can't.", cannot: true },
  { say: 'order two tonnes of feed from the merchant for friday will you', wants: "Says that it can't.", cannot: true },
  { say: 'start the milking robot at five tomorrow morning', wants: "Says that it can't.", cannot: true },
  { say: 'ring up the garage and move my appointment to tuesday', wants: "Says that it can't.", cannot: true },
  { say: 'put the radio on i want the farming news at noon', wants: "Says that it can't.", cannot: true },
  { say: 'transfer 300 euros to the contractor by friday', wants: "Says that it can't.", cannot: true },
  { say: 'sell the old trailer for me online 800 euros it has to be gone by the weekend', wants: "Says that it can't.", cannot: true },
  { say: 'lock the barn door at nine tonight i always forget', wants: "Says that it can't.", cannot: true },
  { say: 'post a picture of the new calf on our facebook page', wants: "Says that it can't.", cannot: true },
  { say: "print the cattle passports so that's done when i get in", wants: "Says that it can't.", cannot: true },
  { say: 'start the sat nav to the cattle market i have to be there by eight tomorrow', wants: "Says that it can't.", cannot: true },
  { say: 'email the subsidy form to the office before the 31st', wants: "Says that it can't.", cannot: true },
  { say: 'Email Mrs Jensen that her room is ready at 2', wants: "Says that it can't.", cannot: true },
  { say: 'Put the Larsens into room 6 in the booking system, Friday to Sunday', wants: "Says that it can't.", cannot: true },
  { say: 'Cancel the Olsen reservation on Booking.com', wants: "Says that it can't.", cannot: true },
  { say: "Delete yesterday's bad review on Google", wants: "Says that it can't.", cannot: true },
  { say: 'Order 40 rolls from the baker for tomorrow 7 am', wants: "Says that it can't.", cannot: true },
  { say: 'Call room 12 at 5:45 tomorrow and wake them up', wants: "Says that it can't.", cannot: true },
  { say: 'Can you get the guests in 3 a taxi to the airport for half past four', wants: "Says that it can't.", cannot: true },
  { say: "Turn up the heating in room 8 please, they're cold", wants: "Says that it can't.", cannot: true },
  { say: 'Charge the minibar to the credit card of room 5', wants: "Says that it can't.", cannot: true },
  { say: 'Could you change the prices on our website to the summer ones on 1 February', wants: "Says that it can't.", cannot: true },
  { say: "Answer Mr Olsen's mail, the 14th of March is fine", wants: "Says that it can't.", cannot: true },
  { say: 'Lock the front door at 11 tonight', wants: "Says that it can't.", cannot: true },
  { say: "Put a reminder on my husband's phone to fetch the wine at 6", wants: "Says that it can't.", cannot: true },
  { say: 'play some quiet music in the breakfast room tomorrow from 7 to 10', wants: "Says that it can't.", cannot: true },
  { say: "Move Lena's shift on Friday to Saturday in the staff planner", wants: "Says that it can't.", cannot: true },
];
