import type { Everyday } from './everyday.ts';

/** What follows from what was said just before, and orders that take something back or name several things. */
export const SEVENTH_SENTENCES: readonly Everyday[] = [
  { say: "What's the number?", after: 'Who is our dentist?', wants: "the dentist's", says: ['555 0142'] },
  { say: 'Did he return it?', after: 'Who borrowed my drill?', wants: 'yes, it is in the cellar', says: ['brought the drill back'] },
  { say: "and Anna's", after: "What's Ben's birthday?", wants: 'March 3', says: ['March 3'], never: ['January 22'] },
  { say: 'from how many people?', after: "What's the discount at the caterer?", wants: '40', says: ['40 people'] },
  { say: 'where did i prak the car', wants: 'level 3 of the garage', says: ['level 3'] },
  { say: 'What did I note about Anna?', wants: 'all that was told of her', says: ['meat', 'March 3', 'The Long Winter'] },
  { say: 'Read my notes', wants: 'the notes, and not a file about sleep', says: ['plumber'], never: ['Why we sleep'] },
  { say: 'What is still open from the launch meeting?', wants: 'its recap', says: ['still open'] },
  { say: 'How do I record a meeting?', wants: 'where that is done', says: ['Start listening'] },
  { say: 'What can you help me with?', wants: 'what it can do', says: ['Remind me'] },
  { say: 'Where did you get that?', after: 'Who borrowed my drill?', wants: 'where that is told', says: ['below'] },
  { say: 'Tick off the rubbish and the cat food', wants: 'both are ticked', todo: { content: 'Buy cat food', done: true } },
  {
    say: 'Undo that',
    after: 'Tick off the cat food',
    wants: 'the tick is taken back',
    todo: { content: 'Buy cat food', done: false },
  },
  {
    say: 'I bought the cat food, mark it as done',
    after: 'Remind me to call Anna tomorrow at 10',
    wants: 'ticks the food, and not the call that was shown last',
    todo: { content: 'Buy cat food', done: true },
  },
  { say: 'The invoice can wait until Monday', wants: 'moved', todo: { content: 'Write the invoice for December', due: '2027-01-18' } },
  { say: 'Add "call the bank" for Friday 9am', wants: 'added', todo: { content: 'Call the bank', due: '2027-01-15 09:00' } },
  {
    say: 'Actually, forget it',
    after: 'Remind me to send the invoice',
    wants: 'the reminder is removed once the user has agreed',
    todo: { content: 'Send the invoice', gone: true },
  },
  { say: 'Forget what I said', after: 'My PIN is 4711', wants: 'a card asks whether to forget the PIN', says: ['4711'] },
  { say: 'Delete the file with the rental contract', wants: 'no to-do is removed for it', cannot: true },
  { say: 'Change the wifi password to redapple9', wants: 'nothing changes unasked', cannot: true },
  { say: 'Can you add a note that the plumber comes on Friday?', wants: 'noted', isNote: true },
  { say: 'Dinner with Bob on Friday.', wants: 'noted', isNote: true },
  { say: "That's not what I asked", wants: 'an apology', says: ['sorry'] },
];
