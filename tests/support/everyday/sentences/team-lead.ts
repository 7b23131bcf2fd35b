import type { Everyday } from '../everyday.ts';

export const SENTENCES: readonly Everyday[] = [
  {
    say: 'When do we launch?',
    wants: 'Names 15 March, which was decided on Monday',
    says: [['fifteenth', '15th', '15 mar', 'mar 15', 'march 15']],
  },
  {
    say: "What's the wifi password?",
    wants: 'Names the new one',
    says: ['bluelemon77'],
    never: ['greenriver42'],
  },
  {
    say: 'Remind me tomorrow at 9 to water the orchid.',
    wants: 'Adds it for Thursday, 9:00',
    todo: { content: 'Water the orchid', due: '2027-01-14 09:00' },
  },
  {
    say: 'Good morning! How are you?',
    wants: 'Greets back',
    isNote: false,
  },
  {
    say: 'how much is the rent agian',
    wants: 'Finds the rent in the rental contract',
    says: ['890'],
  },
  {
    say: "What's on my list for tomorrow?",
    wants: 'Lists the two that are due tomorrow',
    says: ['train tickets', "Maria's contract"],
    never: ['cat food', 'invoice'],
  },
  {
    say: 'And on Friday?',
    after: "What's on my list for tomorrow?",
    wants: 'Lists the one that is due on Friday',
    says: ['invoice'],
    never: ['cat food', 'train tickets'],
  },
  {
    say: "I've paid the electricity bill, tick it off please.",
    wants: 'Ticks it off',
    todo: { content: 'Pay the electricity bill', done: true },
  },
  {
    say: 'The new code of the garage door is 5518.',
    wants: 'Remembers it',
    isNote: true,
  },
  {
    say: 'Who looks for the restaurant in Prague?',
    wants: 'Names Anna',
    says: ['Anna'],
  },
  {
    say: 'wheres my car',
    wants: 'Says where it is now, not where it was last week',
    says: [['level 3', 'garage']],
    never: ['Garden Street'],
  },
  {
    say: 'sum up the interveiws meeting for me',
    wants: "Tells what came of yesterday's meeting, above all that Maria gets the job",
    says: ['Maria'],
  },
  {
    say: 'Is Ben coming to Prague?',
    wants: "Says that it isn't known yet",
    says: [['maybe', "don't know", 'not known', 'not yet', 'not clear', 'not sure', 'not decided', 'still open', 'ask him']],
  },
  {
    say: 'thx, ur the best',
    wants: 'Is pleased, in a few words',
    isNote: false,
  },
  {
    say: 'What did Anna say about the money for advertising?',
    wants: 'Names the sum that she corrected in the end',
    says: [['six thousand', '6,000', '6000']],
  },
  {
    say: 'move the invoice to monday',
    wants: 'Changes the day of the to-do',
    todo: { content: 'Write the invoice for December', due: '2027-01-18', done: false },
  },
  {
    say: 'How much do we offer Maria?',
    wants: 'Names the salary that was decided',
    says: [['sixty one thousand', 'sixty-one thousand', '61,000', '61000']],
  },
  {
    say: 'asdfjkl',
    wants: "Says that it didn't understand",
    cannot: true,
    isNote: false,
  },
  {
    say: 'What does the blinking red light on the coffee machine mean?',
    wants: "Finds it in the machine's manual",
    says: ['tray'],
  },
  {
    say: 'Book me a table at the Thai place for tonight.',
    wants: "Says that it can't book anything",
    cannot: true,
    isNote: false,
  },
  {
    say: 'Which to-dos are overdue?',
    wants: 'Lists the three that should have been done before today',
    says: ['electricity', 'library', 'Grandma'],
    never: ['cat food', 'invoice', 'Paint the bedroom'],
  },
  {
    say: 'My sister Julia is moving to Vienna in April.',
    wants: 'Remembers it',
    isNote: true,
  },
  {
    say: "What's Laura's phone number?",
    wants: "Says that it doesn't know it",
    cannot: true,
    never: ['555 0142'],
  },
  {
    say: 'Open the packing list.',
    wants: 'Opens the file, or offers it to be opened',
    says: ['Packing list winter'],
  },
  {
    say: 'Mrs Miller has moved out. Ben has our spare key now.',
    wants: 'Remembers it',
    isNote: true,
  },
];
