import type { UiLanguageCode } from '../../common/i18n/languages.ts';
import { RoutineTemplate } from '../../common/services/routine/routine.ts';
import { spokenLanguage } from '../i18n/spoken-language.ts';
import { type ServiceText, say, sayInAll } from '../i18n/texts.ts';
import { labelWhen, type RoutinePlan } from './plan.ts';

/** The routines that the makers offer. */

export const SHELVES = ['after-meetings', 'day', 'watch', 'listening'] as const;

type TemplateId = ServiceText extends infer Key ? (Key extends `routine.template.${infer Id}.name` ? Id : never) : never;

/** What such a routine could bring. All people and events in it are made up. */
interface Sample {
  readonly kind: 'message' | 'doc' | 'watch' | 'live_tip';
  readonly when: string;
  readonly markdown: string;
}

interface Described extends Pick<RoutineTemplate, 'icon'> {
  readonly templateId: TemplateId;
  readonly shelf: (typeof SHELVES)[number];
  readonly plan: RoutinePlan;
  /** Asks for the words that the plan lacks. */
  readonly asks?: string;
  readonly reads: ServiceText;
  readonly samples: readonly Sample[];
}

/** With its texts in English, as the assistant speaks of it and reads what it is told to do. */
export interface Template extends Described, TemplateTexts {}

type TemplateTexts = Pick<RoutineTemplate, 'name' | 'tagline' | 'goal'>;

/** What a template is called, for the user who asks now. */
export const textsOf = (id: TemplateId, language: UiLanguageCode = spokenLanguage()): TemplateTexts => ({
  name: say(`routine.template.${id}.name`, {}, language),
  tagline: say(`routine.template.${id}.tagline`, {}, language),
  goal: say(`routine.template.${id}.goal`, {}, language),
});

const WEEKDAYS = [1, 2, 3, 4, 5];
const MEETINGS = 'routine.reads.meetings';
const EVERYTHING = 'routine.reads.everything';

const text = (...lines: string[]) => lines.join('\n');

/** In the order of their shelves. */
const DESCRIBED: readonly Described[] = [
  {
    templateId: 'open-questions',
    shelf: 'after-meetings',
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
    icon: 'notebook-pen',
    plan: { when: 'before-meetings', jobs: ['preparation'] },
    reads: 'routine.reads.calendar',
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
    icon: 'sunrise',
    plan: { when: { weekdays: WEEKDAYS, times: [8 * 60] }, jobs: ['todos', 'agenda', 'meetings', 'questions'] },
    reads: 'routine.reads.day',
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
    icon: 'list-checks',
    plan: { when: { weekdays: WEEKDAYS, times: [9 * 60] }, jobs: ['todos'] },
    reads: 'routine.reads.todos',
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
    icon: 'reply',
    plan: { when: 'while-listening', jobs: ['promises'] },
    reads: 'routine.reads.speech',
    samples: [{ kind: 'live_tip', when: '', markdown: 'Send Nora the guest list by Thursday' }],
  },
  {
    templateId: 'question-keeper',
    shelf: 'listening',
    icon: 'circle-help',
    plan: { when: 'while-listening', jobs: ['questions'] },
    reads: 'routine.reads.speech',
    samples: [{ kind: 'live_tip', when: '', markdown: 'Who has the key to the gate?' }],
  },
];

export const TEMPLATES: readonly Template[] = DESCRIBED.map((template) => ({ ...template, ...textsOf(template.templateId, 'en') }));

/** What can be turned on as it is. */
export const ROUTINE_TEMPLATES: readonly Template[] = TEMPLATES.filter(({ asks }) => asks === undefined);

/** By its name in any language, in small letters: pages may have shown it in another one. */
export const templatesByName: ReadonlyMap<string, Template> = new Map(
  ROUTINE_TEMPLATES.flatMap((template) =>
    [...sayInAll(`routine.template.${template.templateId}.name`)].map((name) => [name.toLowerCase(), template] as const),
  ),
);

/** The same as pages show it. A template without a trigger runs while the user listens. */
export const offeredTemplates = (): RoutineTemplate[] =>
  ROUTINE_TEMPLATES.map(({ templateId, icon, plan }) =>
    RoutineTemplate.create({ templateId, ...textsOf(templateId), icon, triggerText: labelWhen(plan.when) }),
  );

/** What each of them does and when, by template. */
export const PLANS: ReadonlyMap<string, RoutinePlan> = new Map(TEMPLATES.map(({ templateId, plan }) => [templateId, plan]));

/** Those that run while the user listens. */
export const LISTENING_TEMPLATES = ROUTINE_TEMPLATES.filter(({ plan }) => plan.when === 'while-listening');

const STARTERS = {
  'meeting-follow-up': 'routine.starter.meeting-follow-up',
  'question-keeper': 'routine.starter.question-keeper',
} as const;
const starterKey = (templateId: string) => STARTERS[templateId as keyof typeof STARTERS] as ServiceText | undefined;

/** What the user can ask a routine that runs while they listen. */
export function starterOf(templateId: string): string | undefined {
  const key = starterKey(templateId);
  return key && say(key);
}

/** Whether somebody asks just that, in whatever language it was offered. */
export function isStarterOf(templateId: string, text: string): boolean {
  const key = starterKey(templateId);
  return key !== undefined && sayInAll(key).has(text);
}
