import { RoutineTemplate } from '../../common/services/routine/routine.ts';
import { describeWhen, type RoutinePlan } from './plan.ts';

/** The routines that the makers offer. */

export const SHELVES = [
  { id: 'after-meetings', name: 'After a meeting', description: 'What a meeting leaves behind' },
  { id: 'day', name: 'Your day', description: 'What matters today and this week' },
  { id: 'watch', name: 'Keep an eye on', description: 'What is new about what you care for' },
  { id: 'listening', name: 'While you listen', description: 'What would slip by in a conversation' },
] as const;

/** What such a routine could bring. All people and events in it are made up. */
interface Sample {
  readonly kind: 'message' | 'doc' | 'watch' | 'live_tip';
  readonly when: string;
  readonly markdown: string;
}

export interface Template extends Pick<RoutineTemplate, 'templateId' | 'name' | 'tagline' | 'goal' | 'icon'> {
  readonly shelf: (typeof SHELVES)[number]['id'];
  readonly plan: RoutinePlan;
  /** Asks for the words that the plan lacks. */
  readonly asks?: string;
  readonly reads: string;
  readonly samples: readonly Sample[];
}

const WEEKDAYS = [1, 2, 3, 4, 5];
const MEETINGS = 'Your meetings';
const EVERYTHING = 'Your meetings, chats and files';

const text = (...lines: string[]) => lines.join('\n');

