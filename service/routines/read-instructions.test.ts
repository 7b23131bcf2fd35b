/*
 * Checks that new instructions change only what they say otherwise than the old ones, and that a
 * plan written out as a sentence is read back as the same plan. The first tests give changePlan a
 * plan with the text it came from and then another text, and compare the outcome mostly in words,
 * through tell. The last table goes the other way: writeInstructions turns a plan into text, and
 * changePlan has to get the plan back from it. Times in a plan are minutes after midnight, so 16 *
 * 60 is 4:00 pm.
 */
import { expect, it } from 'vitest';
import { describeWhen, type RoutinePlan } from './plan.ts';
import { changePlan, writeInstructions } from './read-instructions.ts';
import { describeWork } from './read-work.ts';
import { TEMPLATES } from './templates.ts';

const tell = ({ when, ...work }: RoutinePlan) => `${describeWhen(when) || 'While listening'}: ${describeWork(work)}`;
/**
 * The table further down reads its goal while the tests are still being collected, so without this
 * template the whole run stops there and not in one test.
 */
const BRIEF = TEMPLATES.find(({ templateId }) => templateId === 'morning-brief')!;
const BRIEF_WORK =
  'list the to-dos that are due, tell you what is in your calendar, sum up your meetings and list the questions that nobody answered';
const MEETINGS = {
  goal: 'Each morning, list today’s meetings',
  plan: { when: { weekdays: [1, 2, 3, 4, 5, 6, 0], times: [8 * 60] }, jobs: ['agenda'] },
} as const;
/**
 * Nothing but the word itself says that it is to be looked for. Such a guess may replace another
 * guess, as “Porto” does below, but not work that was clearly asked for.
 */
const LISBON = { goal: 'Lisbon', plan: { when: { weekdays: [1], times: [8 * 60] }, jobs: ['news'], words: 'Lisbon' } } as const;

it.each(TEMPLATES)('changes nothing about “$name” where its words say the same', ({ goal, plan }) => {
  expect(changePlan(plan, goal, `${goal} Keep it short.`).plan).toEqual(plan);
  // Swaps what stands before the first comma for another time, so that the work is still asked for
  // in the same words.
  const later = `On Fridays at 4 pm, ${goal.replace(/^[^,]+, /, '')}`;
  expect(tell(changePlan(plan, goal, later).plan)).toBe(tell({ ...plan, when: { weekdays: [5], times: [16 * 60] } }));
});

// The time counts in reading the work: “list today’s meetings” is the agenda in the morning, but a
// summary in the evening.
it.each([
  ['another time', BRIEF, BRIEF.goal.replace('Every weekday morning', 'On Fridays at 4 pm'), `Fridays at 4:00 pm: ${BRIEF_WORK}`],
  ['other work', BRIEF, 'Every weekday morning, list what was decided.', 'Weekdays at 8:00 am: list what was decided'],
  [
    'several sentences',
    BRIEF,
    'Run after each meeting.\n- List the open questions.\n- List what was decided.\n\nBe kind.',
    'After each meeting: list the questions that nobody answered and list what was decided',
  ],
  ['the same words at another time', MEETINGS, 'Every evening, list today’s meetings', 'Every day at 7:00 pm: sum up your meetings'],
  ['nothing that can be read', BRIEF, 'Be nice to me.', `Weekdays at 8:00 am: ${BRIEF_WORK}`],
  ['another word', LISBON, 'Porto', 'Mondays at 8:00 am: look for what is new about “Porto”'],
  ['a time beside its word', LISBON, 'Lisbon, on Fridays', 'Fridays at 8:00 am: look for what is new about “Lisbon”'],
])('reads %s', (_, { plan, goal }, text, told) => expect(tell(changePlan(plan, goal, text).plan)).toBe(told));

// The work changes although the time can't be kept. Deciding while people still talk isn't
// possible, though, so there the whole old plan stays.
it('keeps its time where the new one is none, or comes too early for its work', () => {
  const { plan, goal } = BRIEF;
  expect(changePlan(plan, goal, 'Every other day, list what was decided')).toMatchObject({
    plan: { when: plan.when, jobs: ['decisions'] },
    unclear: 'Every other day',
  });
  expect(changePlan(plan, goal, 'While I listen, list what was decided')).toEqual({ plan, isTooEarly: true });
});

it.each([
  [
    { weekdays: [1], times: [8 * 60] },
    { jobs: ['news'], words: 'the summer fair' },
    'On Mondays at 8:00 am, look for what is new about “the summer fair”.',
  ],
  [
    'after-meetings',
    { jobs: ['todos', 'meetings', 'news'], words: 'tea' },
    'After each meeting, list the to-dos that are due, sum up my meetings and look for what is new about “tea”.',
  ],
  [
    'while-listening',
    { jobs: ['questions', 'promises'] },
    'While I listen, list the questions that nobody answered and list who promised what.',
  ],
  [{ monthDays: [1], times: [9 * 60] }, { jobs: ['reminder'], words: 'rent' }, 'On the 1st of each month at 9:00 am, remind me: “rent”.'],
  [
    { weekdays: [1], times: [8 * 60] },
    { jobs: ['reminder'], words: 'Call the bank at 9 am. Every Friday!' },
    'On Mondays at 8:00 am, remind me: “Call the bank at 9 am. Every Friday!”.',
  ],
  [
    { side: 'before', about: 'Mette', lead: 10 },
    { jobs: ['open'] },
    '10 minutes before each Mette meeting, tell me who still owes whom what, and what nobody has answered.',
  ],
  ['after-meetings', { jobs: ['dates'] }, 'After each meeting, tell me what got another date.'],
  [
    { weekdays: [5], times: [15 * 60] },
    { jobs: ['status'] },
    'On Fridays at 3:00 pm, write down what got done, what is late and what is to be settled.',
  ],
  [
    { weekdays: [1], times: [9 * 60] },
    { jobs: ['touch'], words: 'no contact with Henrik for 5 days' },
    'On Mondays at 9:00 am, tell me when there was “no contact with Henrik for 5 days”.',
  ],
] as const)('writes what can be read back', (when, work, text) => {
  const plan: RoutinePlan = { when, ...work };
  expect(writeInstructions(plan)).toBe(text);
  // The old text is empty, so all that is read counts as new. Times and full stops within the
  // quotation marks must not be read as part of the instructions.
  expect(changePlan({ when: 'while-listening', jobs: [] }, '', text).plan).toEqual(plan);
});
