import { testSentences } from '../../tests/support/everyday/answers.ts';

/** Orders for the list in words that no other sentence has. Nothing is learned from these. */

testSentences('about other times', [
  {
    say: 'Pull the invoice for December forward to Thursday',
    wants: 'move it',
    todo: { content: 'Write the invoice for December', due: '2027-01-14' },
  },
  {
    say: 'the electricity bill, pull that forward to tomorrow',
    wants: 'move it',
    todo: { content: 'Pay the electricity bill', due: '2027-01-14' },
  },
  {
    say: 'Paint the bedroom: please set that for next saturday',
    wants: 'give it a day',
    todo: { content: 'Paint the bedroom', due: '2027-01-23' },
  },
  { say: 'Buy cat food: done', wants: 'tick it off', todo: { content: 'Buy cat food', done: true } },
  {
    say: 'give me till friday for the library books',
    wants: 'move it',
    todo: { content: 'Take the books back to the library', due: '2027-01-15' },
  },
]);
