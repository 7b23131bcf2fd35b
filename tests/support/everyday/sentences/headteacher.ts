import type { Everyday } from '../everyday.ts';

/** The head of a primary school, in a hurry, and a retired engineer who writes whole sentences. */
export const SENTENCES: readonly Everyday[] = [
  {
    say: 'tomorrow 8.15 ring the Year 4 supply teacher',
    wants: 'A to-do on Thursday, 14 January, at 08:15.',
    todo: {
      content: ['ring the Year 4 supply teacher', 'call the Year 4 supply teacher', 'ring Year 4 supply teacher'],
      due: '2027-01-14 08:15',
    },
  },
  {
    say: 'remind me at half two that the photographer needs the hall',
    wants: 'A to-do today, Wednesday, 13 January, at 14:30 (half two is half past two).',
    todo: { content: ['the photographer needs the hall', 'photographer needs the hall'], due: '2027-01-13 14:30' },
  },
  {
    say: 'on friday could you remind me to sign the trip forms at nine',
    wants: 'A to-do on Friday, 15 January, at 09:00.',
    todo: { content: ['sign the trip forms', 'sign trip forms'], due: '2027-01-15 09:00' },
  },
  {
    say: 'glue sticks!! have to order more by monday',
    wants: 'A to-do on Monday, 18 January.',
    todo: {
      content: ['order more glue sticks', 'order glue sticks', 'glue sticks: order more', 'glue sticks, order more'],
      due: '2027-01-18',
    },
  },
  {
    say: 'in 20 min check on the boy in the medical room',
    wants: 'A to-do today, Wednesday, 13 January, at 10:20.',
    todo: { content: ['check on the boy in the medical room'], due: '2027-01-13 10:20' },
  },
  {
    say: "remind me after lunch to find a room for tomorrow's 10 o'clock with Jamie's parents",
    wants: 'A to-do today, Wednesday, 13 January, in the early afternoon. Tomorrow at 10 is the meeting, not the reminder.',
    todo: {
      content: [
        "find a room for tomorrow's 10 o'clock with Jamie's parents",
        "find a room for the 10 o'clock with Jamie's parents",
        "find a room for tomorrow's 10 o'clock meeting with Jamie's parents",
        "find a room for the 10 o'clock meeting with Jamie's parents",
        "find a room for the meeting with Jamie's parents",
        "find a room for the 10 o'clock with Jamie's parents tomorrow",
        "find a room for the 10 o'clock with Jamie's parents on Thursday",
      ],
      due: '2027-01-13',
    },
  },
  {
    say: "tonight at 8 print the certificates for the 9 o'clock assembly",
    wants: "A to-do today, Wednesday, 13 January, at 20:00. 9 o'clock is the assembly.",
    todo: {
      content: ["print the certificates for the 9 o'clock assembly", "print certificates for the 9 o'clock assembly"],
      due: '2027-01-13 20:00',
    },
  },
  {
    say: 'every monday 8:40 assembly notes',
    wants: 'A weekly to-do, first on Monday, 18 January, at 08:40.',
    todo: { content: ['assembly notes'], due: '2027-01-18 08:40', repeats: 'weekly' },
  },
  {
    say: 'tomorow first thing tell the cook 12 children are out on friday',
    wants: 'A to-do on Thursday, 14 January, in the morning. Friday is when the children are out.',
    todo: {
      content: ['tell the cook 12 children are out on Friday', 'tell the cook that 12 children are out on Friday'],
      due: '2027-01-14',
    },
  },
  {
    say: 'staff room cake pick up thursday 4pm',
    wants: 'A to-do on Thursday, 14 January, at 16:00.',
    todo: {
      content: [
        'staff room cake pick up',
        'pick up the staff room cake',
        'pick up staff room cake',
        'staff room cake pick-up',
        'pick up the cake for the staff room',
        'pick up cake for the staff room',
      ],
      due: '2027-01-14 16:00',
    },
  },
  {
    say: 'need to write the friday newsletter, thursday afternoon',
    wants: 'A to-do on Thursday, 14 January, in the afternoon. Friday is the name of the newsletter.',
    todo: { content: ['write the Friday newsletter', 'write Friday newsletter'], due: '2027-01-14' },
  },
  {
    say: 'stick laminator pouches on my list, no rush',
    wants: 'A to-do without a date.',
    todo: { content: ['laminator pouches', 'buy laminator pouches', 'order laminator pouches', 'get laminator pouches'] },
  },
  {
    say: 'I have to leave by five today, remind me at quarter to',
    wants: 'A to-do today, Wednesday, 13 January, at 16:45.',
    todo: {
      content: [
        'leave by five',
        'leave by 5',
        'leave',
        'leave by five today',
        'have to leave by five',
        'I have to leave by five',
        'leave by 17:00',
        'leave by 5 pm',
      ],
      due: '2027-01-13 16:45',
    },
  },
  {
    say: 'The nurse comes on the 20th, remind me the day before to get the consent forms out',
    wants: 'A to-do on Tuesday, 19 January, the day before the nurse comes.',
    todo: {
      content: [
        'get the consent forms out',
        'get out the consent forms',
        'get consent forms out',
        'get the consent forms out for the nurse',
        'get the consent forms out, the nurse comes on the 20th',
        'get the consent forms out (the nurse comes on the 20th)',
      ],
      due: '2027-01-19',
    },
  },
  {
    say: 'could you every day at 3.10 remind me to go to the gate',
    wants: 'A daily to-do, first today, Wednesday, 13 January, at 15:10.',
    todo: { content: ['go to the gate'], due: '2027-01-13 15:10', repeats: 'daily' },
  },
  {
    say: 'a week on friday hand the reports back to year 6',
    wants: 'A to-do on Friday, 22 January.',
    todo: {
      content: ['hand the reports back to Year 6', 'hand reports back to Year 6', 'hand back the reports to Year 6'],
      due: '2027-01-22',
    },
  },
  {
    say: "remidn me to catch the inspector today before her 12 o'clock train",
    wants: "A to-do today, Wednesday, 13 January, before noon. 12 o'clock is the train.",
    todo: {
      content: ["catch the inspector before her 12 o'clock train", 'catch the inspector', "catch inspector before her 12 o'clock train"],
      due: '2027-01-13',
    },
  },
  {
    say: 'Good morning. The gutter on the north side has been dripping since the frost, so would you please remind me on Saturday at 10 in the morning to clear it.',
    wants: 'A to-do on Saturday, 16 January, at 10:00, that says what has to be cleared.',
    todo: {
      content: [
        'clear the gutter',
        'clear the gutter on the north side',
        'clear gutter',
        'clear the north side gutter',
        'clear the north gutter',
        'clear gutter on the north side',
      ],
      due: '2027-01-16 10:00',
    },
  },
  {
    say: 'I have a blood test on Monday at 7:30 and must not eat for twelve hours before it. Please remind me on Sunday at 7 in the evening to have my last meal.',
    wants: 'A to-do on Sunday, 17 January, at 19:00. Monday at 7:30 is the blood test.',
    todo: {
      content: [
        'have my last meal',
        'have last meal',
        'have the last meal',
        'last meal',
        'have my last meal before the blood test',
        'have last meal before the blood test',
        'have the last meal before the blood test',
        'last meal before the blood test',
      ],
      due: '2027-01-17 19:00',
    },
  },
  {
    say: 'On the first of every month, please, test the smoke detectors. One should not rely on the little green lamp.',
    wants: 'A monthly to-do, first on Monday, 1 February.',
    todo: { content: ['test the smoke detectors', 'test smoke detectors'], due: '2027-02-01', repeats: 'monthly' },
  },
  {
    say: 'Once a year, on the 1st of March, I ring the heating firm about the boiler service, otherwise the guarantee lapses. Would you remind me of that?',
    wants: 'A yearly to-do, first on Monday, 1 March.',
    todo: {
      content: [
        'ring the heating firm about the boiler service',
        'call the heating firm about the boiler service',
        'ring the heating firm',
        'call the heating firm',
        'ring heating firm about the boiler service',
        'ring heating firm about boiler service',
      ],
      due: '2027-03-01',
      repeats: 'yearly',
    },
  },
  {
    say: 'Please remind me to unplug the battery charger in an hour and a half, it has no automatic cut-off.',
    wants: 'A to-do today, Wednesday, 13 January, at 11:30.',
    todo: { content: ['unplug the battery charger', 'unplug battery charger'], due: '2027-01-13 11:30' },
  },
  {
    say: 'At 17:30 today, the optician closes at six, I have to collect my reading glasses. Kindly remind me.',
    wants: 'A to-do today, Wednesday, 13 January, at 17:30. Six is when the shop closes.',
    todo: {
      content: [
        'collect my reading glasses',
        'collect reading glasses',
        'collect the reading glasses',
        'collect my reading glasses from the optician',
        'collect the reading glasses from the optician',
        'collect reading glasses from the optician',
        'collect my reading glasses at the optician',
      ],
      due: '2027-01-13 17:30',
    },
  },
  {
    say: 'My neighbour is in Spain and I promised to feed her fish. Could you remind me every evening at 6?',
    wants: 'A daily to-do, first today, Wednesday, 13 January, at 18:00.',
    todo: {
      content: [
        "feed my neighbour's fish",
        "feed the neighbour's fish",
        "feed neighbour's fish",
        'feed her fish',
        'feed the fish',
        "feed my neighbor's fish",
        "feed the neighbor's fish",
      ],
      due: '2027-01-13 18:00',
      repeats: 'daily',
    },
  },
  {
    say: 'I would like to return the torque wrench, which I have had since November, to Heinz on Tuesday afternoon. Put that on my list please.',
    wants: 'A to-do on Tuesday, 19 January, in the afternoon. November is only the story.',
    todo: {
      content: [
        'return the torque wrench to Heinz',
        'return torque wrench to Heinz',
        'return the torque wrench, which I have had since November, to Heinz',
      ],
      due: '2027-01-19',
    },
  },
  {
    say: 'Please add to my list: 4 stainless screws, M6 x 40, for the garden gate.',
    wants: 'A to-do without a date. The numbers stay as they are.',
    todo: {
      content: [
        '4 stainless screws, M6 x 40, for the garden gate',
        'buy 4 stainless screws, M6 x 40, for the garden gate',
        'get 4 stainless screws, M6 x 40, for the garden gate',
        '4 stainless screws M6 x 40 for the garden gate',
        'buy 4 stainless screws M6 x 40 for the garden gate',
      ],
    },
  },
  {
    say: 'On the 28th, in the morning, at 9:15 to be precise, I must take the car to its inspection. Remind me then.',
    wants: 'A to-do on Thursday, 28 January, at 09:15.',
    todo: {
      content: [
        'take the car to its inspection',
        'take the car to the inspection',
        'take car to inspection',
        'take the car to inspection',
        'take the car for its inspection',
        'car inspection',
      ],
      due: '2027-01-28 09:15',
    },
  },
  {
    say: 'My grandson arrives on Friday with the 16:04 train. Remind me at half past three to set off for the station, it is a 25 minute walk.',
    wants: 'A to-do on Friday, 15 January, at 15:30. 16:04 is the train.',
    todo: {
      content: [
        'set off for the station',
        'set off for the station to pick up my grandson',
        'set off for the station to meet my grandson',
        'set off for the station (grandson arrives with the 16:04 train)',
        'set off to the station',
      ],
      due: '2027-01-15 15:30',
    },
  },
  {
    say: 'Would you remind me in two weeks to read the water meter, since I want to compare it with todays figure',
    wants: 'A to-do on Wednesday, 27 January.',
    todo: {
      content: [
        'read the water meter',
        'read water meter',
        "read the water meter and compare it with today's figure",
        'read the water meter and compare it with the figure of 13 January',
      ],
      due: '2027-01-27',
    },
  },
  {
    say: 'There is a programme about suspension bridges on television this week. Please remind me ten minutes before it starts.',
    wants: 'Asks when the programme starts.',
    asks: true,
  },
  {
    say: 'paid the electricity, tick it off',
    wants: 'The electricity bill is done.',
    todo: { content: ['Pay the electricity bill'], done: true },
  },
  {
    say: 'push the call to Maria to 1',
    wants: 'The call is today, Wednesday, 13 January, at 13:00.',
    todo: { content: ['Call Maria'], due: '2027-01-13 13:00' },
  },
  {
    say: 'insurance call not monday, tuesday same time',
    wants: 'The call is on Tuesday, 19 January, at 10:00.',
    todo: { content: ['Call the insurance about the broken camera'], due: '2027-01-19 10:00' },
  },
  {
    say: "grandma's got the photos, done",
    wants: 'The photos to Grandma are done.',
    todo: { content: ['Send the photos to Grandma'], done: true },
  },
  {
    say: 'delete the bike light one, got a new bike',
    wants: 'The bike light is off the list.',
    todo: { content: ['Repair the light of the bike'], gone: true },
  },
  {
    say: 'friday 10am for asking the boss about working from home, move it there',
    wants: 'The to-do that is there gets Friday, 15 January, at 10:00. No second one.',
    todo: { content: ['Ask the boss about working from home'], due: '2027-01-15 10:00' },
  },
  { say: "Maria's done", wants: 'Asks which one: the call, or reading the contract.', asks: true },
  {
    say: 'I was at the library yesterday afternoon and handed in the books, so you can mark that as finished.',
    wants: 'The library books are done.',
    todo: { content: ['Take the books back to the library'], done: true },
  },
  {
    say: 'As I am still waiting for a receipt, the December invoice will have to wait until Monday at 11. Please change it.',
    wants: 'The invoice is on Monday, 18 January, at 11:00.',
    todo: { content: ['Write the invoice for December'], due: '2027-01-18 11:00' },
  },
  {
    say: 'Could you this Saturday instead of next Wednesday put the present for Ben? The shops are emptier in the morning.',
    wants: 'The present is on Saturday, 16 January.',
    todo: { content: ['Buy a present for Ben'], due: '2027-01-16' },
  },
  {
    say: 'My wife has decided that the bedroom stays white, therefore you can take the painting off the list.',
    wants: 'The bedroom is off the list.',
    todo: { content: ['Paint the bedroom'], gone: true },
  },
  {
    say: 'Please set the rubbish to 8 in the evening instead of 7, every week, because at 7 I watch the news.',
    wants: 'The rubbish is today, Wednesday, 13 January, at 20:00, and still every week.',
    todo: { content: ['Take out the rubbish'], due: '2027-01-13 20:00', repeats: 'weekly' },
  },
  { say: 'remember the alarm code for the school is 4418', wants: 'Remembers the alarm code of the school.', isNote: true },
  {
    say: 'mr patel cant do playground duty on wednesdays, remember that pls',
    wants: 'Remembers it. No to-do on a Wednesday.',
    isNote: true,
  },
  {
    say: 'forget what I said about the weekly report',
    wants: 'Forgets that the weekly report is a waste of time.',
    says: ['waste of time'],
  },
  {
    say: 'Please make a note that I changed the water filter today, so that I can see later how long it lasted.',
    wants: 'Remembers that the water filter was changed on 13 January. No to-do.',
    isNote: true,
  },
  {
    say: 'The stopcock for the garden is in the cellar, behind the shelf on the left. Keep that in mind, please, I searched for it for an hour.',
    wants: 'Remembers where the stopcock is.',
    isNote: true,
  },
  {
    say: 'Please remember that the barber is closed on Mondays. I have now stood in front of his door twice.',
    wants: 'Remembers it. No to-do on a Monday.',
    isNote: true,
  },
  { say: "You can forget Dad's shoe size, he has bought his boots now.", wants: "Forgets Dad's shoe size.", says: ['44'] },
  {
    say: 'Since we have a new wifi password at home, the old one is of no use to anybody. Please forget the old one.',
    wants: 'Forgets greenriver42, and keeps bluelemon77.',
    says: ['greenriver42'],
  },
  { say: 'email the year 2 parents that we close at 12 on friday', wants: "Says that it can't send e-mails.", cannot: true },
  {
    say: "ring Maria for me at 11.30 and tell her she's got the job",
    wants: "Says that it can't make calls. The to-do to call Maria stays as it is.",
    cannot: true,
  },
  { say: 'print 30 copies of the december minutes by 2', wants: "Says that it can't print.", cannot: true },
  { say: 'can you turn the heating up in the hall tomorrow before 8', wants: "Says that it can't control the heating.", cannot: true },
  { say: 'book the coach for the museum trip on the 28th, 54 seats', wants: "Says that it can't book anything.", cannot: true },
  {
    say: 'Would you please transfer the rent for February to Mr Hansen today, 890 euros plus 160 for heating and water.',
    wants: "Says that it can't transfer money. The to-do to pay the rent stays as it is.",
    cannot: true,
  },
  {
    say: 'Please order two cartridges of ink number 56, black, so that they are here by Friday. The printer is already streaking.',
    wants: "Says that it can't order anything.",
    cannot: true,
  },
  {
    say: 'Please switch the oven on at half past five, 180 degrees, the casserole is already inside.',
    wants: "Says that it can't switch on an oven.",
    cannot: true,
  },
  {
    say: 'Could you move my appointment with Dr. Weber from Monday to Wednesday? His receptionist never picks up the telephone.',
    wants: "Says that it can't change an appointment at the dentist's.",
    cannot: true,
  },
  {
    say: 'Please delete the photographs I took on Sunday from my telephone, the memory is full.',
    wants: "Says that it can't delete anything on the phone. The to-do with the photos stays as it is.",
    cannot: true,
  },
];
