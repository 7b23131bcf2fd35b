import { escapePattern } from '../../../common/escape-pattern.ts';
import type { RoutineEntry } from '../../../common/services/routine/routine.ts';
import { withoutLead } from '../../language/clauses.ts';
import { isQuestion, wordsIn, wordsOf } from '../../language/language.ts';
import { describeMoment } from '../../language/wall-clock.ts';
import { listed } from '../../language/wording.ts';
import { inQuotes, plain } from '../../language/write-markdown.ts';
import { otherTimes } from '../../routines/other-times.ts';
import { whenInWords } from '../../routines/plan.ts';
import { routineIn } from '../../routines/routine-card.ts';
import { isStarterOf } from '../../routines/templates.ts';
import type { Order } from '../abilities.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { chosenFrom, suggestionsIn } from '../suggestions.ts';
import { changeTimes, WHICH_TIME } from './change-times.ts';

/** What the user says to a routine: the one that the message mentions or names, else the one whose chat it is, or that was shown just now. */

const ITSELF = '(?: (?:it|this|that|yourself|for now|(?:the |this |my )?routine))*';
const PAUSE = new RegExp(`^(?:pause|pausiere|stop(?= )|(?:turn|switch)${ITSELF} off)${ITSELF}[\\s.!?]*$`, 'iu');
/** Elsewhere it may mean anything. */
const STOP_HERE = /^stop[\s.!]*$/iu;
const RESUME = new RegExp(`^(?:resume|unpause|continue|(?:turn|switch)${ITSELF}(?: back)? on)${ITSELF}[\\s.!?]*$`, 'iu');
const CHANGE = /^(?:pause|pausiere|stop|resume|unpause|continue|turn|switch)\b/iu;
/** "Pause for a week", "do it now", "that's too often", "only tell me on Fridays": other times, of which a routine can be given some. */
const OTHER_TIMES = new RegExp(
  [
    '^(?:pause|skip)\\b.* (?:for|until|till|today|tomorrow|next|this)\\b',
    '^(?:do|run)(?: it| this| that)?(?: again| right)? (?:now|again)\\b',
    "^(?:it|that|this)(?:['’]s| is) (?:far |way )?too (?:often|much|many|early|late)\\b",
    '^(?:less|more) often\\b',
    '^(?:(?:only|just|rather|better|actually|instead|make it|(?:do|run|tell|send)(?: it| this| that| me)*),? )+(?:on|at|every|each|once|in the)\\b',
  ].join('|'),
  'iu',
);
const LONGEST_ORDER = 200;
/** With a pasted text, the patterns below would take minutes, in which the service answers nobody. */
const LONGEST_QUESTION = 2000;
/** Without a mention, all else asks Zelu: "When does the roof work start?" is no question to the routine "Roof". */
const ABOUT_ITSELF =
  /^(?:when|what time|how often|wann|wie oft)\b.*\b(?:you|it|this|du)\b(?: next| again| usually)? (?:run|work|start|come|läuf\p{L}*)(?=\W*$| (?:next|again|now|today|tomorrow|this|every|each|on|in|at|for|and|exactly|usually|please)\b)|^what (?:(?:do|can|will) you|(?:does|will) (?:it|this)) do\b/iu;
const ABOUT_TIMES = /\b(?:when|what time|how often|next|schedule|days?|wann|wie oft)\b/i;
/** So far back "it" can mean a routine that a chat shows. */
const JUST_NOW = 10;

/** Whether a text asks a routine when it works or what it is for. */
const asksAboutItself = (text: string): boolean => text.length <= LONGEST_QUESTION && ABOUT_ITSELF.test(text.trim());

/** A routine's name in a text, with what people put around it. */
export const namePattern = ({ name }: Pick<RoutineEntry, 'name'>) =>
  new RegExp(`(?:\\b(?:the|my|this) )?["“]?(?<![\\p{L}\\p{N}])${escapePattern(name)}(?![\\p{L}\\p{N}])["”]?(?: routine\\b)?`, 'iu');

interface Addressee {
  readonly routine: RoutineEntry | undefined;
  readonly isMentioned: boolean;
  /** The message with "it" in place of the routine's name. */
  readonly said: string;
  readonly isAboutItself: boolean;
}

