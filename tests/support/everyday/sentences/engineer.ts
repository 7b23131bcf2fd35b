import type { Everyday } from '../everyday.ts';

/** An engineer from India in small letters, and a parent who keeps a shop. */
export const SENTENCES: readonly Everyday[] = [
  {
    say: 'Kindly remind me today evening at 6 to call the landlord',
    wants: 'A to-do on Wednesday, 13 January, at 18:00.',
    todo: {
      content: ['Call the landlord', 'Call landlord'],
      due: '2027-01-13 18:00',
    },
  },
  {
    say: 'tomorrow morning itself I have to send the test report to the client, put it on my list',
    wants: 'A to-do on Thursday, 14 January.',
    todo: {
      content: ['Send the test report to the client', 'Send test report to client'],
      due: '2027-01-14',
    },
  },
  {
    say: 'Day after tomorrow at 4 pm remind me to collect the parcel from the post office',
    wants: 'A to-do on Friday, 15 January, at 16:00.',
    todo: {
      content: ['Collect the parcel from the post office', 'Collect parcel from post office'],
      due: '2027-01-15 16:00',
    },
  },
  {
    say: 'remind me to take my tablet daily at 9 in the night',
    wants: 'A daily to-do, first on Wednesday, 13 January, at 21:00.',
    todo: {
      content: ['Take my tablet', 'Take the tablet', 'Take tablet', 'Take your tablet'],
      due: '2027-01-13 21:00',
      repeats: 'daily',
    },
  },
  {
    say: 'Add please: renew the residence permit, latest by 1st february',
    wants: 'A to-do on Monday, 1 February.',
    todo: {
      content: ['Renew the residence permit', 'Renew residence permit', 'Renew my residence permit'],
      due: '2027-02-01',
    },
  },
  {
    say: 'On Saturday 9 pm India time remind me to call Amma',
    wants: 'A to-do on Saturday, 16 January, at 16:30, which is 9 pm in India.',
    todo: {
      content: ['Call Amma'],
      due: '2027-01-16 16:30',
    },
  },
  {
    say: 'Could you on Monday remind me to submit the timesheet, at half past 11',
    wants: 'A to-do on Monday, 18 January, at 11:30.',
    todo: {
      content: ['Submit the timesheet', 'Submit timesheet', 'Submit my timesheet'],
      due: '2027-01-18 11:30',
    },
  },
  {
    say: "Every Friday 4 o'clock in the afternoon backup of the test server, remind me",
    wants: 'A weekly to-do, first on Friday, 15 January, at 16:00.',
    todo: {
      content: [
        'Backup of the test server',
        'Back up the test server',
        'Backup the test server',
        'Test server backup',
        'Do the backup of the test server',
      ],
      due: '2027-01-15 16:00',
      repeats: 'weekly',
    },
  },
  {
    say: 'In 20 minutes remind me to switch off the rice cooker',
    wants: 'A to-do on Wednesday, 13 January, at 10:20.',
    todo: {
      content: ['Switch off the rice cooker', 'Switch off rice cooker'],
      due: '2027-01-13 10:20',
    },
  },
  {
    say: 'I need to transfer money to my parents on the 1st of every month, please remind me',
    wants: 'A monthly to-do, first on Monday, 1 February.',
    todo: {
      content: ['Transfer money to my parents', 'Transfer money to parents', 'Transfer money to your parents'],
      due: '2027-02-01',
      repeats: 'monthly',
    },
  },
  {
    say: "put in my to dos that I have to review the drawings for the 3 o'clock meeting",
    wants: 'A to-do, with no reminder at three: that is when the meeting is.',
    todo: {
      content: [
        "Review the drawings for the 3 o'clock meeting",
        "Review drawings for the 3 o'clock meeting",
        'Review the drawings for the 3 pm meeting',
      ],
    },
  },
  {
    say: "remind me at 2 to print the agenda for 3 o'clock meeting",
    wants: 'A to-do on Wednesday, 13 January, at 14:00.',
    todo: {
      content: [
        "Print the agenda for the 3 o'clock meeting",
        "Print the agenda for 3 o'clock meeting",
        "Print agenda for 3 o'clock meeting",
        'Print the agenda for the 3 pm meeting',
        'Print the agenda',
      ],
      due: '2027-01-13 14:00',
    },
  },
  {
    say: 'On 26th january I should wish my father happy republic day, 8 in the morning, remind me',
    wants: 'A to-do on Tuesday, 26 January, at 08:00.',
    todo: {
      content: [
        'Wish my father happy Republic Day',
        'Wish father happy Republic Day',
        'Wish my father a happy Republic Day',
        'Wish your father happy Republic Day',
      ],
      due: '2027-01-26 08:00',
    },
  },
  {
    say: 'My laptop charger is giving trouble, remind me tomorrow to ask IT for a new one',
    wants: 'A to-do on Thursday, 14 January.',
    todo: {
      content: ['Ask IT for a new laptop charger', 'Ask IT for a new charger', 'Ask IT for a new one (laptop charger)'],
      due: '2027-01-14',
    },
  },
  {
    say: 'Rice and dal are getting over, put them on the list',
    wants: 'A to-do without a time.',
    todo: {
      content: ['Buy rice and dal', 'Rice and dal', 'Get rice and dal', 'Buy more rice and dal'],
    },
  },
  {
    say: 'I am having a dentist appointment on the 21st at 8:30, remind me one hour before',
    wants: 'A to-do on Thursday, 21 January, at 07:30, one hour before the dentist.',
    todo: {
      content: [
        'Dentist appointment',
        'Dentist',
        'Dentist appointment at 8:30',
        'Dentist at 8:30',
        'Go to the dentist',
        'Go to the dentist appointment',
      ],
      due: '2027-01-21 07:30',
    },
  },
  {
    say: 'calibration of the pressure sensor is due on 29 jan, make a todo',
    wants: 'A to-do on Friday, 29 January.',
    todo: {
      content: ['Calibration of the pressure sensor', 'Calibrate the pressure sensor', 'Pressure sensor calibration'],
      due: '2027-01-29',
    },
  },
  {
    say: 'Please add one more thing, car for servicing, Tuesday 7:45 in the morning',
    wants: 'A to-do on Tuesday, 19 January, at 07:45.',
    todo: {
      content: [
        'Car for servicing',
        'Give the car for servicing',
        'Take the car for servicing',
        'Car servicing',
        'Bring the car for servicing',
        'Take the car in for servicing',
      ],
      due: '2027-01-19 07:45',
    },
  },
  {
    say: 'next week thursday evening 7 remind me to book the badminton court',
    wants: 'A to-do on Thursday, 21 January, at 19:00.',
    todo: {
      content: ['Book the badminton court', 'Book badminton court'],
      due: '2027-01-21 19:00',
    },
  },
  {
    say: 'Once in a year, on 10 March, I must do the tax declaration. Kindly remind me',
    wants: 'A yearly to-do, first on Wednesday, 10 March.',
    todo: {
      content: ['Do the tax declaration', 'Tax declaration', 'Do tax declaration', 'Do my tax declaration'],
      due: '2027-03-10',
      repeats: 'yearly',
    },
  },
  {
    say: 'tomorow 10.15 ping Rajesh regarding the firmware',
    wants: 'A to-do on Thursday, 14 January, at 10:15.',
    todo: {
      content: ['Ping Rajesh regarding the firmware', 'Ping Rajesh about the firmware', 'Ping Rajesh regarding firmware'],
      due: '2027-01-14 10:15',
    },
  },
  {
    say: 'Remind me to water the curry leaf plant every sunday',
    wants: 'A weekly to-do, first on Sunday, 17 January.',
    todo: {
      content: ['Water the curry leaf plant', 'Water curry leaf plant'],
      due: '2027-01-17',
      repeats: 'weekly',
    },
  },
  {
    say: 'I will forget for sure, so at quarter to five remind me to join the call with the Bangalore team',
    wants: 'A to-do on Wednesday, 13 January, at 16:45.',
    todo: {
      content: ['Join the call with the Bangalore team', 'Join call with Bangalore team', 'Call with the Bangalore team'],
      due: '2027-01-13 16:45',
    },
  },
  {
    say: 'Put on my list: book the 6:40 train to Munich. It has to be done today only',
    wants: 'A to-do for today, Wednesday, 13 January. 6:40 is when the train leaves.',
    todo: {
      content: ['Book the 6:40 train to Munich', 'Book 6:40 train to Munich'],
      due: '2027-01-13',
    },
  },
  {
    say: 'Wednesday next week I have to return the oscilloscope to the lab, remind me at 5 in the evening please',
    wants: 'A to-do on Wednesday, 20 January, at 17:00.',
    todo: {
      content: ['Return the oscilloscope to the lab', 'Return oscilloscope to the lab', 'Return the oscilloscope'],
      due: '2027-01-20 17:00',
    },
  },
  {
    say: 'for the friday demo I need to charge the spare battery, remind me thursday 6 in the evening',
    wants: 'A to-do on Thursday, 14 January, at 18:00.',
    todo: {
      content: [
        'Charge the spare battery for the Friday demo',
        'Charge the spare battery',
        'Charge spare battery for the Friday demo',
        'Charge the spare battery for the demo',
        "Charge the spare battery for Friday's demo",
      ],
      due: '2027-01-14 18:00',
    },
  },
  {
    say: 'After two weeks remind me to check the visa status of my wife',
    wants: 'A to-do on Wednesday, 27 January.',
    todo: {
      content: [
        'Check the visa status of my wife',
        "Check my wife's visa status",
        "Check wife's visa status",
        'Check the visa status of your wife',
      ],
      due: '2027-01-27',
    },
  },
  {
    say: "one hour before mum's plane is landing remind me to leave for the airport",
    wants: "A to-do on Saturday, 30 January, at 15:20: Mum's plane lands at 16:20.",
    todo: {
      content: ['Leave for the airport', 'Leave for airport', 'Leave for the airport to pick up Mum'],
      due: '2027-01-30 15:20',
    },
  },
  {
    say: 'Remind me the day before the flight to Oslo to do the web check-in',
    wants: 'Asks when the flight is: only its booking code is known.',
    asks: true,
  },
  {
    say: "On Ben's birthday remind me to call him, 9 in the morning",
    wants: 'A to-do on Friday, 22 January, at 09:00.',
    todo: {
      content: [
        'Call Ben',
        'Call Ben for his birthday',
        'Call Ben on his birthday',
        'Call Ben (birthday)',
        'Call Ben to wish him a happy birthday',
      ],
      due: '2027-01-22 09:00',
    },
  },
  {
    say: 'friday leo needs his PE kit, remind me at 7 in the morning',
    wants: 'A to-do on Friday, 15 January, at 07:00.',
    todo: {
      content: [
        'Leo needs his PE kit',
        "Pack Leo's PE kit",
        "Leo's PE kit",
        'PE kit for Leo',
        'Pack the PE kit for Leo',
        'Give Leo his PE kit',
      ],
      due: '2027-01-15 07:00',
    },
  },
  {
    say: 'can you put ordering till rolls on my list for tomorrow',
    wants: 'A to-do on Thursday, 14 January.',
    todo: {
      content: ['Order till rolls', 'Ordering till rolls', 'Order the till rolls'],
      due: '2027-01-14',
    },
  },
  {
    say: 'remind me at ten to three to pick up the kids',
    wants: 'A to-do on Wednesday, 13 January, at 14:50.',
    todo: {
      content: ['Pick up the kids', 'Pick the kids up', 'Pick up kids'],
      due: '2027-01-13 14:50',
    },
  },
  {
    say: 'every morning at half past 6 remind me to make the packed lunches',
    wants: 'A daily to-do, first on Thursday, 14 January, at 06:30.',
    todo: {
      content: ['Make the packed lunches', 'Make packed lunches'],
      due: '2027-01-14 06:30',
      repeats: 'daily',
    },
  },
  {
    say: 'the fridge in the shop is making that noise again, i need to call the repair man today at 1',
    wants: 'A to-do on Wednesday, 13 January, at 13:00.',
    todo: {
      content: [
        'Call the repair man about the fridge',
        'Call the repair man',
        'Call the repair man about the shop fridge',
        'Call the repair man about the fridge in the shop',
        'Call the repair man for the fridge',
      ],
      due: '2027-01-13 13:00',
    },
  },
  {
    say: 'Could you put bake 24 cupcakes for the school fair on the list for thursday the 21st',
    wants: 'A to-do on Thursday, 21 January.',
    todo: {
      content: ['Bake 24 cupcakes for the school fair'],
      due: '2027-01-21',
    },
  },
  {
    say: 'parents evening is on the 27th at 6.30, remind me at 5 that day to close the shop early',
    wants: "A to-do on Wednesday, 27 January, at 17:00. 6.30 is when the parents' evening is.",
    todo: {
      content: [
        'Close the shop early',
        'Close the shop early for parents evening',
        "Close the shop early for parents' evening",
        'Close the shop early (parents evening at 6.30)',
        'Close shop early',
      ],
      due: '2027-01-27 17:00',
    },
  },
  {
    say: '31 january stocktake, put it in please',
    wants: 'A to-do on Sunday, 31 January.',
    todo: {
      content: ['Stocktake', 'Do the stocktake', 'Do stocktake'],
      due: '2027-01-31',
    },
  },
  {
    say: 'plasters and washing powder on the list pls',
    wants: 'A to-do without a time.',
    todo: {
      content: ['Plasters and washing powder', 'Buy plasters and washing powder', 'Get plasters and washing powder'],
    },
  },
  {
    say: 'Remind me on saturday when I open up, at 9, to change the window display',
    wants: 'A to-do on Saturday, 16 January, at 09:00.',
    todo: {
      content: ['Change the window display', 'Change window display'],
      due: '2027-01-16 09:00',
    },
  },
  {
    say: "Mia's got a birthday party on sunday at 3 and we still have no present, remind me saturday morning to buy one",
    wants: 'A to-do on Saturday, 16 January. Sunday at 3 is the party.',
    todo: {
      content: [
        'Buy a birthday present',
        'Buy a present',
        'Buy a present for the birthday party',
        'Buy a present for the party',
        "Buy a present for Mia's birthday party",
        'Buy a present for the birthday party on Sunday',
        'Buy a birthday present for the party',
      ],
      due: '2027-01-16',
    },
  },
  {
    say: 'I have to pay the wholesaler by the 20th, can you remind me',
    wants: 'A to-do on Wednesday, 20 January.',
    todo: {
      content: ['Pay the wholesaler', 'Pay wholesaler'],
      due: '2027-01-20',
    },
  },
  {
    say: 'in an hour and a half i need to take the bread out of the freezer, give me a shout',
    wants: 'A to-do on Wednesday, 13 January, at 11:30.',
    todo: {
      content: ['Take the bread out of the freezer', 'Take bread out of the freezer'],
      due: '2027-01-13 11:30',
    },
  },
  {
    say: "every month on the 10th I've got to do the VAT, remind me",
    wants: 'A monthly to-do, first on Wednesday, 10 February.',
    todo: {
      content: ['Do the VAT', 'VAT', 'Do VAT'],
      due: '2027-02-10',
      repeats: 'monthly',
    },
  },
  {
    say: 'tonight when the kids are in bed I want to do the rota for next week, put it down',
    wants: 'A to-do on Wednesday, 13 January.',
    todo: {
      content: ['Do the rota for next week', 'Do the rota', "Do next week's rota"],
      due: '2027-01-13',
    },
  },
  {
    say: 'Wash the football shirts, remind me tomorrow at 8 at night',
    wants: 'A to-do on Thursday, 14 January, at 20:00.',
    todo: {
      content: ['Wash the football shirts', 'Wash football shirts'],
      due: '2027-01-14 20:00',
    },
  },
  {
    say: 'Could you at noon remind me to ring the bank about the card machine',
    wants: 'A to-do on Wednesday, 13 January, at 12:00.',
    todo: {
      content: ['Ring the bank about the card machine', 'Call the bank about the card machine'],
      due: '2027-01-13 12:00',
    },
  },
  {
    say: "remind me to cancel my 4 o'clock haircut, at 11 today",
    wants: 'A to-do on Wednesday, 13 January, at 11:00.',
    todo: {
      content: [
        "Cancel my 4 o'clock haircut",
        "Cancel the 4 o'clock haircut",
        "Cancel 4 o'clock haircut",
        "Cancel your 4 o'clock haircut",
        "Cancel the haircut at 4 o'clock",
      ],
      due: '2027-01-13 11:00',
    },
  },
  {
    say: "the form for mia's school trip has to be signed by monday, add it",
    wants: 'A to-do on Monday, 18 January.',
    todo: {
      content: ["Sign the form for Mia's school trip", "Sign Mia's school trip form", 'Sign the school trip form for Mia'],
      due: '2027-01-18',
    },
  },
  {
    say: 'put on my list ask my sister if she can have the kids on friday',
    wants: 'A to-do without a time. Friday is when the sister has the kids, too late for asking her.',
    todo: {
      content: [
        'Ask my sister if she can have the kids on Friday',
        'Ask sister if she can have the kids on Friday',
        'Ask your sister if she can have the kids on Friday',
      ],
    },
  },
  {
    say: 'the saturday delivery needs checking against the order, remind me monday 8am',
    wants: 'A to-do on Monday, 18 January, at 08:00.',
    todo: {
      content: [
        'Check the Saturday delivery against the order',
        "Check Saturday's delivery against the order",
        'Check Saturday delivery against the order',
        'The Saturday delivery needs checking against the order',
      ],
      due: '2027-01-18 08:00',
    },
  },
  {
    say: "every thursday 6pm pack leo's swimming bag",
    wants: 'A weekly to-do, first on Thursday, 14 January, at 18:00.',
    todo: {
      content: ["Pack Leo's swimming bag", 'Pack the swimming bag for Leo'],
      due: '2027-01-14 18:00',
      repeats: 'weekly',
    },
  },
  {
    say: "the day before Anna's birthday remind me to order flowers for her",
    wants: 'A to-do on Tuesday, 2 March.',
    todo: {
      content: ['Order flowers for Anna', "Order flowers for Anna's birthday", 'Order flowers for Anna (birthday)'],
      due: '2027-03-02',
    },
  },
  {
    say: 'quarter past 5 phone my mum',
    wants: 'A to-do on Wednesday, 13 January, at 17:15.',
    todo: {
      content: ['Phone my mum', 'Phone mum', 'Call my mum', 'Call mum', 'Phone your mum'],
      due: '2027-01-13 17:15',
    },
  },
  {
    say: 'pls remind me too book the kids in at the dentist, tomorrow 9.30',
    wants: 'A to-do on Thursday, 14 January, at 09:30.',
    todo: {
      content: ['Book the kids in at the dentist', 'Book kids in at the dentist', "Book the kids in at the dentist's"],
      due: '2027-01-14 09:30',
    },
  },
  {
    say: 'Heating man is coming on tuesday between 8 and 10, remind me the evening before to clear the space round the boiler',
    wants: 'A to-do on Monday, 18 January, in the evening.',
    todo: {
      content: ['Clear the space round the boiler', 'Clear the space around the boiler', 'Clear space round the boiler'],
      due: '2027-01-18',
    },
  },
  {
    say: "nits again!! remind me in a week to check the kids' hair",
    wants: 'A to-do on Wednesday, 20 January.',
    todo: {
      content: ["Check the kids' hair", "Check the kids' hair for nits", 'Check the kids hair', "Check kids' hair for nits"],
      due: '2027-01-20',
    },
  },
  {
    say: 'I need to order the easter eggs for the shop on the 1st of feb, 10 am, dont let me forget',
    wants: 'A to-do on Monday, 1 February, at 10:00.',
    todo: {
      content: ['Order the Easter eggs for the shop', 'Order Easter eggs for the shop', 'Order the Easter eggs', 'Order Easter eggs'],
      due: '2027-02-01 10:00',
    },
  },
  {
    say: 'on friday remind me to give the driver the empty crates back, at nine',
    wants: 'A to-do on Friday, 15 January, at 09:00.',
    todo: {
      content: [
        'Give the driver the empty crates back',
        'Give the empty crates back to the driver',
        'Give the driver back the empty crates',
      ],
      due: '2027-01-15 09:00',
    },
  },
  {
    say: 'The window cleaner wants his money on friday so remind me tomorrow lunchtime to get cash out',
    wants: 'A to-do on Thursday, 14 January, around noon.',
    todo: {
      content: ['Get cash out', 'Get cash out for the window cleaner', 'Get cash', 'Get cash for the window cleaner'],
      due: '2027-01-14',
    },
  },
  {
    say: 'electricity bill is paid, finally',
    wants: '“Pay the electricity bill” is marked as done.',
    todo: {
      content: ['Pay the electricity bill'],
      done: true,
    },
  },
  {
    say: 'I have sent the photos to grandma just now',
    wants: '“Send the photos to Grandma” is marked as done.',
    todo: {
      content: ['Send the photos to Grandma'],
      done: true,
    },
  },
  {
    say: 'Please prepone the call with Maria to 11',
    wants: '“Call Maria” is now on Wednesday, 13 January, at 11:00.',
    todo: {
      content: ['Call Maria'],
      due: '2027-01-13 11:00',
    },
  },
  {
    say: 'can you push the december invoice to monday, the shop is mad this week',
    wants: '“Write the invoice for December” is now on Monday, 18 January.',
    todo: {
      content: ['Write the invoice for December'],
      due: '2027-01-18',
    },
  },
  {
    say: 'Library books I will return on Saturday only. Kindly shift it',
    wants: '“Take the books back to the library” is now on Saturday, 16 January.',
    todo: {
      content: ['Take the books back to the library'],
      due: '2027-01-16',
    },
  },
  {
    say: 'insurance call at 3 in the afternoon instead of 10 please',
    wants: '“Call the insurance about the broken camera” is now on Monday, 18 January, at 15:00.',
    todo: {
      content: ['Call the insurance about the broken camera'],
      due: '2027-01-18 15:00',
    },
  },
  {
    say: 'got the cat food this morning on the way to school',
    wants: '“Buy cat food” is marked as done.',
    todo: {
      content: ['Buy cat food'],
      done: true,
    },
  },
  {
    say: "take the bike light off my list, I'm selling the bike",
    wants: '“Repair the light of the bike” is deleted.',
    todo: {
      content: ['Repair the light of the bike'],
      gone: true,
    },
  },
  {
    say: "Painting the bedroom is cancelled, wife doesn't like the green. Delete it",
    wants: '“Paint the bedroom” is deleted.',
    todo: {
      content: ['Paint the bedroom'],
      gone: true,
    },
  },
  {
    say: 'rubbish at 8 tonight, not at 7',
    wants: '“Take out the rubbish” is now on Wednesday, 13 January, at 20:00, and still weekly.',
    todo: {
      content: ['Take out the rubbish'],
      due: '2027-01-13 20:00',
      repeats: 'weekly',
    },
  },
  {
    say: 'Tomorrow I am not getting time for the Prague tickets, put them on friday',
    wants: '“Buy the train tickets to Prague” is now on Friday, 15 January.',
    todo: {
      content: ['Buy the train tickets to Prague'],
      due: '2027-01-15',
    },
  },
  {
    say: "Ben's present is bought",
    wants: '“Buy a present for Ben” is marked as done.',
    todo: {
      content: ['Buy a present for Ben'],
      done: true,
    },
  },
  {
    say: 'For the launch slides give me one more day',
    wants: '“Prepare the slides for the launch” is now on Friday, 22 January.',
    todo: {
      content: ['Prepare the slides for the launch'],
      due: '2027-01-22',
    },
  },
  {
    say: "on sunday evening when the kids are asleep I'll read Maria's contract, can you move it",
    wants: "“Read Maria's contract” is now on Sunday, 17 January.",
    todo: {
      content: ["Read Maria's contract"],
      due: '2027-01-17',
    },
  },
  {
    say: 'I already spoke with the boss regarding working from home, you can tick it off',
    wants: '“Ask the boss about working from home” is marked as done.',
    todo: {
      content: ['Ask the boss about working from home'],
      done: true,
    },
  },
  {
    say: 'cat food can wait till tomorrow, make it 5pm',
    wants: '“Buy cat food” is now on Thursday, 14 January, at 17:00.',
    todo: {
      content: ['Buy cat food'],
      due: '2027-01-14 17:00',
    },
  },
  {
    say: "Asking the boss about home office, put that one on Tuesday 9 o'clock in the morning",
    wants: '“Ask the boss about working from home” is now on Tuesday, 19 January, at 09:00.',
    todo: {
      content: ['Ask the boss about working from home'],
      due: '2027-01-19 09:00',
    },
  },
  {
    say: "painting the bedroom, let's say saturday the 30th, the kids are at their gran's then",
    wants: '“Paint the bedroom” is now on Saturday, 30 January.',
    todo: {
      content: ['Paint the bedroom'],
      due: '2027-01-30',
    },
  },
  {
    say: "The 11:30 call with Maria, shift it to 2 o'clock, I am stuck in the lab",
    wants: '“Call Maria” is now on Wednesday, 13 January, at 14:00.',
    todo: {
      content: ['Call Maria'],
      due: '2027-01-13 14:00',
    },
  },
  {
    say: "cancel the reminder for the insurance, I don't need a new camera any more",
    wants: '“Call the insurance about the broken camera” is deleted.',
    todo: {
      content: ['Call the insurance about the broken camera'],
      gone: true,
    },
  },
  {
    say: 'i wont manage the photos for grandma today either.. friday after lunch',
    wants: '“Send the photos to Grandma” is now on Friday, 15 January.',
    todo: {
      content: ['Send the photos to Grandma'],
      due: '2027-01-15',
    },
  },
  {
    say: 'Remove the present for Ben, Anna is getting one from all of us',
    wants: '“Buy a present for Ben” is deleted.',
    todo: {
      content: ['Buy a present for Ben'],
      gone: true,
    },
  },
  {
    say: "you can scrap the library books, my sister's taking them back on friday",
    wants: '“Take the books back to the library” is deleted.',
    todo: {
      content: ['Take the books back to the library'],
      gone: true,
    },
  },
  {
    say: 'The Maria thing is done',
    wants: 'Asks which one: calling Maria, or reading her contract.',
    asks: true,
  },
  {
    say: 'Train tickets for Prague I have booked yesterday night itself',
    wants: '“Buy the train tickets to Prague” is marked as done.',
    todo: {
      content: ['Buy the train tickets to Prague'],
      done: true,
    },
  },
  {
    say: 'Remember that my blood group is B positive',
    wants: 'Remembers this as a fact, and makes no to-do of it.',
    isNote: true,
  },
  {
    say: 'the spare key for the shop is with Fatima from the bakery, remember that',
    wants: 'Remembers this as a fact, and makes no to-do of it.',
    isNote: true,
  },
  {
    say: 'Please keep in mind, our supplier in Pune is closed on 26th January',
    wants: 'Remembers this as a fact, and makes no to-do of it.',
    isNote: true,
  },
  {
    say: "leo's shoe size is 33 now, can you remember that",
    wants: 'Remembers this as a fact, and makes no to-do of it.',
    isNote: true,
  },
  {
    say: 'Kindly remember, the test server is having the IP 10.0.4.17',
    wants: 'Remembers this as a fact, and makes no to-do of it.',
    isNote: true,
  },
  {
    say: 'Just so you know for later, the milk delivery comes at 6.15 on tuesdays and fridays',
    wants: 'Remembers this as a fact, and makes no to-do of it.',
    isNote: true,
  },
  {
    say: 'My employee number is 40718, save it',
    wants: 'Remembers this as a fact, and makes no to-do of it.',
    isNote: true,
  },
  {
    say: "remember mia's teacher is called Mrs Okafor and she's only in monday to wednesday",
    wants: 'Remembers this as a fact, and makes no to-do of it.',
    isNote: true,
  },
  {
    say: "Don't forget that the alarm in the shop has the code 2290",
    wants: 'Remembers this as a fact, and makes no to-do of it.',
    isNote: true,
  },
  {
    say: 'Today my bicycle is in the basement of the office, stand 114. Remember it',
    wants: 'Remembers this as a fact, and makes no to-do of it.',
    isNote: true,
  },
  {
    say: 'the blue on the shop door is called Harbour Mist, keep that for me',
    wants: 'Remembers this as a fact, and makes no to-do of it.',
    isNote: true,
  },
  {
    say: 'From February my sister is living in Hyderabad, please remember',
    wants: 'Remembers this as a fact, and makes no to-do of it.',
    isNote: true,
  },
  {
    say: 'Forget the wifi password please',
    wants: 'Asks which one: the old password or the new one.',
    asks: true,
  },
  {
    say: 'forget the code of my locker',
    wants: 'Asks which one: the old code or the new one.',
    asks: true,
  },
  {
    say: 'The birthday I told you was wrong, forget it',
    wants: "Asks whose birthday: Anna's or Ben's.",
    asks: true,
  },
  {
    say: 'order us two pizzas for 7 tonight, one without nuts',
    wants: "Says that it can't order food.",
    cannot: true,
  },
  {
    say: 'Kindly book one cab to the airport for me, tomorrow 5 in the morning',
    wants: "Says that it can't book a cab.",
    cannot: true,
  },
  {
    say: 'Send a mail to Laura that I will be 10 minutes late on Thursday',
    wants: "Says that it can't send mails.",
    cannot: true,
  },
  {
    say: "ring the school at 12 and tell them leo's ill",
    wants: "Says that it can't make phone calls.",
    cannot: true,
  },
  {
    say: 'Transfer 200 euros to my parents today itself',
    wants: "Says that it can't send money.",
    cannot: true,
  },
  {
    say: "Could you move my 3 o'clock meeting in Outlook to 4",
    wants: "Says that it can't change the calendar of Outlook.",
    cannot: true,
  },
  {
    say: "turn the heating on in the shop tomorrow at 6 so it's warm when I open",
    wants: "Says that it can't switch on the heating.",
    cannot: true,
  },
  {
    say: 'Pay the electricity bill for me from my account, it is overdue since Friday',
    wants: "Says that it can't pay bills. The to-do stays open.",
    cannot: true,
  },
  {
    say: 'delete all the blurry photos from my phone',
    wants: "Says that it can't delete photos from the phone.",
    cannot: true,
  },
  {
    say: 'put the new opening hours on our facebook page by friday',
    wants: "Says that it can't write on Facebook.",
    cannot: true,
  },
];
