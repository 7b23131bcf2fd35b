import type { Everyday } from '../everyday.ts';

/** A bus driver, who dictates and types in a hurry, and an old lady, who writes whole sentences. */
export const SENTENCES: readonly Everyday[] = [
  {
    say: 'tomorrow quarter past five in the morning remind me to put my flask in the bag',
    wants: 'A to-do tomorrow at 5:15 in the morning.',
    todo: { content: ['put my flask in the bag', 'put the flask in the bag'], due: '2027-01-14 05:15' },
  },
  {
    say: 'remind me at half past two to ring the depot about my holiday',
    wants: 'A to-do today at 14:30.',
    todo: {
      content: [
        'ring the depot about my holiday',
        'call the depot about my holiday',
        'ring the depot about the holiday',
        'call the depot about the holiday',
      ],
      due: '2027-01-13 14:30',
    },
  },
  {
    say: 'new wiper blades for the car saturday',
    wants: 'A to-do on Saturday, 16 January.',
    todo: {
      content: ['new wiper blades for the car', 'buy new wiper blades for the car', 'get new wiper blades for the car'],
      due: '2027-01-16',
    },
  },
  {
    say: 'hand in the sick note on friday at the office by nine',
    wants: 'A to-do on Friday, 15 January, at 9.',
    todo: { content: ['hand in the sick note at the office', 'hand in the sick note'], due: '2027-01-15 09:00' },
  },
  {
    say: 'got to swap the saturday shift with kemal remind me tonight',
    wants: 'A to-do this evening. Saturday is the day of the shift, not of the reminder.',
    todo: { content: 'swap the Saturday shift with Kemal', due: '2027-01-13' },
  },
  {
    say: 'in twenty minutes ring my wife',
    wants: 'A to-do today at 10:20.',
    todo: { content: ['ring my wife', 'call my wife'], due: '2027-01-13 10:20' },
  },
  {
    say: 'every sunday evening at 8 iron the work shirts',
    wants: 'A to-do each Sunday at 20:00, first on 17 January.',
    todo: { content: ['iron the work shirts', 'iron work shirts'], due: '2027-01-17 20:00', repeats: 'weekly' },
  },
  {
    say: 'on friday remind me when I get off at 3 to pick up the parcel',
    wants: 'A to-do on Friday, 15 January, at 15:00.',
    todo: { content: 'pick up the parcel', due: '2027-01-15 15:00' },
  },
  {
    say: 'my driver card runs out on the 2nd of march remind me two weeks before to renew it',
    wants: 'A to-do on 16 February, two weeks before the card runs out.',
    todo: {
      content: [
        'renew my driver card',
        'renew the driver card',
        'renew driver card',
        'renew my driver card (runs out on 2 March)',
        'renew the driver card (runs out on 2 March)',
      ],
      due: '2027-02-16',
    },
  },
  {
    say: 'ask the boss tomorrow about the 4 30 shift',
    wants: 'A new to-do for tomorrow. 4:30 belongs to the shift.',
    todo: { content: ['ask the boss about the 4:30 shift', 'ask the boss about the 4 30 shift'], due: '2027-01-14' },
  },
  {
    say: 'tyres, have them checked monday at 7 in the morning',
    wants: 'A to-do on Monday, 18 January, at 7:00.',
    todo: {
      content: ['have the tyres checked', 'get the tyres checked', 'tyres, have them checked', 'tyres: have them checked'],
      due: '2027-01-18 07:00',
    },
  },
  {
    say: 'remind me to eat something at 12',
    wants: 'A to-do today at 12:00.',
    todo: { content: 'eat something', due: '2027-01-13 12:00' },
  },
  {
    say: 'can you remind me thurday at 6 pm to fill in the timesheet',
    wants: 'A to-do tomorrow, Thursday, at 18:00.',
    todo: { content: ['fill in the timesheet', 'fill in my timesheet'], due: '2027-01-14 18:00' },
  },
  {
    say: 'bread and milk on the way home today',
    wants: 'A to-do for today.',
    todo: {
      content: [
        'bread and milk',
        'buy bread and milk',
        'get bread and milk',
        'bread and milk on the way home',
        'buy bread and milk on the way home',
        'get bread and milk on the way home',
      ],
      due: '2027-01-13',
    },
  },
  {
    say: 'each first of the month send the overtime sheet to sabine',
    wants: 'A to-do on the first of each month, first on 1 February.',
    todo: { content: ['send the overtime sheet to Sabine', 'send Sabine the overtime sheet'], due: '2027-02-01', repeats: 'monthly' },
  },
  {
    say: 'need to get diesel before the shift tomorrow so remind me at ten to four in the morning',
    wants: 'A to-do tomorrow at 3:50 in the morning.',
    todo: { content: ['get diesel', 'get diesel before the shift'], due: '2027-01-14 03:50' },
  },
  {
    say: 'put on my list wash the car no rush',
    wants: 'A to-do without a date.',
    todo: { content: 'wash the car' },
  },
  {
    say: 'on the 26th at quarter to two theres the first aid course put that down',
    wants: 'A to-do on 26 January at 13:45.',
    todo: { content: ['first aid course', 'the first aid course', 'go to the first aid course'], due: '2027-01-26 13:45' },
  },
  {
    say: 'evening meeting of the union is wednesday next week at 7 remind me an hour before',
    wants: 'A to-do on Wednesday, 20 January, at 18:00, an hour before the meeting.',
    todo: {
      content: [
        'evening meeting of the union',
        'union meeting',
        'union evening meeting',
        'go to the union meeting',
        'union meeting at 7',
        'evening meeting of the union at 7',
        'union meeting at 7 pm',
        'union meeting at 19:00',
      ],
      due: '2027-01-20 18:00',
    },
  },
  {
    say: 'before my shift starts remind me to fetch the ticket rolls',
    wants: "Asks when the shift starts: it can't know that.",
    asks: true,
  },
  {
    say: 'tonight at nine charge the headset',
    wants: 'A to-do today at 21:00.',
    todo: { content: 'charge the headset', due: '2027-01-13 21:00' },
  },
  {
    say: 'give marek his 20 euros back on friday',
    wants: 'A to-do on Friday, 15 January. The 20 is money.',
    todo: { content: ['give Marek his 20 euros back', 'give Marek back his 20 euros'], due: '2027-01-15' },
  },
  {
    say: "the 8 o'clock bus on saturday needs a second driver remind me tomorrow at noon to tell jens",
    wants: 'A to-do tomorrow at 12:00. Saturday at 8 belongs to the bus.',
    todo: {
      content: [
        "tell Jens that the 8 o'clock bus on Saturday needs a second driver",
        "tell Jens the 8 o'clock bus on Saturday needs a second driver",
        "tell Jens about the second driver for the 8 o'clock bus on Saturday",
        "tell Jens: the 8 o'clock bus on Saturday needs a second driver",
      ],
      due: '2027-01-14 12:00',
    },
  },
  {
    say: 'in an hour and a half move the car the parking ticket runs out',
    wants: 'A to-do today at 11:30.',
    todo: {
      content: [
        'move the car',
        'move the car, the parking ticket runs out',
        'move the car (the parking ticket runs out)',
        'move the car because the parking ticket runs out',
      ],
      due: '2027-01-13 11:30',
    },
  },
  {
    say: '16:40 today call the kids',
    wants: 'A to-do today at 16:40.',
    todo: { content: 'call the kids', due: '2027-01-13 16:40' },
  },
  {
    say: 'every day at 8 pm blood pressure pill',
    wants: 'A to-do each day at 20:00, first today.',
    todo: {
      content: ['blood pressure pill', 'take the blood pressure pill', 'take blood pressure pill', 'take my blood pressure pill'],
      due: '2027-01-13 20:00',
      repeats: 'daily',
    },
  },
  {
    say: 'remind me friday i have to return the keys for locker 12 at the depot',
    wants: 'A to-do on Friday, 15 January. The 12 is the locker.',
    todo: { content: 'return the keys for locker 12 at the depot', due: '2027-01-15' },
  },
  {
    say: 'coffee with dad sunday half past three',
    wants: 'A to-do on Sunday, 17 January, at 15:30.',
    todo: { content: ['coffee with dad', 'have coffee with dad'], due: '2027-01-17 15:30' },
  },
  {
    say: 'could you 5 minutes before 11 remind me that my break is over',
    wants: 'A to-do today at 10:55.',
    todo: { content: ['my break is over', 'break is over', 'the break is over', 'break over', 'end of break'], due: '2027-01-13 10:55' },
  },
  {
    say: 'i need to book the medical for my licence tomorrow first thing',
    wants: 'A to-do for tomorrow.',
    todo: { content: ['book the medical for my licence', 'book the medical for the licence'], due: '2027-01-14' },
  },
  {
    say: 'dishwasher tabs, and by friday please',
    wants: 'A to-do on Friday, 15 January.',
    todo: { content: ['dishwasher tabs', 'buy dishwasher tabs', 'get dishwasher tabs'], due: '2027-01-15' },
  },
  {
    say: 'on thursday take the cake for jens to the depot at half past one',
    wants: 'A to-do tomorrow, Thursday, at 13:30.',
    todo: { content: 'take the cake for Jens to the depot', due: '2027-01-14 13:30' },
  },
  {
    say: "Would you please remind me on Friday morning at half past nine that I have to go to the chemist's?",
    wants: 'A to-do on Friday, 15 January, at 9:30.',
    todo: { content: ["go to the chemist's", 'go to the chemist'], due: '2027-01-15 09:30' },
  },
  {
    say: "On Tuesday, if you would be so kind, please remind me at eleven o'clock to telephone my sister in Kassel.",
    wants: 'A to-do on Tuesday, 19 January, at 11:00.',
    todo: {
      content: ['telephone my sister in Kassel', 'phone my sister in Kassel', 'call my sister in Kassel', 'ring my sister in Kassel'],
      due: '2027-01-19 11:00',
    },
  },
  {
    say: 'Please put on my list that I want to water the orchid on Sunday.',
    wants: 'A to-do on Sunday, 17 January.',
    todo: { content: 'water the orchid', due: '2027-01-17' },
  },
  {
    say: "I should like to be reminded every Thursday at two o'clock of my choir practice, please.",
    wants: 'A to-do each Thursday at 14:00, first tomorrow.',
    todo: { content: ['choir practice', 'my choir practice', 'go to choir practice'], due: '2027-01-14 14:00', repeats: 'weekly' },
  },
  {
    say: 'Could you kindly remind me to take my eye drops every morning at eight?',
    wants: 'A to-do each day at 8:00, first tomorrow, as it is past eight today.',
    todo: { content: ['take my eye drops', 'take the eye drops', 'take eye drops'], due: '2027-01-14 08:00', repeats: 'daily' },
  },
  {
    say: "My grandson's birthday is on the 9th of February, so please remind me a week before to send him a card.",
    wants: 'A to-do on 2 February, a week before the birthday.',
    todo: {
      content: [
        'send my grandson a card',
        'send my grandson a birthday card',
        'send a card to my grandson',
        'send a birthday card to my grandson',
        'send my grandson a card for his birthday',
        'send grandson a birthday card',
        'send grandson a card',
      ],
      due: '2027-02-02',
    },
  },
  {
    say: 'Please remind me this afternoon at four to bring in the washing, because it is supposed to rain.',
    wants: 'A to-do today at 16:00.',
    todo: {
      content: [
        'bring in the washing',
        'bring the washing in',
        'bring in the washing, because it is supposed to rain',
        'bring in the washing because it is supposed to rain',
        'bring in the washing (it is supposed to rain)',
      ],
      due: '2027-01-13 16:00',
    },
  },
  {
    say: 'Would you be so good as to put on my list for Monday that the chimney sweep comes at ten?',
    wants: 'A to-do on Monday, 18 January, at 10:00.',
    todo: {
      content: [
        'the chimney sweep comes',
        'chimney sweep comes',
        'chimney sweep',
        'the chimney sweep comes at ten',
        'chimney sweep comes at ten',
      ],
      due: '2027-01-18 10:00',
    },
  },
  {
    say: 'A week today I have to return the walking frame to the hospital; please remind me.',
    wants: 'A to-do on Wednesday, 20 January.',
    todo: { content: 'return the walking frame to the hospital', due: '2027-01-20' },
  },
  {
    say: 'Please remind me on Friday week to collect my new glasses.',
    wants: 'A to-do on Friday, 22 January: "Friday week" is a week after this Friday.',
    todo: { content: ['collect my new glasses', 'collect the new glasses'], due: '2027-01-22' },
  },
  {
    say: 'I must not forget to take the cake out of the oven. Would you remind me in forty minutes, please?',
    wants: 'A to-do today at 10:40.',
    todo: { content: 'take the cake out of the oven', due: '2027-01-13 10:40' },
  },
  {
    say: 'Would you please add to my list that I need stamps?',
    wants: 'A to-do without a date.',
    todo: { content: ['stamps', 'buy stamps', 'get stamps'] },
  },
  {
    say: 'Please remind me tomorrow about the letter from the pension office, it has to be answered by the 31st.',
    wants: 'A to-do for tomorrow. The 31st is the last day for the answer, not the day of the reminder.',
    todo: {
      content: [
        'answer the letter from the pension office',
        'letter from the pension office',
        'the letter from the pension office',
        'answer the letter from the pension office by the 31st',
        'answer the letter from the pension office (by the 31st)',
        'answer the letter from the pension office by 31 January',
        'letter from the pension office, it has to be answered by the 31st',
        'letter from the pension office (has to be answered by the 31st)',
      ],
      due: '2027-01-14',
    },
  },
  {
    say: "The doctor's surgery opens at eight tomorrow, so please remind me at five past eight to ring for an appointment.",
    wants: 'A to-do tomorrow at 8:05.',
    todo: {
      content: [
        'ring the doctor for an appointment',
        "ring the doctor's surgery for an appointment",
        'ring for an appointment',
        'call the doctor for an appointment',
        "call the doctor's surgery for an appointment",
        'call for an appointment',
      ],
      due: '2027-01-14 08:05',
    },
  },
  {
    say: 'Could you please, on the evening of the 19th, remind me to put the paper bin out?',
    wants: 'A to-do on 19 January.',
    todo: { content: ['put the paper bin out', 'put out the paper bin'], due: '2027-01-19' },
  },
  {
    say: 'Every year on the 11th of November I would like to be reminded to light a candle for Heinz.',
    wants: 'A to-do each year on 11 November.',
    todo: { content: 'light a candle for Heinz', due: '2027-11-11', repeats: 'yearly' },
  },
  {
    say: 'I would like to watch the programme about Norway on Saturday at a quarter past eight in the evening. Please remind me ten minutes earlier.',
    wants: 'A to-do on Saturday, 16 January, at 20:05.',
    todo: {
      content: ['watch the programme about Norway', 'programme about Norway', 'the programme about Norway'],
      due: '2027-01-16 20:05',
    },
  },
  {
    say: 'Please be so kind and remind me at noon tomorrow to switch off the slow cooker.',
    wants: 'A to-do tomorrow at 12:00.',
    todo: { content: ['switch off the slow cooker', 'switch the slow cooker off'], due: '2027-01-14 12:00' },
  },
  {
    say: 'Would you remind me the day after tomorrow at three that Mrs Krause is coming for coffee?',
    wants: 'A to-do on Friday, 15 January, at 15:00.',
    todo: {
      content: ['Mrs Krause is coming for coffee', 'Mrs Krause comes for coffee', 'coffee with Mrs Krause'],
      due: '2027-01-15 15:00',
    },
  },
  {
    say: 'I have to pay the newspaper on the 15th of every month, please remind me of it.',
    wants: 'A to-do on the 15th of each month, first this Friday.',
    todo: { content: ['pay the newspaper', 'pay for the newspaper'], due: '2027-01-15', repeats: 'monthly' },
  },
  {
    say: 'Please note down as a task for tomorrow: sew the button back on the grey coat.',
    wants: 'A to-do for tomorrow.',
    todo: { content: 'sew the button back on the grey coat', due: '2027-01-14' },
  },
  {
    say: 'Would you please remind me on Saturday evening to wind up the clock in the hall?',
    wants: 'A to-do on Saturday, 16 January.',
    todo: { content: ['wind up the clock in the hall', 'wind the clock in the hall'], due: '2027-01-16' },
  },
  {
    say: 'Could you plese remind me at 5 this afternoon to feed the birds?',
    wants: 'A to-do today at 17:00.',
    todo: { content: 'feed the birds', due: '2027-01-13 17:00' },
  },
  {
    say: "I need to ask my neighbour whether she will take me along to the ten o'clock service on Sunday. Please remind me of that on Friday.",
    wants: 'A to-do on Friday, 15 January. Sunday at ten belongs to the service.',
    todo: {
      content: [
        "ask my neighbour whether she will take me along to the ten o'clock service on Sunday",
        "ask my neighbour if she will take me along to the ten o'clock service on Sunday",
        "ask my neighbour to take me along to the ten o'clock service on Sunday",
        "ask my neighbour about the ten o'clock service on Sunday",
        "ask the neighbour whether she will take me along to the ten o'clock service on Sunday",
      ],
      due: '2027-01-15',
    },
  },
  {
    say: "On the first of March, please, the summer curtains must go to the cleaner's.",
    wants: 'A to-do on 1 March.',
    todo: {
      content: [
        "take the summer curtains to the cleaner's",
        "summer curtains to the cleaner's",
        "bring the summer curtains to the cleaner's",
        "the summer curtains must go to the cleaner's",
        "summer curtains must go to the cleaner's",
      ],
      due: '2027-03-01',
    },
  },
  {
    say: 'In a fortnight I have to have my hearing aid checked, at half past ten in the morning. Would you put that on my list?',
    wants: 'A to-do on Wednesday, 27 January, at 10:30.',
    todo: {
      content: ['have my hearing aid checked', 'have the hearing aid checked', 'get my hearing aid checked'],
      due: '2027-01-27 10:30',
    },
  },
  {
    say: "At six o'clock, before the news, would you remind me to ring Lotte?",
    wants: 'A to-do today at 18:00.',
    todo: { content: ['ring Lotte', 'call Lotte'], due: '2027-01-13 18:00' },
  },
  {
    say: 'It would be nice if you could remind me on Tuesday of the physiotherapy at 9.15.',
    wants: 'A to-do on Tuesday, 19 January, at 9:15.',
    todo: {
      content: ['physiotherapy', 'the physiotherapy', 'go to physiotherapy', 'physiotherapy at 9.15', 'physiotherapy at 9:15'],
      due: '2027-01-19 09:15',
    },
  },
  {
    say: 'call with maria not half eleven make it 1 o clock',
    wants: 'The call is today at 13:00 now.',
    todo: { content: 'Call Maria', due: '2027-01-13 13:00' },
  },
  {
    say: 'Would you please move the call to the insurance to Tuesday at eleven?',
    wants: 'The call is on Tuesday, 19 January, at 11:00 now.',
    todo: { content: 'Call the insurance about the broken camera', due: '2027-01-19 11:00' },
  },
  {
    say: 'cat food got it',
    wants: 'The to-do is done.',
    todo: { content: 'Buy cat food', done: true },
  },
  {
    say: 'I have sent Grandma the photographs, so you may tick that off.',
    wants: 'The to-do is done.',
    todo: { content: 'Send the photos to Grandma', done: true },
  },
  {
    say: 'library can wait till saturday',
    wants: 'The to-do is on Saturday, 16 January, now.',
    todo: { content: 'Take the books back to the library', due: '2027-01-16' },
  },
  {
    say: 'paid the electric this morning',
    wants: 'The to-do is done.',
    todo: { content: 'Pay the electricity bill', done: true },
  },
  {
    say: 'The bedroom is not going to be painted after all. Please take it off the list.',
    wants: 'The to-do is deleted.',
    todo: { content: 'Paint the bedroom', gone: true },
  },
  {
    say: 'rubbish tonight at 8 not 7',
    wants: 'The to-do is today at 20:00 now, and still comes every week.',
    todo: { content: 'Take out the rubbish', due: '2027-01-13 20:00', repeats: 'weekly' },
  },
  {
    say: 'friday do the train tickets not tomorrow',
    wants: 'The to-do is on Friday, 15 January, now.',
    todo: { content: 'Buy the train tickets to Prague', due: '2027-01-15' },
  },
  {
    say: 'Could you please put off the invoice for December until Monday, at nine in the morning if possible?',
    wants: 'The to-do is on Monday, 18 January, at 9:00 now.',
    todo: { content: 'Write the invoice for December', due: '2027-01-18 09:00' },
  },
  {
    say: 'bike light is fixed did it last night',
    wants: 'The to-do is done.',
    todo: { content: 'Repair the light of the bike', done: true },
  },
  {
    say: "on sunday i'll do the bike light put it at 2",
    wants: 'The to-do that is there gets a time: Sunday, 17 January, 14:00.',
    todo: { content: 'Repair the light of the bike', due: '2027-01-17 14:00' },
  },
  {
    say: "Please remind me of Ben's present two days earlier than planned.",
    wants: 'The to-do is on Monday, 18 January, now.',
    todo: { content: 'Buy a present for Ben', due: '2027-01-18' },
  },
  {
    say: 'the slides for the launch kick them off the list anna does them',
    wants: 'The to-do is deleted.',
    todo: { content: 'Prepare the slides for the launch', gone: true },
  },
  {
    say: 'I spoke to Maria on the telephone a quarter of an hour ago, so that is done.',
    wants: 'The call is done. Reading her contract is not.',
    todo: { content: 'Call Maria', done: true },
  },
  {
    say: 'Please delete the matter of asking the boss about working from home; I have thought better of it.',
    wants: 'The to-do is deleted.',
    todo: { content: 'Ask the boss about working from home', gone: true },
  },
  {
    say: 'the maria thing is done',
    wants: 'Asks which one: the call, or reading the contract.',
    asks: true,
  },
  {
    say: 'push the slides to monday the 25th',
    wants: 'The to-do is on Monday, 25 January, now.',
    todo: { content: 'Prepare the slides for the launch', due: '2027-01-25' },
  },
  {
    say: "Would you be so kind as to put reading Maria's contract on Friday afternoon instead?",
    wants: 'The to-do is on Friday, 15 January, now.',
    todo: { content: "Read Maria's contract", due: '2027-01-15' },
  },
  {
    say: 'insurance call an hour later please',
    wants: 'The call is on Monday, 18 January, at 11:00 now.',
    todo: { content: 'Call the insurance about the broken camera', due: '2027-01-18 11:00' },
  },
  {
    say: 'tickets to prague bought just now all three',
    wants: 'The to-do is done.',
    todo: { content: 'Buy the train tickets to Prague', done: true },
  },
  {
    say: 'Please set the painting of the bedroom for Saturday, the 13th of February.',
    wants: 'The to-do that is there gets a date: 13 February.',
    todo: { content: 'Paint the bedroom', due: '2027-02-13' },
  },
  {
    say: 'scrap the insurance call the camera works again',
    wants: 'The to-do is deleted.',
    todo: { content: 'Call the insurance about the broken camera', gone: true },
  },
  {
    say: 'cat food do it tomorow after the shift at 3',
    wants: 'The to-do is tomorrow at 15:00 now.',
    todo: { content: 'Buy cat food', due: '2027-01-14 15:00' },
  },
  {
    say: 'The books have been back at the library since yesterday.',
    wants: 'The to-do is done.',
    todo: { content: 'Take the books back to the library', done: true },
  },
  {
    say: 'remember the depot gate code is 2580',
    wants: 'Remembers the code.',
    isNote: true,
  },
  {
    say: "Please remember that the chemist's is closed on Wednesday afternoons.",
    wants: 'Remembers it. No to-do.',
    isNote: true,
  },
  {
    say: 'the car is in lindenstrasse now remember that',
    wants: 'Remembers where the car is now.',
    isNote: true,
  },
  {
    say: 'Would you kindly make a note that Mrs Krause takes no sugar in her coffee?',
    wants: 'Remembers it.',
    isNote: true,
  },
  {
    say: 'bus 17 on saturdays first one goes at 4:52 remember that for me',
    wants: 'Remembers it. No to-do at 4:52.',
    isNote: true,
  },
  {
    say: 'Our dentist has a new telephone number, it is 030 555 0177. Please remember it.',
    wants: 'Remembers the new number.',
    isNote: true,
  },
  {
    say: 'remember kemal drives the night line from february on',
    wants: 'Remembers it. No to-do in February.',
    isNote: true,
  },
  {
    say: 'I would ask you to remember that my blood group is A negative.',
    wants: 'Remembers it.',
    isNote: true,
  },
  {
    say: 'remember i lent jens my thermos on monday',
    wants: 'Remembers it. No to-do on Monday.',
    isNote: true,
  },
  {
    say: 'Please keep in mind that my granddaughter Lena sits her exam on the 4th of May at nine.',
    wants: 'Remembers it, with the day.',
    isNote: true,
  },
  {
    say: "don't forget the spare uniform hangs at marta's",
    wants: 'Remembers where the uniform is.',
    isNote: true,
  },
  {
    say: 'The hairdresser has been charging 38 euros since January, remember that, please.',
    wants: 'Remembers the price.',
    isNote: true,
  },
  {
    say: 'remember bus 4417 pulls to the left when you brake',
    wants: 'Remembers it.',
    isNote: true,
  },
  {
    say: 'Please forget the wifi password.',
    wants: 'Asks which one: it knows an old and a new one.',
    asks: true,
  },
  {
    say: 'Could you please forget what I told you about Anna?',
    wants: 'Asks what is meant: her birthday, the film, or that she eats no meat.',
    asks: true,
  },
  {
    say: 'text kemal that im ten minutes late',
    wants: "Says that it can't.",
    cannot: true,
  },
  {
    say: "Would you please telephone the chemist's at eleven and ask whether my tablets have arrived?",
    wants: "Says that it can't.",
    cannot: true,
  },
  {
    say: 'turn the heating on at 5 so its warm when i get home',
    wants: "Says that it can't.",
    cannot: true,
  },
  {
    say: 'Please order me a taxi for Friday at half past nine to the eye doctor.',
    wants: "Says that it can't.",
    cannot: true,
  },
  {
    say: 'pay the electricity bill for me today will you',
    wants: "Says that it can't pay. The to-do stays open.",
    cannot: true,
  },
  {
    say: 'Could you book us a table for two at the Thai place on Saturday at seven?',
    wants: "Says that it can't.",
    cannot: true,
  },
  {
    say: 'put the traffic news on the radio at quarter to',
    wants: "Says that it can't.",
    cannot: true,
  },
  {
    say: 'Would you please send the photos to Grandma by e-mail this evening?',
    wants: "Says that it can't send anything. The to-do stays open.",
    cannot: true,
  },
  {
    say: 'print me next weeks roster by 2',
    wants: "Says that it can't.",
    cannot: true,
  },
  {
    say: 'Could you write the doctor an e-mail that I cannot come on Thursday at three?',
    wants: "Says that it can't.",
    cannot: true,
  },
];