/** The routine that a message is for, and whether the message mentions it. */
export function addressee({ question: { chat, message }, account, text }: Request, { chats, routines }: Sources): Addressee {
  // A question that the pages offer means its routine, also where the user types it.
  const offering = routines.atWork(account).find(({ templateId }) => isStarterOf(templateId, text.trim()));
  const mentioned = message.refer?.routineIds[0] ?? offering?.id;
  const isNamed = (routine: RoutineEntry) => text.length <= LONGEST_QUESTION && namePattern(routine).test(text);
  // "When do you run?" doesn't name the routine "Run".
  const isComplete = text.length <= LONGEST_QUESTION && [PAUSE, RESUME, ABOUT_ITSELF].some((words) => words.test(withoutLead(text.trim())));
  const named = mentioned || isComplete ? [] : routines.list(account).filter(isNamed);
  const [longest] = named.toSorted((a, b) => b.name.length - a.name.length);
  const shown = () =>
    chats.messages
      .recent(chat, JUST_NOW, Number(message.id))
      .flatMap(({ cardsJson }) => cardsJson.flatMap((card) => routineIn(card) ?? []));
  const routine = routines.find(account, mentioned ?? longest?.id ?? (chat.routine_id || (shown()[0] ?? '')));
  const said = routine && !isComplete && text.length <= LONGEST_QUESTION ? text.replace(namePattern(routine), 'it') : text;
  return { routine, isMentioned: mentioned !== undefined, said: withoutLead(said.trim()), isAboutItself: asksAboutItself(said) };
}

const STATES: Readonly<Record<string, (name: string) => string>> = {
  active: () => 'is on.',
  draft: () => 'isn’t on yet. Press “Create” on its card to turn it on.',
  paused: (name) => `is paused. Say “Resume ${name}” when you want it back.`,
  closed: () => 'was deleted.',
};

/** "runs on weekdays at 8:00 am" */
export const describeTimes = ({ triggerText }: Pick<RoutineEntry, 'triggerText'>): string => `runs ${plain(whenInWords(triggerText))}`;

/** How it stands and when it works. */
export function describeRoutine(routine: RoutineEntry, { now, timeZone }: Pick<Request, 'now' | 'timeZone'>): string {
  const { status, nextRunAt } = routine;
  const name = plain(routine.name);
  const state = `“${name}” ${STATES[status]?.(name)}`;
  if (status === 'closed') return state;
  const next = nextRunAt ? ` The next time is ${describeMoment(nextRunAt / 1000, now, timeZone)}.` : '';
  return `${state} ${status === 'active' ? 'It' : 'Then it'} ${describeTimes(routine)}.${next}`;
}

const STATE_ORDER = '(?<order>pause|stop|turn off|switch off|resume|unpause|continue|turn on|switch on)';
/** "Pause the calendar routine" calls "Calendar and open questions" by one of its words, and "the routine about Prague" names what it does. */
const CALLED = [
  new RegExp(`^${STATE_ORDER} (?:the |my )?(?<words>.+) routine[\\s.!]*$`, 'iu'),
  new RegExp(`^${STATE_ORDER} (?:the |my )?routine (?:about|on|for|with|called|named|that|which) (?<words>.+?)[\\s.!]*$`, 'iu'),
];

function calledByWords({ account, text }: Request, { routines }: Sources): Pick<Addressee, 'routine' | 'said'> | undefined {
  const asked = withoutLead(text.trim());
  const { order, words = '' } = CALLED.map((called) => called.exec(asked)?.groups).find(Boolean) ?? {};
  const named = wordsOf(words);
  const own = routines.list(account).filter(({ status }) => status !== 'draft');
  const holding = (textOf: (routine: RoutineEntry) => string) =>
    own.filter((routine) => named.length > 0 && wordsIn(textOf(routine), named).length === named.length);
  const [known, ...others] = [holding(({ name }) => name), holding(({ goal }) => goal)].find(({ length }) => length > 0) ?? [];
  return known && others.length === 0 ? { routine: known, said: `${order} it` } : undefined;
}

const ALL_ROUTINES = new RegExp(`^${STATE_ORDER} (?:all|every|each)(?: of)?(?: (?:the|my))? routines?(?: please)?[\\s.!]*$`, 'iu');

