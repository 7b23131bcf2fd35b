import { escapePattern } from '../../../common/escape-pattern.ts';
import type { RoutineEntry } from '../../../common/services/routine/routine.ts';
import { withoutLead } from '../../language/clauses.ts';
import { isQuestion, wordsIn, wordsOf } from '../../language/language.ts';
import { saysWhen } from '../../language/moments.ts';
import { begins, equals, holds } from '../../language/phrases.ts';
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
import { readMood, readSwitch, type Switch } from './read-switch.ts';

/** What the user says to a routine: the one that the message mentions or names, else the one whose chat it is, or that was shown just now. */

/** "Pause for a week", "only tell me on Fridays": other times, of which a routine can be given some. */
const OTHER_TIMES =
  /^(?:(?:pause|skip)\b.* (?:for|until|till|today|tomorrow|next|this)|(?:(?:only|just|rather|better|instead|make it|do it|run(?: it)?|tell me|send it),? )+(?:on|at|every|each|once|in the|now|again))\b/i;
const TOO_OFTEN = holds('too often, too much, too many, too early, too late, less often, more often');
const ABOUT_IT = begins('it, that, this, less, more');

function asksForTimes(text: string): boolean {
  const order = withoutLead(text.trim());
  return OTHER_TIMES.test(order) || (readMood(order) === false && saysWhen(order)) || (ABOUT_IT.test(order) && TOO_OFTEN.test(order));
}
const LONGEST_ORDER = 200;
/** With a pasted text, the patterns below would take minutes, in which the service answers nobody. */
const LONGEST_QUESTION = 2000;
/** Without a mention, all else asks Zelu: "When does the roof work start?" is no question to the routine "Roof". */
const ABOUT_ITSELF =
  /^(?:(?:when|what time|how often)\b.* (?:you|it|this)(?: usually| next)? (?:run|work|start|come)(?=\W*$| (?:next|again|every|on)\b)|what (?:do|does|can|will) (?:you|it|this) do)\b/iu;
const ABOUT_TIMES = holds('when, what time, how often, next, schedule, day, days, wann, wie oft');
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
  const order = withoutLead(text.trim());
  const isComplete = text.length <= LONGEST_QUESTION && (readSwitch(order)?.named === '' || ABOUT_ITSELF.test(order));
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

/** "Pause the calendar routine" calls "Calendar and open questions" by one of its words, and "the routine about Prague" names what it does. */
function calledByWords({ isRoutine, named }: Switch, account: number, { routines }: Sources): RoutineEntry | undefined {
  const words = isRoutine ? wordsOf(named) : [];
  const own = routines.list(account).filter(({ status }) => status !== 'draft');
  const holding = (textOf: (routine: RoutineEntry) => string) =>
    own.filter((routine) => words.length > 0 && wordsIn(textOf(routine), words).length === words.length);
  const [known, ...others] = [holding(({ name }) => name), holding(({ goal }) => goal)].find(({ length }) => length > 0) ?? [];
  return others.length === 0 ? known : undefined;
}

const ALL = equals('all, all of, every, each, each of');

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

/** "Take a break until I say so" means the routine that is mentioned, or whose chat it is. A break until Monday takes other times. */
function readSaid({ account, question: { chat, message }, text }: Request, { routines }: Sources) {
  const order = withoutLead(text.trim());
  const isOn = readMood(order);
  const routine = routines.find(account, message.refer?.routineIds[0] ?? chat.routine_id);
  if (isOn === undefined || !routine || (!isOn && saysWhen(text))) return { order: readSwitch(order) };
  return { order: { isOn, named: '', isRoutine: false }, own: routine };
}

const isSwitch = (order: string): boolean => readSwitch(order) !== undefined || readMood(order) !== undefined;

/** "Pause", "Resume" */
export const changeRoutine: Order = {
  takes: (_, text) => text.length <= LONGEST_ORDER && isSwitch(withoutLead(text.trim())),
  carryOut: async (request, sources, reply) => {
    const { account, question } = request;
    const { order, own } = readSaid(request, sources);
    if (!order) return false;
    if (order.isRoutine && ALL.test(order.named)) {
      await reply.write(changeAll(!order.isOn, account, sources));
      return true;
    }
    const called = own ?? calledByWords(order, account, sources);
    const { routine, said } = called ? { routine: called, said: 'it' } : addressee(request, sources);
    // Elsewhere, "stop" may mean anything.
    const isMeant =
      called !== undefined || (readSwitch(said)?.named === '' && (!STOP.test(said) || routine?.id === question.chat.routine_id));
    if (!routine || !isMeant) return false;
    const canChange = routine.status === 'active' || routine.status === 'paused';
    if (canChange) sources.routines.setStatus(account, routine.id, order.isOn ? 'active' : 'paused');
    await reply.write(describeRoutine(sources.routines.find(account, routine.id) ?? routine, request));
    return true;
  },
};
const STOP = equals('stop');

/** Gives a routine other times in its own chat, or where it was just shown. Of none to which it can keep, it says what can be done. */
export const keepTimes: Order = {
  // Where no routine was shown, this costs less than to read what a time would be.
  takes: (_, text) => text.length <= LONGEST_ORDER,
  carryOut: async ({ account, question, text, wanted }, sources, reply) => {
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
      const isTime = asksForTimes(text) || (plan && otherTimes(text, plan.when) !== undefined);
      if (isTime) await reply.write(describeRoutine(routine, { now: message.createAt, timeZone: question.timezone }));
      return isTime === true;
    }
    const chosen = asked.startsWith(WHICH_TIME) ? chosenFrom(suggestionsIn(asked), text) : undefined;
    if (await changeTimes(routine.id, chosen ?? text, { question, sources, reply })) return true;
    // "Half past four suits me better" moves a to-do elsewhere, and a routine in its own chat.
    const isMoved = chat.routine_id && wanted.want === 'change' && wanted.sentence !== text;
    if (isMoved && (await changeTimes(routine.id, wanted.sentence, { question, sources, reply }))) return true;
    if (!chat.routine_id || !asksForTimes(text)) return false;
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
