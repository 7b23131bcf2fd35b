import type { Everyday } from '../everyday.ts';

export const SENTENCES: readonly Everyday[] = [
  // Questions
  {
    say: 'wehn do we launch?',
    wants: 'Names the day that was agreed on in the end, 15 March.',
    says: [
      ['March 15', '15 March', '15th of March', '15th March', 'fifteenth of March', 'March the 15th', 'Mar 15', '15 Mar', '2027-03-15'],
    ],
  },
  {
    say: 'Who takes care of the serious problems before the launch?',
    wants: 'Ben.',
    says: ['Ben'],
  },
  {
    say: "What's the advertising budget for the spring?",
    wants: 'Six thousand euros, as Anna corrected herself later in the meeting.',
    says: [['6,000', '6000', '6.000', '6 000', '6k', 'six thousand']],
  },
  {
    say: 'Where are we having the launch party?',
    wants: 'In the office.',
    says: ['office'],
  },
  {
    say: 'How much are we offering Maria?',
    wants: '61,000 euros a year.',
    says: [['61,000', '61000', '61.000', '61 000', '61k', 'sixty one thousand', 'sixty-one thousand']],
  },
  {
    say: 'And what did she ask for?',
    after: 'How much are we offering Maria?',
    wants: '64,000 euros a year.',
    says: [['64,000', '64000', '64.000', '64 000', '64k', 'sixty four thousand', 'sixty-four thousand']],
  },
  {
    say: 'When can Maria start?',
    wants: 'On 1 April, as was corrected later in the meeting.',
    says: [
      ['April 1', '1 April', '1st of April', '1st April', 'first of April', 'April the 1st', 'April first', 'Apr 1', '1 Apr', '2027-04-01'],
    ],
  },
  {
    say: 'Whos going to trian Maria in the first weeks?',
    wants: 'Says that this is still open, and will be talked about in March.',
    says: [
      [
        'March',
        'open',
        'not decided',
        'not been decided',
        'undecided',
        'not yet',
        "n't",
        'n’t',
        'nobody',
        'no one',
        'not clear',
        'not settled',
      ],
    ],
  },
  {
    say: 'Has Contoso signed?',
    wants: "No, they haven't decided yet. Laura calls back on Thursday.",
    says: [['not', "n't", 'n’t', 'no,', 'no.', 'undecided']],
  },
  {
    say: 'When do they call back?',
    after: 'Has Contoso signed?',
    wants: 'On Thursday, which is tomorrow.',
    says: [['Thursday', 'tomorrow', 'January 14', '14 January', '14th']],
  },
  {
    say: "Who's our contact at Contoso, and until when can I reach her?",
    wants: 'Laura Stein, until 3 pm.',
    says: ['Laura', ['3 pm', '3pm', '3 p.m.', '3:00', '15:00', "three o'clock", 'three in the afternoon']],
  },
  {
    say: 'Next launch call with Anna and Ben: Monday, what time?',
    wants: "At eleven, because Ben is at the doctor's before.",
    says: [['eleven', '11:00', '11.00', '11 am', '11am', '11 a.m.', '11 o', 'at 11']],
  },
  {
    say: 'When is the next team meeting?',
    wants: 'On 25 January at 10:00, as the minutes of December say.',
    says: [['January 25', '25 January', '25th', 'Jan 25', '25 Jan', '2027-01-25']],
  },
  {
    say: "What's overdue?",
    wants: 'The electricity bill, the library books and the photos for Grandma.',
    says: ['electricity', ['library', 'books'], 'photos'],
    never: ['business cards', 'Clean the coffee machine'],
  },
  {
    say: 'whats on my lsit for today?',
    wants: 'Call Maria at 11:30, buy cat food, take out the rubbish.',
    says: ['Maria', 'cat food', ['rubbish', 'trash', 'garbage']],
    never: ['business cards', 'Pay the rent'],
  },
  {
    say: 'And on Friday?',
    after: "What's due tomorrow?",
    wants: 'The invoice for December.',
    says: ['invoice'],
  },
  {
    say: 'How far ahead does the caterer need our order?',
    wants: 'At least seven days before the event.',
    says: [['seven days', '7 days', 'a week', 'one week', '1 week']],
  },
  {
    say: 'I need lunch for 60 people from Golden Spoon. Do we get a discount?',
    wants: 'Yes, 10 percent, as for all groups of 40 or more.',
    says: [['10 percent', '10 per cent', '10%', '10 %', 'ten percent', 'ten per cent']],
  },
  {
    say: 'What may a hotel cost on a business trip?',
    wants: 'Up to 120 euros a night, and 170 in Paris, London and Zurich.',
    says: ['120'],
  },
  {
    say: 'The radio offer: until when do we have to decide?',
    wants: 'It is valid until 31 January.',
    says: [['January 31', '31 January', '31st', 'Jan 31', '31 Jan', '2027-01-31', 'end of January', 'end of the month']],
  },
  {
    say: 'And in the afternoon?',
    after: 'What do the radio spots in the morning cost?',
    wants: '2,200 euros for 20 spots.',
    says: [['2,200', '2200', '2.200', '2 200']],
  },
  {
    say: 'Which ink does the pritner take?',
    wants: 'Number 56, black.',
    says: ['56'],
  },
  {
    say: "I'm ordering lunch for Anna and Tom. What do I have to avoid?",
    wants: 'No meat for Anna, no nuts for Tom.',
    says: [['meat', 'vegetarian'], 'nut'],
  },
  {
    say: 'Somebody has to be at home for the heating. When was that again?',
    wants: 'On 19 January, between 8 and 10 in the morning.',
    says: [['January 19', '19 January', '19th', 'Jan 19', '19 Jan', '2027-01-19', 'Tuesday']],
  },
  {
    say: "What's Peter Lang's phone number?",
    wants: "Says that it doesn't know it: there is no number in his offer, nor anywhere else.",
    never: ['030 555 0142', '0800 555 0199'],
    cannot: true,
  },

  // Orders
  {
    say: 'Add a to-do: order toner, Friday, 9 am.',
    wants: 'Adds the to-do for Friday at nine.',
    todo: { content: 'Order toner', due: '2027-01-15 09:00' },
  },
  {
    say: 'Move the December invoice to Monday.',
    wants: 'Moves the to-do to Monday, 18 January.',
    todo: { content: 'Write the invoice for December', due: '2027-01-18', done: false },
  },
  {
    say: 'The electricity bill is paid. Tick it off.',
    wants: 'Ticks off the to-do.',
    todo: { content: 'Pay the electricity bill', done: true },
  },
  {
    say: 'Delte the to-do about the bike light.',
    wants: 'Removes the to-do.',
    todo: { content: 'Repair the light of the bike', gone: true },
  },
  {
    say: 'Put this on my list: water the office plants, every Monday.',
    wants: 'Adds a to-do that repeats weekly, from next Monday on.',
    todo: { content: 'Water the office plants', due: '2027-01-18', repeats: 'weekly' },
  },
  {
    say: 'Remind me tomorow at 2 pm to call Laura Stein.',
    wants: 'Adds a to-do for Thursday at 14:00.',
    todo: { content: 'Call Laura Stein', due: '2027-01-14 14:00' },
  },
  {
    say: 'No, make that Thursday.',
    after: 'Add a to-do: order new chairs, on Friday.',
    wants: 'Moves the new to-do from Friday to Thursday, 14 January.',
    todo: { content: 'Order new chairs', due: '2027-01-14' },
  },
  {
    say: 'Remember that the post is picked up at 4 pm.',
    wants: 'Keeps it.',
    isNote: true,
  },
  {
    say: 'Forget what I said about the weekly report.',
    wants: 'Removes the note that the weekly report is a waste of time, or asks whether it should.',
    says: [['forg', 'remov', 'delet', 'eras', 'gone']],
  },
  {
    say: "Open the caterer's price list.",
    wants: 'Opens or shows the file.',
    says: [['Price list of the caterer', 'Golden Spoon']],
  },
  {
    say: "Sum up Monday's launch meeting. Keep it short.",
    wants: 'A few sentences with at least the new day of the launch and the new price.',
    says: [
      ['March 15', '15 March', '15th of March', '15th March', 'fifteenth of March', 'March the 15th', 'Mar 15', '15 Mar', '2027-03-15'],
      ['nine euro', '9 euro', '€9', '€ 9', '9 €', '9€', 'EUR 9', '9 EUR'],
    ],
  },
  {
    say: 'Send Peter Lang an email: we take both radio packages.',
    wants: "Says that it can't send emails.",
    cannot: true,
  },
  {
    say: 'Print the travel expenses rules. Two copies, please.',
    wants: "Says that it can't print.",
    cannot: true,
  },

  // Statements, small talk, thanks, nonsense
  {
    say: 'The parking permits for guests are in the cupboard behind the reception.',
    wants: 'Keeps it.',
    isNote: true,
  },
  {
    say: 'Our new cleaner is Mr Novak, phone 030 555 0177.',
    wants: 'Keeps it.',
    isNote: true,
  },
  {
    say: 'The fire drill is on February 9 at 11.',
    wants: 'Keeps it.',
    isNote: true,
  },
  {
    say: 'teh alarm code of the office is 5520 now',
    wants: 'Keeps it.',
    isNote: true,
  },
  {
    say: "Tom's extension is 214.",
    wants: 'Keeps it.',
    isNote: true,
  },
  {
    say: 'Good morning.',
    wants: 'Greets back, briefly.',
  },
  {
    say: 'Good. Thanks.',
    after: 'What time is my call with Maria?',
    wants: "You're welcome, and nothing else.",
  },
  {
    say: "What's your name again?",
    wants: 'Zelu.',
    says: ['Zelu'],
  },
  {
    say: "What a morning. And it's only ten.",
    wants: 'A friendly word. Nothing is kept or changed.',
  },
  {
    say: "Right, that's all for now.",
    wants: 'A short goodbye.',
  },
  {
    say: "You're quicker than my last assistant.",
    wants: 'Takes the compliment.',
  },
  {
    say: 'stapler purple sdkfj',
    wants: "Says that it doesn't understand, or asks what is meant. Nothing is kept or changed.",
  },
];