/** Who pauses them all doesn't think of reminders, which would be missed: that routine has to be named. */
function changeAll(isPause: boolean, account: number, { routines }: Sources): string {
  const there = routines.list(account).filter(({ status }) => status === (isPause ? 'active' : 'paused'));
  const changed = there.filter(({ isBuiltin }) => !isPause || !isBuiltin);
  for (const { id } of changed) routines.setStatus(account, id, isPause ? 'paused' : 'active');
  const names = listed(changed.map(({ name }) => inQuotes(name)));
  const state = `${changed.length === 1 ? 'is' : 'are'} ${isPause ? 'paused' : 'on'}`;
  const kept = there.filter((routine) => !changed.includes(routine));
  return [
    changed.length > 0 ? `${names} ${state}.` : `There is no ${kept.length > 0 ? 'other ' : ''}routine to ${isPause ? 'pause' : 'resume'}.`,
    ...kept.map(({ name }) => `${inQuotes(name)} stays on, for your reminders: say “Pause ${plain(name)}” to stop these, too.`),
  ].join(' ');
}

/** "Pause", "Resume" */
export const changeRoutine: Order = {
  takes: (_, text) => text.length <= LONGEST_ORDER && CHANGE.test(withoutLead(text.trim())),
  carryOut: async (request, sources, reply) => {
    const { order } = ALL_ROUTINES.exec(withoutLead(request.text.trim()))?.groups ?? {};
    if (order) {
      await reply.write(changeAll(PAUSE.test(`${order} it`), request.account, sources));
      return true;
    }
    const { routine, said } = calledByWords(request, sources) ?? addressee(request, sources);
    const isPause = PAUSE.test(said) || (routine?.id === request.question.chat.routine_id && STOP_HERE.test(said));
    if (!routine || !(isPause || RESUME.test(said))) return false;
    const canChange = routine.status === 'active' || routine.status === 'paused';
    if (canChange) sources.routines.setStatus(request.account, routine.id, isPause ? 'paused' : 'active');
    await reply.write(describeRoutine(sources.routines.find(request.account, routine.id) ?? routine, request));
    return true;
  },
};

/** Gives a routine other times in its own chat, or where it was just shown. Of none to which it can keep, it says what can be done. */
export const keepTimes: Order = {
  // Where no routine was shown, this costs less than to read what a time would be.
  takes: (_, text) => text.length <= LONGEST_ORDER,
  carryOut: async ({ account, question, text }, sources, reply) => {
    const { chat, message } = question;
    const { chats, routines } = sources;
    const before = chats.messages.recent(chat, JUST_NOW, Number(message.id)).filter(({ role }) => role === 'assistant');
    // What was shown since, such as a to-do, is what "it" means now.
    const shown = before.find(({ cardsJson }) => cardsJson.length > 0)?.cardsJson.flatMap((card) => routineIn(card) ?? []);
    const routine = routines.find(account, chat.routine_id || (shown?.at(-1) ?? ''));
    // Where to-dos are shown, other times are for them.
    if (!routine || routine.isBuiltin) return false;
    const asked = before[0]?.text ?? '';
    if (routine.status === 'closed') {
      const plan = routines.instructionsOf(account, routine.id)?.plan;
      const isTime = OTHER_TIMES.test(withoutLead(text.trim())) || (plan && otherTimes(text, plan.when) !== undefined);
      if (isTime) await reply.write(describeRoutine(routine, { now: message.createAt, timeZone: question.timezone }));
      return isTime === true;
    }
    const chosen = asked.startsWith(WHICH_TIME) ? chosenFrom(suggestionsIn(asked), text) : undefined;
    if (await changeTimes(routine.id, chosen ?? text, { question, sources, reply })) return true;
    if (!chat.routine_id || !OTHER_TIMES.test(withoutLead(text.trim()))) return false;
    const way = 'Press its name above, and write the time that you want into its instructions. Or say “Pause” and later “Resume”.';
    await reply.write(`“${plain(routine.name)}” ${describeTimes(routine)}. ${way}`);
    return true;
  },
};

/** What a routine says of itself: to "When do you run?", or when it is only mentioned. Nothing where no routine was asked. */
export function answerForRoutine(request: Request, sources: Sources): string | undefined {
  const text = request.text.trim();
  if (text.length > LONGEST_QUESTION) return undefined;
  const { routine, isMentioned, isAboutItself } = addressee(request, sources);
  const isAsked = isAboutItself || (isMentioned && (text === '' || isQuestion(text)));
  if (!routine || !isAsked) return undefined;
  const goal = ABOUT_TIMES.test(text) ? '' : ` What it is for: ${plain(routine.goal)}`;
  return `${describeRoutine(routine, request)}${goal}`;
}
