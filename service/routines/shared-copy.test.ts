import { expect, it } from 'vitest';
import { personalDetails } from './personal-details.ts';
import type { RoutinePlan } from './plan.ts';
import { nameOf } from './read-work.ts';
import { copyOf, toSnapshot } from './shared-copy.ts';

const NAMES = ['Ada', 'Anna Silva', 'Will', 'Tom from the bank', 'José', '王小明'];
const MONDAYS = { weekdays: [1], times: [8 * 60] };
const isPersonal = personalDetails(NAMES);

it.each([
  'call Anna',
  'annas birthday',
  'the flat of Mrs SILVA',
  'jose’s van',
  'ask will about it',
  'ada',
  '给王小明打电话',
  'write to a.n@example.com',
  'follow @tea',
  'the price on https://example.com/x',
  'example.com',
  'call +351 21 123 45 67',
  'call 0301234567',
  'call (030) 2012-2034',
  'ring ٠٣٠١٢٣٤٥٦',
])('finds what is personal in “%s”', (text) => expect(isPersonal(text)).toBe(true));

it.each(['Lisbon', 'the adapter', 'news from the office', 'the budget of 2026/2027', 'room 12', 'the 3.5 million', 'Annapolis'])(
  'leaves “%s” alone',
  (text) => expect(isPersonal(text)).toBe(false),
);

const copy = (plan: RoutinePlan, texts: Partial<ReturnType<typeof nameOf>> = {}) =>
  toSnapshot(copyOf({ ...nameOf(plan), ...texts, plan }, isPersonal));

it('shows all that others get, with an example for each job', () => {
  expect(copy({ when: MONDAYS, jobs: ['decisions', 'news'], words: 'Lisbon' })).toMatchObject({
    name: 'Lisbon',
    tagline: 'Lists what was decided and looks for what is new about “Lisbon”',
    trigger_text: 'Mondays at 8:00 am',
    reads: 'Decisions and news about “Lisbon”',
    samples: [{ kind: 'message' }, { kind: 'watch' }],
  });
  expect(copy({ when: 'while-listening', jobs: ['questions'] })).toMatchObject({
    reads: 'Open questions',
    samples: [{ kind: 'live_tip', when: '', markdown: 'Who has the key to the gate?' }],
  });
});

it.each([
  [{ when: MONDAYS, jobs: ['news'], words: 'Anna Silva' }, 'News', 'Looks for what is new about what you choose', 'News'],
  [{ when: MONDAYS, jobs: ['reminder'], words: 'call Anna' }, 'Reminder', 'Reminds you of what you choose', 'A reminder'],
  [
    { when: MONDAYS, jobs: ['todos', 'news'], words: 'everything that is said about the new office at 12 Rua Augusta, of Anna' },
    'To-dos that are due',
    'Lists the to-dos that are due and looks for what is new about what you choose',
    'To-dos that are due and news',
  ],
] as const)('gives away no personal words', (plan, name, tagline, reads) => {
  const shown = copy(plan);
  expect(shown).toMatchObject({ name, tagline, reads });
  expect(JSON.stringify(shown)).not.toMatch(/Anna|Silva|Rua/);
});

it('gives away no name that the user has put into the name of a routine', () => {
  expect(copy({ when: MONDAYS, jobs: ['decisions'] }, { name: 'For Anna' })).toMatchObject({ name: 'Decisions' });
});
