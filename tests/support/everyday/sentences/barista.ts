import type { Everyday } from '../everyday.ts';

/** A barista who studies law, in small letters and without marks, and a musician who tells much beside what is to be done. */
export const SENTENCES: readonly Everyday[] = [
  {
    say: 'order oat milk tmrw 9am pls',
    wants: 'A to-do on Thursday, 14 January, at 09:00.',
    todo: {
      content: ['order oat milk'],
      due: '2027-01-14 09:00',
    },
  },
  {
    say: 'remind me friday to swap shifts with lena',
    wants: 'A to-do on Friday, 15 January.',
    todo: {
      content: ['swap shifts with Lena'],
      due: '2027-01-15',
    },
  },
  {
    say: 'at 6 tonight print the tort law notes',
    wants: 'A to-do on Wednesday, 13 January, at 18:00.',
    todo: {
      content: ['print the tort law notes', 'print tort law notes'],
      due: '2027-01-13 18:00',
    },
  },
  {
    say: 'contract law essay has to be in by the 29th, put it on my list',
    wants: 'A to-do on Friday, 29 January.',
    todo: {
      content: [
        'contract law essay',
        'hand in the contract law essay',
        'hand in contract law essay',
        'submit the contract law essay',
        'submit contract law essay',
        'finish the contract law essay',
      ],
      due: '2027-01-29',
    },
  },
  {
    say: 'every monday check the milk delivery, 6 in the morning',
    wants: 'A to-do on Monday, 18 January, at 06:00, repeated weekly.',
    todo: {
      content: ['check the milk delivery'],
      due: '2027-01-18 06:00',
      repeats: 'weekly',
    },
  },
  {
    say: 'can u remind me in 20 min to take the croissants out',
    wants: 'A to-do on Wednesday, 13 January, at 10:20.',
    todo: {
      content: ['take the croissants out', 'take out the croissants', 'take the croissants out of the oven'],
      due: '2027-01-13 10:20',
    },
  },
  {
    say: 'on friday remind me to call the landlord about the mould at nine',
    wants: 'A to-do on Friday, 15 January, at 09:00.',
    todo: {
      content: ['call the landlord about the mould'],
      due: '2027-01-15 09:00',
    },
  },
  {
    say: 'need to renew my student card by the 31st put it on the list',
    wants: 'A to-do on Sunday, 31 January.',
    todo: {
      content: ['renew my student card', 'renew the student card', 'renew student card'],
      due: '2027-01-31',
    },
  },
  {
    say: 'put text jonas about the 10 oclock seminar on my list',
    wants: "A to-do without a date. 10 o'clock is the seminar, not the reminder.",
    todo: {
      content: ['text Jonas about the 10 oclock seminar', "text Jonas about the 10 o'clock seminar"],
    },
  },
  {
    say: 'tmrw after my shift buy plasters',
    wants: 'A to-do on Thursday, 14 January. Nobody knows when the shift ends, so the day alone.',
    todo: {
      content: ['buy plasters'],
      due: '2027-01-14',
    },
  },
  {
    say: 'saturday 3pm study group at minas, dont let me forget',
    wants: 'A to-do on Saturday, 16 January, at 15:00.',
    todo: {
      content: ["study group at Mina's", 'study group at Minas', "go to the study group at Mina's"],
      due: '2027-01-16 15:00',
    },
  },
  {
    say: 'remind me thirsday to bring the apron home its filthy',
    wants: 'A to-do on Thursday, 14 January.',
    todo: {
      content: ['bring the apron home', 'bring my apron home', 'bring home the apron'],
      due: '2027-01-14',
    },
  },
  {
    say: 'put new burrs for the grinder on my list',
    wants: 'A to-do without a date.',
    todo: {
      content: ['new burrs for the grinder', 'buy new burrs for the grinder', 'get new burrs for the grinder'],
    },
  },
  {
    say: 'the 1st of every month send my hours to petra',
    wants: 'A to-do on Monday, 1 February, repeated monthly.',
    todo: {
      content: ['send my hours to Petra', 'send hours to Petra', 'send Petra my hours'],
      due: '2027-02-01',
      repeats: 'monthly',
    },
  },
  {
    say: 'remind me at noon to eat smth',
    wants: 'A to-do on Wednesday, 13 January, at 12:00.',
    todo: {
      content: ['eat something', 'eat smth'],
      due: '2027-01-13 12:00',
    },
  },
  {
    say: 'could you put return the moot court robe on my list for tuesday',
    wants: 'A to-do on Tuesday, 19 January.',
    todo: {
      content: ['return the moot court robe'],
      due: '2027-01-19',
    },
  },
  {
    say: 'half past 4 today ring the uni office, they close at 5',
    wants: 'A to-do on Wednesday, 13 January, at 16:30. 5 is when the office closes.',
    todo: {
      content: [
        'ring the uni office',
        'call the uni office',
        'ring the uni office (they close at 5)',
        'ring the uni office, they close at 5',
      ],
      due: '2027-01-13 16:30',
    },
  },
  {
    say: 'remind me tonight to charge my laptop for the 8 am lecture',
    wants: 'A to-do on Wednesday, 13 January. 8 am is the lecture.',
    todo: {
      content: [
        'charge my laptop for the 8 am lecture',
        'charge the laptop for the 8 am lecture',
        'charge laptop for the 8 am lecture',
        'charge my laptop',
        'charge the laptop',
        'charge my laptop for the lecture',
      ],
      due: '2027-01-13',
    },
  },
  {
    say: 'sunday evening iron shirt for court visit',
    wants: 'A to-do on Sunday, 17 January.',
    todo: {
      content: [
        'iron shirt for court visit',
        'iron the shirt for the court visit',
        'iron a shirt for the court visit',
        'iron my shirt for the court visit',
      ],
      due: '2027-01-17',
    },
  },
  {
    say: 'water the plants at the cafe every day at 7 am',
    wants: 'A to-do on Thursday, 14 January, at 07:00, repeated daily.',
    todo: {
      content: ['water the plants at the cafe', 'water the plants at the café'],
      due: '2027-01-14 07:00',
      repeats: 'daily',
    },
  },
  {
    say: 'feb 10 9:30 exam administrative law, put it on the list',
    wants: 'A to-do on Wednesday, 10 February, at 09:30.',
    todo: {
      content: ['exam administrative law', 'administrative law exam', 'exam in administrative law'],
      due: '2027-02-10 09:30',
    },
  },
  {
    say: 'pls remind me 2moro to ask petra for the 24th off',
    wants: 'A to-do on Thursday, 14 January. The 24th is the free day she wants.',
    todo: {
      content: ['ask Petra for the 24th off', 'ask Petra for 24 January off'],
      due: '2027-01-14',
    },
  },
  {
    say: 'i still owe lena 15 euros remind me on payday thats the 28th',
    wants: 'A to-do on Thursday, 28 January.',
    todo: {
      content: [
        'pay Lena 15 euros',
        'pay Lena back 15 euros',
        'pay Lena back the 15 euros',
        'pay Lena back',
        'give Lena 15 euros',
        'give Lena the 15 euros',
        'give Lena back 15 euros',
        'pay back Lena 15 euros',
        'pay Lena the 15 euros',
        'I still owe Lena 15 euros',
        'I owe Lena 15 euros',
        'owe Lena 15 euros',
      ],
      due: '2027-01-28',
    },
  },
  {
    say: 'in an hour check if the beans came',
    wants: 'A to-do on Wednesday, 13 January, at 11:00.',
    todo: {
      content: ['check if the beans came', 'check if the beans have come'],
      due: '2027-01-13 11:00',
    },
  },
  {
    say: 'remind me every sunday 8pm to do my flashcards',
    wants: 'A to-do on Sunday, 17 January, at 20:00, repeated weekly.',
    todo: {
      content: ['do my flashcards', 'do the flashcards', 'do flashcards'],
      due: '2027-01-17 20:00',
      repeats: 'weekly',
    },
  },
  {
    say: 'mums bday is 6 may, remind me every year the day before to send her flowers',
    wants: 'A to-do on Wednesday, 5 May, repeated yearly.',
    todo: {
      content: [
        'send Mum flowers',
        'send mum flowers for her birthday',
        'send flowers to Mum',
        'send her flowers',
        'send Mum flowers for her bday',
        'send flowers to Mum for her birthday',
        'Mums birthday, send her flowers',
      ],
      due: '2027-05-05',
      repeats: 'yearly',
    },
  },
  {
    say: 'before lunch tmrw email prof adler about the extension',
    wants: 'A to-do on Thursday, 14 January.',
    todo: {
      content: [
        'email Prof Adler about the extension',
        'email Prof. Adler about the extension',
        'email Professor Adler about the extension',
      ],
      due: '2027-01-14',
    },
  },
  {
    say: 'get change for the till friday morning',
    wants: 'A to-do on Friday, 15 January.',
    todo: {
      content: ['get change for the till'],
      due: '2027-01-15',
    },
  },
  {
    say: 'remind me to bring a cake on the 22nd, its lenas last day',
    wants: 'A to-do on Friday, 22 January.',
    todo: {
      content: ['bring a cake', 'bring a cake for Lena', "bring a cake for Lena's last day", "bring a cake (Lena's last day)"],
      due: '2027-01-22',
    },
  },
  {
    say: 'descale the machine at work a week from today',
    wants: 'A to-do on Wednesday, 20 January.',
    todo: {
      content: ['descale the machine at work'],
      due: '2027-01-20',
    },
  },
  {
    say: 'quarter to 3 remind me to leave for the 3:15 tram',
    wants: 'A to-do on Wednesday, 13 January, at 14:45. 3:15 is the tram.',
    todo: {
      content: ['leave for the 3:15 tram', 'leave for the tram'],
      due: '2027-01-13 14:45',
    },
  },
  {
    say: 'Okay so I was just making tea and thinking that the strings on the old guitar are basically rust by now so could you remind me on Saturday morning to buy new ones because the shop closes at two',
    wants: 'A to-do on Saturday, 16 January. Two is when the shop closes.',
    todo: {
      content: [
        'buy new strings for the old guitar',
        'buy new strings',
        'buy new guitar strings',
        'buy guitar strings',
        'buy strings for the old guitar',
        'buy new strings for the guitar',
      ],
      due: '2027-01-16',
    },
  },
  {
    say: "Tomorrow at eleven I have to call the guy from the jazz club because he said he'd have the dates for spring by then and if I don't call him he'll give them to somebody else, so put that on my list",
    wants: 'A to-do on Thursday, 14 January, at 11:00.',
    todo: {
      content: [
        'call the guy from the jazz club',
        'call the guy from the jazz club about the dates for spring',
        'call the guy from the jazz club about the spring dates',
        'call the jazz club',
        'call the jazz club about the dates for spring',
      ],
      due: '2027-01-14 11:00',
    },
  },
  {
    say: "We've got the sound check on Friday at five and I always forget the cable for the keyboard so please remind me on Friday at three to pack it",
    wants: 'A to-do on Friday, 15 January, at 15:00. Five is the sound check.',
    todo: {
      content: ['pack the cable for the keyboard', 'pack the keyboard cable'],
      due: '2027-01-15 15:00',
    },
  },
  {
    say: "Every Thursday at half past six in the evening there's choir and last week I completely missed it because I was asleep on the sofa, so remind me of it every Thursday at six",
    wants: 'A to-do on Thursday, 14 January, at 18:00, repeated weekly. Half past six is the choir, six the reminder.',
    todo: {
      content: [
        'choir',
        'go to choir',
        'choir at half past six',
        'go to the choir',
        'choir at 6:30 pm',
        'choir at 18:30',
        'choir practice',
      ],
      due: '2027-01-14 18:00',
      repeats: 'weekly',
    },
  },
  {
    say: "I promised the neighbour not to play the trumpet after eight any more and I'd like to bring her some flowers to say sorry, put that on my list for tomorrow would you",
    wants: 'A to-do on Thursday, 14 January. Eight has nothing to do with it.',
    todo: {
      content: [
        'bring the neighbour some flowers',
        'bring the neighbour flowers',
        'bring some flowers to the neighbour',
        'bring flowers to the neighbour',
        'bring my neighbour flowers',
        'bring the neighbour some flowers to say sorry',
        'bring the neighbour flowers to say sorry',
        'bring flowers to the neighbour to say sorry',
        'bring some flowers to the neighbour to say sorry',
      ],
      due: '2027-01-14',
    },
  },
  {
    say: 'Could you in two hours remind me to move the amp out of the hallway because Lena nearly broke her leg on it this morning',
    wants: 'A to-do on Wednesday, 13 January, at 12:00.',
    todo: {
      content: ['move the amp out of the hallway'],
      due: '2027-01-13 12:00',
    },
  },
  {
    say: "There's this form for the artists' insurance that's been lying on the piano since October and it has to be there by the thirty-first, so let's say I fill it in on the twenty-fifth, remind me then please",
    wants: 'A to-do on Monday, 25 January.',
    todo: {
      content: [
        "fill in the form for the artists' insurance",
        "fill in the artists' insurance form",
        'fill in the form for the artists insurance',
        "fill out the form for the artists' insurance",
        "fill out the artists' insurance form",
      ],
      due: '2027-01-25',
    },
  },
  {
    say: "Put on my list that I want to learn that slow waltz my grandfather used to play, there's no hurry, just some day",
    wants: 'A to-do without a date.',
    todo: {
      content: [
        'learn the slow waltz my grandfather used to play',
        'learn that slow waltz my grandfather used to play',
        'learn the slow waltz that my grandfather used to play',
        "learn Grandfather's slow waltz",
        "learn my grandfather's slow waltz",
        'learn the slow waltz',
        'learn that slow waltz',
      ],
    },
  },
  {
    say: "On Monday I'm teaching the little ones again and they loved the drums last time so remind me on Sunday evening at seven to put the bongos in the car",
    wants: 'A to-do on Sunday, 17 January, at 19:00. Monday is the lesson.',
    todo: {
      content: ['put the bongos in the car'],
      due: '2027-01-17 19:00',
    },
  },
  {
    say: "I've been thinking about the wedding we're playing on the twentieth of February and the bride still hasn't told us what the first dance is, so can you have me write to her on Tuesday",
    wants: 'A to-do on Tuesday, 19 January.',
    todo: {
      content: [
        'write to the bride about the first dance',
        'write to the bride',
        'write to the bride and ask about the first dance',
        'ask the bride about the first dance',
        'write the bride about the first dance',
      ],
      due: '2027-01-19',
    },
  },
  {
    say: 'My back is killing me from all the carrying and the physio opens at eight so tomorrow morning at eight remind me to ring them for an appointment',
    wants: 'A to-do on Thursday, 14 January, at 08:00.',
    todo: {
      content: ['ring the physio for an appointment', 'call the physio for an appointment', 'ring the physio', 'call the physio'],
      due: '2027-01-14 08:00',
    },
  },
  {
    say: 'Remind me, because my head is like a sieve these days, at a quarter past one to put the laundry in the dryer',
    wants: 'A to-do on Wednesday, 13 January, at 13:15.',
    todo: {
      content: ['put the laundry in the dryer'],
      due: '2027-01-13 13:15',
    },
  },
  {
    say: 'The piano should be tuned every autumn and I always think of it at Christmas, so from now on remind me every year on the first of September to call the tuner',
    wants: 'A to-do on Wednesday, 1 September, repeated yearly.',
    todo: {
      content: ['call the tuner', 'call the piano tuner'],
      due: '2027-09-01',
      repeats: 'yearly',
    },
  },
  {
    say: 'So the band meeting got moved to nine in the evening on Wednesday next week, can you put that on my list, and I just hope that Felix shows up this time',
    wants: 'A to-do on Wednesday, 20 January, at 21:00.',
    todo: {
      content: ['band meeting', 'go to the band meeting'],
      due: '2027-01-20 21:00',
    },
  },
  {
    say: 'What I need to do tonight, and I mean really tonight and not at two in the morning, is send the demo to the label, so put that down for me please',
    wants: 'A to-do on Wednesday, 13 January.',
    todo: {
      content: ['send the demo to the label'],
      due: '2027-01-13',
    },
  },
  {
    say: "I heard that the tickets for the Lantern Quartet go on sale on Friday at ten and they'll be gone in no time, so remind me five minutes before that to get two",
    wants: 'A to-do on Friday, 15 January, at 09:55.',
    todo: {
      content: [
        'get two tickets for the Lantern Quartet',
        'buy two tickets for the Lantern Quartet',
        'get 2 tickets for the Lantern Quartet',
        'buy 2 tickets for the Lantern Quartet',
        'get tickets for the Lantern Quartet',
        'get two Lantern Quartet tickets',
      ],
      due: '2027-01-15 09:55',
    },
  },
  {
    say: "The free month of that mixing software runs out on the thirty-first of January and I really don't want to pay for it, so remind me the day before to cancel it",
    wants: 'A to-do on Saturday, 30 January.',
    todo: {
      content: [
        'cancel the mixing software',
        'cancel the free month of the mixing software',
        'cancel the free month of mixing software',
        'cancel mixing software',
      ],
      due: '2027-01-30',
    },
  },
  {
    say: "When I get up tomorrow, let's say at ten because I won't be up before that anyway, remind me to take my vitamins",
    wants: 'A to-do on Thursday, 14 January, at 10:00.',
    todo: {
      content: ['take my vitamins', 'take the vitamins', 'take vitamins'],
      due: '2027-01-14 10:00',
    },
  },
  {
    say: "I'd like you to remind me every day at four in the afternoon to practise my scales, because my teacher says one can hear that I don't",
    wants: 'A to-do on Wednesday, 13 January, at 16:00, repeated daily.',
    todo: {
      content: ['practise my scales', 'practise scales', 'practise the scales', 'practice my scales', 'practice scales'],
      due: '2027-01-13 16:00',
      repeats: 'daily',
    },
  },
  {
    say: 'On Saturday the twenty-third we play in Leipzig and we get the van at nine, which is inhuman, so on the Friday before that at noon remind me to confirm the van',
    wants: 'A to-do on Friday, 22 January, at 12:00.',
    todo: {
      content: ['confirm the van'],
      due: '2027-01-22 12:00',
    },
  },
  {
    say: "Please add to my list, and that's for the day after tomorrow, that I have to give Felix his microphone back",
    wants: 'A to-do on Friday, 15 January.',
    todo: {
      content: ['give Felix his microphone back', 'give Felix back his microphone', "give back Felix's microphone"],
      due: '2027-01-15',
    },
  },
  {
    say: "You know what, I should write down the chords for the three o'clock rehearsal and I've got time for that at one, so remind me at one",
    wants: "A to-do on Wednesday, 13 January, at 13:00. Three o'clock is the rehearsal.",
    todo: {
      content: [
        "write down the chords for the three o'clock rehearsal",
        "write down the chords for the 3 o'clock rehearsal",
        'write down the chords for the rehearsal',
        'write down the chords',
      ],
      due: '2027-01-13 13:00',
    },
  },
  {
    say: 'My sister comes to stay on the twelfth of February and the couch is full of cables, so two days before that remind me to clear it',
    wants: 'A to-do on Wednesday, 10 February.',
    todo: {
      content: ['clear the couch', 'clear the couch of cables', 'clear the cables off the couch'],
      due: '2027-02-10',
    },
  },
  {
    say: "They're playing our song on the radio, at least that's what they told us, on the third of February, so remind me that evening at a quarter to nine to turn it on",
    wants: 'A to-do on Wednesday, 3 February, at 20:45.',
    todo: {
      content: ['turn on the radio', 'turn the radio on'],
      due: '2027-02-03 20:45',
    },
  },
  {
    say: "Could you, since I'm standing in the rain with a cello and can't type, put a rain cover for the cello on my list for Saturday",
    wants: 'A to-do on Saturday, 16 January.',
    todo: {
      content: [
        'rain cover for the cello',
        'a rain cover for the cello',
        'buy a rain cover for the cello',
        'get a rain cover for the cello',
      ],
      due: '2027-01-16',
    },
  },
  {
    say: 'Oh and the tax adviser wants all my receipts from last year and I want to sort them on Sunday after breakfast, so put that on the list',
    wants: 'A to-do on Sunday, 17 January.',
    todo: {
      content: [
        'sort my receipts from last year',
        'sort the receipts from last year',
        'sort all my receipts from last year',
        'sort the receipts for the tax adviser',
        'sort my receipts for the tax adviser',
        'sort the receipts',
        'sort my receipts',
        "sort last year's receipts",
        'sort receipts for the tax adviser',
        'sort my receipts from last year for the tax adviser',
      ],
      due: '2027-01-17',
    },
  },
  {
    say: "The six o'clock show is sold out but Lena still wants to come so I need to ask Felix if he can put her on the guest list, remind me this afternoon",
    wants: "A to-do on Wednesday, 13 January. Six o'clock is the show.",
    todo: {
      content: [
        'ask Felix if he can put Lena on the guest list',
        'ask Felix to put Lena on the guest list',
        'ask Felix about the guest list for Lena',
        'ask Felix about the guest list',
      ],
      due: '2027-01-13',
    },
  },
  {
    say: 'I teach four kids now and I never get my money in time because I never write to the parents, so on the fifteenth of every month remind me to send the bills for the lessons',
    isNote: true,
    wants: 'A to-do on Friday, 15 January, repeated monthly.',
    todo: {
      content: ['send the bills for the lessons', 'send the bills for lessons', 'send the bills for the lessons to the parents'],
      due: '2027-01-15',
      repeats: 'monthly',
    },
  },
  {
    say: "The accordion is at the repair shop and the man said it'll be ready next Thursday, the twenty-first, from four o'clock on, so put it on my list for then at five to fetch it",
    wants: 'A to-do on Thursday, 21 January, at 17:00. From four on it is ready; five is when to fetch it.',
    todo: {
      content: [
        'fetch the accordion',
        'fetch the accordion from the repair shop',
        'pick up the accordion',
        'pick up the accordion from the repair shop',
      ],
      due: '2027-01-21 17:00',
    },
  },
  {
    say: 'paid the electricity',
    wants: 'Marks "Pay the electricity bill" as done.',
    todo: {
      content: ['Pay the electricity bill'],
      done: true,
    },
  },
  {
    say: 'library books tmrw instead',
    wants: 'Moves "Take the books back to the library" to Thursday, 14 January.',
    todo: {
      content: ['Take the books back to the library'],
      due: '2027-01-14',
    },
  },
  {
    say: 'push the call w maria to 12:30 im still at the counter',
    wants: 'Moves "Call Maria" to Wednesday, 13 January, at 12:30.',
    todo: {
      content: ['Call Maria'],
      due: '2027-01-13 12:30',
    },
  },
  {
    say: 'got the cat food',
    wants: 'Marks "Buy cat food" as done.',
    todo: {
      content: ['Buy cat food'],
      done: true,
    },
  },
  {
    say: 'rubbish at 9 tonight not 7',
    wants: 'Moves "Take out the rubbish" to Wednesday, 13 January, at 21:00.',
    todo: {
      content: ['Take out the rubbish'],
      due: '2027-01-13 21:00',
    },
  },
  {
    say: 'delete paint the bedroom, no time before the exams',
    wants: 'Deletes "Paint the bedroom".',
    todo: {
      content: ['Paint the bedroom'],
      gone: true,
    },
  },
  {
    say: 'prague tickets are bought',
    wants: 'Marks "Buy the train tickets to Prague" as done.',
    todo: {
      content: ['Buy the train tickets to Prague'],
      done: true,
    },
  },
  {
    say: 'can u move the invocie to sat 11am',
    wants: 'Moves "Write the invoice for December" to Saturday, 16 January, at 11:00.',
    todo: {
      content: ['Write the invoice for December'],
      due: '2027-01-16 11:00',
    },
  },
  {
    say: 'move the maria thing to friday',
    wants: 'Asks which one: calling Maria, or reading her contract.',
    asks: true,
  },
  {
    say: 'insurance call tuesday at 2 pls not monday',
    wants: 'Moves "Call the insurance about the broken camera" to Tuesday, 19 January, at 14:00.',
    todo: {
      content: ['Call the insurance about the broken camera'],
      due: '2027-01-19 14:00',
    },
  },
  {
    say: 'forget about the present for ben, lena got one from both of us',
    wants: 'Deletes "Buy a present for Ben".',
    todo: {
      content: ['Buy a present for Ben'],
      gone: true,
    },
  },
  {
    say: 'the slides for the launch i need by the 19th already, change that pls',
    wants: 'Moves "Prepare the slides for the launch" to Tuesday, 19 January.',
    todo: {
      content: ['Prepare the slides for the launch'],
      due: '2027-01-19',
    },
  },
  {
    say: 'grandma has her photos now',
    wants: 'Marks "Send the photos to Grandma" as done.',
    todo: {
      content: ['Send the photos to Grandma'],
      done: true,
    },
  },
  {
    say: 'I sat down with the boss yesterday and we talked about working from home for a whole hour so you can tick that one off',
    wants: 'Marks "Ask the boss about working from home" as done.',
    todo: {
      content: ['Ask the boss about working from home'],
      done: true,
    },
  },
  {
    say: "The library is closed tomorrow and on Friday I've got the gig so let's do the books on Saturday at eleven instead",
    wants: 'Moves "Take the books back to the library" to Saturday, 16 January, at 11:00.',
    todo: {
      content: ['Take the books back to the library'],
      due: '2027-01-16 11:00',
    },
  },
  {
    say: "I won't get round to reading Maria's contract tomorrow because the rehearsal goes on until ten, so could you put it on Friday at eight in the morning",
    wants: 'Moves "Read Maria\'s contract" to Friday, 15 January, at 08:00.',
    todo: {
      content: ["Read Maria's contract"],
      due: '2027-01-15 08:00',
    },
  },
  {
    say: "The bedroom, I've been talking about it for weeks and now I really want to paint it, so give that a date please, the twenty-third of January",
    wants: 'Moves "Paint the bedroom" to Saturday, 23 January.',
    todo: {
      content: ['Paint the bedroom'],
      due: '2027-01-23',
    },
  },
  {
    say: 'The landlord gets the rent by standing order from now on, I set that up at the bank this morning, so you can throw out the to-do for it',
    wants: 'Deletes "Pay the rent".',
    todo: {
      content: ['Pay the rent'],
      gone: true,
    },
  },
  {
    say: 'You can delete the call to the insurance because the camera, believe it or not, works again after a night in a bag of rice',
    wants: 'Deletes "Call the insurance about the broken camera".',
    todo: {
      content: ['Call the insurance about the broken camera'],
      gone: true,
    },
  },
  {
    say: "Ben's present, I know I said the twentieth, but I'm in town on Monday anyway after the five o'clock lesson, so move it to Monday",
    wants: 'Moves "Buy a present for Ben" to Monday, 18 January.',
    todo: {
      content: ['Buy a present for Ben'],
      due: '2027-01-18',
    },
  },
  {
    say: "Anna just told me on the phone that she's getting the train tickets to Prague for all of us, so take that off my list please",
    wants: 'Deletes "Buy the train tickets to Prague".',
    todo: {
      content: ['Buy the train tickets to Prague'],
      gone: true,
    },
  },
  {
    say: "I've just hung up with Maria and she was so happy that she nearly cried, so that call is done",
    wants: 'Marks "Call Maria" as done.',
    todo: {
      content: ['Call Maria'],
      done: true,
    },
  },
  {
    say: 'The invoice for December is finally written, it only took me two weeks and three pots of coffee',
    wants: 'Marks "Write the invoice for December" as done.',
    todo: {
      content: ['Write the invoice for December'],
      done: true,
    },
  },
  {
    say: 'Could you push the photos for Grandma to tonight at eight because my phone is still loading them up and the internet here is a joke',
    wants: 'Moves "Send the photos to Grandma" to Wednesday, 13 January, at 20:00.',
    todo: {
      content: ['Send the photos to Grandma'],
      due: '2027-01-13 20:00',
    },
  },
  {
    say: "The light on my bike, I'd like to repair that on Sunday at noon when I can actually see something, so put it there",
    wants: 'Moves "Repair the light of the bike" to Sunday, 17 January, at 12:00.',
    todo: {
      content: ['Repair the light of the bike'],
      due: '2027-01-17 12:00',
    },
  },
  {
    say: 'remember the alarm code at the cafe is 5520',
    wants: 'Remembers the alarm code of the café.',
    isNote: true,
  },
  {
    say: 'petra is on holiday till the 25th remember that',
    wants: 'Remembers it; no to-do.',
    isNote: true,
  },
  {
    say: 'remember lena cant have lactose',
    wants: 'Remembers it.',
    isNote: true,
  },
  {
    say: 'pls remember the admin law exam is in room 204',
    wants: 'Remembers the room; no to-do.',
    isNote: true,
  },
  {
    say: 'the good oat milk is the one in the grey carton, remember that',
    wants: 'Remembers it.',
    isNote: true,
  },
  {
    say: 'copy shop closes at 4 on sundays now, remember that pls',
    wants: 'Remembers it; no to-do at 4.',
    isNote: true,
  },
  {
    say: 'remember im always off on wednesdays from february on',
    wants: 'Remembers it; no to-do.',
    isNote: true,
  },
  {
    say: "I want you to remember, because I'll need it again next year, that the man who tuned the piano is called Osterkamp",
    wants: 'Remembers the name; no to-do.',
    isNote: true,
  },
  {
    say: "Remember for me that Felix doesn't eat mushrooms, because last time I cooked for the band he just sat there with a piece of bread until eleven",
    wants: "Remembers that Felix doesn't eat mushrooms.",
    isNote: true,
  },
  {
    say: "So they gave us a new rehearsal room yesterday and the key is under the third flower pot on the left, please remember that because I won't",
    wants: 'Remembers where the key is.',
    isNote: true,
  },
  {
    say: 'The drummer dropped his phone in the river on Monday and his new number is 0170 555 0188, so please remember that',
    wants: 'Remembers the new number.',
    isNote: true,
  },
  {
    say: "Our very first gig was on the ninth of May 2019 in a laundrette, please remember that, I want to be able to look it up when we're famous",
    wants: 'Remembers it; no to-do.',
    isNote: true,
  },
  {
    say: 'forget the code i dont need it anymore',
    wants: 'Asks which one: the gym locker, the office door, or the flight to Oslo.',
    asks: true,
  },
  {
    say: "You can forget the wifi password, I've got it on a piece of paper on the fridge now",
    wants: 'Asks which one: the old password, the new one, or both.',
    asks: true,
  },
  {
    say: 'remind me when lenas shift is over to save her a croissant',
    wants: "Asks when Lena's shift is over.",
    asks: true,
  },
  {
    say: 'order 12 litres of oat milk for tmrw 7am',
    wants: "Says that it can't order anything; may offer a to-do.",
    cannot: true,
  },
  {
    say: 'text petra that im 10 min late',
    wants: "Says that it can't send messages.",
    cannot: true,
  },
  {
    say: 'set the alarm on my phone to 5:15 tmrw',
    wants: "Says that it can't set the phone's alarm; may offer a reminder.",
    cannot: true,
  },
  {
    say: 'call maria for me at 11:30 and tell her she got the job',
    wants: "Says that it can't make calls.",
    cannot: true,
  },
  {
    say: 'delete all the mails from the uni from monday',
    wants: "Says that it can't get at the mails; deletes no to-do.",
    cannot: true,
  },
  {
    say: "Could you put on some Chet Baker in the living room at six, because I've got someone coming over and it should look as if I always listen to that",
    wants: "Says that it can't play music.",
    cannot: true,
  },
  {
    say: "The demo is on my desktop, it's the file with the stupid name, so please send it to the label tonight at eight because I'll be on stage then",
    wants: "Says that it can't send files; may offer a reminder.",
    cannot: true,
  },
  {
    say: 'Transfer the rent to Mr Hansen on the first of February, and this time the whole sum please, he was really angry last month',
    wants: "Says that it can't transfer money; leaves the to-do for the rent as it is.",
    cannot: true,
  },
  {
    say: "It's freezing in here and my fingers won't play like that, so turn the heating up to twenty-two until this evening",
    wants: "Says that it can't turn up the heating.",
    cannot: true,
  },
  {
    say: "I've got a rehearsal on Thursday so could you ring Dr. Weber and have my appointment moved to Friday at nine",
    wants: "Says that it can't ring the dentist; may offer a to-do.",
    cannot: true,
  },
];
