import type { RoutineEntry } from '../../common/services/routine/routine.ts';
import { withoutLead } from '../language/clauses.ts';
import { isQuestion } from '../language/language.ts';
import { describeMoment } from '../language/wall-clock.ts';
import { plain } from '../language/write-markdown.ts';
import { ROUTINE_TEMPLATES, STARTERS } from '../routines/templates.ts';
import type { Order, Request, Sources } from './abilities.ts';

/** What the user says to a routine: the one that the message mentions or names, else the one whose chat it is. */

export const ROUTINE_NAMES = ROUTINE_TEMPLATES.map(({ name }) => name).join('|');
const ITSELF = `(?: (?:it|this|yourself|for now|(?:the |this |my )?(?:routine|${ROUTINE_NAMES})))*`;
const PAUSE = new RegExp(`^(?:pause|pausiere|(?:turn|switch)${ITSELF} off)${ITSELF}[\\s.!?]*$`, 'iu');
const RESUME = new RegExp(`^(?:resume|unpause|continue|(?:turn|switch)${ITSELF} on)${ITSELF}[\\s.!?]*$`, 'iu');
const LONGEST_ORDER = 200;
/** With a pasted text, the patterns below would take minutes, in which the service answers nobody. */
const LONGEST_QUESTION = 2000;
/** Without a mention, all else asks Zelu. */
const ABOUT_ITSELF = new RegExp(
  `^(?:when|what time|how often|wann|wie oft)\\b.*\\b(?:you|it|this|du|${ROUTINE_NAMES})\\b.*\\b(?:run|work|start|come|läuf)|^what (?:do|can|will) you do\\b`,
  'iu',
);
const ABOUT_TIMES = /\b(?:when|what time|how often|next|schedule|days?|wann|wie oft)\b/i;

/** Whether a text asks a routine when it works or what it is for. */
export const asksAboutItself = (text: string): boolean => text.length <= LONGEST_QUESTION && ABOUT_ITSELF.test(text.trim());

/** The routine that a message is for, and whether the message mentions it. */
export function addressee({ question: { chat, message }, account, text, timeZone }: Request, { routines }: Sources) {
  // A question that the pages offer means its routine, also where the user types it.
  const offering = routines.atWork(account).find(({ templateId }) => STARTERS.get(templateId) === text.trim());
  const mentioned = message.refer?.routineIds[0] ?? offering?.id;
  const isNamed = ({ name }: RoutineEntry) => text.toLowerCase().includes(name.toLowerCase());
  const id = mentioned ?? routines.list(account).find(isNamed)?.id ?? chat.routine_id;
  return { routine: routines.find(account, id, timeZone), isMentioned: mentioned !== undefined };
}

const STATES: Readonly<Record<string, (name: string) => string>> = {
  active: () => 'is on.',
  draft: () => 'isn’t on yet. Press “Create” on its card to turn it on.',
  paused: (name) => `is paused. Say “Resume ${name}” when you want it back.`,
  closed: () => 'was deleted.',
};

/** "runs on weekdays at 8:00 am" */
export const describeTimes = ({ triggerText }: Pick<RoutineEntry, 'triggerText'>): string =>
  `runs ${triggerText ? `on ${plain(triggerText.replace(/^Weekdays/, 'weekdays'))}` : 'while you listen'}`;

/** How it stands and when it works. */
export function describeRoutine(routine: RoutineEntry, { now, timeZone }: Pick<Request, 'now' | 'timeZone'>): string {
  const { status, nextRunAt } = routine;
  const name = plain(routine.name);
  const state = `“${name}” ${STATES[status]?.(name)}`;
  if (status === 'closed') return state;
  const next = nextRunAt ? ` The next time is ${describeMoment(nextRunAt / 1000, now, timeZone)}.` : '';
  return `${state} ${status === 'active' ? 'It' : 'Then it'} ${describeTimes(routine)}.${next}`;
}

/** "Pause", "Resume" */
export const changeRoutine: Order = {
  takes: (_, text) => text.length <= LONGEST_ORDER && [PAUSE, RESUME].some((order) => order.test(withoutLead(text.trim()))),
  carryOut: async (request, sources, reply) => {
    const { account, text, timeZone } = request;
    const { routine } = addressee(request, sources);
    if (!routine || !changeRoutine.takes(request.wanted, text)) return false;
    const canChange = routine.status === 'active' || routine.status === 'paused';
    if (canChange) sources.routines.setStatus(account, routine.id, PAUSE.test(withoutLead(text.trim())) ? 'paused' : 'active');
    await reply.write(describeRoutine(sources.routines.find(account, routine.id, timeZone) ?? routine, request));
    return true;
  },
};

/** What a routine says of itself: to "When do you run?", or when it is only mentioned. Nothing where no routine was asked. */
export function answerForRoutine(request: Request, sources: Sources): string | undefined {
  const text = request.text.trim();
  if (text.length > LONGEST_QUESTION) return undefined;
  const { routine, isMentioned } = addressee(request, sources);
  const isAsked = asksAboutItself(text) || (isMentioned && (text === '' || isQuestion(text)));
  if (!routine || !isAsked) return undefined;
  const goal = ABOUT_TIMES.test(text) ? '' : ` What it is for: ${plain(routine.goal)}`;
  return `${describeRoutine(routine, request)}${goal}`;
}
