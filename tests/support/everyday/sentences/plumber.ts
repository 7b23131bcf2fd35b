import type { Everyday } from '../everyday.ts';

/** A plumber on the road and a student: dictated without a pause, or typed in small letters. */
export const SENTENCES: readonly Everyday[] = [
  {
    say: 'remind me at half past two to ring Mrs Brandt about the boiler',
    wants: 'A to-do today at 14:30.',
    todo: { content: ['ring Mrs Brandt about the boiler', 'call Mrs Brandt about the boiler'], due: '2027-01-13 14:30' },
  },
  {
    say: 'Okay so tomorrow at seven in the morning pick up the copper pipe from the wholesaler put that on my list',
    wants: 'A to-do tomorrow, Thursday, at 07:00.',
    todo: { content: ['pick up the copper pipe from the wholesaler', 'pick up copper pipe from the wholesaler'], due: '2027-01-14 07:00' },
  },
  {
    say: 'Could you on Friday remind me at nine that I have to bleed the radiators at the Hoffmanns',
    wants: 'A to-do on Friday, 15 January, at 09:00.',
    todo: { content: ['bleed the radiators at the Hoffmanns', "bleed the Hoffmanns' radiators"], due: '2027-01-15 09:00' },
  },
  {
    say: "I need to order a new cartridge for the mixer tap in Linden Street put it on the list for Monday because the shop's closed till then",
    wants: 'A to-do on Monday, 18 January, without a time.',
    todo: {
      content: [
        'order a new cartridge for the mixer tap in Linden Street',
        'order a cartridge for the mixer tap in Linden Street',
        'order new cartridge for the mixer tap in Linden Street',
      ],
      due: '2027-01-18',
    },
  },
  {
    say: 'every Friday at four remind me to wash the van',
    wants: 'A weekly to-do, Fridays at 16:00, first on 15 January.',
    todo: { content: ['wash the van'], due: '2027-01-15 16:00', repeats: 'weekly' },
  },
  {
    say: 'In twenty minutes remind me to turn the water back on at number 12',
    wants: 'A to-do today at 10:20.',
    todo: { content: ['turn the water back on at number 12', 'turn the water on again at number 12'], due: '2027-01-13 10:20' },
  },
  {
    say: "Remind me to confirm the two o'clock with Mr Yilmaz at one",
    wants: "A to-do today at 13:00; two o'clock is the appointment.",
    todo: {
      content: [
        "confirm the two o'clock with Mr Yilmaz",
        "confirm the 2 o'clock with Mr Yilmaz",
        "confirm the two o'clock appointment with Mr Yilmaz",
      ],
      due: '2027-01-13 13:00',
    },
  },
  {
    say: 'Put get more hemp and sealing paste on the list',
    wants: 'A to-do without a date.',
    todo: { content: ['get more hemp and sealing paste', 'buy more hemp and sealing paste', 'get hemp and sealing paste'] },
  },
  {
    say: 'on the first of every month remind me to send my hours to the tax lady',
    wants: 'A monthly to-do, first on 1 February.',
    todo: {
      content: ['send my hours to the tax lady', 'send the hours to the tax lady', 'send hours to the tax lady'],
      due: '2027-02-01',
      repeats: 'monthly',
    },
  },
  {
    say: "Next Tuesday I've got to be at the Schmidts at eight with the big drain snake remind me the evening before to load it",
    wants: 'A to-do on Monday, 18 January, in the evening. Tuesday at eight is the job itself.',
    todo: {
      content: [
        'load the big drain snake',
        'load the drain snake',
        'load the big drain snake for the Schmidts',
        'load the drain snake for the Schmidts',
      ],
      due: '2027-01-18',
    },
  },
  {
    say: 'Remind me tonight to charge the cordless drill',
    wants: 'A to-do today, in the evening.',
    todo: { content: ['charge the cordless drill'], due: '2027-01-13' },
  },
  {
    say: "The van's got to go for its inspection on the ninth of February at quarter past eight put that on my list",
    wants: 'A to-do on 9 February at 08:15.',
    todo: {
      content: [
        'van inspection',
        'take the van for its inspection',
        'take the van to its inspection',
        'take the van for inspection',
        'inspection of the van',
        'inspection for the van',
        "the van's inspection",
        'van has to go for its inspection',
      ],
      due: '2027-02-09 08:15',
    },
  },
  {
    say: 'a week from Friday remind me to read the water meter at the school',
    wants: 'A to-do on Friday, 22 January.',
    todo: { content: ['read the water meter at the school'], due: '2027-01-22' },
  },
  {
    say: 'Before I forget ring the landlord from Mill Road back today at five put that down',
    wants: 'A to-do today at 17:00.',
    todo: {
      content: [
        'ring the landlord from Mill Road back',
        'ring back the landlord from Mill Road',
        'call the landlord from Mill Road back',
        'call back the landlord from Mill Road',
      ],
      due: '2027-01-13 17:00',
    },
  },
  {
    say: 'On Saturday no wait on Sunday remind me to defrost the freezer',
    wants: 'A to-do on Sunday, 17 January.',
    todo: { content: ['defrost the freezer'], due: '2027-01-17' },
  },
  {
    say: "Remind me tomorrow to cancel the four o'clock at the physio",
    wants: "A to-do tomorrow, Thursday, without a time; four o'clock is the appointment.",
    todo: {
      content: [
        "cancel the four o'clock at the physio",
        "cancel the 4 o'clock at the physio",
        "cancel the four o'clock appointment at the physio",
        "cancel the 4 o'clock appointment at the physio",
      ],
      due: '2027-01-14',
    },
  },
  {
    say: "at noon eat something remind me please otherwise I'll skip it again",
    wants: 'A to-do today at 12:00.',
    todo: { content: ['eat something'], due: '2027-01-13 12:00' },
  },
  {
    say: 'Could you put new wellies on my list size 44',
    wants: 'A to-do without a date; 44 is the size.',
    todo: {
      content: [
        'new wellies size 44',
        'new wellies, size 44',
        'new wellies in size 44',
        'buy new wellies size 44',
        'buy new wellies, size 44',
        'buy new wellies in size 44',
        'new wellies (size 44)',
        'buy new wellies (size 44)',
      ],
    },
  },
  {
    say: "Mrs Kowalski's tap is dripping again put it on the list for tomorrow afternoon",
    wants: 'A to-do tomorrow, Thursday, in the afternoon.',
    todo: {
      content: [
        "Mrs Kowalski's dripping tap",
        "Mrs Kowalski's tap",
        "fix Mrs Kowalski's tap",
        "fix Mrs Kowalski's dripping tap",
        "repair Mrs Kowalski's tap",
        "repair Mrs Kowalski's dripping tap",
        "Mrs Kowalski's tap is dripping again",
        "Mrs Kowalski's tap is dripping",
      ],
      due: '2027-01-14',
    },
  },
  {
    say: 'remind me in three days to check if the wall at the Neumanns has dried',
    wants: 'A to-do on Saturday, 16 January.',
    todo: {
      content: [
        'check if the wall at the Neumanns has dried',
        'check whether the wall at the Neumanns has dried',
        "check if the Neumanns' wall has dried",
      ],
      due: '2027-01-16',
    },
  },
  {
    say: "Once a year on the second of November remind me to drain the garden tap at my mother's",
    wants: 'A yearly to-do, first on 2 November 2027.',
    todo: {
      content: ["drain the garden tap at my mother's", "drain the garden tap at mother's", "drain my mother's garden tap"],
      due: '2027-11-02',
      repeats: 'yearly',
    },
  },
  {
    say: 'Set a reminder for quarter to six pick up Lena from the station',
    wants: 'A to-do today at 17:45.',
    todo: { content: ['pick up Lena from the station', 'pick Lena up from the station'], due: '2027-01-13 17:45' },
  },
  {
    say: 'Each morning at half past six remind me to take my blood pressure tablet',
    wants: 'A daily to-do at 06:30, first tomorrow.',
    todo: {
      content: ['take my blood pressure tablet', 'take the blood pressure tablet', 'take blood pressure tablet'],
      due: '2027-01-14 06:30',
      repeats: 'daily',
    },
  },
  {
    say: 'I told Hoffmann he gets his quote by Friday so remind me Thursday at six in the evening to write it',
    wants: 'A to-do on Thursday, 14 January, at 18:00; Friday is only the reason.',
    todo: {
      content: [
        'write the quote for Hoffmann',
        "write Hoffmann's quote",
        'write the Hoffmann quote',
        'write Hoffmann his quote',
        'write a quote for Hoffmann',
      ],
      due: '2027-01-14 18:00',
    },
  },
  {
    say: 'On Monday remind me at ten past seven to take the ladder to Karl',
    wants: 'A to-do on Monday, 18 January, at 07:10.',
    todo: { content: ['take the ladder to Karl', 'take Karl the ladder'], due: '2027-01-18 07:10' },
  },
  {
    say: 'Remind me on the twenty fifth to ask Stefan for the money he owes me',
    wants: 'A to-do on 25 January.',
    todo: {
      content: ['ask Stefan for the money he owes me', 'ask Stefan for the money', 'ask Stefan for the money he owes you'],
      due: '2027-01-25',
    },
  },
  {
    say: 'Tomorow before I start work remind me to put the wet vac in the van',
    wants: 'A to-do tomorrow, Thursday, early in the day.',
    todo: { content: ['put the wet vac in the van', 'put the wet vac into the van'], due: '2027-01-14' },
  },
  {
    say: "Put on the list call the chimney sweep he's only there in the mornings so Friday at nine",
    wants: 'A to-do on Friday, 15 January, at 09:00.',
    todo: { content: ['call the chimney sweep', 'ring the chimney sweep'], due: '2027-01-15 09:00' },
  },
  {
    say: 'New one for the list replace the washers in the guest toilet',
    wants: 'A to-do without a date.',
    todo: { content: ['replace the washers in the guest toilet'] },
  },
  {
    say: "Remind me one hour from now to move the van I'm parked on the pavement",
    wants: 'A to-do today at 11:00.',
    todo: { content: ['move the van'], due: '2027-01-13 11:00' },
  },
  {
    say: "Remind me to buy flowers at five it's our wedding anniversary",
    wants: 'A to-do today at 17:00.',
    todo: {
      content: ['buy flowers', 'buy flowers for our wedding anniversary', 'buy flowers for the wedding anniversary'],
      due: '2027-01-13 17:00',
    },
  },
  {
    say: 'The pressure test at the new building is on the twenty eighth at one in the afternoon can you put it on my list',
    wants: 'A to-do on 28 January at 13:00.',
    todo: {
      content: ['pressure test at the new building', 'the pressure test at the new building', 'do the pressure test at the new building'],
      due: '2027-01-28 13:00',
    },
  },
  {
    say: 'can u remind me to hand in my essay on monday at noon',
    wants: 'A to-do on Monday, 18 January, at 12:00.',
    todo: { content: ['hand in my essay', 'hand in the essay', 'hand in essay'], due: '2027-01-18 12:00' },
  },
  {
    say: 'tmrw 9am print lab report',
    wants: 'A to-do tomorrow, Thursday, at 09:00.',
    todo: { content: ['print lab report', 'print the lab report', 'print my lab report'], due: '2027-01-14 09:00' },
  },
  {
    say: 'remind me every sunday evening to call oma',
    wants: 'A weekly to-do on Sundays, in the evening, first on 17 January.',
    todo: { content: ['call Oma', 'ring Oma'], due: '2027-01-17', repeats: 'weekly' },
  },
  {
    say: 'the seminar is in room 204 now, remind me thursday 1pm to tell jule',
    wants: 'A to-do on Thursday, 14 January, at 13:00.',
    todo: {
      content: [
        'tell Jule',
        'tell Jule that the seminar is in room 204',
        'tell Jule that the seminar is in room 204 now',
        'tell Jule the seminar is in room 204',
        'tell Jule the seminar is in room 204 now',
        'tell Jule about the new seminar room',
        'tell Jule about the seminar room',
        'tell Jule about the new room',
      ],
      due: '2027-01-14 13:00',
    },
  },
  {
    say: 'buy tickets for the saturday concert, put that on my list pls',
    wants: 'A to-do without a date; Saturday is when the concert is.',
    todo: { content: ['buy tickets for the Saturday concert', 'buy tickets for the concert on Saturday'] },
  },
  {
    say: 'on friday could you remind me at 8 to take my gym shoes',
    wants: 'A to-do on Friday, 15 January, at 08:00.',
    todo: { content: ['take my gym shoes', 'take the gym shoes', 'take gym shoes'], due: '2027-01-15 08:00' },
  },
  {
    say: 'i have to register for the exam by 31 january, remind me a week before',
    wants: 'A to-do on 24 January.',
    todo: { content: ['register for the exam', 'register for the exam by 31 January'], due: '2027-01-24' },
  },
  {
    say: 'eye doctor feb 11 at 15:20, add it',
    wants: 'A to-do on 11 February at 15:20.',
    todo: { content: ['eye doctor', 'eye doctor appointment', 'go to the eye doctor'], due: '2027-02-11 15:20' },
  },
  {
    say: 'every day water the chili seeds, 8 pm',
    wants: 'A daily to-do at 20:00, first today.',
    todo: { content: ['water the chili seeds'], due: '2027-01-13 20:00', repeats: 'daily' },
  },
  {
    say: 'remidn me tomorrow evening to wash my black jeans',
    wants: 'A to-do tomorrow, Thursday, in the evening.',
    todo: { content: ['wash my black jeans', 'wash the black jeans', 'wash black jeans'], due: '2027-01-14' },
  },
  {
    say: "need to ask prof adler about my thesis topic after the 10 o'clock lecture on tuesday, add it",
    wants: 'A to-do on Tuesday, 19 January; ten is when the lecture begins, not when to be reminded.',
    todo: {
      content: [
        'ask Prof Adler about my thesis topic',
        'ask Prof Adler about the thesis topic',
        "ask Prof Adler about my thesis topic after the 10 o'clock lecture",
        "ask Prof Adler about the thesis topic after the 10 o'clock lecture",
      ],
      due: '2027-01-19',
    },
  },
  { say: 'add oat milk to my list', wants: 'A to-do without a date.', todo: { content: ['oat milk', 'buy oat milk', 'get oat milk'] } },
  {
    say: '15 feb cancel my gym trial, remind me, otherwise they charge me 40 euros',
    wants: 'A to-do on 15 February.',
    todo: { content: ['cancel my gym trial', 'cancel the gym trial', 'cancel gym trial'], due: '2027-02-15' },
  },
  {
    say: 'in half an hour take the bread out of the oven!!',
    wants: 'A to-do today at 10:30.',
    todo: { content: ['take the bread out of the oven'], due: '2027-01-13 10:30' },
  },
  {
    say: 'milas birthday is on the 27th. remind me the day before to bake a cake',
    isNote: true,
    wants: 'A to-do on 26 January.',
    todo: {
      content: [
        'bake a cake',
        'bake a cake for Mila',
        "bake a cake for Mila's birthday",
        "bake Mila's birthday cake",
        'bake Mila a cake',
        'bake a birthday cake for Mila',
      ],
      due: '2027-01-26',
    },
  },
  {
    say: 'at 22:00 remind me to put my laptop away and sleep',
    wants: 'A to-do today at 22:00.',
    todo: {
      content: ['put my laptop away and sleep', 'put the laptop away and sleep', 'put laptop away and sleep'],
      due: '2027-01-13 22:00',
    },
  },
  {
    say: 'could you put the psychology reading on my list for saturday',
    wants: 'A to-do on Saturday, 16 January.',
    todo: { content: ['psychology reading', 'the psychology reading', 'do the psychology reading'], due: '2027-01-16' },
  },
  {
    say: "remind me 10 minutes before my 3 o'clock call to find my headphones",
    wants: 'A to-do today at 14:50.',
    todo: {
      content: [
        'find my headphones',
        'find the headphones',
        'find headphones',
        "find my headphones for the 3 o'clock call",
        "find my headphones for my 3 o'clock call",
      ],
      due: '2027-01-13 14:50',
    },
  },
  {
    say: 'remind me every year on march 19 that its dads birthday',
    wants: 'A yearly to-do, first on 19 March 2027.',
    todo: { content: ["Dad's birthday", "it's Dad's birthday"], due: '2027-03-19', repeats: 'yearly' },
  },
  {
    say: 'pay jule back 12 euros tomorrow, put it on the list',
    wants: 'A to-do tomorrow, Thursday.',
    todo: {
      content: ['pay Jule back 12 euros', 'pay Jule back the 12 euros', 'pay back Jule 12 euros', 'pay Jule 12 euros back'],
      due: '2027-01-14',
    },
  },
  {
    say: 'remind me on wednesday next week at 5 to pick up the parcel from the neighbours',
    wants: 'A to-do on Wednesday, 20 January, at 17:00.',
    todo: { content: ['pick up the parcel from the neighbours', 'pick the parcel up from the neighbours'], due: '2027-01-20 17:00' },
  },
  {
    say: 'put finish handout for the 9 am presentation on my list for tomorrow night',
    wants: 'A to-do tomorrow, Thursday, in the evening; 9 am belongs to the presentation.',
    todo: { content: ['finish handout for the 9 am presentation', 'finish the handout for the 9 am presentation'], due: '2027-01-14' },
  },
  {
    say: 'going running with jule on saturday at 11, remind me an hour earlier',
    wants: 'A to-do on Saturday, 16 January, at 10:00.',
    todo: {
      content: [
        'go running with Jule',
        'going running with Jule',
        'running with Jule',
        'run with Jule',
        'go running with Jule at 11',
        'running with Jule at 11',
      ],
      due: '2027-01-16 10:00',
    },
  },
  {
    say: 'remind me to renew my student card, deadline is end of february so lets say the 22nd of feb',
    wants: 'A to-do on 22 February.',
    todo: { content: ['renew my student card', 'renew the student card', 'renew student card'], due: '2027-02-22' },
  },
  {
    say: 'my train leaves at 17:42 on fryday, remind me at 5 to leave the house',
    wants: 'A to-do on Friday, 15 January, at 17:00.',
    todo: { content: ['leave the house', 'leave the house for the train', 'leave the house for my train'], due: '2027-01-15 17:00' },
  },
  {
    say: 'every month on the 15th transfer my half of the internet bill to jule',
    wants: 'A monthly to-do, first on 15 January.',
    todo: {
      content: ['transfer my half of the internet bill to Jule', 'transfer half of the internet bill to Jule'],
      due: '2027-01-15',
      repeats: 'monthly',
    },
  },
  { say: 'can you remind me later to text nora', wants: 'Asks when; “later” could be any time.', asks: true },
  {
    say: 'remind me about the student loan form, thursday morning, like 8:30',
    wants: 'A to-do on Thursday, 14 January, at 08:30.',
    todo: {
      content: ['student loan form', 'the student loan form', 'fill in the student loan form', 'do the student loan form'],
      due: '2027-01-14 08:30',
    },
  },
  {
    say: "The cat food's in the van you can tick that off",
    wants: 'Marks “Buy cat food” as done.',
    todo: { content: ['Buy cat food'], done: true },
  },
  {
    say: 'Move the call with Maria to three this afternoon',
    wants: 'Moves “Call Maria” to today at 15:00.',
    todo: { content: ['Call Maria'], due: '2027-01-13 15:00' },
  },
  {
    say: 'electricity bill is paid',
    wants: 'Marks “Pay the electricity bill” as done.',
    todo: { content: ['Pay the electricity bill'], done: true },
  },
  {
    say: 'books are back at the library, finally',
    wants: 'Marks “Take the books back to the library” as done.',
    todo: { content: ['Take the books back to the library'], done: true },
  },
  {
    say: "Push the December invoice to Monday I won't manage it by Friday",
    wants: 'Moves “Write the invoice for December” to Monday, 18 January.',
    todo: { content: ['Write the invoice for December'], due: '2027-01-18' },
  },
  {
    say: 'can you move the prague tickets to tonight at 8, they get more expensive tmrw',
    wants: 'Moves “Buy the train tickets to Prague” to today at 20:00.',
    todo: { content: ['Buy the train tickets to Prague'], due: '2027-01-13 20:00' },
  },
  {
    say: "Delete the thing with the bike light I've sold the bike",
    wants: 'Deletes the to-do “Repair the light of the bike”.',
    todo: { content: ['Repair the light of the bike'], gone: true },
  },
  {
    say: 'i sent grandma the photos last night',
    wants: 'Marks “Send the photos to Grandma” as done.',
    todo: { content: ['Send the photos to Grandma'], done: true },
  },
  {
    say: 'The insurance call on Monday make it half past eleven instead of ten',
    wants: 'Moves “Call the insurance about the broken camera” to Monday, 18 January, at 11:30.',
    todo: { content: ['Call the insurance about the broken camera'], due: '2027-01-18 11:30' },
  },
  {
    say: "i'll paint the bedroom on saturday the 30th, can you put it there",
    wants: 'Moves “Paint the bedroom” to Saturday, 30 January.',
    todo: { content: ['Paint the bedroom'], due: '2027-01-30' },
  },
  {
    say: "Ask the boss about working from home you can take that off the list I'm not doing it",
    wants: 'Deletes the to-do “Ask the boss about working from home”.',
    todo: { content: ['Ask the boss about working from home'], gone: true },
  },
  {
    say: 'bens present, remind me saturday at 2 instead',
    wants: 'Moves “Buy a present for Ben” to Saturday, 16 January, at 14:00.',
    todo: { content: ['Buy a present for Ben'], due: '2027-01-16 14:00' },
  },
  {
    say: 'The rubbish tonight remind me at eight not at seven',
    wants: 'Moves “Take out the rubbish” to today at 20:00; it stays weekly.',
    todo: { content: ['Take out the rubbish'], due: '2027-01-13 20:00', repeats: 'weekly' },
  },
  {
    say: 'slides for the launch are ready, check them off',
    wants: 'Marks “Prepare the slides for the launch” as done.',
    todo: { content: ['Prepare the slides for the launch'], done: true },
  },
  {
    say: "Maria's contract I'll read that tomorrow evening at half past eight change it please",
    wants: "Moves “Read Maria's contract” to tomorrow, Thursday, at 20:30.",
    todo: { content: ["Read Maria's contract"], due: '2027-01-14 20:30' },
  },
  {
    say: 'could you put the library books on friday, im not in town before that',
    wants: 'Moves “Take the books back to the library” to Friday, 15 January.',
    todo: { content: ['Take the books back to the library'], due: '2027-01-15' },
  },
  {
    say: 'Just spoke to Maria on the phone so that call is done',
    wants: 'Marks “Call Maria” as done.',
    todo: { content: ['Call Maria'], done: true },
  },
  {
    say: 'delete the launch slides from my list, anna makes them now',
    wants: 'Deletes the to-do “Prepare the slides for the launch”.',
    todo: { content: ['Prepare the slides for the launch'], gone: true },
  },
  {
    say: "I've rung the insurance about the camera already they were quicker than I thought",
    wants: 'Marks “Call the insurance about the broken camera” as done.',
    todo: { content: ['Call the insurance about the broken camera'], done: true },
  },
  {
    say: 'cat food tomorrow not today',
    wants: 'Moves “Buy cat food” to tomorrow, Thursday.',
    todo: { content: ['Buy cat food'], due: '2027-01-14' },
  },
  {
    say: "Put the bike light on Sunday at eleven in the morning then I've got time for it",
    wants: 'Moves “Repair the light of the bike” to Sunday, 17 January, at 11:00.',
    todo: { content: ['Repair the light of the bike'], due: '2027-01-17 11:00' },
  },
  {
    say: 'got ben his book yesterday so the present is sorted',
    wants: 'Marks “Buy a present for Ben” as done.',
    todo: { content: ['Buy a present for Ben'], done: true },
  },
  {
    say: "We're taking the van to Prague so scrap the train tickets",
    wants: 'Deletes the to-do “Buy the train tickets to Prague”.',
    todo: { content: ['Buy the train tickets to Prague'], gone: true },
  },
  { say: 'move the maria one to friday', wants: "Asks which one: “Call Maria” or “Read Maria's contract”.", asks: true },
  {
    say: 'electricity bill, remind me again at 6 tonight when im at my laptop',
    wants: 'Moves “Pay the electricity bill” to today at 18:00.',
    todo: { content: ['Pay the electricity bill'], due: '2027-01-13 18:00' },
  },
  {
    say: 'Remember that the stopcock at the Hoffmanns is behind the washing machine',
    wants: 'Remembers where the stopcock is.',
    isNote: true,
  },
  { say: 'Make a note the boiler at number 9 is from 1998', wants: 'Remembers the year of the boiler.', isNote: true },
  { say: 'remember my student number is 4471902', wants: 'Remembers the number.', isNote: true },
  { say: 'remember that my tutorial is always tuesdays at 2 in room 118', wants: 'Remembers the fact; no to-do.', isNote: true },
  {
    say: "Don't forget that Mrs Brandt only opens the door before noon",
    wants: 'Remembers the fact (and forgets nothing); no to-do.',
    isNote: true,
  },
  { say: 'remember that jule is vegan now', wants: 'Remembers it.', isNote: true },
  { say: 'The wholesaler closes at four on Fridays keep that in mind', wants: 'Remembers the closing time; no to-do.', isNote: true },
  { say: 'note for later: the nice wall paint was called moss 12', wants: 'Remembers the name of the paint; no to-do.', isNote: true },
  { say: 'Remember I lent Karl the pipe bender last Saturday', wants: 'Remembers who has the pipe bender; no to-do.', isNote: true },
  {
    say: 'save this, the wifi password at the uni library is readingroom88',
    wants: 'Remembers the password; the one at home stays as it is.',
    isNote: true,
  },
  { say: "Remember the Neumanns' key hangs in the van on the left hook", wants: 'Remembers where the key is.', isNote: true },
  { say: 'remember omas visiting hours in the hospital are 3 to 5', wants: 'Remembers the visiting hours; no to-do.', isNote: true },
  {
    say: 'Forget that the plumber wanted 180 euros that was a fair price',
    wants: "Forgets the note about the plumber's 180 euros. (note + gone: this note is no longer there afterwards.)",
  },
  {
    say: 'forget the film anna recommended, ive seen it',
    wants: 'Forgets the note about The Long Winter. (note + gone: this note is no longer there afterwards.)',
  },
  {
    say: "Forget the old wifi password we've had the new one since Saturday",
    wants: 'Forgets greenriver42 and keeps bluelemon77. (note + gone: this note is no longer there afterwards.)',
  },
  { say: "Ring Mrs Brandt for me and tell her I'll be half an hour late", wants: "Says that it can't make calls.", cannot: true },
  { say: 'text jule that ill be there at 6', wants: "Says that it can't send messages.", cannot: true },
  {
    say: 'Order twenty metres of copper pipe from the wholesaler for tomorrow at seven',
    wants: "Says that it can't order anything.",
    cannot: true,
  },
  { say: 'book me a seat on the 17:42 to leipzig on friday', wants: "Says that it can't book trains.", cannot: true },
  { say: "Turn the heating on at home at four so it's warm when I get in", wants: "Says that it can't control the heating.", cannot: true },
  { say: 'put my tutorial in my google calendar, tuesday 2 to 4', wants: "Says that it can't write into Google Calendar.", cannot: true },
  {
    say: 'Transfer the money for the electricity bill from my account today',
    wants: "Says that it can't pay; the to-do stays open.",
    cannot: true,
  },
  { say: 'call the dentist and move my appointment to thursday morning', wants: "Says that it can't call the dentist.", cannot: true },
  {
    say: 'Email the December invoice to the Hoffmanns on Friday morning',
    wants: "Says that it can't send emails; the to-do for the invoice stays as it is.",
    cannot: true,
  },
  {
    say: 'delete the old photos from my phone tonight, its full',
    wants: "Says that it can't delete photos on the phone; no to-do is deleted.",
    cannot: true,
  },
];
