import type { Everyday } from '../everyday.ts';

/** A notary, exact and polite, and a pupil in small letters. */
export const SENTENCES: readonly Everyday[] = [
  {
    say: 'Tomorrow at 9.15, telephone the land registry.',
    wants: 'A to-do on Thursday, 14 January, at 09:15.',
    todo: {
      content: ['Telephone the land registry', 'Call the land registry'],
      due: '2027-01-14 09:15',
    },
  },
  {
    say: 'Please remind me on Friday to sign the Hoffmann deed.',
    wants: 'A to-do on Friday, 15 January.',
    todo: {
      content: ['Sign the Hoffmann deed'],
      due: '2027-01-15',
    },
  },
  {
    say: 'Draft the Krause will by 22 January.',
    wants: 'A to-do on Friday, 22 January.',
    todo: {
      content: ['Draft the Krause will'],
      due: '2027-01-22',
    },
  },
  {
    say: 'Seal and post the certified copies, Monday, 11 a.m.',
    wants: 'A to-do on Monday, 18 January, at 11:00.',
    todo: {
      content: ['Seal and post the certified copies'],
      due: '2027-01-18 11:00',
    },
  },
  {
    say: "Remind me at noon to return Mr Vogel's call.",
    wants: 'A to-do on Wednesday, 13 January, at 12:00.',
    todo: {
      content: ["Return Mr Vogel's call", 'Call Mr Vogel back'],
      due: '2027-01-13 12:00',
    },
  },
  {
    say: 'On the 28th the file for the tax office must go out; remind me at eight in the morning.',
    wants: 'A to-do on Thursday, 28 January, at 08:00.',
    todo: {
      content: [
        'The file for the tax office must go out',
        'File for the tax office must go out',
        'Send out the file for the tax office',
        'Send the file to the tax office',
        'File for the tax office',
      ],
      due: '2027-01-28 08:00',
    },
  },
  {
    say: 'Could you put the renewal of my professional insurance on the list for 1 March?',
    wants: 'A to-do on Monday, 1 March.',
    todo: {
      content: [
        'Renewal of my professional insurance',
        'The renewal of my professional insurance',
        'Renewal of professional insurance',
        'Renew my professional insurance',
        'Renew professional insurance',
        'Renew the professional insurance',
      ],
      due: '2027-03-01',
    },
  },
  {
    say: 'Every first of the month, check the escrow account.',
    wants: 'A monthly to-do, first on Monday, 1 February.',
    todo: {
      content: ['Check the escrow account'],
      due: '2027-02-01',
      repeats: 'monthly',
    },
  },
  {
    say: 'Back up the register every Friday at 17.00.',
    wants: 'A weekly to-do, first on Friday, 15 January, at 17:00.',
    todo: {
      content: ['Back up the register'],
      due: '2027-01-15 17:00',
      repeats: 'weekly',
    },
  },
  {
    say: "Prepare the papers for the 10 o'clock signing; remind me tomorrow at 8.30.",
    wants: "A to-do on Thursday, 14 January, at 08:30. 10 o'clock belongs to the signing.",
    todo: {
      content: ["Prepare the papers for the 10 o'clock signing"],
      due: '2027-01-14 08:30',
    },
  },
  {
    say: 'Add to my list: new stamp ink.',
    wants: 'A to-do without a date.',
    todo: {
      content: ['New stamp ink', 'Buy new stamp ink', 'Get new stamp ink'],
    },
  },
  {
    say: 'In two hours I must ring the court, please remind me.',
    wants: 'A to-do on Wednesday, 13 January, at 12:00.',
    todo: {
      content: ['Ring the court', 'Call the court'],
      due: '2027-01-13 12:00',
    },
  },
  {
    say: 'Ask Mrs Lindner on Thursday for her identity card, as the old copy has expired.',
    wants: 'A to-do on Thursday, 14 January.',
    todo: {
      content: [
        'Ask Mrs Lindner for her identity card',
        'Ask Mrs Lindner for her identity card, as the old copy has expired',
        'Ask Mrs Lindner for her identity card (the old copy has expired)',
        'Ask Mrs Lindner for her identity card because the old copy has expired',
      ],
      due: '2027-01-14',
    },
  },
  {
    say: 'To be done on 2 February at 14.00: valuation of the house in Lindenstrasse.',
    wants: 'A to-do on Tuesday, 2 February, at 14:00.',
    todo: {
      content: ['Valuation of the house in Lindenstrasse', 'Value the house in Lindenstrasse'],
      due: '2027-02-02 14:00',
    },
  },
  {
    say: "Remind me this evening at half past seven of my wife's prescription.",
    wants: 'A to-do on Wednesday, 13 January, at 19:30.',
    todo: {
      content: [
        "My wife's prescription",
        "Wife's prescription",
        "Your wife's prescription",
        "Pick up my wife's prescription",
        "Collect my wife's prescription",
      ],
      due: '2027-01-13 19:30',
    },
  },
  {
    say: "Next week on Tuesday, early, collect the robe from the cleaner's.",
    wants: 'A to-do on Tuesday, 19 January.',
    todo: {
      content: ["Collect the robe from the cleaner's"],
      due: '2027-01-19',
    },
  },
  {
    say: 'Order flowers for our wedding anniversary, every year on 9 June.',
    wants: 'A yearly to-do, first on Wednesday, 9 June.',
    todo: {
      content: ['Order flowers for our wedding anniversary', 'Order flowers for the wedding anniversary'],
      due: '2027-06-09',
      repeats: 'yearly',
    },
  },
  {
    say: "A reminder, please, one hour before the 4 o'clock appointment today: lay out the Berger contract.",
    wants: "A to-do on Wednesday, 13 January, at 15:00. 4 o'clock is the appointment, the reminder comes an hour earlier.",
    todo: {
      content: ['Lay out the Berger contract', "Lay out the Berger contract for the 4 o'clock appointment"],
      due: '2027-01-13 15:00',
    },
  },
  {
    say: "Send the minutes of the shareholders' meeting of 11 January to the commercial register by Friday noon.",
    wants: 'A to-do on Friday, 15 January, at 12:00. 11 January belongs to the meeting.',
    todo: {
      content: ["Send the minutes of the shareholders' meeting of 11 January to the commercial register"],
      due: '2027-01-15 12:00',
    },
  },
  {
    say: 'Tax adviser, Wednesday next week, 16.30.',
    wants: 'A to-do on Wednesday, 20 January, at 16:30.',
    todo: {
      content: ['Tax adviser', 'Appointment with the tax adviser', 'Tax adviser appointment', 'Meet the tax adviser'],
      due: '2027-01-20 16:30',
    },
  },
  {
    say: 'I should like to be reminded on Saturday at ten of winding the clock.',
    wants: 'A to-do on Saturday, 16 January, at 10:00.',
    todo: {
      content: ['Wind the clock', 'Winding the clock'],
      due: '2027-01-16 10:00',
    },
  },
  {
    say: 'Remind me daily at 17.45 to lock the safe.',
    wants: 'A daily to-do, first on Wednesday, 13 January, at 17:45.',
    todo: {
      content: ['Lock the safe'],
      due: '2027-01-13 17:45',
      repeats: 'daily',
    },
  },
  {
    say: 'The day after tomorrow, before lunch, have the Schulz mortgage deed copied.',
    wants: 'A to-do on Friday, 15 January.',
    todo: {
      content: ['Have the Schulz mortgage deed copied', 'Copy the Schulz mortgage deed'],
      due: '2027-01-15',
    },
  },
  {
    say: 'On the list for 31 March, please: deadline in the Albrecht estate.',
    wants: 'A to-do on Wednesday, 31 March.',
    todo: {
      content: ['Deadline in the Albrecht estate', 'Albrecht estate deadline'],
      due: '2027-03-31',
    },
  },
  {
    say: "Put on the list: book the small room for Thursday's 3 p.m. signing.",
    wants: 'A to-do without a date. Thursday, 3 p.m. belongs to the signing.',
    todo: {
      content: [
        "Book the small room for Thursday's 3 p.m. signing",
        "Book the small room for Thursday's 3 pm signing",
        'Book the small room for the signing on Thursday at 3 p.m.',
      ],
    },
  },
  {
    say: "Remind me to pay the chamber's fee.",
    wants: 'A to-do without a date.',
    todo: {
      content: ["Pay the chamber's fee", 'Pay the chamber fee'],
    },
  },
  {
    say: 'At a quarter to two, remind me to move the car.',
    wants: 'A to-do on Wednesday, 13 January, at 13:45.',
    todo: {
      content: ['Move the car'],
      due: '2027-01-13 13:45',
    },
  },
  {
    say: 'Water the office plants on Mondays, please remind me.',
    wants: 'A weekly to-do, first on Monday, 18 January.',
    todo: {
      content: ['Water the office plants'],
      due: '2027-01-18',
      repeats: 'weekly',
    },
  },
  {
    say: 'Write to the Danish consulate tomorow afternoon.',
    wants: 'A to-do on Thursday, 14 January.',
    todo: {
      content: ['Write to the Danish consulate'],
      due: '2027-01-14',
    },
  },
  {
    say: 'Remind me on Sunday evening at 8 that my son has no school on Monday.',
    wants: 'A to-do on Sunday, 17 January, at 20:00. Monday belongs to the thing.',
    todo: {
      content: ['My son has no school on Monday', 'Son has no school on Monday', 'Your son has no school on Monday'],
      due: '2027-01-17 20:00',
    },
  },
  {
    say: 'remind me tmrw at 7 to bring my shin pads',
    wants: 'A to-do on Thursday, 14 January, at 07:00.',
    todo: {
      content: ['Bring my shin pads', 'Bring shin pads', 'Bring the shin pads'],
      due: '2027-01-14 07:00',
    },
  },
  {
    say: 'walk the dog at 4',
    wants: 'A to-do on Wednesday, 13 January, at 16:00.',
    todo: {
      content: ['Walk the dog'],
      due: '2027-01-13 16:00',
    },
  },
  {
    say: 'need to hand in my history essay on friday can u remind me thursday at 6 in the evening',
    wants: 'A to-do on Thursday, 14 January, at 18:00. Friday is when the essay is handed in, not the reminder.',
    todo: {
      content: [
        'Hand in my history essay',
        'Hand in my history essay on Friday',
        'Hand in history essay',
        'Hand in history essay on Friday',
        'Hand in the history essay',
        'Hand in the history essay on Friday',
      ],
      due: '2027-01-14 18:00',
    },
  },
  {
    say: 'every thursday 5pm football training put it on my list',
    wants: 'A weekly to-do, first on Thursday, 14 January, at 17:00.',
    todo: {
      content: ['Football training'],
      due: '2027-01-14 17:00',
      repeats: 'weekly',
    },
  },
  {
    say: 'maths test on monday remind me to study on sunday at 3',
    wants: 'A to-do on Sunday, 17 January, at 15:00.',
    todo: {
      content: [
        'Study for the maths test',
        'Study for the maths test on Monday',
        'Study for maths test',
        'Study for maths test on Monday',
        'Study for my maths test',
        'Study',
      ],
      due: '2027-01-17 15:00',
    },
  },
  {
    say: 'in 20 mins remind me to take the pizza out',
    wants: 'A to-do on Wednesday, 13 January, at 10:20.',
    todo: {
      content: ['Take the pizza out', 'Take out the pizza', 'Take the pizza out of the oven'],
      due: '2027-01-13 10:20',
    },
  },
  {
    say: 'dog food is almost empty put buy dog food on the list for saturday',
    wants: 'A to-do on Saturday, 16 January.',
    todo: {
      content: ['Buy dog food'],
      due: '2027-01-16',
    },
  },
  {
    say: 'could you friday remind me at like half past 3 that coach wants the money for the shirts',
    wants: 'A to-do on Friday, 15 January, at 15:30.',
    todo: {
      content: [
        'Coach wants the money for the shirts',
        'The coach wants the money for the shirts',
        'Money for the shirts',
        'Give coach the money for the shirts',
        'Give the coach the money for the shirts',
        'Bring the money for the shirts',
      ],
      due: '2027-01-15 15:30',
    },
  },
  {
    say: 'tonight 9 charge my headphones',
    wants: 'A to-do on Wednesday, 13 January, at 21:00.',
    todo: {
      content: ['Charge my headphones', 'Charge headphones', 'Charge the headphones'],
      due: '2027-01-13 21:00',
    },
  },
  {
    say: 'friday night remind me to wash my kit for the 11 oclock game on saturday',
    wants: "A to-do on Friday, 15 January. Saturday, 11 o'clock belongs to the game.",
    todo: {
      content: [
        'Wash my kit for the 11 oclock game on Saturday',
        "Wash my kit for the 11 o'clock game on Saturday",
        'Wash my kit for the game on Saturday',
        "Wash my kit for the 11 o'clock game",
        'Wash my kit for the 11 oclock game',
        'Wash my kit',
      ],
      due: '2027-01-15',
    },
  },
  {
    say: 'every day at 6 pm feed the dog',
    wants: 'A daily to-do, first on Wednesday, 13 January, at 18:00.',
    todo: {
      content: ['Feed the dog'],
      due: '2027-01-13 18:00',
      repeats: 'daily',
    },
  },
  {
    say: 'put give lena her charger back on my list for tomorrow',
    wants: 'A to-do on Thursday, 14 January.',
    todo: {
      content: ['Give Lena her charger back', 'Give Lena back her charger'],
      due: '2027-01-14',
    },
  },
  {
    say: 'i have to call grandpa on the 25th its his birthday remind me after school',
    wants: 'A to-do on Monday, 25 January.',
    todo: {
      content: [
        'Call grandpa',
        "Call grandpa, it's his birthday",
        'Call grandpa, its his birthday',
        'Call grandpa its his birthday',
        "Call grandpa (it's his birthday)",
        'Call grandpa for his birthday',
        'Call grandpa on his birthday',
      ],
      due: '2027-01-25',
    },
  },
  {
    say: 'vet on wednesday 20th at quarter past 4 dont let me forget',
    wants: 'A to-do on Wednesday, 20 January, at 16:15.',
    todo: {
      content: ['Vet', 'Go to the vet', 'Vet appointment', 'Take the dog to the vet'],
      due: '2027-01-20 16:15',
    },
  },
  {
    say: 'get new laces, tomorrow after school',
    wants: 'A to-do on Thursday, 14 January.',
    todo: {
      content: ['Get new laces', 'Buy new laces'],
      due: '2027-01-14',
    },
  },
  {
    say: 'can you remind me at 1 to ask mr schmidt about the 8 oclock lesson',
    wants: "A to-do on Wednesday, 13 January, at 13:00. 8 o'clock belongs to the lesson.",
    todo: {
      content: ["Ask Mr Schmidt about the 8 o'clock lesson", 'Ask Mr Schmidt about the 8 oclock lesson'],
      due: '2027-01-13 13:00',
    },
  },
  {
    say: 'bio presentation is due february 3rd put finish the slides on feb 1 pls',
    wants: 'A to-do on Monday, 1 February. The slides for the launch stay as they are.',
    todo: {
      content: [
        'Finish the slides',
        'Finish the slides for the bio presentation',
        'Finish the bio presentation slides',
        'Finish the slides for bio',
        'Finish the bio slides',
      ],
      due: '2027-02-01',
    },
  },
  {
    say: 'remind me on saturday at quarter to ten the bus for the away game leaves at 10',
    wants: 'A to-do on Saturday, 16 January, at 09:45.',
    todo: {
      content: [
        'The bus for the away game leaves at 10',
        'Bus for the away game leaves at 10',
        'The bus for the away game leaves at 10:00',
        'Bus for the away game leaves at 10:00',
        'Bus for the away game',
      ],
      due: '2027-01-16 09:45',
    },
  },
  {
    say: 'worm tablet for the dog on the first of every month',
    wants: 'A monthly to-do, first on Monday, 1 February.',
    todo: {
      content: [
        'Worm tablet for the dog',
        'Give the dog a worm tablet',
        'Give the dog his worm tablet',
        'Give the dog the worm tablet',
        'Give the dog its worm tablet',
      ],
      due: '2027-02-01',
      repeats: 'monthly',
    },
  },
  {
    say: 'tomorrow i gotta bring cake for the class remind me at 7:15 in the morning',
    wants: 'A to-do on Thursday, 14 January, at 07:15.',
    todo: {
      content: ['Bring cake for the class', 'Bring a cake for the class', 'Bring the cake for the class'],
      due: '2027-01-14 07:15',
    },
  },
  {
    say: 'remimd me sunday to clean my boots',
    wants: 'A to-do on Sunday, 17 January.',
    todo: {
      content: ['Clean my boots', 'Clean boots', 'Clean the boots'],
      due: '2027-01-17',
    },
  },
  {
    say: 'at 5 on friday i meet jonas at the pitch, remind me half an hour before',
    wants: 'A to-do on Friday, 15 January, at 16:30.',
    todo: {
      content: [
        'Meet Jonas at the pitch',
        'Meet Jonas at the pitch at 5',
        'Meet Jonas at the pitch at 5 pm',
        'Meet Jonas at the pitch at 17:00',
        'Meeting Jonas at the pitch',
        'Meeting Jonas at the pitch at 5',
      ],
      due: '2027-01-15 16:30',
    },
  },
  {
    say: 'learn french words, every sunday, 5 in the afternoon',
    wants: 'A weekly to-do, first on Sunday, 17 January, at 17:00.',
    todo: {
      content: ['Learn French words'],
      due: '2027-01-17 17:00',
      repeats: 'weekly',
    },
  },
  {
    say: 'add book report',
    wants: 'A to-do without a date.',
    todo: {
      content: ['Book report', 'Write book report', 'Write the book report', 'Write a book report'],
    },
  },
  {
    say: 'i wanna watch the 8 30 match tonight remind me 10 minutes before it starts',
    wants: 'A to-do on Wednesday, 13 January, at 20:20.',
    todo: {
      content: [
        'Watch the 8 30 match',
        'Watch the 8:30 match',
        'Watch the match',
        'Watch the match at 8:30',
        'Watch the match at 20:30',
        'Watch the 20:30 match',
        'The 8:30 match',
        'The 8 30 match',
        'The match starts at 8:30',
        'The match starts at 20:30',
      ],
      due: '2027-01-13 20:20',
    },
  },
  {
    say: 'on saturday can u remind me to take the dog to grandma at nine',
    wants: 'A to-do on Saturday, 16 January, at 09:00.',
    todo: {
      content: ['Take the dog to grandma'],
      due: '2027-01-16 09:00',
    },
  },
  {
    say: 'print my ticket for the game on the 30th, tomorrow',
    wants: 'A to-do on Thursday, 14 January. The 30th belongs to the game.',
    todo: {
      content: [
        'Print my ticket for the game on the 30th',
        'Print the ticket for the game on the 30th',
        'Print ticket for the game on the 30th',
        'Print my ticket for the game on 30 January',
        'Print my ticket for the game on January 30',
      ],
      due: '2027-01-14',
    },
  },
  {
    say: 'dentist 2 feb 3pm',
    wants: 'A to-do on Tuesday, 2 February, at 15:00.',
    todo: {
      content: ['Dentist', 'Dentist appointment', 'Go to the dentist'],
      due: '2027-02-02 15:00',
    },
  },
  {
    say: 'remind me in a week to give the library card back to tim',
    wants: 'A to-do on Wednesday, 20 January. The library books stay as they are.',
    todo: {
      content: ['Give the library card back to Tim', 'Give Tim the library card back', 'Give Tim back the library card'],
      due: '2027-01-20',
    },
  },
  {
    say: 'when i get home at 2 remind me that the dog has to go out',
    wants: 'A to-do on Wednesday, 13 January, at 14:00.',
    todo: {
      content: ['The dog has to go out', 'Dog has to go out', 'Take the dog out', 'Let the dog out'],
      due: '2027-01-13 14:00',
    },
  },
  {
    say: 'The electricity bill has been paid.',
    wants: '"Pay the electricity bill" is marked as done.',
    todo: {
      content: ['Pay the electricity bill'],
      done: true,
    },
  },
  {
    say: 'Move the call to the insurance to Tuesday, same time.',
    wants: '"Call the insurance about the broken camera" is now due on Tuesday, 19 January, at 10:00.',
    todo: {
      content: ['Call the insurance about the broken camera'],
      due: '2027-01-19 10:00',
    },
  },
  {
    say: 'Kindly postpone the December invoice until Monday.',
    wants: '"Write the invoice for December" is now due on Monday, 18 January.',
    todo: {
      content: ['Write the invoice for December'],
      due: '2027-01-18',
    },
  },
  {
    say: 'Please delete the painting of the bedroom.',
    wants: '"Paint the bedroom" is deleted.',
    todo: {
      content: ['Paint the bedroom'],
      gone: true,
    },
  },
  {
    say: 'I have spoken to Maria; that can be ticked off.',
    wants: '"Call Maria" is marked as done.',
    todo: {
      content: ['Call Maria'],
      done: true,
    },
  },
  {
    say: 'Maria at 14.00 instead of 11.30.',
    wants: '"Call Maria" is now due on Wednesday, 13 January, at 14:00.',
    todo: {
      content: ['Call Maria'],
      due: '2027-01-13 14:00',
    },
  },
  {
    say: "Maria's contract: I shall read it on Friday at 8 instead.",
    wants: '"Read Maria\'s contract" is now due on Friday, 15 January, at 08:00.',
    todo: {
      content: ["Read Maria's contract"],
      due: '2027-01-15 08:00',
    },
  },
  {
    say: 'Train tickets to Prague: bought.',
    wants: '"Buy the train tickets to Prague" is marked as done.',
    todo: {
      content: ['Buy the train tickets to Prague'],
      done: true,
    },
  },
  {
    say: 'The slides for the launch one day earlier, please.',
    wants: '"Prepare the slides for the launch" is now due on Wednesday, 20 January.',
    todo: {
      content: ['Prepare the slides for the launch'],
      due: '2027-01-20',
    },
  },
  {
    say: "I no longer need the reminder about Ben's present.",
    wants: '"Buy a present for Ben" is deleted.',
    todo: {
      content: ['Buy a present for Ben'],
      gone: true,
    },
  },
  {
    say: 'The insurance call at 10 on Monday should be at 11.30.',
    wants: '"Call the insurance about the broken camera" is now due on Monday, 18 January, at 11:30.',
    todo: {
      content: ['Call the insurance about the broken camera'],
      due: '2027-01-18 11:30',
    },
  },
  {
    say: 'Put asking the boss about working from home on Thursday at 9.',
    wants: '"Ask the boss about working from home" is now due on Thursday, 14 January, at 09:00. No second to-do.',
    todo: {
      content: ['Ask the boss about working from home'],
      due: '2027-01-14 09:00',
    },
  },
  {
    say: 'The library books can wait until Saturday.',
    wants: '"Take the books back to the library" is now due on Saturday, 16 January.',
    todo: {
      content: ['Take the books back to the library'],
      due: '2027-01-16',
    },
  },
  {
    say: 'The December invoice went out at nine this morning.',
    wants: '"Write the invoice for December" is marked as done.',
    todo: {
      content: ['Write the invoice for December'],
      done: true,
    },
  },
  {
    say: 'took the rubbish out already',
    wants: '"Take out the rubbish" is marked as done. It comes again next Wednesday, 20 January.',
    todo: {
      content: ['Take out the rubbish'],
      done: true,
    },
  },
  {
    say: 'sent grandma the pics',
    wants: '"Send the photos to Grandma" is marked as done.',
    todo: {
      content: ['Send the photos to Grandma'],
      done: true,
    },
  },
  {
    say: 'cat food tomorrow instead, shop is closed today',
    wants: '"Buy cat food" is now due on Thursday, 14 January.',
    todo: {
      content: ['Buy cat food'],
      due: '2027-01-14',
    },
  },
  {
    say: 'bike light is fixed',
    wants: '"Repair the light of the bike" is marked as done.',
    todo: {
      content: ['Repair the light of the bike'],
      done: true,
    },
  },
  {
    say: 'can u move the rubbish to 8 tonight',
    wants: '"Take out the rubbish" is now due on Wednesday, 13 January, at 20:00. It stays weekly.',
    todo: {
      content: ['Take out the rubbish'],
      due: '2027-01-13 20:00',
      repeats: 'weekly',
    },
  },
  {
    say: 'put the bike light on saturday at 2, i got time then',
    wants: '"Repair the light of the bike" is now due on Saturday, 16 January, at 14:00. No second to-do.',
    todo: {
      content: ['Repair the light of the bike'],
      due: '2027-01-16 14:00',
    },
  },
  {
    say: 'scrap the photos for grandma shes got them from mum',
    wants: '"Send the photos to Grandma" is deleted.',
    todo: {
      content: ['Send the photos to Grandma'],
      gone: true,
    },
  },
  {
    say: 'bens present a day later pls',
    wants: '"Buy a present for Ben" is now due on Thursday, 21 January.',
    todo: {
      content: ['Buy a present for Ben'],
      due: '2027-01-21',
    },
  },
  {
    say: 'brought the books back this morning',
    wants: '"Take the books back to the library" is marked as done.',
    todo: {
      content: ['Take the books back to the library'],
      done: true,
    },
  },
  {
    say: 'can you move the prague tickets to tonight at 6',
    wants: '"Buy the train tickets to Prague" is now due on Wednesday, 13 January, at 18:00.',
    todo: {
      content: ['Buy the train tickets to Prague'],
      due: '2027-01-13 18:00',
    },
  },
  {
    say: 'delete the call',
    wants: 'Asks which one: Maria or the insurance.',
    asks: true,
  },
  {
    say: 'Please remember that the key to the safe is in the second drawer.',
    wants: 'Remembers where the key to the safe is.',
    isNote: true,
  },
  {
    say: 'Note: the Hoffmann file has the number 214/26.',
    wants: 'Remembers the number of the file.',
    isNote: true,
  },
  {
    say: 'Remember that the land registry is open until 18.00 on Thursdays.',
    wants: 'Remembers the opening hours. No to-do.',
    isNote: true,
  },
  {
    say: 'Mrs Lindner may only be telephoned after 5 p.m., please remember that.',
    wants: 'Remembers when Mrs Lindner can be called. No to-do.',
    isNote: true,
  },
  {
    say: 'My blood group is A negative. Please keep that in mind.',
    wants: 'Remembers the blood group.',
    isNote: true,
  },
  {
    say: 'The courier collects the post at 16.00 every day. Please remember that.',
    wants: 'Remembers when the courier comes. No to-do.',
    isNote: true,
  },
  {
    say: 'remember my jersey number is 17',
    wants: 'Remembers the number.',
    isNote: true,
  },
  {
    say: 'dont forget the dog is scared of fireworks',
    wants: 'Remembers it as a fact. Nothing is forgotten, no to-do.',
    isNote: true,
  },
  {
    say: 'remember training is at 6 on thursdays now not 5',
    wants: 'Remembers the new time of the training. No to-do.',
    isNote: true,
  },
  {
    say: 'save this: school wifi is kastanie9',
    wants: 'Remembers the password. The one at home stays.',
    isNote: true,
  },
  {
    say: 'remember jonas lives at birkenweg 8',
    wants: 'Remembers the address.',
    isNote: true,
  },
  {
    say: 'Please forget the old wifi password.',
    wants: 'Forgets greenriver42 and keeps bluelemon77. ("forgets": words of the remembered fact that must be gone.)',
    says: ['greenriver42'],
  },
  {
    say: 'Forget the door code of the office, it was changed this morning.',
    wants: 'Forgets the door code of the office. ("forgets": words of the remembered fact that must be gone.)',
    says: ['7391'],
  },
  {
    say: 'forget that ben borrowed my drill he gave it back',
    wants:
      'Forgets that Ben borrowed the drill. That it is in the cellar may stay. ("forgets": words of the remembered fact that must be gone.)',
    says: ['Ben borrowed my drill'],
  },
  {
    say: 'forget the code',
    wants: 'Asks which one: the office door or the locker at the gym.',
    asks: true,
  },
  {
    say: 'Transfer 890 euros to Mr Hansen on 1 February.',
    wants: "Says that it can't transfer money.",
    cannot: true,
  },
  {
    say: 'Please e-mail the draft to Mrs Lindner at 3 p.m.',
    wants: "Says that it can't send e-mails.",
    cannot: true,
  },
  {
    say: 'Reserve a table for two at the Thai restaurant, Friday, 19.30.',
    wants: "Says that it can't reserve a table.",
    cannot: true,
  },
  {
    say: 'Print the rental contract twice, please.',
    wants: "Says that it can't print.",
    cannot: true,
  },
  {
    say: 'Move my flight to Oslo to the day after.',
    wants: "Says that it can't change a flight.",
    cannot: true,
  },
  {
    say: 'text coach that im late for training at 5',
    wants: "Says that it can't send messages.",
    cannot: true,
  },
  {
    say: 'order me a pizza for 7 tonight',
    wants: "Says that it can't order food.",
    cannot: true,
  },
  {
    say: 'turn the heating up in my room before i get home at 2',
    wants: "Says that it can't turn up the heating.",
    cannot: true,
  },
  {
    say: 'put on some music for 20 minutes',
    wants: "Says that it can't play music.",
    cannot: true,
  },
  {
    say: 'call mum and tell her to pick me up at 6',
    wants: "Says that it can't make calls.",
    cannot: true,
  },
];
