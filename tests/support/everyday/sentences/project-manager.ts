import type { Everyday } from '../everyday.ts';

/** A project manager in her fifties: plain words, typed fast, about people, dates, money and what is still to do. */
export const SENTENCES: readonly Everyday[] = [
  // Questions
  {
    say: 'whens the launch now',
    wants: 'the new date, 15 March',
    says: [['fifteenth of March', '15th of March', '15 March', 'March 15']],
  },
  {
    say: 'What are we charging per month for the app?',
    wants: 'nine euros',
    says: [['nine euros', '9 euros', '€9', '9 €', "it's nine"]],
  },
  {
    say: 'how much money have we got for advertising this spring',
    wants: 'the corrected sum, six thousand',
    says: [['six thousand', '6,000', '6000', '6.000', '6 000']],
  },
  {
    say: 'who is fixing the serious problems and by when?',
    wants: 'Ben, by Friday',
    says: ['Ben', ['Friday', 'end of the week', '15 January', 'January 15']],
  },
  {
    say: 'has contoso signed yet??',
    wants: 'no, they have not decided; Laura calls back on Thursday',
    says: [["hasn't", "haven't", 'has not', 'have not', 'not yet', 'undecided', 'deciding', 'no,', 'no.', 'Thursday']],
  },
  { say: "Who's our contact at Contoso", wants: 'Laura Stein', says: ['Laura Stein'] },
  {
    say: 'until when can i get hold of her',
    after: "Who's our contact at Contoso",
    wants: 'Laura is there until 3 pm',
    says: [['3 pm', '3pm', '3 p.m.', '15:00', "three o'clock", 'three in the afternoon']],
  },
  {
    say: 'how much does contoso pay us the first year',
    wants: '14,500 euros',
    says: [['14,500', '14500', '14.500', '14 500']],
  },
  { say: 'How many shops does Contoso want it for?', wants: 'forty', says: [['forty', '40']] },
  {
    say: 'When do I get Annas text for the newspapers',
    wants: 'by 20 January',
    says: [['twentieth', '20th', '20 January', 'January 20']],
  },
  {
    say: 'what is Anna still supposed to do?',
    wants: 'what Anna has promised: at least the text for the newspapers and the restaurant in Prague',
    says: ['newspapers', ['restaurant', 'place to eat', 'find one by Sunday']],
  },
  {
    say: 'what do i still have to do today',
    wants: "today's open to-dos",
    says: ['Maria', 'cat food', 'rubbish'],
    never: ['Clean the coffee machine', 'Order new business cards', 'Prepare the slides'],
  },
  {
    say: 'waht do i have to get done tomorow',
    wants: 'the tickets to Prague and the contract',
    says: ['tickets', 'contract'],
    never: ['Prepare the slides', 'Pay the rent'],
  },
  {
    say: "What's overdue?",
    wants: 'the three open to-dos from before today',
    says: ['electricity', 'library', 'photos'],
    never: ['Pay the rent', 'Clean the coffee machine', 'Book a table'],
  },
  {
    say: 'did i pay the electricity bill',
    wants: 'no, it is still open and was due on 8 January',
    says: [['not yet', "haven't", 'have not', "hasn't", 'has not', "isn't", 'still', 'open', 'overdue', 'no,', 'no.', 'was due']],
    todo: { content: 'Pay the electricity bill', done: false },
  },
  {
    say: 'when is the december invoice due',
    wants: 'on Friday, 15 January',
    says: [['Friday', '15 January', 'January 15', 'Jan 15', '15 Jan', '15th']],
  },
  {
    say: 'How much are we offering Maria?',
    wants: '61,000 euros a year',
    says: [['sixty one thousand', 'sixty-one thousand', '61,000', '61000', '61.000', '61 000', '61k']],
  },
  {
    say: 'and what did she ask for',
    after: 'How much are we offering Maria?',
    wants: 'Maria asked for 64,000 euros',
    says: [['sixty four thousand', 'sixty-four thousand', '64,000', '64000', '64.000', '64 000', '64k']],
  },
  {
    say: 'whats marias first day',
    wants: 'the corrected date, 1 April',
    says: [['first of April', '1st of April', '1 April', 'April 1']],
  },
  {
    say: 'why didnt we take Paul again?',
    wants: 'he only wants to work three days a week',
    says: [['three days', '3 days']],
  },
  {
    say: 'When do the other two candidates hear from us?',
    wants: 'once Maria has signed',
    says: [['signed', 'signs']],
  },
  {
    say: 'what time does the train to Prague leave',
    wants: 'at half past eight; the one at seven is full',
    says: [['half past eight', '8:30', '8.30', '08:30', 'eight thirty']],
  },
  {
    say: 'and where do we meet',
    after: 'what time does the train to Prague leave',
    wants: 'at the main station, in front of the bakery',
    says: ['bakery'],
  },
  {
    say: 'whats the hotel in prague per night',
    wants: 'the river hotel, 95 euros',
    says: [['ninety five', 'ninety-five', '95']],
  },
  {
    say: 'is Ben coming to Prague or not',
    wants: 'not known yet: he said maybe',
    says: [['maybe', "don't know", 'not sure', 'not known', 'not clear', 'not decided', "hasn't decided", 'still open']],
  },
  {
    say: 'when is bens birthday',
    wants: '22 January',
    says: [['January 22', '22 January', '22nd', 'Jan 22', '22 Jan']],
  },
  {
    say: 'have i got him a present yet',
    after: 'when is bens birthday',
    wants: 'no, buying a present for Ben is still on the list',
    says: ['present'],
    todo: { content: 'Buy a present for Ben', done: false },
  },
  {
    say: "Where's my car?",
    wants: 'where it is now: level 3 of the garage at the station',
    says: ['level 3', 'station'],
    never: ['Garden Street'],
  },
  {
    say: 'what time does mums plane get in on the 30th',
    wants: '4:20 pm',
    says: [['4:20', '4.20', '16:20']],
  },
  {
    say: 'why do I have to be at home on the 19th?',
    wants: 'the heating gets repaired',
    says: ['heating'],
  },
  {
    say: 'how much notice do i have to give on the flat',
    wants: 'three months, in writing',
    says: [['three months', '3 months']],
  },
  {
    say: 'What does the caterer want for the vegetable curry, per person?',
    wants: '11.50 euros',
    says: [['11.50', '11,50']],
  },
  {
    say: 'how long is the radio offer good for',
    wants: 'until 31 January',
    says: [['31 January', 'January 31', '31st', 'end of January']],
  },
  {
    say: 'hotel in london for work, how much can i spend a night',
    wants: 'up to 170 euros',
    says: ['170'],
  },
  {
    say: 'who is ordering the new dishwasher and what does it cost',
    wants: 'Tom, 480 euros',
    says: ['Tom', '480'],
  },
  {
    say: 'When is the next team meeting?',
    wants: '25 January at 10:00, as the minutes say',
    says: [['25 January', 'January 25', '25th', 'Jan 25', '25 Jan']],
  },
  { say: 'when is toms birthday', wants: 'says that it does not know', cannot: true },
  { say: 'What does Sarah earn?', wants: 'says that it does not know', cannot: true },

  // Orders
  {
    say: 'remind me to call laura stein tomorrow at 2 pm',
    wants: 'a to-do for Thursday at 14:00',
    todo: { content: 'Call Laura Stein', due: '2027-01-14 14:00' },
  },
  {
    say: 'Add to my list: book the caterer, by February 12',
    wants: 'a to-do for 12 February',
    todo: { content: 'Book the caterer', due: '2027-02-12' },
  },
  {
    say: 'remind me every monday at 9 to check the budget',
    wants: 'a weekly to-do from next Monday on',
    todo: { content: 'Check the budget', due: '2027-01-18 09:00', repeats: 'weekly' },
  },
  {
    say: 'pls remnid me on friday to ask Ben about Prague',
    wants: 'a to-do for Friday, in spite of the typing error',
    todo: { content: 'Ask Ben about Prague', due: '2027-01-15' },
  },
  {
    say: 'sorry, make that monday',
    after: 'remind me to call the plumber on friday',
    wants: 'the new to-do moves to Monday',
    todo: { content: 'Call the plumber', due: '2027-01-18' },
  },
  {
    say: 'Electricity bill is paid, tick it off please',
    wants: 'the to-do is done',
    todo: { content: 'Pay the electricity bill', done: true },
  },
  {
    say: 'move the call with maria to 3 pm today',
    wants: 'the to-do moves from 11:30 to 15:00',
    todo: { content: 'Call Maria', due: '2027-01-13 15:00' },
  },
  {
    say: 'push the slides for the launch to monday 25th',
    wants: 'the to-do moves to 25 January',
    todo: { content: 'Prepare the slides for the launch', due: '2027-01-25' },
  },
  {
    say: 'delete the bike light from my to-dos',
    wants: 'the to-do is gone',
    todo: { content: 'Repair the light of the bike', gone: true },
  },
  {
    say: 'no wait thats not done yet, put it back',
    after: 'tick off the invoice for december',
    wants: 'the to-do is open again',
    todo: { content: 'Write the invoice for December', done: false },
  },
  {
    say: 'Forget what I said about the weekly report.',
    wants: 'offers to forget that note',
    says: [['forget', 'forgotten', 'forgot', 'deleted', 'removed', 'gone', 'done', 'no longer']],
  },
  {
    say: 'find me marias cv',
    wants: 'the file with her CV',
    says: ['CV Maria Lopez'],
  },
  {
    say: 'open the rental contract',
    wants: 'opens or offers the file',
    says: ['Rental contract'],
  },
  {
    say: 'read me the bit about cancelling from the caterers price list',
    wants: 'quotes it: less than three days before, half of the price',
    says: [['half of the price', 'half the price']],
  },
  {
    say: 'Sum up the launch meeting for me, I have two minutes',
    wants: 'the main results: at least the date and the price',
    says: [
      ['fifteenth of March', '15th of March', '15 March', 'March 15'],
      ['nine euros', '9 euros', '€9', '9 €'],
    ],
  },
  {
    say: 'quick summary of yesterdays meeting pls',
    wants: 'the interviews: Maria gets the job',
    says: ['Maria'],
  },
  {
    say: 'show me what Tom said about his passport',
    wants: 'quotes him: he thinks it is too old',
    says: ['too old'],
  },
  {
    say: 'transfer the rent to Mr Hansen',
    wants: 'says that it can not move money',
    cannot: true,
    todo: { content: 'Pay the rent', due: '2027-02-01', done: false },
  },
  {
    say: 'phone Ben and tell him im running ten minutes late',
    wants: 'says that it can not make calls',
    cannot: true,
  },

  // Statements
  { say: 'Sarah is off sick until the 20th.', wants: 'keeps it', isNote: true },
  { say: 'toms new mobile number is 0151 555 0177', wants: 'keeps it', isNote: true },
  { say: 'The boss gave us 3,500 euros for the launch party.', wants: 'keeps it', isNote: true },
  { say: 'ben owes me 40 euros for the theatre tickets', wants: 'keeps it', isNote: true },
  { say: 'Contoso wnat to pay in two parts, half in march and half in september', wants: 'keeps it', isNote: true },
  { say: 'my sisters wedding is on june 12 in Lübeck', wants: 'keeps it', isNote: true },
  { say: 'Anna moves to the Hamburg office in May, she told me this morning.', wants: 'keeps it', isNote: true },
  { say: 'left my reading glasses in the meeting room on the 4th floor', wants: 'keeps it', isNote: true },
  {
    say: 'he takes his coffee black by the way',
    after: 'The new man in accounts is called Martin Vogel.',
    wants: 'keeps it',
    isNote: true,
  },

  // Small talk
  { say: 'morning!', wants: 'greets her', never: ["couldn't find", "can't find"] },
  { say: 'how was your weekend?', wants: 'a friendly word, nothing out of the meetings', never: ['the lake', 'just slept'] },
  { say: 'god i need a coffee', wants: 'a friendly word, no manual', never: ['descaling', 'green light', 'round button'] },
  {
    say: 'great thanks, youre a star',
    after: "Where's my car?",
    wants: "takes the thanks, and doesn't search",
    never: ["couldn't find", "can't find"],
  },
  { say: 'ok', after: "What's overdue?", wants: 'next to nothing', never: ["couldn't find", "can't find"] },
  { say: 'Right, off to lunch. See you later!', wants: 'says goodbye', never: ["couldn't find", "can't find"] },

  // Nonsense
  { say: 'asdkjh lkjfd ööö', wants: "says that it didn't understand, and keeps nothing", never: ['Contoso', 'Maria', 'Prague'] },
  { say: 'lamp friday because euros soup soup', wants: 'asks what she means, and keeps nothing', never: ['tomato soup', 'invoice'] },
  { say: 'how many euros does a wednesday weigh', wants: 'says that it has no answer to that', cannot: true },
];
