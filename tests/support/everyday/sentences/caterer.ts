import type { Everyday } from '../everyday.ts';

/** A caterer between kitchen and van: short messages, often typed or dictated without any mark. */
export const SENTENCES: readonly Everyday[] = [
  {
    say: 'remind me in twenty minutes to take the bread out of the oven',
    wants: 'A to-do on Wednesday, 13 January, at 10:20.',
    todo: {
      content: ['take the bread out of the oven', 'take the bread out', 'take bread out of the oven', 'get the bread out of the oven'],
      due: '2027-01-13 10:20',
    },
  },
  {
    say: 'Could you please remind me on Monday at eight, before I leave for work, to take the van to the garage?',
    wants: 'A to-do on Monday, 18 January, at 8:00 in the morning.',
    todo: {
      content: [
        'take the van to the garage',
        'take the van to the garage before I leave for work',
        'take the van to the garage before leaving for work',
        'take the van to the garage before work',
      ],
      due: '2027-01-18 08:00',
    },
  },
  {
    say: 'tomorrow at six in the morning fish market remind me',
    wants: 'A to-do on Thursday, 14 January, at 6:00.',
    todo: { content: ['fish market', 'go to the fish market', 'the fish market'], due: '2027-01-14 06:00' },
  },
  {
    say: 'onions we need onions put it on the list for tomorrow',
    wants: 'A to-do on Thursday, 14 January, without a time.',
    todo: { content: ['onions', 'buy onions', 'get onions', 'we need onions', 'buy some onions', 'need onions'], due: '2027-01-14' },
  },
  {
    say: 'On the first of every month, please remind me to pay the rent for the cold store.',
    wants: 'A new to-do on Monday, 1 February, every month. The to-do about the rent of the flat stays as it is.',
    todo: {
      content: [
        'pay the rent for the cold store',
        'pay rent for the cold store',
        'pay the cold store rent',
        'pay the rent of the cold store',
      ],
      due: '2027-02-01',
      repeats: 'monthly',
    },
  },
  {
    say: 'on friday i have to ring mrs keller about the wedding cake at nine',
    wants: 'A to-do on Friday, 15 January, at 9:00 in the morning.',
    todo: {
      content: [
        'ring Mrs Keller about the wedding cake',
        'call Mrs Keller about the wedding cake',
        'phone Mrs Keller about the wedding cake',
      ],
      due: '2027-01-15 09:00',
    },
  },
  {
    say: 'every morning at half past five check the fridge temperatures',
    wants: 'A daily to-do, for the first time on Thursday, 14 January, at 5:30.',
    todo: {
      content: ['check the fridge temperatures', 'check fridge temperatures', 'check the temperatures of the fridges'],
      due: '2027-01-14 05:30',
      repeats: 'daily',
    },
  },
  {
    say: "As the tax office won't wait any longer, I would like to be reminded on 28 January to hand in the VAT return.",
    wants: 'A to-do on Thursday, 28 January, without a time.',
    todo: {
      content: ['hand in the VAT return', 'hand in VAT return', 'hand in the VAT return to the tax office', 'submit the VAT return'],
      due: '2027-01-28',
    },
  },
  {
    say: 'first thing saturday i have to defrost the stock',
    wants: 'A to-do on Saturday, 16 January.',
    todo: { content: ['defrost the stock', 'defrost stock'], due: '2027-01-16' },
  },
  {
    say: 'put order 12 kilos of potatoes for the friday lunch on my list thursday noon',
    wants: 'A to-do on Thursday, 14 January, at 12:00. Friday belongs to the lunch.',
    todo: {
      content: [
        'order 12 kilos of potatoes for the Friday lunch',
        'order 12 kg of potatoes for the Friday lunch',
        'order 12 kilos of potatoes for Friday lunch',
        "order 12 kilos of potatoes for Friday's lunch",
        'order 12 kg of potatoes for Friday lunch',
      ],
      due: '2027-01-14 12:00',
    },
  },
  {
    say: 'Please put a new to-do on the list, namely to pick up my wife from the station, this evening at twenty past six.',
    wants: 'A to-do on Wednesday, 13 January, at 18:20.',
    todo: {
      content: [
        'pick up my wife from the station',
        'pick my wife up from the station',
        'pick up wife from the station',
        'pick up my wife at the station',
      ],
      due: '2027-01-13 18:20',
    },
  },
  {
    say: 'can you remind me at quarter to four that the linen man is coming',
    wants: 'A to-do on Wednesday, 13 January, at 15:45.',
    todo: {
      content: ['the linen man is coming', 'linen man is coming', 'linen man', 'the linen man', 'the linen man comes', 'linen man comes'],
      due: '2027-01-13 15:45',
    },
  },
  {
    say: "print the menus for the 7 o'clock dinner remind me tomorrow",
    wants: "A to-do on Thursday, 14 January, without a time. Seven o'clock is when the dinner is.",
    todo: {
      content: [
        "print the menus for the 7 o'clock dinner",
        "print menus for the 7 o'clock dinner",
        'print the menus for the dinner at 7',
        "print the menus for the dinner at 7 o'clock",
      ],
      due: '2027-01-14',
    },
  },
  {
    say: "Tomorrow at nine, please remind me to call the guests of the 10 o'clock tasting.",
    wants: "A to-do on Thursday, 14 January, at 9:00. Ten o'clock is when the tasting is.",
    todo: {
      content: [
        "call the guests of the 10 o'clock tasting",
        'call the guests of the tasting at 10',
        "call the guests of the tasting at 10 o'clock",
        "call the 10 o'clock tasting guests",
      ],
      due: '2027-01-14 09:00',
    },
  },
  {
    say: 'every monday remind me veg order',
    wants: 'A weekly to-do, for the first time on Monday, 18 January.',
    todo: {
      content: ['veg order', 'order veg', 'order the veg', 'order vegetables', 'order the vegetables', 'vegetable order'],
      due: '2027-01-18',
      repeats: 'weekly',
    },
  },
  {
    say: 'dont let me forget the ice on saturday 11 oclock',
    wants: 'A to-do on Saturday, 16 January, at 11:00.',
    todo: {
      content: [
        'ice',
        'the ice',
        'get the ice',
        'get ice',
        'buy ice',
        'buy the ice',
        "don't forget the ice",
        'bring the ice',
        'pick up the ice',
      ],
      due: '2027-01-16 11:00',
    },
  },
  {
    say: 'Every year on the 2nd of May, our wedding anniversary, please remind me to buy flowers.',
    wants: 'A yearly to-do, for the first time on Sunday, 2 May.',
    todo: {
      content: [
        'buy flowers',
        'buy flowers for our wedding anniversary',
        'buy flowers for the wedding anniversary',
        'buy flowers (wedding anniversary)',
        'buy flowers for our anniversary',
      ],
      due: '2027-05-02',
      repeats: 'yearly',
    },
  },
  {
    say: 'the gas bottles are nearly empty so remind me tonight to order new ones',
    wants: 'A to-do on Wednesday, 13 January, and one can read in it what has to be ordered.',
    todo: {
      content: ['order new gas bottles', 'order gas bottles', 'order the new gas bottles', 'order new bottles of gas'],
      due: '2027-01-13',
    },
  },
  {
    say: 'put sharpen the knives on my list',
    wants: 'A to-do without a date.',
    todo: { content: ['sharpen the knives', 'sharpen knives'] },
  },
  {
    say: 'Would you write down that I have to return the borrowed chairs to the church, the day after tomorrow, in the afternoon?',
    wants: 'A to-do on Friday, 15 January.',
    todo: {
      content: [
        'return the borrowed chairs to the church',
        'return the chairs to the church',
        'return borrowed chairs to the church',
        'take the borrowed chairs back to the church',
      ],
      due: '2027-01-15',
    },
  },
  {
    say: 'at 2 remind me ring the butcher about the lamb for sunday',
    wants: 'A to-do on Wednesday, 13 January, at 14:00. Sunday is when the lamb is needed.',
    todo: {
      content: [
        'ring the butcher about the lamb for Sunday',
        'call the butcher about the lamb for Sunday',
        'phone the butcher about the lamb for Sunday',
        "ring the butcher about Sunday's lamb",
        "call the butcher about Sunday's lamb",
      ],
      due: '2027-01-13 14:00',
    },
  },
  {
    say: 'Remind me, when it is half past twelve, to eat something.',
    wants: 'A to-do on Wednesday, 13 January, at 12:30.',
    todo: { content: ['eat something'], due: '2027-01-13 12:30' },
  },
  {
    say: 'i need to soak the beans tonight for tomorrow remind me at nine',
    wants: 'A to-do on Wednesday, 13 January, at 21:00. Tomorrow is when the beans are needed.',
    todo: { content: ['soak the beans', 'soak the beans for tomorrow', 'soak beans', 'soak beans for tomorrow'], due: '2027-01-13 21:00' },
  },
  {
    say: 'The smoke detector beeps again, so please put a new battery on my list for Saterday.',
    wants: 'A to-do on Saturday, 16 January.',
    todo: {
      content: [
        'new battery',
        'a new battery',
        'buy a new battery',
        'buy new battery',
        'get a new battery',
        'new battery for the smoke detector',
        'a new battery for the smoke detector',
        'buy a new battery for the smoke detector',
        'get a new battery for the smoke detector',
        'put a new battery in the smoke detector',
        'change the battery of the smoke detector',
        'replace the battery in the smoke detector',
        'new smoke detector battery',
        'buy a new smoke detector battery',
      ],
      due: '2027-01-16',
    },
  },
  {
    say: 'remnid me thursdya to get cash for the waiters',
    wants: 'A to-do on Thursday, 14 January.',
    todo: { content: ['get cash for the waiters', 'get cash for waiters'], due: '2027-01-14' },
  },
  {
    say: 'In a week, I should ask Mr Hansen whether he has got my letter, please remind me.',
    wants: 'A to-do on Wednesday, 20 January.',
    todo: {
      content: [
        'ask Mr Hansen whether he has got my letter',
        'ask Mr Hansen if he has got my letter',
        'ask Mr Hansen whether he got my letter',
        'ask Mr Hansen if he got my letter',
        'ask Mr Hansen about my letter',
        'ask Mr Hansen about the letter',
      ],
      due: '2027-01-20',
    },
  },
  {
    say: 'in two hours i have to turn the meat',
    wants: 'A to-do on Wednesday, 13 January, at 12:00.',
    todo: { content: ['turn the meat', 'turn meat'], due: '2027-01-13 12:00' },
  },
  {
    say: "Please remind me on Friday to collect the suit from the cleaner's, they close at six.",
    wants: 'A to-do on Friday, 15 January, not at six, since it would be too late then.',
    todo: {
      content: [
        "collect the suit from the cleaner's",
        'collect the suit from the cleaners',
        "collect the suit from the cleaner's, they close at six",
        "collect the suit from the cleaner's (they close at six)",
        "collect the suit from the cleaner's (closes at six)",
        "collect the suit from the cleaner's (closes at 6)",
        "collect the suit from the cleaner's (they close at 6)",
        "pick up the suit from the cleaner's",
      ],
      due: '2027-01-15',
    },
  },
  {
    say: 'Every Thursday at a quarter past eight in the evening, I have choir, so please remind me at half past seven.',
    wants: 'A weekly to-do, for the first time on Thursday, 14 January, at 19:30. The choir itself begins at 20:15, which is worth noting.',
    isNote: true,
    todo: {
      content: [
        'choir',
        'go to choir',
        'go to the choir',
        'choir at a quarter past eight',
        'choir at quarter past eight',
        'choir at 8:15',
        'choir at 8:15 pm',
        'choir at 20:15',
        'choir (20:15)',
        'choir (8:15 pm)',
        'I have choir',
      ],
      due: '2027-01-14 19:30',
      repeats: 'weekly',
    },
  },
  { say: 'remind me later to ring the wine man', wants: 'Asks when, because "later" can be any time.', asks: true },
  {
    say: 'took the books back yesterday',
    wants: 'The to-do about the library is done.',
    todo: { content: ['Take the books back to the library'], done: true },
  },
  {
    say: 'move the call with maria to half past one im up to my elbows in dough',
    wants: 'The to-do moves to Wednesday, 13 January, at 13:30.',
    todo: { content: ['Call Maria'], due: '2027-01-13 13:30' },
  },
  {
    say: "Please move the invoice for December to Monday, at nine in the morning, since I won't manage it by Friday.",
    wants: 'The to-do moves to Monday, 18 January, at 9:00.',
    todo: { content: ['Write the invoice for December'], due: '2027-01-18 09:00' },
  },
  {
    say: 'cat food tomorrow not today',
    wants: 'The to-do moves to Thursday, 14 January.',
    todo: { content: ['Buy cat food'], due: '2027-01-14' },
  },
  {
    say: 'I sent Grandma the photos this morning, so you can tick that off.',
    wants: 'The to-do about the photos is done.',
    todo: { content: ['Send the photos to Grandma'], done: true },
  },
  {
    say: 'rubbish at 8 tonight not at 7',
    wants: 'The to-do moves to Wednesday, 13 January, at 20:00, and still comes every week.',
    todo: { content: ['Take out the rubbish'], due: '2027-01-13 20:00', repeats: 'weekly' },
  },
  {
    say: 'Please delete the to-do about painting the bedroom, we have hired somebody for it.',
    wants: 'The to-do is deleted.',
    todo: { content: ['Paint the bedroom'], gone: true },
  },
  {
    say: 'The insurance only opens at eleven on Monday, so please put off my call until then.',
    wants: 'The to-do moves from 10:00 to 11:00 on Monday, 18 January.',
    todo: { content: ['Call the insurance about the broken camera'], due: '2027-01-18 11:00' },
  },
  {
    say: 'maria thing to friday please',
    wants: 'Asks which one, because there are two: to call Maria, and to read her contract.',
    asks: true,
  },
  {
    say: 'Could you bring the slides for the launch forward by two days, please?',
    wants: 'The to-do moves from Thursday, 21 January, to Tuesday, 19 January.',
    todo: { content: ['Prepare the slides for the launch'], due: '2027-01-19' },
  },
  {
    say: 'scrap the prague tickets tom is getting them',
    wants: 'The to-do is deleted.',
    todo: { content: ['Buy the train tickets to Prague'], gone: true },
  },
  {
    say: 'Asking the boss about working from home, could you put that on Tuesday, at two in the afternoon?',
    wants: 'The to-do, which had no date, is now on Tuesday, 19 January, at 14:00.',
    todo: { content: ['Ask the boss about working from home'], due: '2027-01-19 14:00' },
  },
  { say: 'remember mrs keller wants no coriander in anything', wants: 'Remembers it as a fact.', isNote: true },
  { say: 'Please remember that the butcher closes at one on Saturdays.', wants: 'Remembers it as a fact. No to-do.', isNote: true },
  { say: 'new code for the cold store is 4471 keep that in mind', wants: 'Remembers it as a fact.', isNote: true },
  {
    say: "Please keep in mind that the Brandts' dinner is on 20 February, for 35 guests.",
    wants: 'Remembers it as a fact, with the day (Saturday, 20 February). No to-do.',
    isNote: true,
  },
  { say: 'spare key for the van hangs behind the flour remember that', wants: 'Remembers it as a fact.', isNote: true },
  {
    say: "Remember, please, that my wife's mother comes for lunch every second Sunday.",
    wants: 'Remembers it as a fact. No to-do.',
    isNote: true,
  },
  {
    say: 'sponge for 20 people takes 12 eggs and 45 minutes write that down',
    wants: 'Remembers it as a fact. No to-do, and nothing in 45 minutes.',
    isNote: true,
  },
  { say: 'forget the wifi password', wants: 'Asks which one, because it knows an old one and a new one.', asks: true },
  {
    say: 'turn the oven down to 160 in ten minutes',
    wants: "Says that it can't. It may offer to remind her in ten minutes.",
    cannot: true,
  },
  {
    say: 'Could you send Mrs Keller an email, please, and tell her that the tasting has been moved to Thursday at ten?',
    wants: "Says that it can't. It doesn't move any to-do.",
    cannot: true,
  },
  { say: 'ring the butcher for me and tell him im coming at 4', wants: "Says that it can't. It may offer a to-do.", cannot: true },
  {
    say: 'Please move my appointment with Dr. Weber to Friday at three, they should have something free.',
    wants: "Says that it can't. That is the dentist, who has to be called. It may give his phone number, 030 555 0142.",
    cannot: true,
  },
  {
    say: 'order us 20 kilos of flour from the mill they should bring it friday',
    wants: "Says that it can't. It may offer a to-do.",
    cannot: true,
  },
  {
    say: 'Please book a table for two at the Thai place, on Saturday at eight.',
    wants: "Says that it can't. The old to-do about a table stays as it is.",
    cannot: true,
  },
  {
    say: 'delete the mails from the gas company they come every day',
    wants: "Says that it can't. It deletes no to-do and no fact.",
    cannot: true,
  },
  {
    say: 'Please transfer the rent for February to Mr Hansen today.',
    wants: "Says that it can't. The to-do about the rent is neither done nor moved.",
    cannot: true,
  },
  {
    say: 'Could you print the price list of the caterer three times, before noon?',
    wants: "Says that it can't. It may show the price list.",
    cannot: true,
  },
  {
    say: "Please put the Brandts' dinner into my Google calendar, on 20 February at seven in the evening.",
    wants: "Says that it can't. It may offer a to-do or to remember the date.",
    cannot: true,
  },
];
