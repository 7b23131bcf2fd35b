/*
 * Feeds whole messages, typos and all, through `standingPlan` with stubbed sources and compares
 * the outcome, flattened to one line of text, with what the message should lead to. The learnt
 * weights are the real ones, so learning them anew can change these results. The last test ties
 * those weights to the example texts they were learnt from.
 */
import { expect, it } from 'vitest';
import { readStandingOrders } from '../../tests/support/everyday/learn-standing-orders.ts';
import { markOf } from '../assistant/new-todos/learn-new-todos.ts';
import { describeWhen } from './plan.ts';
import weights from './standing-orders.json' with { type: 'json' };
import { standingPlan } from './standing-plan.ts';

/** Somebody meets Mette Holm on Tuesdays at one, and the team on Mondays at nine. */
const meetings = [
  { title: 'Drawings', startsAt: Date.UTC(2027, 1, 2, 13) / 1000, people: [{ name: 'Mette Holm', email: '' }], organiser: null },
  { title: 'Monday planning', startsAt: Date.UTC(2027, 1, 1, 9) / 1000, people: [{ name: 'Dean Hartley', email: '' }], organiser: null },
];
/**
 * The cast lets these few stubs pass for all sources, so a plan that reaches for another service
 * throws here. `between` ignores the range it is asked for. With UTC as the zone, the hours in
 * `meetings` are also the wall times.
 */
const sources = {
  calendar: { between: () => meetings },
  identity: { accounts: { profile: () => ({ email: 'me@example.com', nickname: 'Me' }) } },
  people: { called: () => undefined },
  routines: { timeZoneOf: () => 'UTC' },
} as unknown as Parameters<typeof standingPlan>[2];

// An empty expectation means no plan, and “beyond” a wish that can't be met. “Tuesdays … at 1”
// falls on the Drawings meeting at 13:00, so 30 minutes come off and 12:30 is left. “let me know”
// has three words, fewer than the five required, and ends before the weights are asked.
it.each([
  ['hi! every morning 7.15 can you tell me what ive promised people for today. not the calendar', 'Every day at 7:15 am | own-promises'],
  ['end of the day can you give me a list of what ive told customers id do and havent done', 'Weekdays at 5:00 pm | own-promises'],
  ['if someone said id get something from them and it doesnt come tell me so i can chase them', 'Weekdays at 8:00 am | promises-of-others'],
  [
    'before i see mette (architect) remind me whats still open with her. 15 min before or so',
    '15 minutes before each Mette meeting | open',
  ],
  ['if a delivery date changes i want to know which job it messes up', 'After each meeting | dates'],
  ['tuesdays i see the boss at 1 and she wants figures. whats finished, whats late and why', 'Tuesdays at 12:30 pm | status'],
  ['after the monday planning do me the week by team so i can send it round', 'After each Monday planning meeting | promises'],
  ['after the meetings with Torbud list who promised what and until when', 'After each Torbud meeting | promises'],
  ['in meetings keep an eye on questions nobody answers and show me them shortly before we finish', 'beyond'],
  ['the board meets on thursday. collect the questions for it till then and give me the list on wednesday at 3', 'beyond'],
  ['keep an eye on mrs whitworth for me. shes 78, boilers dead', 'Weekdays at 5:00 pm | news Mrs whitworth'],
  [
    'the sponsor gets sour. if i havent talked to henrik for 5 days give me a poke',
    'Weekdays at 9:00 am | touch no contact with henrik for 5 days',
  ],
  ['keep count of what they charge extra and say when it gets too much', 'beyond'],
  ['Put together what Anna said about the roof on Monday and tell me', ''],
  ['Give me a summary of the day', ''],
  ['let me know', ''],
  ['power is off on wednesday, tell the others', ''],
  ['remind me on weekdays at 9 to check the orders', ''],
])('reads what is wanted from then on in “%s”', (text, expected) => {
  const plan = standingPlan(text, 1, sources);
  // “beyond” is a string and passes through as it is, and undefined becomes ''. `trimEnd` takes
  // off the space that stays behind where a plan has no words.
  const read = typeof plan === 'object' ? `${describeWhen(plan.when)} | ${plan.jobs} ${plan.words ?? ''}`.trimEnd() : (plan ?? '');
  expect(read).toBe(expected);
});

it('has learned from all examples there are', () => {
  // The mark is computed from the example texts and looked up as a key in the weights. The message
  // beside it names the script to run when the key isn't there.
  expect(weights, 'run scripts/learn-orders.mjs').toHaveProperty(markOf(readStandingOrders().map(({ text }) => text)));
});
