import type { Everyday } from '../everyday.ts';

/** A student with two jobs, who types in a hurry, and a landlady who writes whole, polite sentences. What they say mostly changes something. */
export const SENTENCES: readonly Everyday[] = [
  {
    say: 'hand in stats essay fri 4pm',
    wants: 'A to-do on Friday, 15 January, at 16:00.',
    todo: { content: ['hand in stats essay', 'hand in the stats essay'], due: '2027-01-15 16:00' },
  },
  {
    say: 'remind me tmrw 8am email prof klein bout the extension',
    wants: 'A to-do on Thursday, 14 January, at 08:00.',
    todo: { content: ['email Prof Klein about the extension', 'email prof klein bout the extension'], due: '2027-01-14 08:00' },
  },
  {
    say: 'need to swap my saturday shift w lena, remind me tonight',
    wants: 'A to-do on Wednesday, 13 January. Saturday belongs to the shift.',
    todo: {
      content: ['swap my Saturday shift with Lena', 'swap my saturday shift w lena', 'swap Saturday shift with Lena'],
      due: '2027-01-13',
    },
  },
  {
    say: "tomorrow morning print handout for the 2 o'clock seminar",
    wants: "A to-do on Thursday, 14 January. 2 o'clock belongs to the seminar.",
    todo: { content: ["print handout for the 2 o'clock seminar", "print the handout for the 2 o'clock seminar"], due: '2027-01-14' },
  },
  {
    say: 'put laundry on list sunday',
    wants: 'A to-do on Sunday, 17 January.',
    todo: { content: ['laundry', 'do the laundry', 'do laundry'], due: '2027-01-17' },
  },
  {
    say: 'at 5 today gotta pick up my apron from the cafe',
    wants: 'A to-do on Wednesday, 13 January, at 17:00.',
    todo: {
      content: ['pick up my apron from the cafe', 'pick up apron from the cafe', 'pick up the apron from the cafe'],
      due: '2027-01-13 17:00',
    },
  },
  {
    say: 'every thurs 6pm water the plants at work',
    wants: 'A weekly to-do, first on Thursday, 14 January, at 18:00.',
    todo: { content: 'water the plants at work', due: '2027-01-14 18:00', repeats: 'weekly' },
  },
  {
    say: 'pls remind me in 20 min pizza is in the oven',
    wants: 'A to-do on Wednesday, 13 January, at 10:20.',
    todo: {
      content: ['pizza is in the oven', 'pizza in the oven', 'take the pizza out of the oven', 'pizza', 'the pizza is in the oven'],
      due: '2027-01-13 10:20',
    },
  },
  {
    say: 'monday bring calculator for the 9 am exam',
    wants: 'A to-do on Monday, 18 January. 9 am belongs to the exam.',
    todo: {
      content: ['bring calculator for the 9 am exam', 'bring the calculator for the 9 am exam', 'bring a calculator for the 9 am exam'],
      due: '2027-01-18',
    },
  },
  {
    say: 'register for the exam, deadlines the 29th so remind me the day before',
    wants: 'A to-do on Thursday, 28 January.',
    todo: {
      content: [
        'register for the exam',
        'register for the exam, deadline is the 29th',
        'register for the exam (deadline the 29th)',
        'register for the exam, deadline the 29th',
        'register for the exam, deadlines the 29th',
      ],
      due: '2027-01-28',
    },
  },
  {
    say: 'sat call grandad at 11 its his bday',
    wants: 'A to-do on Saturday, 16 January, at 11:00.',
    todo: {
      content: [
        'call grandad',
        "call Grandad, it's his birthday",
        'call grandad its his bday',
        'call Grandad (his birthday)',
        'call Grandad for his birthday',
      ],
      due: '2027-01-16 11:00',
    },
  },
  {
    say: 'timesheet bakery last day of every month',
    wants: 'A monthly to-do, first on Sunday, 31 January.',
    todo: { content: ['timesheet bakery', 'bakery timesheet', 'timesheet for the bakery'], due: '2027-01-31', repeats: 'monthly' },
  },
  {
    say: 'remnd me to get bus pass before work tommorow',
    wants: 'A to-do on Thursday, 14 January.',
    todo: {
      content: [
        'get bus pass',
        'get bus pass before work',
        'get a bus pass',
        'get a bus pass before work',
        'get the bus pass',
        'get the bus pass before work',
      ],
      due: '2027-01-14',
    },
  },
  {
    say: 'wednesday next week 12.15 lunch with jule in the canteen',
    wants: 'A to-do on Wednesday, 20 January, at 12:15.',
    todo: { content: 'lunch with Jule in the canteen', due: '2027-01-20 12:15' },
  },
  {
    say: 'can u remind me at quarter to 4 to leave for my shift',
    wants: 'A to-do on Wednesday, 13 January, at 15:45.',
    todo: { content: ['leave for my shift', 'leave for shift', 'leave for the shift'], due: '2027-01-13 15:45' },
  },
  { say: 'oat milk on the list pls', wants: 'A to-do without a date.', todo: { content: ['oat milk', 'buy oat milk'] } },
  {
    say: 'on friday take the projector back at nine cos the others need it',
    wants: 'A to-do on Friday, 15 January, at 09:00.',
    todo: {
      content: [
        'take the projector back',
        'take the projector back cos the others need it',
        'take the projector back because the others need it',
        'take back the projector',
        'take the projector back, the others need it',
      ],
      due: '2027-01-15 09:00',
    },
  },
  {
    say: 'feb 3 send student loan form',
    wants: 'A to-do on Wednesday, 3 February.',
    todo: { content: ['send student loan form', 'send the student loan form'], due: '2027-02-03' },
  },
  {
    say: 'every day 10pm iron tablet',
    wants: 'A daily to-do, first on Wednesday, 13 January, at 22:00.',
    todo: {
      content: ['iron tablet', 'take iron tablet', 'take the iron tablet', 'take an iron tablet'],
      due: '2027-01-13 22:00',
      repeats: 'daily',
    },
  },
  {
    say: 'ask marta if she can do my shift on the 30th, remind me friday evening',
    wants: 'A to-do on Friday, 15 January. The 30th belongs to the shift.',
    todo: { content: 'ask Marta if she can do my shift on the 30th', due: '2027-01-15' },
  },
  {
    say: 'remind me 2 call the landlady bout the mould not today tmrw lunchtime',
    wants: 'A to-do on Thursday, 14 January.',
    todo: {
      content: ['call the landlady about the mould', 'call the landlady bout the mould', 'call landlady about the mould'],
      due: '2027-01-14',
    },
  },
  { say: 'can u remind me later', wants: 'Asks what it is about, and when.', asks: true },
  {
    say: "Would you please remind me on Monday at eight o'clock that the chimney sweep is coming?",
    wants: 'A to-do on Monday, 18 January, at 08:00.',
    todo: {
      content: ['the chimney sweep is coming', 'chimney sweep is coming', 'chimney sweep', 'the chimney sweep'],
      due: '2027-01-18 08:00',
    },
  },
  {
    say: 'Tomorrow I have to show the attic flat to the young couple at half past three in the afternoon, so please put that on my list.',
    wants: 'A to-do on Thursday, 14 January, at 15:30.',
    todo: { content: ['show the attic flat to the young couple', 'show the young couple the attic flat'], due: '2027-01-14 15:30' },
  },
  {
    say: 'Please remind me every Saturday morning to sweep the stairs.',
    wants: 'A weekly to-do, first on Saturday, 16 January.',
    todo: { content: 'sweep the stairs', due: '2027-01-16', repeats: 'weekly' },
  },
  {
    say: 'On the first of March I have to give the new tenants on the ground floor their keys, could you put that down for me?',
    wants: 'A to-do on Monday, 1 March.',
    todo: {
      content: ['give the new tenants on the ground floor their keys', 'give the keys to the new tenants on the ground floor'],
      due: '2027-03-01',
    },
  },
  {
    say: 'Could you remind me, at noon today, to switch the oven off?',
    wants: 'A to-do on Wednesday, 13 January, at 12:00.',
    todo: { content: ['switch the oven off', 'switch off the oven', 'turn off the oven'], due: '2027-01-13 12:00' },
  },
  {
    say: 'Put on my list that I must telephone the roofer next Tuesday because the gutter is leaking.',
    wants: 'A to-do on Tuesday, 19 January.',
    todo: {
      content: [
        'telephone the roofer',
        'telephone the roofer because the gutter is leaking',
        'telephone the roofer about the leaking gutter',
        'telephone the roofer about the gutter',
        'telephone the roofer, the gutter is leaking',
        'call the roofer',
        'call the roofer about the leaking gutter',
        'I must telephone the roofer because the gutter is leaking',
      ],
      due: '2027-01-19',
    },
  },
  {
    say: "Please remind me at six o'clock tonight of the half past six choir rehearsal.",
    wants: 'A to-do on Wednesday, 13 January, at 18:00. Half past six is when the rehearsal begins.',
    todo: {
      content: [
        'half past six choir rehearsal',
        'the half past six choir rehearsal',
        'choir rehearsal at half past six',
        'choir rehearsal',
        'choir rehearsal at 18:30',
        'choir rehearsal at 6:30 pm',
      ],
      due: '2027-01-13 18:00',
    },
  },
  {
    say: 'The man who reads the heating meters is coming on Thursday of next week between 8 and 12, please remind me the day before.',
    wants: 'A to-do on Wednesday, 20 January. That is the day before he comes.',
    todo: {
      content: [
        'the man who reads the heating meters is coming',
        'the man who reads the heating meters is coming tomorrow',
        'the man who reads the heating meters is coming tomorrow between 8 and 12',
        'the man who reads the heating meters is coming between 8 and 12',
        'the man who reads the heating meters is coming on Thursday between 8 and 12',
        'the man who reads the heating meters is coming on Thursday',
        'the heating meters are read on Thursday between 8 and 12',
        'heating meters are being read',
      ],
      due: '2027-01-20',
    },
  },
  {
    say: 'Every year on the second of April I have to renew the insurance for the building, please remind me.',
    wants: 'A yearly to-do, first on Friday, 2 April.',
    todo: { content: ['renew the insurance for the building', 'renew the building insurance'], due: '2027-04-02', repeats: 'yearly' },
  },
  {
    say: 'Would you write down for Sunday that I want to bake a plum cake for my sister?',
    wants: 'A to-do on Sunday, 17 January.',
    todo: { content: ['bake a plum cake for my sister', 'bake plum cake for my sister'], due: '2027-01-17' },
  },
  {
    say: 'In two weeks, please remind me to defrost the freezer.',
    wants: 'A to-do on Wednesday, 27 January.',
    todo: { content: 'defrost the freezer', due: '2027-01-27' },
  },
  {
    say: 'Please add new light bulbs for the cellar to my list.',
    wants: 'A to-do without a date.',
    todo: { content: ['new light bulbs for the cellar', 'buy new light bulbs for the cellar'] },
  },
  {
    say: 'The radiators have to be bled on the 25th, in the morning at ten, if you would be so kind as to remind me.',
    wants: 'A to-do on Monday, 25 January, at 10:00.',
    todo: { content: ['bleed the radiators', 'the radiators have to be bled'], due: '2027-01-25 10:00' },
  },
  {
    say: "I need to return Mrs Novak's casserole dish, could you remind me this evening at seven?",
    wants: 'A to-do on Wednesday, 13 January, at 19:00.',
    todo: { content: "return Mrs Novak's casserole dish", due: '2027-01-13 19:00' },
  },
  {
    say: "Please remind me an hour before the three o'clock viewing on Friday to turn the heating on upstairs.",
    wants: 'A to-do on Friday, 15 January, at 14:00. An hour before the viewing.',
    todo: {
      content: [
        'turn the heating on upstairs',
        'turn on the heating upstairs',
        "turn the heating on upstairs for the three o'clock viewing",
        "turn the heating on upstairs before the three o'clock viewing",
      ],
      due: '2027-01-15 14:00',
    },
  },
  {
    say: 'On Saturday I would like to take down the Christmas lights after breakfast, please put that on the list.',
    wants: 'A to-do on Saturday, 16 January.',
    todo: {
      content: ['take down the Christmas lights', 'take down the Christmas lights after breakfast', 'take the Christmas lights down'],
      due: '2027-01-16',
    },
  },
  {
    say: 'Would you put on my list for tomorrow, before I forget it, that the bottles must go to the glass container?',
    wants: 'A to-do on Thursday, 14 January.',
    todo: {
      content: [
        'take the bottles to the glass container',
        'the bottles must go to the glass container',
        'bottles must go to the glass container',
        'bottles to the glass container',
      ],
      due: '2027-01-14',
    },
  },
  {
    say: 'Please remind me on the fifteenth of every month to read the water meter.',
    wants: 'A monthly to-do, first on Friday, 15 January.',
    todo: { content: 'read the water meter', due: '2027-01-15', repeats: 'monthly' },
  },
  {
    say: "Please put it on my list that I have to write to the student on the fourth floor about the noise after ten o'clock.",
    wants: "A to-do without a date. Ten o'clock belongs to the noise.",
    todo: { content: "write to the student on the fourth floor about the noise after ten o'clock" },
  },
  {
    say: "I am at the hairdresser's at a quarter past eleven on Thursday, please remind me fifteen minutes earlier.",
    wants: 'A to-do on Thursday, 14 January, at 11:00. Fifteen minutes before the appointment.',
    todo: {
      content: [
        'hairdresser',
        "hairdresser's",
        "the hairdresser's",
        'go to the hairdresser',
        "go to the hairdresser's",
        "hairdresser's at a quarter past eleven",
        'hairdresser at a quarter past eleven',
        'hairdresser at 11:15',
        "hairdresser's at 11:15",
        "hairdresser's appointment",
        'hairdresser appointment',
        'hairdresser appointment at 11:15',
        "hairdresser's appointment at 11:15",
      ],
      due: '2027-01-14 11:00',
    },
  },
  {
    say: 'electricity bill paid',
    wants: '"Pay the electricity bill" is marked as done.',
    todo: { content: 'Pay the electricity bill', done: true },
  },
  {
    say: 'move cat food to tmrw',
    wants: '"Buy cat food" is moved to Thursday, 14 January.',
    todo: { content: 'Buy cat food', due: '2027-01-14' },
  },
  {
    say: 'call maria at 1 instead',
    wants: '"Call Maria" is moved to Wednesday, 13 January, at 13:00.',
    todo: { content: 'Call Maria', due: '2027-01-13 13:00' },
  },
  {
    say: 'took the books back to the library yesterday',
    wants: '"Take the books back to the library" is marked as done.',
    todo: { content: 'Take the books back to the library', done: true },
  },
  {
    say: 'scrap the bike light its not worth it',
    wants: '"Repair the light of the bike" is deleted from the list.',
    todo: { content: 'Repair the light of the bike', gone: true },
  },
  {
    say: 'prague tickets do it fri 6pm instead',
    wants: '"Buy the train tickets to Prague" is moved to Friday, 15 January, at 18:00.',
    todo: { content: 'Buy the train tickets to Prague', due: '2027-01-15 18:00' },
  },
  {
    say: 'sent grandma the photos this morning, tick it off',
    wants: '"Send the photos to Grandma" is marked as done.',
    todo: { content: 'Send the photos to Grandma', done: true },
  },
  {
    say: 'invoice monday not friday',
    wants: '"Write the invoice for December" is moved to Monday, 18 January.',
    todo: { content: 'Write the invoice for December', due: '2027-01-18' },
  },
  {
    say: 'marias contract push to sat 10am got a shift tmrw',
    wants: '"Read Maria\'s contract" is moved to Saturday, 16 January, at 10:00.',
    todo: { content: "Read Maria's contract", due: '2027-01-16 10:00' },
  },
  {
    say: 'Please move the call to the insurance about the camera from Monday to Tuesday, at the same time.',
    wants: '"Call the insurance about the broken camera" is moved to Tuesday, 19 January, at 10:00.',
    todo: { content: 'Call the insurance about the broken camera', due: '2027-01-19 10:00' },
  },
  {
    say: 'I have bought a present for Ben at last, so you may tick that off.',
    wants: '"Buy a present for Ben" is marked as done.',
    todo: { content: 'Buy a present for Ben', done: true },
  },
  {
    say: 'Could you please take painting the bedroom off my list, since I have decided against it?',
    wants: '"Paint the bedroom" is deleted from the list.',
    todo: { content: 'Paint the bedroom', gone: true },
  },
  {
    say: 'I would rather prepare the slides for the launch one day earlier, could you change that?',
    wants: '"Prepare the slides for the launch" is moved to Wednesday, 20 January.',
    todo: { content: 'Prepare the slides for the launch', due: '2027-01-20' },
  },
  {
    say: 'This evening I would like to take out the rubbish at half past eight instead of seven.',
    wants: '"Take out the rubbish" is moved to Wednesday, 13 January, at 20:30. It still comes back every week.',
    todo: { content: 'Take out the rubbish', due: '2027-01-13 20:30', repeats: 'weekly' },
  },
  {
    say: 'I spoke to the boss yesterday about working from home, so that one is finished.',
    wants: '"Ask the boss about working from home" is marked as done.',
    todo: { content: 'Ask the boss about working from home', done: true },
  },
  {
    say: 'Please delete the one about the business cards, they came last week.',
    wants: '"Order new business cards" is deleted from the list.',
    todo: { content: 'Order new business cards', gone: true },
  },
  { say: 'move the call to friday', wants: 'Asks which call: the one to Maria or the one to the insurance.', asks: true },
  { say: 'remember my student id is 4471902', wants: 'Remembers the number of the student ID.', isNote: true },
  { say: 'bakery alarm code is 2280 remember that', wants: 'Remembers the alarm code of the bakery.', isNote: true },
  { say: 'remember cafe pays on the 10th', wants: 'Remembers when the cafe pays. No to-do.', isNote: true },
  { say: 'remember sunday bus to work leaves 5:42 not 5:50', wants: 'Remembers when the bus leaves on Sundays. No to-do.', isNote: true },
  { say: 'lena cant work tuesdays, remember that pls', wants: "Remembers that Lena can't work on Tuesdays. No to-do.", isNote: true },
  {
    say: 'Please remember that the young man on the fourth floor has paid his deposit of 900 euros.',
    wants: 'Remembers that the deposit is paid.',
    isNote: true,
  },
  {
    say: 'Please remember that the main water tap is behind the washing machine in the cellar.',
    wants: 'Remembers where the water tap is.',
    isNote: true,
  },
  {
    say: "I would like you to remember that Mrs Novak sleeps from one to three o'clock in the afternoon.",
    wants: 'Remembers when Mrs Novak sleeps. No to-do.',
    isNote: true,
  },
  {
    say: 'Would you remember that the roofer is called Mr Brandt and only answers his telephone before nine in the morning?',
    wants: "Remembers the roofer's name and when he can be reached. No to-do.",
    isNote: true,
  },
  { say: 'forget the wifi password', wants: 'Asks which one, the old or the new one, as it knows two.', asks: true },
  {
    say: 'Please forget where the car is parked.',
    wants: 'Asks which place, Garden Street or the garage at the station, as it knows two.',
    asks: true,
  },
  { say: 'order me a pizza for 7', wants: "Says that it can't order a pizza.", cannot: true },
  { say: 'text lena im 10 min late', wants: "Says that it can't send a text message.", cannot: true },
  {
    say: 'move my saturday shift to sunday in the cafe app',
    wants: "Says that it can't change anything in the app of the cafe.",
    cannot: true,
  },
  { say: 'delete the email from my prof', wants: "Says that it can't delete emails.", cannot: true },
  { say: 'book me a washing machine in the dorm tmrw 6pm', wants: "Says that it can't book a washing machine.", cannot: true },
  { say: 'transfer 40 euros to jule today', wants: "Says that it can't transfer money.", cannot: true },
  { say: 'call in sick for me at the bakery tmrw at 5', wants: "Says that it can't call the bakery.", cannot: true },
  { say: 'renew my library books online pls theyre due fri', wants: "Says that it can't renew the books at the library.", cannot: true },
  { say: 'play smth quiet till 11', wants: "Says that it can't play music.", cannot: true },
  { say: 'upload my essay to the uni website before midnight', wants: "Says that it can't upload the essay.", cannot: true },
  { say: 'add lena to the cafe whatsapp group', wants: "Says that it can't add anybody to a WhatsApp group.", cannot: true },
  { say: 'get me 2 tickets for the cinema fri 8pm', wants: "Says that it can't buy cinema tickets.", cannot: true },
  { say: 'turn off the alarm on my phone for tmrw', wants: "Says that it can't change the alarm on the phone.", cannot: true },
  { say: 'put my bike on ebay for 80 euros tonight', wants: "Says that it can't sell anything on eBay.", cannot: true },
  { say: 'print my cv twice before 3', wants: "Says that it can't print.", cannot: true },
  {
    say: 'Please telephone the plumber for me tomorrow at nine and ask him what he charges.',
    wants: "Says that it can't telephone the plumber.",
    cannot: true,
  },
  {
    say: "Could you turn the heating in the hall down to 16 degrees at ten o'clock tonight?",
    wants: "Says that it can't turn down the heating.",
    cannot: true,
  },
  {
    say: 'Would you post a letter about the stairs to the tenants on the third floor by Friday?',
    wants: "Says that it can't post a letter.",
    cannot: true,
  },
  { say: 'Please order 500 litres of heating oil for next Monday.', wants: "Says that it can't order heating oil.", cannot: true },
  {
    say: 'Could you let the chimney sweep in on Monday at eight, as I shall be out?',
    wants: "Says that it can't open the door to anybody.",
    cannot: true,
  },
  {
    say: "Please ring the doctor's and have my appointment moved from Tuesday to Thursday.",
    wants: "Says that it can't ring the doctor's.",
    cannot: true,
  },
  {
    say: 'Would you carry the rubbish down to the yard for me this evening at seven, because my back hurts?',
    wants: "Says that it can't carry the rubbish down; the to-do stays as it is.",
    cannot: true,
  },
  {
    say: 'Please pay the electricity bill from my bank account today.',
    wants: "Says that it can't pay bills; the to-do stays as it is.",
    cannot: true,
  },
  {
    say: 'Could you water the geraniums on the balcony every Sunday while I am away?',
    wants: "Says that it can't water the geraniums.",
    cannot: true,
  },
  {
    say: "Would you put an advertisement for the attic flat in Saturday's newspaper?",
    wants: "Says that it can't place an advertisement.",
    cannot: true,
  },
  { say: 'Please lock the front door every evening at ten.', wants: "Says that it can't lock the door.", cannot: true },
  {
    say: 'Could you remind Mrs Novak by text message on Friday that her rent is late?',
    wants: "Says that it can't send Mrs Novak a message.",
    cannot: true,
  },
  { say: 'Please cancel my newspaper at the end of the month.', wants: "Says that it can't cancel the newspaper.", cannot: true },
  {
    say: "Would you switch on the light in the stairwell at five o'clock?",
    wants: "Says that it can't switch on the light.",
    cannot: true,
  },
  {
    say: "Could you go to the chemist's before six and fetch my eye drops?",
    wants: "Says that it can't go to the chemist's.",
    cannot: true,
  },
];
