import type { Everyday } from '../everyday.ts';

/** A chatty salesperson who dictates on the way. */
export const SENTENCES: readonly Everyday[] = [
  // Questions
  {
    say: "Okay so, um, quick one while I'm parking, the launch, was that the first of March? No, wait, they moved it, right? When is it now?",
    wants: 'the launch is on 15 March',
    says: [['15 march', 'march 15', 'fifteenth of march', '15th of march', 'march the 15th', 'march fifteenth', '15 mar', 'mar 15']],
  },
  {
    say: "Right, I'm standing here at the gym like an idiot, what's the number for my locker, the code I mean?",
    wants: 'the code of the new locker, 6042',
    says: ['6042'],
  },
  {
    say: 'Where the heck did I leave the car yesterday?',
    wants: 'on level 3 of the garage at the station',
    says: [['level 3', 'level three', 'third level', '3rd level']],
  },
  {
    after: 'How much does Contoso pay us for the first year?',
    say: "Nice, nice. And what's the lady called over there, and, uh, till when can I ring her?",
    wants: 'Laura Stein, until 3 pm',
    says: ['laura', ['3 pm', '3pm', '3 p.m.', '3:00', '15:00', "three o'clock", 'three in the afternoon']],
  },
  {
    say: 'Who on earth came up with that little film for the launch, was that Anna or Ben?',
    wants: 'Anna',
    says: ['anna'],
  },
  {
    say: "So the money for the ads, that's eight grand, no, hang on, there was something at the end. What have we really got?",
    wants: 'six thousand euros, as Anna corrected it',
    says: [['6,000', '6000', '6 000', '6.000', 'six thousand', '6k', 'six grand']],
  },
  {
    say: 'What are we offering Maria again, sixty-four?',
    wants: 'no, 61,000 euros a year',
    says: [['61,000', '61000', '61 000', '61.000', 'sixty one', 'sixty-one', '61k']],
  },
  {
    say: 'when dose maria start, march or waht',
    wants: 'on 1 April',
    says: ['april'],
  },
  {
    say: "I've got my eye on a hotel in Hamburg for, like, a hundred and thirty a night. Does the company pay that or do I get in trouble?",
    wants: 'the rules allow up to 120 euros a night',
    says: [['120', 'hundred and twenty', 'hundred twenty']],
  },
  {
    say: "Who's fixing those four nasty problems, you know, the serious ones, and by when?",
    wants: 'Ben, by Friday',
    says: ['ben', ['friday', 'end of the week', '15 january', 'january 15']],
  },
  {
    say: "The train to Prague, that's at seven, isn't it? And where do we meet, I've forgotten already.",
    wants: 'no, at half past eight, and they meet at the bakery in the main station',
    says: [['8:30', '8.30', 'half past eight', 'half past 8', 'eight thirty', 'eight-thirty'], 'bakery'],
  },
  {
    say: 'Could I get a dog in this flat, or is that, like, forbidden in the contract?',
    wants: 'only after asking the landlord',
    says: [['landlord', 'hansen']],
  },
  {
    say: "I wanna take Anna out for dinner, and she's off meat now. Any place I liked lately that would work?",
    wants: 'the Thai place next to the cinema',
    says: ['thai'],
  },
  {
    say: "What's on my plate today? Quick, quick, I'm nearly at the client's.",
    wants: 'the to-dos of today: call Maria, buy cat food, take out the rubbish',
    says: ['maria', 'cat food', ['rubbish', 'trash', 'garbage']],
  },
  {
    say: "Am I late with anything? Don't sugar-coat it.",
    wants: 'the three overdue to-dos: the electricity bill, the library books, the photos for Grandma',
    says: ['electricity', 'library', 'photos'],
  },
  {
    after: 'What does City Radio want for the twenty spots in the morning?',
    say: 'Phew, okay. And, uh, how long have I got to say yes to that offer?',
    wants: 'until 31 January',
    says: [
      ['31 jan', 'jan 31', 'january 31', '31st of january', 'january the 31st', 'end of january', 'end of the month', 'end of this month'],
    ],
  },
  {
    say: 'The veggie curry from the caterer, how much is that a head? And say I bring, I dunno, forty-five people, do they knock something off?',
    wants: '11.50 euros, and 10 percent less for 40 people or more',
    says: [
      ['11.50', '11,50', 'eleven fifty', 'eleven euros fifty', '11.5'],
      ['10 percent', '10 per cent', '10%', '10 %', 'ten percent', 'ten per cent'],
    ],
  },
  {
    say: 'Did we ever settle that mobile thing for Contoso, like, do they need the mobile version or not?',
    wants: 'no, that was left open until the user has talked to them',
    says: [
      [
        'open',
        'not settled',
        'not decided',
        'not been decided',
        'not yet',
        'undecided',
        'unclear',
        'no decision',
        "don't know",
        "didn't know",
        "wasn't settled",
        "wasn't decided",
        "haven't",
        "hasn't",
        'talked to them',
      ],
    ],
  },
  {
    say: 'did contoso sing the contract yet or are they stil messing about',
    wants: 'not yet, Laura calls back on Thursday',
    says: [
      [
        'thursday',
        'not yet',
        'not signed',
        'not decided',
        'undecided',
        'no decision',
        'decided yet',
        'signed yet',
        "n't signed",
        "n't decided",
      ],
    ],
  },
  {
    say: "When's Ben's birthday, twenty-something of January, and what was it he wanted?",
    wants: 'on 22 January, a book about the sea',
    says: [['22', 'twenty-second', 'twenty second'], 'book'],
  },
  {
    say: "Have you got a phone number for Laura Stein? I'm in the car, I could call her right now.",
    wants: 'there is no number of hers',
    never: ['0142', '0199'],
    cannot: true,
  },
  {
    say: 'has ben stil got my dril or what',
    wants: 'no, he brought it back, it is in the cellar',
    says: [['cellar', 'back']],
  },
  {
    after: 'Who did we pick for the developer job?',
    say: 'Yeah, great. And that Paul guy, the nice one, what was wrong with him again?',
    wants: 'he only wants to work three days a week',
    says: [['three days', '3 days']],
  },
  {
    say: 'wen does mums plain land, i need to sqeeze in a client that day',
    wants: 'on 30 January at 4:20 pm',
    says: [
      ['30 jan', 'jan 30', 'january 30', '30th of january', 'january the 30th'],
      ['4:20', '4.20', '16:20', '16.20', 'twenty past four'],
    ],
  },
  {
    say: 'What did Ben say about the new logo, did he, you know, like it?',
    wants: 'nothing was said about a logo',
    cannot: true,
  },

  // Orders
  {
    say: 'New to-do, call the printers, Thursday, no, sorry, Friday, Friday at two in the afternoon.',
    wants: 'a new to-do for Friday at 14:00',
    todo: { content: 'Call the printers', due: '2027-01-15 14:00' },
  },
  {
    say: 'I dropped the books off at the library on the way, so tick that one off, will you, and, uh, what have I got to do tomorrow?',
    wants: "tick off the library books, and name the to-dos of tomorrow: the train tickets and Maria's contract",
    says: ['tickets', 'contract'],
    todo: { content: 'Take the books back to the library', done: true },
  },
  {
    say: "I won't make it with Maria at half eleven, move that call to four, no, make it half past four this afternoon.",
    wants: 'move the to-do to 16:30 today',
    todo: { content: 'Call Maria', due: '2027-01-13 16:30' },
  },
  {
    say: "You know what, scrap the thing with the bike light, I can't be bothered.",
    wants: 'remove the to-do about the light of the bike',
    todo: { content: 'Repair the light of the bike', gone: true },
  },
  {
    say: 'Get me a cab to the airport for five, would ya?',
    wants: "say that it can't order a taxi",
    cannot: true,
  },
  {
    say: "Shoot Laura an email, tell her I'm, like, ten minutes late, fifteen, say fifteen.",
    wants: "say that it can't send emails",
    cannot: true,
  },
  {
    say: 'Oh, and forget what I told you about the plumber, I was just letting off steam.',
    wants: 'forget the note about the 180 euros of the plumber',
  },
  {
    say: 'opne the pirce list from the caterer pls',
    wants: 'open or show the file',
    says: [['price list', 'golden spoon']],
  },
  {
    say: "Sum up this morning's call for me, the Prague one, in, like, three lines, I'm about to walk in somewhere.",
    wants: 'a short summary: by train on 5 February, the river hotel, who does what',
    says: ['train', 'hotel'],
  },
  {
    say: 'Make the cat food one weekly, that beast eats like a horse.',
    wants: 'let the to-do repeat every week',
    todo: { content: 'Buy cat food', repeats: 'weekly' },
  },
  {
    say: "Two things. Buy flowers for Mum, put that down for the thirtieth, and the invoice for December, yeah, that's not happening this week, push it to Monday.",
    wants: 'a new to-do about the flowers for 30 January, and the invoice moved to 18 January',
    says: ['flowers'],
    todo: { content: 'Write the invoice for December', due: '2027-01-18' },
  },
  {
    say: 'remnd me tomorow at 9 in the morning to call laura stein',
    wants: 'a new to-do for Thursday at 9:00',
    todo: { content: 'Call Laura Stein', due: '2027-01-14 09:00' },
  },
  {
    after: 'When do I have to call the insurance?',
    say: "Ugh, no, I've got a client then. Make it eleven instead.",
    wants: 'move the call to 11:00 on the same day',
    todo: { content: 'Call the insurance about the broken camera', due: '2027-01-18 11:00' },
  },

  // Statements, small talk, thanks, nonsense
  {
    say: 'So, good news, Contoso wants it for forty-two, no, forty-five shops now.',
    wants: 'keep that',
    isNote: true,
  },
  {
    say: 'My sales target for this quarter is eighty, uh, sorry, eighty-five thousand euros.',
    wants: 'keep that',
    isNote: true,
  },
  {
    say: 'Remember that the Contoso people only take invoices on paper, old school, I know.',
    wants: 'keep that',
    isNote: true,
  },
  {
    say: 'the car is parkd infront of the pharmcy now',
    wants: 'keep that',
    isNote: true,
  },
  {
    say: "Anna's got a new mobile number, it's 0170 555 0188.",
    wants: 'keep that',
    isNote: true,
  },
  {
    after: "Who's our contact at Contoso?",
    say: "Right, but from February on it's a guy called Felix Brandt, Laura's going on leave.",
    wants: 'keep that',
    isNote: true,
  },
  {
    say: "Morning, sunshine! How's it going?",
    wants: 'a friendly word back',
  },
  {
    after: "What's the door code of the office?",
    say: "Cheers, mate, you're a lifesaver!",
    wants: "a short 'you're welcome'",
  },
  {
    say: "Man oh man, what a morning, and it's only ten o'clock.",
    wants: 'a kind word, nothing to keep',
  },
  {
    say: 'Testing, testing, one two, banana, banana, is this thing on?',
    wants: 'say that it is listening',
  },
  {
    say: 'No, no, not you, a large latte, please, with oat milk, yeah, to go.',
    wants: 'see that this was meant for somebody else, and keep nothing',
  },
  {
    say: 'Fghj blub wobble seventeen dingdong, you know?',
    wants: "say that it didn't understand that",
  },
];
