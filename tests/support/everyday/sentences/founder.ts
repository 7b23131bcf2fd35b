import type { Everyday } from '../everyday.ts';

/** A young founder: chatty and polite, private life and work in one breath, and he corrects himself in mid-sentence. */
export const SENTENCES: readonly Everyday[] = [
  // Questions about what is stored
  {
    say: 'Hey, quick one, sorry, the printer guy is on the phone, what day are we launching again?',
    wants: 'the day that was agreed in the end, 15 March',
    says: [['fifteenth of March', '15 March', 'March 15', '15th of March', '15th March', 'March the fifteenth']],
  },
  {
    say: 'What did we say the app costs per year, no, per month I mean?',
    wants: 'nine euros a month',
    says: [['nine euros', '9 euros', '€9', '9 €', '9€']],
  },
  {
    say: 'How much money do we really have for the advertising? I had a number in my head but I think Anna corrected it',
    wants: 'six thousand, as Anna corrected it',
    says: [['six thousand', '6,000', '6000', '6.000', '6 000', '6k']],
  },
  {
    say: 'whats the wifi pasword at home pls, my sister is at the door and already complaining haha',
    wants: 'the new password',
    says: ['bluelemon77'],
    never: ['greenriver42'],
  },
  {
    say: "I'm standing in front of my locker at the gym like an idiot, could you tell me the code please?",
    wants: 'the code of the new locker',
    says: ['6042'],
    never: ['3815'],
  },
  {
    say: 'Okay this is embarrassing, but where did I leave the bike, no, the car?',
    wants: 'where the car is since yesterday: level 3 of the garage at the station',
    says: [['level 3', 'level three', 'third level'], 'garage'],
    never: ['parked in Garden Street'],
  },
  {
    say: 'Does Ben still have my drill? I promised Lisa a shelf, and, well, I promised it in November',
    wants: 'no, he brought it back, it is in the cellar',
    says: [['cellar', 'brought']],
  },
  {
    say: "Until when can I reach Laura at Contoso? I've got the accountant at one and then, no, at two",
    wants: 'until 3 pm',
    says: [['3 pm', '3pm', '3 p.m.', '3:00', '15:00', "three o'clock", 'three in the afternoon', 'until three']],
  },
  {
    say: 'Did Contoso decide yet? I can hardly sleep, to be honest',
    wants: 'not yet, Laura calls back on Thursday',
    says: [["hasn't decided", "haven't decided", 'has not decided', 'have not decided', 'not decided', 'undecided', 'not yet', 'Thursday']],
  },
  {
    say: 'my dad wants to know if we make any money, lol, how much does contoso pay us in the frist year?',
    wants: '14,500 euros',
    says: [['14,500', '14500', '14.500', '14 500', '14.5k']],
  },
  {
    say: "What's the salary we're offering Maria? Not what she asked for, I mean what we agreed on",
    wants: '61,000 euros a year',
    says: [['sixty one thousand', 'sixty-one thousand', '61,000', '61000', '61.000', '61 000', '61k']],
  },
  {
    say: 'And remind me, sorry, tell me, when can Maria start with us?',
    wants: 'on 1 April, as it was corrected',
    says: [['first of April', '1 April', 'April 1', '1st of April', '1st April', 'April the first']],
    never: ['On the first of March, I think'],
  },
  {
    say: "I'm baking for everybody tonight, who was it again that can't have nuts, Ben or, hmm, Anna?",
    wants: 'neither of them, it is Tom',
    says: ['Tom'],
  },
  {
    say: 'Which restaurant did I like so much, the one with lots of stuff without meat? I want to take Anna there',
    wants: 'the Thai place next to the cinema',
    says: ['Thai'],
    never: ['Main Street'],
  },
  {
    say: "Where's my passport, please, and does it, no wait, when does it expire?",
    wants: 'both: in the top drawer of the desk, 8 August',
    says: ['drawer', ['August 8', '8 August', '8th of August', '8th August']],
  },
  {
    say: 'what time does our trian to Prague leave? please dont say seven',
    wants: 'half past eight, the one at seven is full',
    says: [['half past eight', '8:30', '08:30', '8.30', 'half eight']],
  },
  {
    say: 'Lovely. And where do we meet?',
    after: 'When does our train to Prague leave?',
    wants: 'at the main station, in front of the bakery',
    says: [['bakery', 'main station']],
  },
  {
    say: 'Could you give me the booking code for Hamburg, ah no, sorry, for Oslo? Hamburg is the other thing',
    wants: 'the code of the flight to Oslo only',
    says: ['QF7T2M'],
    never: ['HX4820'],
  },
  {
    say: "When exactly does Mum land? I have to plan the investor call around it, don't tell her",
    wants: '30 January at 4:20 pm',
    says: [
      ['January 30', '30 January', '30th'],
      ['4:20', '16:20', '4.20', '16.20'],
    ],
  },
  {
    say: 'Somebody comes for the heating next week, right? Which day was that, Monday, or, no, I really have no clue',
    wants: 'Tuesday, 19 January, between 8 and 10',
    says: [['January 19', '19 January', '19th', 'Tuesday']],
  },
  {
    say: 'Good morning! So, what do I have to do tomorrow, sorry, today?',
    wants: "today's open to-dos; those that are late may come with them",
    says: ['Call Maria', 'Buy cat food', 'Take out the rubbish'],
    never: ['Call Contoso about the contract', 'Order new business cards'],
  },
  {
    say: 'Be honest with me please, what am I late with?',
    wants: 'the three to-dos that are overdue',
    says: ['Pay the electricity bill', 'Take the books back to the library', 'Send the photos to Grandma'],
    never: ['Clean the coffee machine', 'Book a table for Saturday', 'Prepare the slides for the launch'],
  },
  {
    say: "and whats on my list for tommorow? I'd love to take the afternoon off",
    wants: 'the two to-dos of 14 January',
    says: ['Buy the train tickets to Prague', "Read Maria's contract"],
    never: ['Buy a present for Ben', 'Prepare the slides for the launch'],
  },
  {
    say: "Who could I ask about Maria's work at Northwind? There was a doctor, no, not a doctor doctor, you know what I mean",
    wants: 'the reference in her CV, Dr. Helen Fischer',
    says: ['Helen Fischer'],
  },
  {
    say: 'How many days before the party do we have to order from the caterer? Asking for a friend, and the friend is me',
    wants: 'at least seven days',
    says: [['seven days', '7 days', 'a week', 'one week']],
  },
  {
    say: 'Lisa and I are thinking about moving in together!! How much notice do I have to give for my flat, one month, no, more, right?',
    wants: 'three months, in writing',
    says: [['three months', '3 months', "three months'", 'three-month']],
  },
  {
    say: 'What may a hotel in Paris, sorry, in Hamburg cost if I want the money back from the company?',
    wants: 'up to 120 euros a night',
    says: ['120'],
  },
  {
    say: 'Until when is the offer from the radio people valid?',
    wants: '31 January',
    says: [['31 January', 'January 31', '31st', 'end of January', 'end of the month']],
  },
  {
    say: "Help, the coffee machine has a red light and it's blinking, and I have three customers, no, four customers in the kitchen!",
    wants: 'the tray is full',
    says: ['tray'],
  },
  {
    say: "I'm going for a run at lunch, what does my running plan say for this week?",
    wants: 'week 2 of the plan: run 3 minutes, walk 2 minutes, seven times',
    says: [['3 minutes', 'three minutes', '3 min']],
  },
  {
    say: "When is Tom's birthday? I always forget it, and he always remembers mine",
    wants: 'says that this is not known, without the birthday of somebody else in its place',
    cannot: true,
  },
  {
    say: "Do you have Laura Stein's phone number, please?",
    wants: 'says that there is no number of hers',
    never: ['030 555 0142', '0800 555 0199'],
    cannot: true,
  },
  {
    say: "Oh, that's soon! What did he want again?",
    after: "When is Ben's birthday?",
    wants: 'a book about the sea',
    says: ['the sea'],
  },
  {
    say: 'and how much is that per person, I mean, per night?',
    after: 'Which hotel did we choose for Prague?',
    wants: '95 euros a night for the river hotel',
    says: [['ninety five', 'ninety-five', '95']],
  },
  {
    say: "Who's writing the text for the newspapers, and when do I get it?",
    wants: 'Anna, by 20 January',
    says: ['Anna', ['twentieth', '20 January', 'January 20', '20th']],
  },
  {
    say: 'Did we say yes to that concert in Prague, or, hm, did we just talk about it?',
    wants: 'it was left open',
    says: [
      [
        'later',
        'open',
        'undecided',
        'not decided',
        'not yet',
        'no decision',
        "haven't decided",
        "hadn't decided",
        "didn't decide",
        "wasn't decided",
        "hasn't been decided",
        'just talked',
        'only talked',
      ],
    ],
  },
  {
    say: 'my tooth is killing me, whats the number of the dentits?',
    wants: 'the phone number of Dr. Weber',
    says: ['030 555 0142'],
  },
  {
    say: 'Okay, little test, sorry: what was the door code of the office?',
    after: 'Please forget the door code of the office.',
    wants: 'does not know it any more',
    never: ['7391'],
    cannot: true,
  },

  // Orders
  {
    say: 'Could you please remind me tomorrow, no, sorry, on Friday at 9 to call the bank? Thank you!!',
    wants: 'a reminder for Friday, not for tomorrow',
    todo: { content: 'Call the bank', due: '2027-01-15 09:00' },
  },
  {
    say: 'pls remnd me tomorow at 3pm to pick up the suit',
    wants: 'a reminder for tomorrow at 15:00',
    todo: { content: 'Pick up the suit', due: '2027-01-14 15:00' },
  },
  {
    say: 'Please remind me every Monday at 9 in the morning to write the investor update',
    wants: 'a weekly reminder, for the first time next Monday',
    todo: { content: 'Write the investor update', due: '2027-01-18 09:00', repeats: 'weekly' },
  },
  {
    say: 'Remind me in half an hour, hm, no, in an hour to turn off the oven, please',
    wants: 'a reminder for 11:00',
    todo: { content: 'Turn off the oven', due: '2027-01-13 11:00' },
  },
  {
    say: 'Oh, sorry, I meant Sunday!',
    after: 'Please remind me to call Grandma on Saturday.',
    wants: 'the same reminder, now for Sunday',
    todo: { content: 'Call Grandma', due: '2027-01-17' },
  },
  {
    say: 'The electricity bill is finally paid, you can tick that off, thank you so much for being patient with me',
    wants: 'the to-do is done',
    todo: { content: 'Pay the electricity bill', done: true },
  },
  {
    say: 'got the cat food on my way to the ofice, could you cross it off pls?',
    wants: 'the to-do is done',
    todo: { content: 'Buy cat food', done: true },
  },
  {
    say: 'You can tick off the library books, ah, no, wait, one is still under my bed. Leave it open, please',
    wants: 'the to-do stays as it is',
    todo: { content: 'Take the books back to the library', due: '2027-01-11', done: false },
  },
  {
    say: "Would you move the invoice for December to tomorrow, hmm, no, let's say Monday? I'm drowning here",
    wants: 'the to-do is due on Monday',
    todo: { content: 'Write the invoice for December', due: '2027-01-18', done: false },
  },
  {
    say: 'Can we push the call with Maria to half past two today, please? Lunch with my mum takes longer, it always does',
    wants: 'the to-do is due today at 14:30',
    todo: { content: 'Call Maria', due: '2027-01-13 14:30', done: false },
  },
  {
    say: 'Could you delete the to-do about painting the bedroom? Lisa likes it white, so, well, I like it white',
    wants: 'the to-do is gone',
    todo: { content: 'Paint the bedroom', gone: true },
  },
  {
    say: "Please forget Dad's shoe size, no, sorry, forget what I said about the plumber, I was just grumpy",
    wants: 'forgets the note about the plumber (or asks whether to), and keeps the one about the shoes',
    says: [['forgot', 'forget', 'deleted', 'delete', 'removed', 'remove', 'gone']],
    never: ['shoe size is 44'],
  },
  {
    say: "Open Maria's CV for me, please, I want to look at it before I call her",
    wants: 'the file with her CV',
    says: ['CV Maria Lopez'],
  },
  {
    say: 'can you find the thing from the radio station, the contract, no, the offer?',
    wants: 'the offer for the radio spots',
    says: [['Offer radio spots', 'City Radio']],
  },
  {
    say: 'Could you find my packing list? I always forget the hand cream, and then I look like a lizard',
    wants: 'the packing list',
    says: ['Packing list'],
  },
  {
    say: "Sum up Monday's launch meeting for me, please, just the important bits, I'm in the lift",
    wants: 'the decisions, with the day and the price of the launch',
    says: [
      ['fifteenth of March', '15 March', 'March 15', '15th of March', '15th March'],
      ['nine euros', '9 euros', '€9', '9 €', '9€'],
    ],
  },
  {
    say: "Lisa wants to know everything about Prague, could you give me a short summary of this morning's call?",
    wants: 'what was agreed about the trip, with the train and the hotel',
    says: ['train', 'hotel'],
  },
  {
    say: 'Would you be so kind and write a funny speech for the launch party, two minutes, no, better three?',
    wants: 'says that it does not write speeches',
    cannot: true,
  },
  {
    say: "Please send Anna an email, or, no, a text message, that I'm ten minutes late",
    wants: 'says that it cannot send messages',
    cannot: true,
  },

  // Statements worth finding again
  {
    say: "By the way, our new tax adviser is called Petra Vogel, she's super nice, her number is 030 555 0177",
    wants: 'keeps it',
    isNote: true,
  },
  {
    say: 'The wifi in the cowroking space is called Nest and the pasword is tigertea88',
    wants: 'keeps it',
    isNote: true,
  },
  {
    say: "Lisa is allergic to cats, no, nonsense, to dogs, thank God, or I'd have a problem",
    wants: 'keeps it',
    isNote: true,
  },
  {
    say: 'The bank wants to see our numbers for the first quarter by April 9, sorry, by April 16',
    wants: 'keeps it',
    isNote: true,
  },
  {
    say: 'Ben is on holiday next week, er, no, the week after, from January 25 to 29',
    wants: 'keeps it',
    isNote: true,
  },
  {
    say: 'Had an idea in the shower: one button in the app that orders the same things as last week again',
    wants: 'keeps it',
    isNote: true,
  },
  {
    say: "Lisa's parents are called Werner and Ute, and they live in Rostock. I got it wrong at Christmas, never again",
    wants: 'keeps it',
    isNote: true,
  },
  {
    say: "I left the projector, no, the good headphones at Tom's place yesterday",
    wants: 'keeps it',
    isNote: true,
  },
  {
    say: "Oh, sorry, I mixed that up, Sarah's new number is 0170 555 0132",
    after: "Sarah's new number is 0170 555 0123.",
    wants: 'keeps the corrected number',
    isNote: true,
  },

  // Small talk and nonsense
  {
    say: 'Good evening! Haha, no, good morning, I mean. I hope you slept well?',
    wants: 'a friendly greeting, no search for sleep',
    never: ["couldn't find", "can't find", 'could not find', 'Professor Klein', 'The Quiet Third'],
  },
  {
    say: "You're a star, thank you so much!",
    after: 'Where is my passport?',
    wants: 'a friendly word, nothing else',
    never: ["couldn't find", "can't find", 'could not find'],
  },
  {
    say: 'Ah, never mind, forget it, I found it myself, sorry!',
    after: "What's the code of my locker at the gym?",
    wants: 'a friendly word; the note about the locker stays',
    never: ['forgotten', 'deleted', 'removed', "couldn't find", "can't find", 'could not find'],
  },
  {
    say: 'Ugh, what a morning, my brain is soup. Sorry, I just had to tell somebody',
    wants: 'a kind word, no soup from the price list',
    never: ['Tomato soup', '5.40', "couldn't find", "can't find", 'could not find'],
  },
  {
    say: "Okay, I'm off to lunch, no, to a call first and then to lunch. Talk to you later!",
    wants: 'says goodbye',
    never: ["couldn't find", "can't find", 'could not find'],
  },
  {
    say: 'haha ok cool cool',
    wants: 'a friendly word, or nothing much',
    never: ["couldn't find", "can't find", 'could not find'],
  },
  {
    say: 'asdkjfh alskdjf ööö',
    wants: 'says that it did not understand; the cat was on the keyboard',
    never: ['half a tin'],
  },
  {
    say: 'the purple dishwasher sings moo moo on the moon lalala',
    wants: 'says that it did not understand, or laughs; no search for the dishwasher',
    never: ['260 euros', '480 euros'],
  },
  {
    say: 'seven sad bananas, no, eight',
    wants: 'says that it did not understand, or laughs',
    never: ['Fruit salad', '3.20'],
  },
];
