import type { Todo } from '../../../common/server/api/tasks.ts';
import { isQuestion, wordsOf } from '../../language/language.ts';
import { readPast } from '../../language/past.ts';
import { DAY_SECONDS, dayOf, describeDay, fromWall, toWall } from '../../language/wall-clock.ts';
import { type Period, readPeriod } from '../../language/when.ts';
import { capitalized } from '../../language/wording.ts';
import type { Order } from '../abilities.ts';
import { todosLink } from '../links.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import { showTodos } from '../todo-card.ts';
import type { Wanted } from '../wanted.ts';
import { tellDays, tellNext } from './tell-agenda.ts';

/** "What's on my list for today?", "Which to-dos are done?" */

const ASKED = [
  /\b(?:anything|something|what(?:['’]s| is)|which are) (?:\w+ )?(?:urgent|important|planned|up next|next)\b(?=[\s?!.]*$)|\banything (?:urgent|important)\b/i,
  /\b(?:have i|did i|i|i['’]ve) (?:\w+ )?(?:done|did|finished|completed|ticked off)\b|\bwhat did i do\b/i,
  /\b(?:have|need|got|is there|anything|something|left|supposed|want) (?:left |still )?to (?:do|get done|finish)\b/i,
  /\b(?:(?:must|should|shall) i|i (?:must|should|have to|need to|still have to)) (?:do|finish)\b/i,
  /\b(?:to-?dos?|to do list|tasks|reminders|task list|aufgaben)\b/i,
  /\bon (?:my|the) (?:list|plate|agenda|schedule)\b|\bmy (?:list|agenda|day)\b/i,
  /\b(?:over)?due\b/i,
  /^what(?:['’]s| is) (?:up|on|planned|happening|going on) (?:for|on)\b/i,
  /\b(?:am i|i['’]m) (?:late|behind|forgetting)\b|\bdid i (?:forget|miss) (?:anything|something)\b|\b(?:anything|something) i (?:forgot|missed)\b/i,
  /\bwas (?:muss|soll|habe) ich\b.*\b(?:tun|machen|erledigen|vor)\b/i,
];
const COMES_NEXT = /^(?:and |so )?what(?:['’]s| is| comes| do i have| have i got)(?: up| coming)? next\b/i;
/** Who asks so means appointments, too: "What's on tomorrow?", "Do I have anything on Friday?" */
const AT_LARGE = [
  COMES_NEXT,
  /^(?:and |so )?(?:what(?:['’]s| is| else is)|is there anything|anything) (?:on|up|planned|happening|going on|coming up)\b(?! (?:my|the|with)\b)/i,
  /^(?:and |so )?(?:what (?:do i have|have i got)|(?:do i have|have i got) (?:anything|something))(?: else)? (?:on|planned|coming up|today|tomorrow|tonight|this|next)\b(?!.*\bto (?:do|get|finish)\b)/i,
  /^(?:and |so )?(?:what|how) (?:does|do|will|is|are) (?:my|the) .*\blook(?:ing)?\b/i,
  /^(?:und |also )?was (?:steht|habe ich)\b.* (?:an|vor)\W*$/i,
];
/** Nothing but to-dos can be found by such a day: what the user tells names its date. */
const DAY = /\b(?:today|tonight|tomorrow|(?:this|next) week|heute|morgen|(?:diese|nächste) woche)\b/i;
/** What such a question consists of. Anything else in it asks for certain to-dos, which a search finds. */
const OWN_WORDS =
  /^(?:to-?dos?|do|tasks?|reminders?|list|plate|agenda|schedule|due|overdue|late|behind|forg[eo]t(?:ting)?|miss(?:ed)?|left|open|current|next|now|day|days|week|weeks|weekend|month|happening|going|com(?:es?|ing)|upcoming|planned|plans?|already|done|finish(?:ed)?|complet(?:e|ed)|ticked|checked|off|still|pending|remaining|outstanding|urgent|important|flagged|starred|priority|first|most|without|date|deadline|count|number|supposed|need|want|display|view|see|free|busy|afternoon|morning|evening|full|whole|entire|past|long|ago|repeat(?:ing|s)?|recurring|regular|yet|been|did|aufgaben|offen|tun|machen|erledigen|vor|steht|an)$/i;

/** Which of them are asked for, beside a time. */
const STATES: readonly (readonly [asked: RegExp, name: string, isMeant: (todo: Todo) => boolean])[] = [
  [
    /\boverdue\b|\b(?:late|behind)\b|\bpast (?:their |its )?(?:due|deadline)\b|\bdid i (?:forget|miss)\b|\bforg(?:etting|ot)\b|\bshould have (?:been )?(?:done|finished|completed)\b/i,
    'overdue',
    ({ overdue }) => overdue,
  ],
  [/\b(?:urgent|important|flagged|starred|priority)\b/i, 'flagged', ({ flagged, completed }) => flagged && !completed],
  [/\bwithout (?:a )?(?:date|deadline|time|due)\b/i, 'without a date', ({ deadline_at, completed }) => deadline_at === null && !completed],
  [/\b(?:repeat(?:s|ing)?|recurring|regular)\b/i, 'repeating', ({ recurrence, completed }) => recurrence !== '' && !completed],
];
const DONE =
  /\bdid i (?:do|finish|complete)\b|\bi (?:\w+ )?did\b|\b(?:done|finished|completed?|ticked off|checked off|erledigt)\b(?! by\b)/i;
const NOT_DONE =
  /\b(?:not|n['’]t|still|to be|to get|yet|left|isn['’]t|aren['’]t|haven['’]t) (?:\w+ ){0,2}(?:done|finished|completed?)\b|\bto (?:get|be) (?:done|finished)\b/i;
/** "What should I do first?" */
const FIRST = /\b(?:first|next)\b/i;
const MOST_FIRST = 3;
const MOST = 1000;

function describePeriod({ from, to }: Period, now: number, timeZone: string): string {
  if (to - from < 2 * DAY_SECONDS) return ` for ${describeDay(from, now, timeZone)}`;
  if (to - from < 4 * DAY_SECONDS) return ' for the weekend';
  if (to - from > 8 * DAY_SECONDS) return ' for the month';
  return from <= now ? ' this week' : ' next week';
}

/** The weekend and the month, beside all that `readPeriod` knows. */
function readSpan(asked: string, now: number, timeZone: string): Period | undefined {
  // "for tomorrow", "tomorrow's", "my week"
  const text = asked
    .replace(/\bmy (?=week\b)/i, 'this ')
    .replace(/\b(?:for|of|from|by|about) (?=\S)/gi, 'on ')
    .replace(/(?<=\b(?:today|tomorrow|day|week))['’]s\b/gi, '');
  const today = dayOf(toWall(now, timeZone));
  const span = (pattern: RegExp, first: Date, last: Date): Period | undefined =>
    pattern.test(text) ? { from: fromWall(first, timeZone), to: fromWall(last, timeZone), rest: text.replace(pattern, ' ') } : undefined;
  const saturday = dayOf(today, (6 - today.getUTCDay() + 7) % 7);
  const firstOf = (later: number) => new Date(Date.UTC(today.getUTCFullYear(), today.getUTCMonth() + later, 1));
  return (
    span(/\b(?:on |at |for |over )?(?:this |the )?weekend\b/i, saturday, dayOf(saturday, 2)) ??
    span(/\b(?:in )?this month\b/i, today, firstOf(1)) ??
    span(/\b(?:in )?next month\b/i, firstOf(1), firstOf(2)) ??
    readPeriod(text, now, timeZone)
  );
}

/** Those that were done in a period, the last one first. */
export function doneTodos(account: number, todos: Sources['todos'], period: Pick<Period, 'from' | 'to'> | undefined): Todo[] {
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
  readonly state: string;
}

function choose(
  { account, wanted: { sentence: text }, earlier, now, timeZone }: Request,
  { todos }: Sources,
  period: Period | undefined,
): Choice {
  const asked = `${text}\n${earlier}`;
  const during = period ? describePeriod(period, now, timeZone) : '';
  const state = STATES.find(([pattern]) => pattern.test(asked));
  const isThen = ({ deadline_at }: Todo) => !period || (deadline_at !== null && deadline_at >= period.from && deadline_at < period.to);
  // "What should have been done before today?"
  if (state?.[1] === 'overdue') return { todos: todos.open(account).filter(state[2]), during: '', state: state[1] };
  if (state) return { todos: todos.open(account).filter((todo) => state[2](todo) && isThen(todo)), during, state: state[1] };
  if (DONE.test(asked) && !NOT_DONE.test(asked)) {
    return { todos: doneTodos(account, todos, readPast(text, now, timeZone)), during: '', state: 'done' };
  }
  const open = todos.open(account);
  const then = open.filter(isThen);
  const isNow = period && period.from <= now && now < period.to;
  const late = isNow ? open.filter((todo) => todo.overdue && !isThen(todo)) : [];
  return { todos: !period && FIRST.test(text) ? then.slice(0, MOST_FIRST) : then, late, during, state: '' };
}

/** "One to-do is", "3 to-dos are" */
const countTodos = ({ length }: readonly Todo[]) => (length === 1 ? 'one to-do is' : `${length} to-dos are`);

/** `list` is the link to them. */
export function describeTodos(todos: readonly Todo[], list: string, state = ''): string {
  if (todos.length === 0) return state ? `none of your ${list} is ${state}` : `there is nothing on your ${list}`;
  return state ? `${countTodos(todos)} ${state}` : `you have ${todos.length === 1 ? 'one thing' : `${todos.length} things`} to do`;
}

const asksForTodos = ({ sentence, kind }: Wanted, text: string): boolean =>
  kind === 'to-do' || [...ASKED, DAY].some((pattern) => pattern.test(sentence) || pattern.test(text));
const asksAtLarge = ({ sentence }: Wanted): boolean => AT_LARGE.some((asked) => asked.test(sentence));

export const listTodos: Order = {
  goesOn: true,
  takes: (wanted, text) =>
    (['list', 'open', 'find'].includes(wanted.want) || isQuestion(text)) && (asksForTodos(wanted, text) || asksAtLarge(wanted)),
  carryOut: async (request, sources, reply) => {
    const { wanted, earlier, now, timeZone } = request;
    const isAtLarge = asksAtLarge(wanted) && sources.calendar.isConnected(request.account);
    // Without a calendar, what the user has told may say it.
    if (!isAtLarge && !asksForTodos(wanted, request.text)) return false;
    const text = wanted.sentence;
    const spans = [text, earlier].map((asked) => readSpan(asked, now, timeZone));
    const topics = [text, earlier].map((asked, at) => spans[at]?.rest ?? asked);
    if (wordsOf(topics.join(' ')).some((word) => !OWN_WORDS.test(word))) return false;

    const span = spans[0] ?? spans[1];
    const step = { name: 'list_todos', title: 'Looking at your to-dos' };
    const { todos, late = [], during, state } = await withStep(reply, step, () => choose(request, sources, span));
    const shown = [...late, ...todos];
    const others = shown.length > 0 ? await showTodos(shown, request, reply) : '';
    const meetings = !isAtLarge ? '' : COMES_NEXT.test(text) ? tellNext(request, sources) : tellDays(request, sources, span);
    const left = late.length > 0 ? `${capitalized(countTodos(late))} overdue from before.` : '';
    const told = [`${capitalized(describeTodos(todos, todosLink(request.account, sources), state))}${during}.`, left, others];
    await reply.write([meetings, told.filter(Boolean).join(' ')].filter(Boolean).join('\n\n'));
    return true;
  },
};
