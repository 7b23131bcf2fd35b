/*
 * Answers what the user has to do, has done or has missed, and puts appointments before it when
 * the question is about a day at large and a calendar is connected. `takes` judges the wording
 * alone; `carryOut` then reads the time span, gives up if words remain that name a certain topic,
 * and lets `choose` pick the to-dos. The message before, in `earlier`, fills in the span or state
 * that a follow-up leaves out. Both `asksForTodos` and `asksAtLarge` are asked again in
 * `carryOut`, because only there is it known whether a calendar exists.
 */
import type { Todo } from '../../../common/server/api/tasks.ts';
import { LONGEST_SENTENCE } from '../../language/clauses.ts';
import { isQuestion, wordsOf } from '../../language/language.ts';
import { isOnlyTime } from '../../language/moments.ts';
import { readPast } from '../../language/past.ts';
import { isOneOf, mentions, type Words } from '../../language/phrases.ts';
import { DAY_SECONDS, dayOf, describeDay, fromWall, toWall } from '../../language/wall-clock.ts';
import { type Period, readPeriod } from '../../language/when.ts';
import { capitalized } from '../../language/wording.ts';
import type { Order } from '../abilities.ts';
import { todosLink } from '../links.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import { showTodos } from '../todo-card.ts';
import type { Wanted } from '../wanted.ts';
import { ASKING } from './asking-words.ts';
import { readAtLarge } from './at-large.ts';
import { tellDays, tellNext } from './tell-agenda.ts';

/** "What's on my list for today?", "Which to-dos are done?" */

