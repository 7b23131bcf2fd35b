import type { RoutineSnapshot } from '../../common/server/api/share.ts';
import { describeWhen, type JobName, labelWhen, type RoutinePlan } from './plan.ts';
import { describeSubjects, nameOf } from './read-work.ts';

/**
 * What others get of a routine: made from what was read in its instructions, and not from these. So nothing leaves that
 * the sheet doesn't show, and whoever turns it on gets nothing hidden.
 */
export interface SharedCopy {
  readonly name: string;
  readonly tagline: string;
  readonly icon: string;
  /** Without words where they were personal: whoever turns it on names others. */
  readonly plan: RoutinePlan;
}

/** The jobs that do nothing without words. */
const NEEDS_WORDS: readonly JobName[] = ['news', 'reminder', 'text', 'touch'];

export const lacksWords = ({ jobs, words }: RoutinePlan): boolean => words === undefined && jobs.some((job) => NEEDS_WORDS.includes(job));

const PLACE = '…';

/** A routine whose words are still to be named. */
function nameOpen(plan: RoutinePlan): Omit<SharedCopy, 'plan'> {
  const isReminder = plan.jobs.includes('reminder');
  const { tagline, icon } = nameOf({ ...plan, words: PLACE });
  const named = nameOf({ jobs: plan.jobs.filter((job) => !NEEDS_WORDS.includes(job)) });
  return {
    name: named.name || (isReminder ? 'Reminder' : 'News'),
    icon,
    tagline: tagline.replace(/:? “…”$/, isReminder ? ' of what you choose' : ' what you choose'),
  };
}

export function copyOf({ name, tagline, icon, plan }: SharedCopy, isPersonal: (text: string) => boolean): SharedCopy {
  const { words, ...rest } = plan;
  const open = words !== undefined && isPersonal(words);
  const copied = open ? rest : plan;
  const generic = lacksWords(copied) ? nameOpen(copied) : nameOf(copied);
  // What its words have named may still tell of them where it is cut off.
  const isNamedAfter = open && name === nameOf(plan).name;
  return {
    name: isNamedAfter || isPersonal(name) ? generic.name : name,
    tagline: open || isPersonal(tagline) ? generic.tagline : tagline,
    icon,
    plan: copied,
  };
}

const text = (...lines: string[]) => lines.join('\n');

const PROMISED = text('This was promised in “Call with the printer”:', '', '- Nora: I’ll send you the proofs by Thursday.');
/** What each job could bring. All people and events in it are made up. */
const SAMPLES: Readonly<Record<JobName, string>> = {
  todos: text('2 things are due.', '', '- Order the badges', '- Confirm the caterer'),
  agenda: text('This is in your calendar:', '', '- Call with the printer, at 2:00 pm'),
  absences: text('Somebody isn’t coming:', '', '- Call with the printer, tomorrow at 2:00 pm, without Nora'),
  preparation: text('“Summer fair planning” begins at 3:00 pm:', '', '> Who has the key to the gate?'),
  meetings: text('This was your meeting:', '', '> The fair moves to the second Saturday in June, because the hall is free then.'),
  questions: text('Nobody has answered this in “Summer fair planning”:', '', '- Who has the key to the gate?'),
  promises: PROMISED,
  'promises-of-others': PROMISED,
  'own-promises': text(
    'You promised this, or were asked for it, in “Call with the printer”:',
    '',
    '- I’ll send you the guest list by Thursday.',
  ),
  open: text('You’re still waiting for this:', '', '- I’ll send you the proofs by Thursday.'),
  dates: text('This got another date in “Call with the printer”:', '', '- The proofs were due on Monday, and now it’s Thursday.'),
  status: text('Done:', '', '- The badges are ordered', '', 'Late:', '', '- Nora: I’ll send you the proofs by Thursday.'),
  decisions: text('This was decided in “Design review”:', '', '- We ship the blue version first.'),
  notes: text('You noted this for tomorrow:', '', '> The photographer comes tomorrow, and everybody needs the signed form.'),
  news: text('This is new about “Summer fair”:', '', '> The summer fair needs twelve more helpers.'),
  touch: 'You haven’t been in touch with Nora for 7 days.',
  reminder: 'Water the plants in the hall',
  text: 'Dear neighbours, the summer fair moves to the second Saturday in June.',
};
const LIVE_SAMPLES: Partial<typeof SAMPLES> = {
  questions: 'Who has the key to the gate?',
  promises: 'Send Nora the guest list by Thursday',
  news: 'The summer fair needs twelve more helpers.',
};

/** All of a copy, as the sheets and the public page show it. */
export function toSnapshot({ name, tagline, icon, plan }: SharedCopy): RoutineSnapshot {
  const isLive = plan.when === 'while-listening';
  const when = describeWhen(plan.when);
  return {
    ...{ name, tagline, icon, icon_url: '', trigger_text: labelWhen(plan.when), reads: describeSubjects(plan) },
    samples: plan.jobs.map((job) => ({
      kind: isLive ? 'live_tip' : job === 'news' ? 'watch' : 'message',
      when,
      markdown: (isLive && LIVE_SAMPLES[job]) || SAMPLES[job],
      image_url: '',
    })),
  };
}
