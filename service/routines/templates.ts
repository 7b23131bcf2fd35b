import { RoutineTemplate } from '../../common/services/routine/routine.ts';
import type { RoutinePlan } from './plan.ts';

/** The routines that the makers offer. A template without a trigger runs while the user listens. */
export const ROUTINE_TEMPLATES: readonly RoutineTemplate[] = [
  {
    templateId: 'morning-brief',
    name: 'Morning brief',
    tagline: 'Starts your day with what matters',
    goal: 'Every weekday morning, list today’s meetings, the to-dos that are due and what stayed open yesterday.',
    icon: 'sunrise',
    triggerText: 'Weekdays at 8:00 am',
  },
  {
    templateId: 'meeting-follow-up',
    name: 'Meeting follow-up',
    tagline: 'Turns promises into to-dos',
    goal: 'While I listen to a meeting, note who promised what until when, and suggest it as to-dos.',
    icon: 'list-checks',
  },
  {
    templateId: 'weekly-review',
    name: 'Weekly review',
    tagline: 'Looks back on your week',
    goal: 'Every Friday afternoon, sum up the week’s meetings and decisions by topic and name what is still undecided.',
    icon: 'calendar-check',
    triggerText: 'Fridays at 4:00 pm',
  },
  {
    templateId: 'question-keeper',
    name: 'Question keeper',
    tagline: 'Remembers what nobody answered',
    goal: 'While I listen, collect the questions that were asked and not answered, and show them before the end.',
    icon: 'circle-help',
  },
].map((template) => RoutineTemplate.create(template));

/** What each of them does and when, by template. */
export const PLANS: ReadonlyMap<string, RoutinePlan> = new Map([
  ['morning-brief', { when: { weekdays: [1, 2, 3, 4, 5], times: [8 * 60] }, jobs: ['todos', 'meetings', 'questions'] }],
  ['meeting-follow-up', { when: 'while-listening', jobs: ['promises'] }],
  ['weekly-review', { when: { weekdays: [5], times: [16 * 60] }, jobs: ['meetings', 'decisions', 'questions'] }],
  ['question-keeper', { when: 'while-listening', jobs: ['questions'] }],
]);

/** Those that run while the user listens. */
export const LISTENING_TEMPLATES = ROUTINE_TEMPLATES.filter(({ triggerText }) => triggerText === '');

/** What the user can ask those that run while they listen, by template. */
export const STARTERS: ReadonlyMap<string, string> = new Map([
  ['meeting-follow-up', 'What was promised so far?'],
  ['question-keeper', 'Which questions are still open?'],
]);