const ASKED = [
  mentions(
    `to-do list, tasks, reminders, plate, agenda, schedule, my list, my day, overdue, to do, to finish, to get done, did i do, should i do, must i do,
    aufgaben, muss ich, soll ich`,
  ),
  /\bi(?:['’](?:m|ve))? (?:\w+ )?(?:did|done|finish(?:ed)?|completed?|ticked|late|behind|forg[eo]t\w*)\b/i,
];
/** "Anything urgent?" */
const isStateOfTodos = isOneOf('urgent important due planned next');
/** Who asks so means appointments, too: "What's on tomorrow?", "Do I have anything on Friday?" */
const isPlanned = isOneOf('on plan planned happening going next');
/**
 * Fits "How does my week look?" and "Was steht heute an?"
 */
const HOW_IT_LOOKS = /^(?:and |so )?(?:what|how) .*\b(?:my|the) .*\blook|^(?:und |also )?was (?:steht|habe ich)\b.* (?:an|vor)\W*$/i;
/** Nothing but to-dos can be found by such a day: what the user tells names its date. */
const DAY = mentions('today, tonight, tomorrow, this week, next week, heute, morgen, diese woche, nächste woche');
/** What such a question consists of. Anything else in it asks for certain to-dos, which a search finds. */
const isGeneral = isOneOf(
  ASKING,
  `task reminder plate agenda schedule day week weekend month morning afternoon evening date deadline priority number past ago due
  overdue behind forget forgetting forgot miss left happen happening come coming came upcoming plan finish complete tick check off still
  pending remaining outstanding urgent important flag star most without suppose want free busy long repeat repeating recurring regular
  been aufgaben offen tun machen erledigen steht`,
);

/** Which of them are asked for, beside a time. */
const STATES: readonly (readonly [asked: Words, name: string, isMeant: (todo: Todo) => boolean])[] = [
  [
    mentions('overdue, late, behind, past due, past their, did i forget, forgetting, forgot, did i miss, should have'),
    'overdue',
    ({ overdue }) => overdue,
  ],
  [mentions('urgent, important, flagged, starred, priority'), 'flagged', ({ flagged, completed }) => flagged && !completed],
  [mentions('without, no date, no deadline'), 'without a date', ({ deadline_at, completed }) => deadline_at === null && !completed],
  [mentions('repeat, repeating, recurring, regular'), 'repeating', ({ recurrence, completed }) => recurrence !== '' && !completed],
];
/**
 * "Done by" is excluded, since "What must be done by Friday?" asks for open ones.
 */
const DONE = /\b(?:did i (?:do|finish|complete)|i (?:\w+ )?did|done|finished|completed?|ticked|checked|erledigt)\b(?! by\b)/i;
const NOT_DONE = /(?:\b(?:not|still|yet|left|to (?:be|get))|n['’]t) (?:\w+ ){0,2}(?:done|finished|completed?)\b/i;
/** "What should I do first?" */
const FIRST = mentions('first, next');
const MOST_FIRST = 3;
const MOST = 1000;

/**
 * Names a span by its length, shortest first, so the order of the checks matters. Seven days pass
 * the first three and are a week: this one if it has begun by `now`, otherwise the next.
 */
function describePeriod({ from, to }: Period, now: number, timeZone: string): string {
  if (to - from < 2 * DAY_SECONDS) return ` for ${describeDay(from, now, timeZone)}`;
  if (to - from < 4 * DAY_SECONDS) return ' for the weekend';
  if (to - from > 8 * DAY_SECONDS) return ' for the month';
  return from <= now ? ' this week' : ' next week';
}

/** "What does my week look like?" */
export const withThisWeek = (question: string): string => question.replace(/\bmy (?=week)/i, 'this ');

const MONTH = /\b(?:in )?(?<which>this|next) month\b/i;

/** A month, beside all that `readPeriod` knows, which takes "for Friday" and "tomorrow's" for parts of the thing itself. */
function readSpan(asked: string, now: number, timeZone: string): Period | undefined {
  // Turns "due by Friday" into "due on Friday" and "tomorrow's tasks" into "tomorrow on tasks", a
  // form that `readPeriod` takes for a time.
  const text = withThisWeek(asked).replace(/\b(?:for|of|from|by|about) |['’]s /gi, ' on ');
  const month = MONTH.exec(text);
  if (!month) return readPeriod(text, now, timeZone);
  const today = dayOf(toWall(now, timeZone));
  // `Date.UTC` carries months over: in December, 11 + 1 gives January 1 of the next year.
  const firstOf = (later: number) => new Date(Date.UTC(today.getUTCFullYear(), today.getUTCMonth() + later, 1));
  // This month starts today and not on the 1st. On January 15, "this month" runs from January 15
  // up to February 1, and "next month" from February 1 up to March 1.
  const [first, end] = month.groups?.which?.toLowerCase() === 'this' ? [today, firstOf(1)] : [firstOf(1), firstOf(2)];
  return { from: fromWall(first, timeZone), to: fromWall(end, timeZone), rest: text.replace(MONTH, ' ') };
}

/** Those that were done in a period, the last one first. */
export function doneTodos(account: number, todos: Sources['todos'], period: Pick<Period, 'from' | 'to'> | undefined): Todo[] {
  // The last change of a completed to-do is taken for the time when it was done.
  const isThen = ({ updated_at }: Todo) => !period || (updated_at >= period.from && updated_at < period.to);
  const done = todos.list(account, { limit: MOST, offset: 0, stage: 'formal' }).filter(({ completed }) => completed);
  return done.filter(isThen).toSorted((a, b) => b.updated_at - a.updated_at);
}

interface Choice {
  readonly todos: readonly Todo[];
  /** What is left from before the time that is asked for. */
  readonly late?: readonly Todo[];
  /** Such as " for Friday, January 15". */
  readonly during: string;
  /**
   * Empty where no state was asked for, which makes `describeTodos` speak of things to do.
   */
  readonly state: string;
}

/**
 * The first case that fits wins: overdue, then the other states, then done, then whatever is open.
 * Overdue ones ignore the period, because their deadlines lie before it.
 */
function choose(
  { account, wanted: { sentence: text }, earlier, now, timeZone }: Request,
  { todos }: Sources,
  period: Period | undefined,
): Choice {
  // With the earlier message included, "And tomorrow?" after "Which tasks are flagged?" still
  // means flagged ones.
  const asked = `${text}\n${earlier}`;
  const during = period ? describePeriod(period, now, timeZone) : '';
  const state = STATES.find(([pattern]) => pattern.test(asked));
  // Once there is a period, a to-do without a deadline is never in it.
  const isThen = ({ deadline_at }: Todo) => !period || (deadline_at !== null && deadline_at >= period.from && deadline_at < period.to);
  // "What should have been done before today?"
  if (state?.[1] === 'overdue') return { todos: todos.open(account).filter(state[2]), during: '', state: state[1] };
  if (state) return { todos: todos.open(account).filter((todo) => state[2](todo) && isThen(todo)), during, state: state[1] };
  if (DONE.test(asked) && !NOT_DONE.test(asked)) {
    // Completed ones need a time in the past, so the sentence is read again with `readPast`
    // instead of using `period`.
    return { todos: doneTodos(account, todos, readPast(text, now, timeZone)), during: '', state: 'done' };
  }
  const open = todos.open(account);
  const then = open.filter(isThen);
  const isNow = period && period.from <= now && now < period.to;
  // Only a period that contains `now` brings up older ones. Asked on Friday about today, a to-do
  // overdue since Tuesday is late, while one due this morning stays in `then` and isn't listed
  // twice.
  const late = isNow ? open.filter((todo) => todo.overdue && !isThen(todo)) : [];
  // "Next week" contains "next" too, so the cut to three applies only without a period.
  return { todos: !period && FIRST.test(text) ? then.slice(0, MOST_FIRST) : then, late, during, state: '' };
}

/** "One to-do is", "3 to-dos are" */
const countTodos = ({ length }: readonly Todo[]) => (length === 1 ? 'one to-do is' : `${length} to-dos are`);

/** `list` is the link to them. */
export function describeTodos(todos: readonly Todo[], list: string, state = ''): string {
  if (todos.length === 0) return state ? `none of your ${list} is ${state}` : `there is nothing on your ${list}`;
  return state ? `${countTodos(todos)} ${state}` : `you have ${todos.length === 1 ? 'one thing' : `${todos.length} things`} to do`;
}

function asksForTodos({ sentence, kind }: Wanted, text: string): boolean {
  const { state, rest } = readAtLarge(sentence) ?? { state: '', rest: '' };
  // "What's on for Friday?"
  const isForDay = isPlanned(state) && [' for ', ' on '].some((start) => rest.startsWith(start));
  // One sign is enough, even a mere day such as "tomorrow" in either the sentence or the whole
  // text.
  return kind === 'to-do' || isStateOfTodos(state) || isForDay || [...ASKED, DAY].some((asked) => asked.test(sentence) || asked.test(text));
}

function asksAtLarge({ sentence, kind }: Wanted): boolean {
  if (sentence.length > LONGEST_SENTENCE) return false;
  const { state, rest } = readAtLarge(sentence) ?? { state: '', rest: '' };
  // "What's on tomorrow?" is at large, but not once the question is known to be about to-dos.
  // `HOW_IT_LOOKS` counts either way.
  return (kind !== 'to-do' && (isPlanned(state) || (state !== '' && isOnlyTime(`${state}${rest}`)))) || HOW_IT_LOOKS.test(sentence);
}

export const listTodos: Order = {
  goesOn: true,
  takes: (wanted, text) =>
    wanted.want !== 'sum up' &&
    (['list', 'open', 'find'].includes(wanted.want) || isQuestion(text)) &&
    (asksForTodos(wanted, text) || asksAtLarge(wanted)),
  carryOut: async (request, sources, reply) => {
    const { wanted, earlier, now, timeZone } = request;
    const isAtLarge = asksAtLarge(wanted) && sources.calendar.isConnected(request.account);
    // Without a calendar, what the user has told may say it.
    if (!isAtLarge && !asksForTodos(wanted, request.text)) return false;
    const text = wanted.sentence;
    const spans = [text, earlier].map((asked) => readSpan(asked, now, timeZone));
    // What remains after the time is taken out, or the whole text where no time was read.
    const topics = [text, earlier].map((asked, at) => spans[at]?.rest ?? asked);
    // "Dentist" isn't general, so a question about it returns false here, before any step is shown
    // or text written. The earlier message is held to the same rule.
    if (wordsOf(topics.join(' ')).some((word) => !isGeneral(word))) return false;

    // A time in the question itself goes before one in the earlier message.
    const span = spans[0] ?? spans[1];
    const step = { name: 'list_todos', title: 'Looking at your to-dos' };
    const { todos, late = [], during, state } = await withStep(reply, step, () => choose(request, sources, span));
    const shown = [...late, ...todos];
    const others = shown.length > 0 ? await showTodos(shown, request, reply) : '';
    const meetings = !isAtLarge ? '' : readAtLarge(text)?.state === 'next' ? tellNext(request, sources) : tellDays(request, sources, span);
    const left = late.length > 0 ? `${capitalized(countTodos(late))} overdue from before.` : '';
    // The count leaves out the late ones, which get their own sentence: "You have 2 things to do
    // for Friday, January 15. One to-do is overdue from before."
    const told = [`${capitalized(describeTodos(todos, todosLink(request.account, sources), state))}${during}.`, left, others];
    await reply.write([meetings, told.filter(Boolean).join(' ')].filter(Boolean).join('\n\n'));
    return true;
  },
};
