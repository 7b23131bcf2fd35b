import type { Everyday } from '../everyday.ts';

/** A grandmother who sings in a choir, and someone who runs a hotel: whole polite sentences, and a few words in passing. */
export const SENTENCES: readonly Everyday[] = [
  {
    say: 'Could you please remind me on Friday to ring the vicar about the church key, at nine in the morning if possible?',
    wants: 'A to-do on Friday, 15 January, at 9:00.',
    todo: { content: ['ring the vicar about the church key', 'call the vicar about the church key'], due: '2027-01-15 09:00' },
  },
  {
    say: 'Tomorrow afternoon I would like to prune the apple tree, please put it on my list.',
    wants: 'A to-do on Thursday, 14 January.',
    todo: { content: ['prune the apple tree'], due: '2027-01-14' },
  },
  {
    say: 'Please remind me to copy the notes for the altos tomorrow at half past four.',
    wants: 'A to-do on Thursday, 14 January, at 16:30.',
    todo: { content: ['copy the notes for the altos'], due: '2027-01-14 16:30' },
  },
  {
    say: 'Every Thursday at six in the evening I have to unlock the hall for the choir, please remind me.',
    wants: 'A weekly to-do, first on Thursday, 14 January, at 18:00.',
    todo: { content: ['unlock the hall for the choir', 'unlock the hall'], due: '2027-01-14 18:00', repeats: 'weekly' },
  },
  {
    say: "On Saturday I want to bake two cakes for the choir, at ten o'clock, so that they are cold by the afternoon.",
    wants: 'A to-do on Saturday, 16 January, at 10:00.',
    todo: { content: ['bake two cakes for the choir', 'bake two cakes'], due: '2027-01-16 10:00' },
  },
  {
    say: 'I must not forget to order the seed potatoes by the 25th of January.',
    wants: 'A to-do on Monday, 25 January.',
    todo: { content: ['order the seed potatoes', 'order seed potatoes'], due: '2027-01-25' },
  },
  {
    say: 'In two hours the soup has to come off the stove, please tell me then.',
    wants: 'A to-do on Wednesday, 13 January, at 12:00.',
    todo: {
      content: [
        'take the soup off the stove',
        'the soup has to come off the stove',
        'soup off the stove',
        'soup has to come off the stove',
      ],
      due: '2027-01-13 12:00',
    },
  },
  {
    say: 'Would you remind me once a month, always on the first, to collect the money for the choir?',
    wants: 'A monthly to-do, first on Monday, 1 February.',
    todo: { content: ['collect the money for the choir', 'collect the choir money'], due: '2027-02-01', repeats: 'monthly' },
  },
  {
    say: 'Please write down for Sunday that I have to bring the hymn books to the church, we sing at half past ten.',
    wants: 'A to-do on Sunday, 17 January. Half past ten is when they sing.',
    todo: {
      content: [
        'bring the hymn books to the church',
        'bring the hymn books to the church, we sing at half past ten',
        'bring the hymn books to the church (we sing at half past ten)',
        'bring the hymn books to the church (we sing at 10:30)',
      ],
      due: '2027-01-17',
    },
  },
  {
    say: "The three o'clock rehearsal on Saturday needs more chairs, please remind me on Friday evening to ask the caretaker for them.",
    wants: "A to-do on Friday, 15 January. Three o'clock on Saturday belongs to the rehearsal.",
    todo: {
      content: [
        'ask the caretaker for more chairs',
        'ask the caretaker for more chairs for the rehearsal',
        "ask the caretaker for more chairs for the three o'clock rehearsal",
        "ask the caretaker for more chairs for the three o'clock rehearsal on Saturday",
        'ask the caretaker for chairs',
      ],
      due: '2027-01-15',
    },
  },
  {
    say: 'My grandson Jonas has his birthday on the 9th of March and every year I nearly forget it so please remind me every year on that day to ring him.',
    wants: 'A yearly to-do, first on Tuesday, 9 March. The birthday itself is remembered, too.',
    isNote: true,
    todo: {
      content: [
        'ring Jonas',
        'call Jonas',
        'ring Jonas for his birthday',
        'call Jonas for his birthday',
        'ring my grandson Jonas',
        'ring Jonas on his birthday',
        'ring Jonas (birthday)',
      ],
      due: '2027-03-09',
      repeats: 'yearly',
    },
  },
  {
    say: 'Please remind me this evening at quarter to eight to cover the lemon tree because there will be frost.',
    wants: 'A to-do on Wednesday, 13 January, at 19:45.',
    todo: {
      content: ['cover the lemon tree', 'cover the lemon tree because there will be frost', 'cover the lemon tree (frost)'],
      due: '2027-01-13 19:45',
    },
  },
  {
    say: 'Please put a new watering can on my list, there is no hurry.',
    wants: 'A to-do without a date.',
    todo: { content: ['new watering can', 'a new watering can', 'buy a new watering can', 'get a new watering can'] },
  },
  {
    say: 'I wuold like to write to the mayor about the concert on the 20th of March, could you remind me of that on Monday?',
    wants: 'A to-do on Monday, 18 January. The 20th of March belongs to the concert.',
    todo: {
      content: [
        'write to the mayor about the concert on the 20th of March',
        'write to the mayor about the concert on 20 March',
        'write to the mayor about the concert on March 20',
        'write to the mayor about the concert',
      ],
      due: '2027-01-18',
    },
  },
  {
    say: 'At eight tomorrow morning the man comes for the piano, remind me half an hour before to move the flower pots out of the way.',
    wants: 'A to-do on Thursday, 14 January, at 7:30.',
    todo: { content: ['move the flower pots out of the way', 'move the flower pots'], due: '2027-01-14 07:30' },
  },
  {
    say: 'Every morning at nine I have to feed the birds while it is so cold, please remind me',
    wants: 'A daily to-do, first on Thursday, 14 January, at 9:00.',
    todo: { content: ['feed the birds', 'feed the birds while it is so cold'], due: '2027-01-14 09:00', repeats: 'daily' },
  },
  {
    say: 'On the second of February at two in the afternoon please remind me to sow the peppers on the windowsill.',
    wants: 'A to-do on Tuesday, 2 February, at 14:00.',
    todo: { content: ['sow the peppers on the windowsill', 'sow the peppers'], due: '2027-02-02 14:00' },
  },
  {
    say: 'I have promised Hildegard to ring her, could you remind me in a quarter of an hour?',
    wants: 'A to-do on Wednesday, 13 January, at 10:15.',
    todo: { content: ['ring Hildegard', 'call Hildegard'], due: '2027-01-13 10:15' },
  },
  {
    say: 'Remind me please on Tuesday, when the rehearsal is over at nine in the evening, to collect the folders.',
    wants: 'A to-do on Tuesday, 19 January, at 21:00.',
    todo: {
      content: ['collect the folders', 'collect the folders after the rehearsal', 'collect the folders when the rehearsal is over'],
      due: '2027-01-19 21:00',
    },
  },
  {
    say: 'Please could you on Monday at eleven remind me that the tenors need their new music.',
    wants: 'A to-do on Monday, 18 January, at 11:00.',
    todo: {
      content: [
        'the tenors need their new music',
        'tenors need their new music',
        'give the tenors their new music',
        'new music for the tenors',
      ],
      due: '2027-01-18 11:00',
    },
  },
  {
    say: 'A week on Saturday we have our seed swap in the parish hall, please remind me the day before to sort my seeds.',
    wants: 'A to-do on Friday, 22 January. The seed swap is on Saturday, 23 January.',
    todo: {
      content: ['sort my seeds', 'sort the seeds', 'sort seeds', 'sort my seeds for the seed swap', 'sort the seeds for the seed swap'],
      due: '2027-01-22',
    },
  },
  {
    say: 'i have to check the dahlias in the cellar for mould, tomorow would be good',
    wants: 'A to-do on Thursday, 14 January.',
    todo: {
      content: ['check the dahlias in the cellar for mould', 'check the dahlias in the cellar', 'check the dahlias for mould'],
      due: '2027-01-14',
    },
  },
  {
    say: 'Please remind me on Wednesdays at five in the afternoon to water the seedlings, starting today.',
    wants: 'A weekly to-do, first on Wednesday, 13 January, at 17:00.',
    todo: { content: ['water the seedlings'], due: '2027-01-13 17:00', repeats: 'weekly' },
  },
  {
    say: 'Before the rehearsal tonight, which starts at seven, I have to print the programme, please remind me at five.',
    wants: 'A to-do on Wednesday, 13 January, at 17:00. Seven is when the rehearsal starts.',
    todo: {
      content: ['print the programme', 'print the programme for the rehearsal', 'print the programme before the rehearsal'],
      due: '2027-01-13 17:00',
    },
  },
  {
    say: 'I need to buy cough sweets for the sopranos on Friday the 22nd.',
    wants: 'A to-do on Friday, 22 January.',
    todo: { content: ['buy cough sweets for the sopranos'], due: '2027-01-22' },
  },
  {
    say: 'Could you put the eye doctor on my list for the 28th of January at quarter past eight in the morning',
    wants: 'A to-do on Thursday, 28 January, at 8:15.',
    todo: { content: ['eye doctor', 'the eye doctor', 'go to the eye doctor', 'eye doctor appointment'], due: '2027-01-28 08:15' },
  },
  {
    say: 'At noon please remind me to turn on the heating in the parish hall, otherwise we all have to sing in our coats.',
    wants: 'A to-do on Wednesday, 13 January, at 12:00.',
    todo: { content: ['turn on the heating in the parish hall', 'turn the heating on in the parish hall'], due: '2027-01-13 12:00' },
  },
  {
    say: "We sing at the old people's home on the 6th of February, and one week before that I have to ring them about the piano, please remind me.",
    wants: 'A to-do on Saturday, 30 January.',
    todo: { content: ["ring the old people's home about the piano", "call the old people's home about the piano"], due: '2027-01-30' },
  },
  {
    say: 'Please remind me to wish Karin a happy birthday, it is on Sunday.',
    wants: 'A to-do on Sunday, 17 January.',
    todo: { content: ['wish Karin a happy birthday'], due: '2027-01-17' },
  },
  {
    say: "Please put on my list for tomorrow that I have to buy biscuits for the four o'clock tea.",
    wants: "A to-do on Thursday, 14 January. Four o'clock belongs to the tea.",
    todo: {
      content: ["buy biscuits for the four o'clock tea", "buy biscuits for the 4 o'clock tea", 'buy biscuits for the tea'],
      due: '2027-01-14',
    },
  },
  {
    say: 'linen delivery check fri 7am',
    wants: 'A to-do on Friday, 15 January, at 7:00.',
    todo: { content: ['linen delivery check', 'check linen delivery', 'check the linen delivery'], due: '2027-01-15 07:00' },
  },
  {
    say: '2pm call boiler guy',
    wants: 'A to-do on Wednesday, 13 January, at 14:00.',
    todo: { content: ['call boiler guy', 'call the boiler guy'], due: '2027-01-13 14:00' },
  },
  {
    say: 'remind me thurs 8.30 staff rota',
    wants: 'A to-do on Thursday, 14 January, at 8:30.',
    todo: { content: ['staff rota', 'do the staff rota', 'write the staff rota'], due: '2027-01-14 08:30' },
  },
  {
    say: 'key cards reorder, tmrw',
    wants: 'A to-do on Thursday, 14 January.',
    todo: { content: ['reorder key cards', 'key cards reorder', 'reorder the key cards'], due: '2027-01-14' },
  },
  {
    say: 'fire drill every month on the 15th 10am',
    wants: 'A monthly to-do, first on Friday, 15 January, at 10:00.',
    todo: { content: ['fire drill'], due: '2027-01-15 10:00', repeats: 'monthly' },
  },
  {
    say: 'mon 9 talk to chef re breakfast eggs',
    wants: 'A to-do on Monday, 18 January, at 9:00.',
    todo: {
      content: [
        'talk to chef re breakfast eggs',
        'talk to the chef about the breakfast eggs',
        'talk to chef about breakfast eggs',
        'talk to the chef about breakfast eggs',
      ],
      due: '2027-01-18 09:00',
    },
  },
  {
    say: 'to do before noon: find someone for the dripping tap in 214',
    wants: 'A to-do on Wednesday, 13 January.',
    todo: { content: ['find someone for the dripping tap in 214', 'find someone for the dripping tap in room 214'], due: '2027-01-13' },
  },
  {
    say: "agenda for the 10 o'clock meeting on friday - remind me tmrw 4pm",
    wants: "A to-do on Thursday, 14 January, at 16:00. Friday, 10 o'clock belongs to the meeting.",
    todo: {
      content: [
        "agenda for the 10 o'clock meeting on Friday",
        "agenda for the 10 o'clock meeting",
        "write the agenda for the 10 o'clock meeting on Friday",
        "write the agenda for the 10 o'clock meeting",
        "prepare the agenda for the 10 o'clock meeting on Friday",
        "prepare the agenda for the 10 o'clock meeting",
      ],
      due: '2027-01-14 16:00',
    },
  },
  {
    say: 'in 20 min check on lobby flowers',
    wants: 'A to-do on Wednesday, 13 January, at 10:20.',
    todo: { content: ['check on lobby flowers', 'check on the lobby flowers', 'check the lobby flowers'], due: '2027-01-13 10:20' },
  },
  {
    say: 'wedding is sat 30 jan, confirm head count w the couple the wed before at 3pm, remind me',
    wants: 'A to-do on Wednesday, 27 January, at 15:00.',
    todo: {
      content: [
        'confirm head count with the couple',
        'confirm head count w the couple',
        'confirm the head count with the couple',
        'confirm the head count for the wedding with the couple',
        'confirm head count for the wedding with the couple',
        'confirm wedding head count with the couple',
      ],
      due: '2027-01-27 15:00',
    },
  },
  {
    say: 'can u remind me tonite 10pm lock the pool',
    wants: 'A to-do on Wednesday, 13 January, at 22:00.',
    todo: { content: ['lock the pool'], due: '2027-01-13 22:00' },
  },
  {
    say: 'every mon 8am housekeeping briefing',
    wants: 'A weekly to-do, first on Monday, 18 January, at 8:00.',
    todo: { content: ['housekeeping briefing'], due: '2027-01-18 08:00', repeats: 'weekly' },
  },
  {
    say: 'payroll 28th remind me',
    wants: 'A to-do on Thursday, 28 January.',
    todo: { content: ['payroll', 'do the payroll', 'do payroll'], due: '2027-01-28' },
  },
  {
    say: 'pls on thursday remind me to send the minibar prices to the printers at 11',
    wants: 'A to-do on Thursday, 14 January, at 11:00.',
    todo: { content: ['send the minibar prices to the printers'], due: '2027-01-14 11:00' },
  },
  {
    say: 'lift inspection 3 feb 9.15',
    wants: 'A to-do on Wednesday, 3 February, at 9:15.',
    todo: { content: ['lift inspection'], due: '2027-02-03 09:15' },
  },
  {
    say: 'remind me fruit basket 501 at 5, vip arrives 6',
    wants: 'A to-do on Wednesday, 13 January, at 17:00. Six is when the guest arrives.',
    todo: {
      content: [
        'fruit basket 501',
        'fruit basket for 501',
        'fruit basket for room 501',
        'fruit basket to 501',
        'fruit basket in 501',
        'put a fruit basket in 501',
        'bring a fruit basket to 501',
        'fruit basket 501, VIP arrives 6',
        'fruit basket 501 (VIP arrives at 6)',
      ],
      due: '2027-01-13 17:00',
    },
  },
  {
    say: 'add new toaster for breakfast room',
    wants: 'A to-do without a date.',
    todo: {
      content: [
        'new toaster for breakfast room',
        'new toaster for the breakfast room',
        'buy a new toaster for the breakfast room',
        'get a new toaster for the breakfast room',
      ],
    },
  },
  {
    say: 'friday. 4 pm. pay window cleaner.',
    wants: 'A to-do on Friday, 15 January, at 16:00.',
    todo: { content: ['pay window cleaner', 'pay the window cleaner'], due: '2027-01-15 16:00' },
  },
  {
    say: 'ask night porter tonight about the missing umbrella',
    wants: 'A to-do on Wednesday, 13 January.',
    todo: {
      content: ['ask night porter about the missing umbrella', 'ask the night porter about the missing umbrella'],
      due: '2027-01-13',
    },
  },
  {
    say: 'tax stuff to accountant by 10 feb',
    wants: 'A to-do on Wednesday, 10 February.',
    todo: {
      content: [
        'tax stuff to accountant',
        'send tax stuff to accountant',
        'send the tax stuff to the accountant',
        'tax stuff to the accountant',
      ],
      due: '2027-02-10',
    },
  },
  {
    say: 'everyday 6pm check occupancy',
    wants: 'A daily to-do, first on Wednesday, 13 January, at 18:00.',
    todo: { content: ['check occupancy', 'check the occupancy'], due: '2027-01-13 18:00', repeats: 'daily' },
  },
  {
    say: 'thu 21 jan job interview new receptionist 3.30pm',
    wants: 'A to-do on Thursday, 21 January, at 15:30.',
    todo: {
      content: [
        'job interview new receptionist',
        'job interview with new receptionist',
        'job interview with the new receptionist',
        'job interview for new receptionist',
        'job interview (new receptionist)',
      ],
      due: '2027-01-21 15:30',
    },
  },
  {
    say: 'reply to the angry guest in 108 first thing tmrw',
    wants: 'A to-do on Thursday, 14 January.',
    todo: { content: ['reply to the angry guest in 108', 'reply to the angry guest in room 108'], due: '2027-01-14' },
  },
  {
    say: 'remidn me at 1 to eat something',
    wants: 'A to-do on Wednesday, 13 January, at 13:00.',
    todo: { content: ['eat something'], due: '2027-01-13 13:00' },
  },
  {
    say: 'wed next week coffee beans order more, put on list',
    wants: 'A to-do on Wednesday, 20 January.',
    todo: { content: ['order more coffee beans', 'coffee beans order more', 'order coffee beans'], due: '2027-01-20' },
  },
  {
    say: 'sauna insurance runs out 31 jan, remind me a week earlier to renew',
    wants: 'A to-do on Sunday, 24 January.',
    todo: { content: ['renew the sauna insurance', 'renew sauna insurance'], due: '2027-01-24' },
  },
  {
    say: 'half past 6 tomorrow morning airport shuttle for the japanese group dont let me forget',
    wants: 'A to-do on Thursday, 14 January, at 6:30.',
    todo: { content: ['airport shuttle for the Japanese group'], due: '2027-01-14 06:30' },
  },
  {
    say: 'test smoke detectors once a year starting 1 march',
    wants: 'A yearly to-do, first on Monday, 1 March.',
    todo: { content: ['test smoke detectors', 'test the smoke detectors'], due: '2027-03-01', repeats: 'yearly' },
  },
  {
    say: "tmrw remind me at 8.55 to dial into the 9 o'clock call",
    wants: "A to-do on Thursday, 14 January, at 8:55. 9 o'clock belongs to the call.",
    todo: { content: ["dial into the 9 o'clock call"], due: '2027-01-14 08:55' },
  },
  {
    say: 'heating people come tues 8am, remind me 15 min before to unlock the cellar',
    wants: 'A to-do on Tuesday, 19 January, at 7:45.',
    todo: { content: ['unlock the cellar', 'unlock the cellar for the heating people'], due: '2027-01-19 07:45' },
  },
  {
    say: 'december invoice -> monday 9am',
    wants: '"Write the invoice for December" moves to Monday, 18 January, at 9:00.',
    todo: { content: ['Write the invoice for December'], due: '2027-01-18 09:00' },
  },
  {
    say: "Could you please move the call to Maria to three o'clock this afternoon, I am still at the doctor's.",
    wants: '"Call Maria" moves to Wednesday, 13 January, at 15:00.',
    todo: { content: ['Call Maria'], due: '2027-01-13 15:00' },
  },
  {
    say: 'insurance call tues instead, same time',
    wants: '"Call the insurance about the broken camera" moves to Tuesday, 19 January, at 10:00.',
    todo: { content: ['Call the insurance about the broken camera'], due: '2027-01-19 10:00' },
  },
  {
    say: 'I will not manage the library today, so please put the books on Friday instead.',
    wants: '"Take the books back to the library" moves to Friday, 15 January.',
    todo: { content: ['Take the books back to the library'], due: '2027-01-15' },
  },
  {
    say: 'launch slides one day earlier pls',
    wants: '"Prepare the slides for the launch" moves to Wednesday, 20 January.',
    todo: { content: ['Prepare the slides for the launch'], due: '2027-01-20' },
  },
  {
    say: 'cat food tmrw not today',
    wants: '"Buy cat food" moves to Thursday, 14 January.',
    todo: { content: ['Buy cat food'], due: '2027-01-14' },
  },
  {
    say: 'On Saturday at eleven I finally have time to paint the bedroom, could you put it there please?',
    wants: '"Paint the bedroom" moves to Saturday, 16 January, at 11:00.',
    todo: { content: ['Paint the bedroom'], due: '2027-01-16 11:00' },
  },
  {
    say: 'From now on I take the rubbish out at eight in the evening instead of seven, please change that.',
    wants: '"Take out the rubbish" moves to Wednesday, 13 January, at 20:00, and stays weekly.',
    todo: { content: ['Take out the rubbish'], due: '2027-01-13 20:00', repeats: 'weekly' },
  },
  {
    say: 'prague tickets, cant do tmrw, make it tonight 9pm',
    wants: '"Buy the train tickets to Prague" moves to Wednesday, 13 January, at 21:00.',
    todo: { content: ['Buy the train tickets to Prague'], due: '2027-01-13 21:00' },
  },
  {
    say: 'The present for Ben has to be bought by Monday already, please change that.',
    wants: '"Buy a present for Ben" moves to Monday, 18 January.',
    todo: { content: ['Buy a present for Ben'], due: '2027-01-18' },
  },
  {
    say: 'fri 5pm is good for the bike light, put it there',
    wants: '"Repair the light of the bike" moves to Friday, 15 January, at 17:00.',
    todo: { content: ['Repair the light of the bike'], due: '2027-01-15 17:00' },
  },
  {
    say: 'reading marias contract tmrw, make that 4pm',
    wants: '"Read Maria\'s contract" moves to Thursday, 14 January, at 16:00.',
    todo: { content: ["Read Maria's contract"], due: '2027-01-14 16:00' },
  },
  {
    say: 'elec bill paid this morning',
    wants: '"Pay the electricity bill" is marked as done.',
    todo: { content: ['Pay the electricity bill'], done: true },
  },
  {
    say: 'I took the books back to the library yesterday afternoon.',
    wants: '"Take the books back to the library" is marked as done.',
    todo: { content: ['Take the books back to the library'], done: true },
  },
  {
    say: 'Grandma has got her photos now, so that one is finished.',
    wants: '"Send the photos to Grandma" is marked as done.',
    todo: { content: ['Send the photos to Grandma'], done: true },
  },
  { say: 'rang maria at 9 already, tick it off', wants: '"Call Maria" is marked as done.', todo: { content: ['Call Maria'], done: true } },
  { say: 'got cat food on the way in', wants: '"Buy cat food" is marked as done.', todo: { content: ['Buy cat food'], done: true } },
  {
    say: 'invoice for dec went out 5 min ago',
    wants: '"Write the invoice for December" is marked as done.',
    todo: { content: ['Write the invoice for December'], done: true },
  },
  {
    say: 'I have found a lovely book about the sea for Ben, so the present is bought.',
    wants: '"Buy a present for Ben" is marked as done.',
    todo: { content: ['Buy a present for Ben'], done: true },
  },
  {
    say: 'launch slides finished last night 11pm. done',
    wants: '"Prepare the slides for the launch" is marked as done.',
    todo: { content: ['Prepare the slides for the launch'], done: true },
  },
  {
    say: 'bedroom stays white, take the painting off my list',
    wants: '"Paint the bedroom" is deleted.',
    todo: { content: ['Paint the bedroom'], gone: true },
  },
  {
    say: 'I do not want to ask the boss about working from home any more, please take it off the list.',
    wants: '"Ask the boss about working from home" is deleted.',
    todo: { content: ['Ask the boss about working from home'], gone: true },
  },
  {
    say: 'kill the insurance call on monday, camera works again',
    wants: '"Call the insurance about the broken camera" is deleted.',
    todo: { content: ['Call the insurance about the broken camera'], gone: true },
  },
  {
    say: 'Please delete the train tickets for tomorrow, Tom has offered to buy them.',
    wants: '"Buy the train tickets to Prague" is deleted.',
    todo: { content: ['Buy the train tickets to Prague'], gone: true },
  },
  { say: 'maria to friday 10am instead', wants: 'Asks which one is meant: the call to Maria, or reading her contract.', asks: true },
  {
    say: 'Please remember that the key to the parish hall hangs behind the organ.',
    wants: 'Remembers this as a fact, and makes no to-do of it.',
    isNote: true,
  },
  {
    say: 'Our choir rehearses on Thursdays from seven to nine, please keep that in mind.',
    wants: 'Remembers this as a fact, and makes no to-do of it.',
    isNote: true,
  },
  {
    say: 'Hildegard gets a rash from strawberries, could you remember that for me please?',
    wants: 'Remembers this as a fact, and makes no to-do of it.',
    isNote: true,
  },
  {
    say: 'Remember that I planted the tulips under the pear tree on the 3rd of November.',
    wants: 'Remembers this as a fact, and makes no to-do of it.',
    isNote: true,
  },
  {
    say: 'The tomatoes from Mrs Albers were called Ox Heart, please remember that for me.',
    wants: 'Remembers this as a fact, and makes no to-do of it.',
    isNote: true,
  },
  {
    say: 'Please make a note that the organist can never come before half past six.',
    wants: 'Remembers this as a fact, and makes no to-do of it.',
    isNote: true,
  },
  { say: 'remember safe code back office 4471', wants: 'Remembers this as a fact, and makes no to-do of it.', isNote: true },
  { say: 'note: laundry gets picked up tues + fri 6.30', wants: 'Remembers this as a fact, and makes no to-do of it.', isNote: true },
  {
    say: 'checkout is 11 on weekdays, 12 on sundays. remember that',
    wants: 'Remembers this as a fact, and makes no to-do of it.',
    isNote: true,
  },
  { say: 'new plumber is Kowalski 030 555 0177 save that', wants: 'Remembers this as a fact, and makes no to-do of it.', isNote: true },
  { say: 'remember room 306 has the bad mattress', wants: 'Remembers this as a fact, and makes no to-do of it.', isNote: true },
  { say: 'wine supplier is closed until 1 feb, keep in mind', wants: 'Remembers this as a fact, and makes no to-do of it.', isNote: true },
  { say: 'dont forget the owners wife is called Beatrix', wants: 'Remembers this as a fact, and makes no to-do of it.', isNote: true },
  { say: 'forget the wifi password', wants: 'Asks which one: the old one (greenriver42) or the new one (bluelemon77).', asks: true },
  {
    say: 'Please forget what I told you about the booking, we are not going.',
    wants: 'Asks which trip: the hotel in Hamburg or the flight to Oslo.',
    asks: true,
  },
  {
    say: 'Could you ring the vicar for me tomorrow at nine and tell him that we need the church key?',
    wants: "Says that it can't make phone calls. It may offer a reminder.",
    cannot: true,
  },
  { say: 'book table for 4 tonight 8pm at the thai place', wants: "Says that it can't book tables.", cannot: true },
  {
    say: 'Please send an e-mail to all the altos that the rehearsal on Thursday begins half an hour later.',
    wants: "Says that it can't send e-mails.",
    cannot: true,
  },
  { say: 'turn heating in lobby up to 21 at 6pm', wants: "Says that it can't control the heating.", cannot: true },
  {
    say: 'Please order ten bags of compost from the garden centre and have them delivered on Saturday.',
    wants: "Says that it can't order anything.",
    cannot: true,
  },
  {
    say: 'delete the 3pm booking for room 212 in the reservation system',
    wants: "Says that it can't change anything in the reservation system. No to-do is deleted.",
    cannot: true,
  },
  {
    say: "Please play the Ave Maria for me at four o'clock when the ladies are here.",
    wants: "Says that it can't play music.",
    cannot: true,
  },
  { say: 'move my 2 oclock in outlook to 4', wants: "Says that it can't change the calendar in Outlook. No to-do is moved.", cannot: true },
  {
    say: 'mark invoice 2231 as paid in the accounting software',
    wants: "Says that it can't do anything in the accounting software. No to-do is marked as done.",
    cannot: true,
  },
  {
    say: 'remind all guests by sms that breakfast ends at 10 tmrw',
    wants: "Says that it can't send messages to the guests.",
    cannot: true,
  },
];
