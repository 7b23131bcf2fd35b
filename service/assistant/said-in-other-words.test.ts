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

testSentences('about what is to go', [
  { say: 'please take the electricity bill off the list', wants: 'remove it', todo: { content: 'Pay the electricity bill', gone: true } },
  { say: 'take the scarecrow off my list', wants: 'say that it isn’t there, and add nothing' },
]);

testSentences('about deadlines', [
  {
    say: "Could you add renewing the fishing licence? Has to be done by 20 February, after that there's a fine",
    wants: 'one to-do with that deadline',
    todo: { content: 'Renew the fishing licence', due: '2027-02-20' },
  },
  {
    say: 'add the tax return for my aunt please. Must be in by 28 February',
    wants: 'one to-do with that deadline',
    todo: { content: 'Tax return for my aunt', due: '2027-02-28' },
  },
  {
    say: 'Can you add signing up for the pottery class? It needs to be done by Thursday',
    wants: 'one to-do with that deadline',
    todo: { content: 'Sign up for the pottery class', due: '2027-01-14' },
  },
]);

testSentences('about what repeats', [
  {
    say: 'On the 15th of every month I want to descale the kettle. Set that up for me',
    wants: 'a to-do that repeats',
    todo: { content: 'Descale the kettle', due: '2027-01-15', repeats: 'monthly' },
  },
  {
    say: "every year on 3 may, father's memorial. Remind me please, my brother forgets it",
    wants: 'a to-do that repeats',
    todo: { content: "Father's memorial", due: '2027-05-03', repeats: 'yearly' },
  },
  {
    say: 'once a week rinse the aquarium filter, make that a recurring to-do',
    wants: 'a to-do that repeats',
    todo: { content: 'Rinse the aquarium filter', repeats: 'weekly' },
  },
  {
    say: 'let the cat food come back every week',
    wants: 'to let it repeat',
    todo: { content: 'Buy cat food', repeats: 'weekly' },
  },
  {
    say: 'painting the bedroom should come back every year',
    wants: 'to let it repeat',
    todo: { content: 'Paint the bedroom', repeats: 'yearly' },
  },
  {
    say: 'ordering business cards should come round every year',
    wants: 'it again, though it is done for now',
    todo: { content: 'Order new business cards', repeats: 'yearly' },
  },
  { say: 'Every Friday I want to know who wrote to me. Set that up for me', wants: 'no to-do: it is asked of Zelu' },
  { say: "Every evening I'd like to get the weather. Set that up", wants: 'no to-do: it is asked of Zelu' },
]);