/** In the order of their shelves. */
export const TEMPLATES: readonly Template[] = [
  {
    templateId: 'open-questions',
    shelf: 'after-meetings',
    name: 'Open questions',
    tagline: 'Collects what was asked and not answered',
    goal: 'After each meeting, list the questions that nobody answered.',
    icon: 'message-circle-question',
    plan: { when: 'after-meetings', jobs: ['questions'] },
    reads: MEETINGS,
    samples: [
      {
        kind: 'message',
        when: 'After “Summer fair planning”',
        markdown: text('Nobody has answered this:', '', '- Who has the key to the gate?', '- Do we need a permit for the music?'),
      },
    ],
  },
  {
    templateId: 'decisions',
    shelf: 'after-meetings',
    name: 'Decisions',
    tagline: 'Notes what was settled, and in which meeting',
    goal: 'After each meeting, list what was decided.',
    icon: 'gavel',
    plan: { when: 'after-meetings', jobs: ['decisions'] },
    reads: MEETINGS,
    samples: [
      {
        kind: 'message',
        when: 'After “Design review”',
        markdown: text('This was decided:', '', '- We ship the blue version first.', '- The old page stays until March.'),
      },
    ],
  },
  {
    templateId: 'promises',
    shelf: 'after-meetings',
    name: 'Promises',
    tagline: 'Lists who promised what, so that nothing slips',
    goal: 'After each meeting, list who promised what.',
    icon: 'hand-heart',
    plan: { when: 'after-meetings', jobs: ['promises'] },
    reads: MEETINGS,
    samples: [
      {
        kind: 'message',
        when: 'After “Call with the printer”',
        markdown: text('This was promised:', '', '- Nora: I’ll send you the proofs by Thursday.', '- Tom: I will call the paper mill.'),
      },
    ],
  },
  {
    templateId: 'before-you-meet',
    shelf: 'day',
    name: 'Before you meet',
    tagline: 'Prepares each meeting an hour before',
    goal: 'An hour before each meeting, prepare my meetings.',
    icon: 'notebook-pen',
    plan: { when: 'before-meetings', jobs: ['preparation'] },
    reads: 'Your calendar and earlier meetings',
    samples: [
      {
        kind: 'message',
        when: 'An hour before “Summer fair planning”',
        markdown: text('“Summer fair planning” begins at 3:00 pm:', '', '> Who has the key to the gate?', '', '> The fair moves to June.'),
      },
    ],
  },
  {
    templateId: 'morning-brief',
    shelf: 'day',
    name: 'Morning brief',
    tagline: 'Starts your day with what matters',
    goal: 'Every weekday morning, list the to-dos that are due, what is in my calendar, the meetings since the last brief and the questions that stayed open in them.',
    icon: 'sunrise',
    plan: { when: { weekdays: WEEKDAYS, times: [8 * 60] }, jobs: ['todos', 'agenda', 'meetings', 'questions'] },
    reads: 'Your to-dos, calendar and meetings',
    samples: [
      {
        kind: 'message',
        when: 'Tuesday at 8:00 am',
        markdown: text(
          '2 things are due.',
          '',
          '- Order the badges',
          '- Confirm the caterer',
          '',
          'This is in your calendar today:',
          '',
          '- Call with the printer, at 2:00 pm',
          '',
          'Nobody has answered this in “Summer fair planning”:',
          '',
          '- Who has the key to the gate?',
        ),
      },
    ],
  },
  {
    templateId: 'due-today',
    shelf: 'day',
    name: 'Due today',
    tagline: 'Starts the day with the to-dos that can’t wait',
    goal: 'Every weekday at 9, list the to-dos that are due.',
    icon: 'list-checks',
    plan: { when: { weekdays: WEEKDAYS, times: [9 * 60] }, jobs: ['todos'] },
    reads: 'Your to-dos',
    samples: [
      {
        kind: 'message',
        when: 'Monday at 9:00 am',
        markdown: text('3 things are due.', '', '- Send Nora the guest list', '- Pay the deposit', '- Book the train'),
      },
    ],
  },
  {
    templateId: 'look-back',
    shelf: 'day',
    name: 'Look back',
    tagline: 'The day’s meetings, and what was promised in them',
    goal: 'Every weekday at 5:30 pm, sum up the day’s meetings and list who promised what.',
    icon: 'moon',
    plan: { when: { weekdays: WEEKDAYS, times: [17 * 60 + 30] }, jobs: ['meetings', 'promises'] },
    reads: MEETINGS,
    samples: [
      {
        kind: 'message',
        when: 'Wednesday at 5:30 pm',
        markdown: text(
          'This was your meeting:',
          '',
          '> The fair moves to the second Saturday in June, because the hall is free then.',
          '',
          'This was promised:',
          '',
          '- Tom: I’ll tell the band.',
        ),
      },
    ],
  },
  {
    templateId: 'weekly-review',
    shelf: 'day',
    name: 'Weekly review',
    tagline: 'Looks back on your week',
    goal: 'Every Friday afternoon, sum up the week’s meetings, and list what was decided and which questions are still open.',
    icon: 'calendar-check',
    plan: { when: { weekdays: [5], times: [16 * 60] }, jobs: ['meetings', 'decisions', 'questions'] },
    reads: MEETINGS,
    samples: [
      {
        kind: 'doc',
        when: 'Friday at 4:00 pm',
        markdown: text(
          '# Weekly review',
          '',
          'This was decided in “Design review”:',
          '',
          '- We ship the blue version first.',
          '',
          'Nobody has answered this in “Call with the printer”:',
          '',
          '- How long does the varnish take to dry?',
        ),
      },
    ],
  },
  {
    templateId: 'project',
    shelf: 'watch',
    name: 'A project',
    tagline: 'Gathers what is new about it in meetings, chats and files',
    goal: 'Every Monday morning, gather what is new about a project.',
    icon: 'eye',
    plan: { when: { weekdays: [1], times: [8 * 60] }, jobs: ['news'] },
    asks: 'Which project shall I keep an eye on?',
    reads: EVERYTHING,
    samples: [
      {
        kind: 'watch',
        when: 'Monday at 8:00 am',
        markdown: text(
          'This is new about “Summer fair”:',
          '',
          '> The hall is free on the second Saturday in June.',
          '',
          '> The summer fair needs twelve more helpers.',
        ),
      },
    ],
  },
  {
    templateId: 'person',
    shelf: 'watch',
    name: 'A person',
    tagline: 'Gathers what was said about them lately',
    goal: 'Every Monday morning, gather what is new about a person.',
    icon: 'user-round',
    plan: { when: { weekdays: [1], times: [8 * 60] }, jobs: ['news'] },
    asks: 'Whom shall I keep an eye on for you?',
    reads: EVERYTHING,
    samples: [
      {
        kind: 'watch',
        when: 'Monday at 8:00 am',
        markdown: text('This is new about “Nora”:', '', '> Nora moves to the Porto office in May.'),
      },
    ],
  },
  {
    templateId: 'meeting-follow-up',
    shelf: 'listening',
    name: 'Meeting follow-up',
    tagline: 'Turns promises into to-dos',
    goal: 'While I listen, note who promised what until when, and suggest it as to-dos.',
    icon: 'reply',
    plan: { when: 'while-listening', jobs: ['promises'] },
    reads: 'What is said while you listen',
    samples: [{ kind: 'live_tip', when: '', markdown: 'Send Nora the guest list by Thursday' }],
  },
  {
    templateId: 'question-keeper',
    shelf: 'listening',
    name: 'Question keeper',
    tagline: 'Remembers what nobody answered',
    goal: 'While I listen, collect the questions that were asked and not answered, and show them before the end.',
    icon: 'circle-help',
    plan: { when: 'while-listening', jobs: ['questions'] },
    reads: 'What is said while you listen',
    samples: [{ kind: 'live_tip', when: '', markdown: 'Who has the key to the gate?' }],
  },
];

/** What can be turned on as it is. A template without a trigger runs while the user listens. */
export const ROUTINE_TEMPLATES: readonly RoutineTemplate[] = TEMPLATES.filter(({ asks }) => asks === undefined).map(
  ({ templateId, name, tagline, goal, icon, plan }) =>
    RoutineTemplate.create({ templateId, name, tagline, goal, icon, triggerText: describeWhen(plan.when) }),
);

/** What each of them does and when, by template. */
export const PLANS: ReadonlyMap<string, RoutinePlan> = new Map(TEMPLATES.map(({ templateId, plan }) => [templateId, plan]));

/** Those that run while the user listens. */
export const LISTENING_TEMPLATES = ROUTINE_TEMPLATES.filter(({ triggerText }) => triggerText === '');

/** What the user can ask those that run while they listen, by template. */
export const STARTERS: ReadonlyMap<string, string> = new Map([
  ['meeting-follow-up', 'What was promised so far?'],
  ['question-keeper', 'Which questions are still open?'],
]);
