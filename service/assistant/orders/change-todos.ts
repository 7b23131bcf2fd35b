import type { Todo } from '../../../common/server/api/tasks.ts';
import type { Card, Reply } from '../../chat/reply.ts';
import { ANY_WEEKDAY, MONTHS } from '../../language/date-words.ts';
import { wordsIn, wordsOf } from '../../language/language.ts';
import { readMoment, readShift, splitTime } from '../../language/moments.ts';
import { saidWords } from '../../language/phrases.ts';
import { DAY_SECONDS, dayOf, describeMoment, fromWall, toWall } from '../../language/wall-clock.ts';
import { listed } from '../../language/wording.ts';
import { inQuotes } from '../../language/write-markdown.ts';
import { isFirstName } from '../../people/first-names.ts';
import { nextDeadline } from '../../todos/recurrence.ts';
import type { Order } from '../abilities.ts';
import { todosLink } from '../links.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import { showTodos } from '../todo-card.ts';
import { askFirst, carryOut, type Deed, TELL_LATER } from './ask-first.ts';
import { askWhen } from './ask-when.ts';
import { isForMachine } from './beyond.ts';
import { type CardQuestion, changeCards } from './card-questions.ts';
import { isHardlyNamed, namesOther } from './names-other.ts';
import type { Aim } from './read-aim.ts';
import { readTask } from './read-wishes.ts';
import { offerTodo, takePlan, takeTimed, takeTodos } from './take-todos.ts';
import { findEach, findTodos, isOldTime } from './which-todo.ts';

/** What becomes of the to-dos that are on the list: they get done, move to another time, or go. */

const nameOf = ({ content }: Todo) => inQuotes(content);

export const WHICH = 'Which one do you mean?';

/** Has the user say which one is meant, where several could be. Each can also be changed in the card itself. */
async function askWhich(todos: readonly Todo[], request: Request, sources: Sources, reply: Reply): Promise<void> {
  const others = await showTodos(todos, request, reply);
  await reply.write(
    `Several of your ${todosLink(request.account, sources)} fit. ${WHICH} You can also change it in the card. ${others}`.trim(),
  );
}

const deedOf = ({ id_str, content }: Todo, fields: Deed['fields']): Deed => ({ id: id_str, name: content, fields });

/** Whether the user may have spoken of something else than of these to-dos, or want something else done to them. */
const mayBeOther = (found: readonly Todo[], request: Request): boolean =>
  request.wanted.isUnsure === true || found.some((todo) => isHardlyNamed(todo, request));

/** "I called Anna, mark it as done": the tick stands in the card, where it can be taken back. */
export const finishTodos: Order = {
  takes: ({ want }) => want === 'finish',
  carryOut: async (request, sources, reply) => {
    const { account } = request;
    const { aim } = request.wanted;
    if (!aim) return false;
    const named = findEach(aim, request, sources);
    const found = named.length > 0 ? named : findTodos(aim, request, sources);
    if (found.length === 0) {
      const done = findTodos(aim, request, sources, true).filter(({ completed }) => completed);
      if (done.length === 0) return takeTimed(request, sources, reply);
      await showTodos(done, request, reply);
      await reply.write(`${listed(done.map(nameOf))} ${done.length === 1 ? 'is' : 'are'} done already.`);
      return true;
    }
    if (found.length > 1 && named.length === 0 && !aim.isAll) {
      await askWhich(found, request, sources, reply);
      return true;
    }
    // "Maria's done" may be about what she does herself.
    const isAboutSomebody =
      request.wanted.isTold === true && !/^(?:i|we)\b/i.test(request.text) && aim.words.every((word) => isFirstName(word));
    if (isAboutSomebody && aim.words.length > 0) {
      await showTodos(found, request, reply);
      await reply.write(`Do you mean ${listed(found.map(nameOf))}? You can tick it off in the card.`);
      return true;
    }
    if (mayBeOther(found, request)) {
      const deeds = found.map((todo) => deedOf(todo, { completed: 1 }));
      await askFirst(deeds, request, sources, reply);
      return true;
    }
    const step = { name: 'finish_todo', title: 'Ticking it off' };
    const done = await withStep(reply, step, () => found.map(({ id_str }) => sources.todos.update(account, id_str, { completed: 1 })));
    await showTodos(done, request, reply);
    await reply.write(`${listed(done.map(nameOf))} ${done.length === 1 ? 'is' : 'are'} done.`);
    return true;
  },
};

const NEXT_WEEK = new RegExp(`^(?!.*\\b${ANY_WEEKDAY}).*\\bnext week\\b`, 'i');
const HALF = /\d ?[ap]\.?m\b|morning|noon|:\d\d/i;
const HALF_DAY = 12 * 3600;
/** The new deadline. What the words leave open stays: the day, or the time of the day. */
export function movedTo(
  { deadline_at }: Pick<Todo, 'deadline_at'>,
  words: string,
  now: number,
  timeZone: string,
  isRepeated = false,
): number | undefined {
  const shifted = readShift(words, deadline_at ?? now, timeZone);
  if (shifted !== undefined) return shifted;
  const [next, later] = [now, now + DAY_SECONDS].map((from) => readMoment(words, from, timeZone, isRepeated));
  if (!next || !later || deadline_at === null) return next?.at;
  // Said on a Sunday of what is due on Thursday: there already, it goes a week further, and never to an earlier day.
  const week = dayOf(toWall(next.at, timeZone)).getTime() / 1000;
  const due = dayOf(toWall(deadline_at, timeZone)).getTime() / 1000;
  if (NEXT_WEEK.test(words) && due >= week && due < week + 7 * DAY_SECONDS) {
    return movedTo({ deadline_at }, words, deadline_at, timeZone, isRepeated);
  }
  // Who says "Wednesday" on a Wednesday means the next one. Read from tomorrow on, only the name of a day lies a week later.
  const isToday = dayOf(toWall(next.at, timeZone)).getTime() === dayOf(toWall(now, timeZone)).getTime();
  const moved = isToday && deadline_at > next.at && Math.round((later.at - next.at) / DAY_SECONDS) === 7 ? later : next;
  if (moved.hasDay && moved.hasClock) return moved.at;
  if (moved.hasDay) {
    const [date, clock] = [dayOf(toWall(moved.at, timeZone)), toWall(deadline_at, timeZone)];
    date.setUTCHours(clock.getUTCHours(), clock.getUTCMinutes());
    return fromWall(date, timeZone);
  }
  const day = fromWall(dayOf(toWall(deadline_at, timeZone)), timeZone);
  const clock = readMoment(words, deadline_at < now ? now : day, timeZone, isRepeated)?.at;
  // "Make it 8", said of 7 in the evening
  const isEvening = clock !== undefined && !HALF.test(words) && deadline_at - clock > HALF_DAY - 2 * 3600;
  // "Until seven", said at ten
  const isOver = clock !== undefined && !HALF.test(words) && clock <= now && clock + HALF_DAY > now && clock < day + HALF_DAY;
  return isEvening || isOver ? clock + HALF_DAY : clock;
}

/** "At eight instead of six", said of six in the evening */
function inSameHalf(at: number | undefined, todo: Todo, { question, timeZone }: Request): number | undefined {
  if (at === undefined || todo.deadline_at === null || !isOldTime(todo, question.message.text, timeZone)) return at;
  const [old, hour] = [todo.deadline_at, at].map((each) => toWall(each, timeZone).getUTCHours()) as [number, number];
  return !HALF.test(question.message.text) && old - hour > 6 ? at + HALF_DAY : at;
}

/** "Do not repeat it" */
const ONLY_ONCE = /\b(?:don['’]t|not|n['’]t|stop) repeat(?:ing)?\b/i;

/** When a to-do is to be due. What is so already isn't meant: "at six rather than at seven", said of seven. */
function newDeadline(todo: Todo, { time, otherTimes = [], repeat }: Aim, request: Request): number | undefined {
  const { now, timeZone } = request;
  const told = [time, ...otherTimes].map((each) => inSameHalf(movedTo(todo, each, now, timeZone, repeat !== undefined), todo, request));
  return told.find((at) => at !== undefined && at > now && at !== todo.deadline_at) ?? told[0];
}

/** What an order changes of a to-do, or why it changes nothing. */
function readChange(todo: Todo, aim: Aim, request: Request): Deed['fields'] | string | undefined {
  const { becomes, name, repeat, isAll, isSkipped } = aim;
  const { wanted, now, timeZone } = request;
  if (ONLY_ONCE.test(wanted.sentence)) {
    return todo.recurrence ? { recurrence: '' } : `${nameOf(todo)} doesn’t repeat.`;
  }
  if (isSkipped && todo.deadline_at !== null) {
    return { deadline_at: nextDeadline(todo.deadline_at, todo.recurrence, Math.max(now, todo.deadline_at)) ?? null };
  }
  if (becomes === 'open' && isAll && !todo.completed) return 'I can only take back a tick. All else can be changed in the card.';
  if (becomes === 'open') return { completed: 0 };
  if (becomes === 'unflagged') return { flagged: 0 };
  if (becomes === 'flagged') return { flagged: 1 };
  const at = newDeadline(todo, aim, request);
  if (at !== undefined && at <= now) return `That time has passed already: ${describeMoment(at, now, timeZone)}. ${TELL_LATER}`;
  if (repeat?.recurrence) return { recurrence: repeat.recurrence, ...(at && { deadline_at: at }) };
  if (at !== undefined) return { deadline_at: at };
  return name ? { content: name } : undefined;
}

const IS_THERE = 'That is on your list already. Press “Yes” to move it, or tell me to add another one.';

/** "May" alone also says what is allowed. */
const IN_MONTH = new RegExp(`\\b(?:in|of|until|till|to) (${MONTHS.join('|')})\\b`, 'gi');

/**
 * Whether a number or a month is neither of the new time nor of the old one: "The insurance, Tuesday 9", where it would stay at ten, or
 * "To the first weekend of March", where it would go to February.
 */
function leavesTime({ content, deadline_at }: Todo, at: number, { time }: Aim, { text, timeZone }: Request): boolean {
  const walls = [at, deadline_at ?? at].map((moment) => toWall(moment, timeZone));
  const told = walls.flatMap((wall) => {
    const hour = wall.getUTCHours();
    return [hour, hour % 12, hour % 12 || 12, wall.getUTCMinutes(), wall.getUTCDate(), wall.getUTCMonth() + 1, wall.getUTCFullYear()];
  });
  const numbers = text.match(/\d+/g) ?? [];
  const months = [...text.matchAll(IN_MONTH)].map(([, month = '']) => MONTHS.indexOf(month.toLowerCase()));
  return (
    numbers.some((number) => !told.includes(Number(number)) && !`${content} ${time}`.includes(number)) ||
    months.some((month) => !walls.some((wall) => wall.getUTCMonth() === month))
  );
}

/** "Chimney sweep Thursday 10am" may name another visit than that of the 28th: nothing in it says that one moves. */
function mayBeNew({ content, deadline_at }: Todo, at: number, { text, timeZone }: Request): boolean {
  if (deadline_at === null || /\b(?:to|until|till)\b/i.test(text)) return false;
  const [before, after] = [deadline_at, at].map((moment) => dayOf(toWall(moment, timeZone)).getTime());
  const own = saidWords(content);
  return before !== after && saidWords(splitTime(text)?.rest ?? text).every((word) => own.includes(word));
}

/** "Cleaning the oven should come back every month": what was done already comes again, and what was done stays so. */
async function repeatDone(aim: Aim, request: Request, sources: Sources, reply: Reply): Promise<boolean> {
  const { recurrence } = aim.repeat ?? {};
  const [done, ...others] = recurrence ? findTodos(aim, request, sources, true).filter(({ completed }) => completed) : [];
  if (!recurrence || !done || others.length > 0) return false;
  const deadline_at = done.deadline_at === null ? null : nextDeadline(done.deadline_at, recurrence, request.now);
  const step = { name: 'create_todo', title: 'Adding to your to-dos' };
  const deed = { name: done.content, fields: { deadline_at, recurrence } };
  const { todo, answer } = await withStep(reply, step, () => carryOut(deed, request, sources));
  await showTodos([todo], request, reply);
  await reply.write(answer);
  return true;
}

/** "Move the invoice to Monday", "Make that 6 pm" */
export const changeTodos: Order = {
  takes: ({ want }) => want === 'change',
  carryOut: async (request, sources, reply) => {
    const { aim, kind } = request.wanted;
    // "Rename the launch meeting" is about no to-do.
    if (!aim || (aim.name && kind && kind !== 'to-do')) return false;
    const named = aim.name ? [] : findEach(aim, request, sources);
    const found = named.length > 1 ? named : findTodos(aim, request, sources, aim.becomes === 'open');
    const { wishes } = request.wanted;
    // "Remind me to buy bread at five instead of at four": what is said in other words is new.
    const words = wordsOf(wishes?.[0]?.thing ?? '');
    const isNamed = found.length > 0 && found.every(({ content }) => wordsIn(content, words, false).length === words.length);
    if (wishes && !isNamed) return takeTodos.carryOut({ ...request, wanted: { ...request.wanted, want: 'add' } }, sources, reply);
    if (found.length === 0 && (await repeatDone(aim, request, sources, reply))) return true;
    // "Sign up for the course, Friday at ten": what isn't on the list yet is new.
    if (found.length === 0) return request.wanted.isTold === true && !isForMachine(request.text) && takePlan(request, sources, reply);
    if (found.length > 1 && named.length < 2 && !aim.isAll) {
      await askWhich(found, request, sources, reply);
      return true;
    }
    if (found[0] && (await namesOther(found[0], request, sources))) {
      const perhaps = [{ ...readTask(request.text), isReminder: false }];
      const wanted = { want: 'tell', sentence: request.text, isNote: true, perhaps } as const;
      return offerTodo.carryOut({ ...request, wanted }, sources, reply);
    }
    const changes = found.map((todo) => {
      const change = readChange(todo, aim, request);
      return typeof change === 'object' ? { todo, deed: deedOf(todo, change) } : { todo, answer: change };
    });
    const deeds = changes.flatMap(({ deed }) => deed ?? []);
    const moved = changes.flatMap(({ todo, deed }) => (deed?.fields.deadline_at ? { todo, at: deed.fields.deadline_at } : []));
    const isNew = moved.some(({ todo, at }) => mayBeNew(todo, at, request));
    if (deeds.length > 0 && (mayBeOther(found, request) || isNew || moved.some(({ todo, at }) => leavesTime(todo, at, aim, request)))) {
      await askFirst(deeds, request, sources, reply, isNew ? IS_THERE : undefined);
      return true;
    }
    const answers: string[] = [];
    const changed = await withStep(reply, { name: 'change_todo', title: 'Changing your to-dos' }, () =>
      changes.map(({ todo, deed, answer }) => {
        const done = deed ? carryOut(deed, request, sources) : { todo, answer };
        if (done.answer) answers.push(done.answer);
        return done.todo;
      }),
    );
    await showTodos(changed, request, reply);
    if (answers.length === 0) {
      await askWhen(found, request, reply);
      answers.push('Tell me in the card when it is to be.');
    }
    await reply.write(answers.join('\n\n'));
    return true;
  },
};

/** What was removed can't come back, so a card asks first. Answers false where nothing fits. */
export async function askToRemove(aim: Aim, request: Request, sources: Sources, reply: Reply): Promise<boolean> {
  const { message } = request.question;
  const open = aim.isEvery ? [] : findTodos(aim, request, sources);
  const todos = aim.isEvery || open.length > 0 ? open : findTodos(aim, request, sources, true);
  const [todo, ...others] = todos;
  if (!todo && aim.isAll) {
    await reply.write(
      `I can’t remove all of them at once: tell me which ones. On your ${todosLink(request.account, sources)}, nothing has changed.`,
    );
    return true;
  }
  if (!todo) return false;
  const options = todos.slice(0, 20).map(({ id_str, content }) => ({ id: id_str, label: content }));
  const question = others.length > 0 ? 'Which of these shall I remove?' : 'Shall I remove this to-do?';
  await reply.add({
    cardId: `remove-${message.id}`,
    type: 'GenericCard',
    shell: { headline: question, ...(others.length === 0 && { subline: todo.content }) },
    ...(others.length > 0 && { form: { fields: [{ id: 'todo', label: question, mode: 'multi', required: true, options }] } }),
    cta: { buttons: [{ label: 'Remove', action: 'remove-todo' }] },
    todo: todo.id_str,
    chat: request.question.chat.id,
  });
  await reply.write(others.length > 0 ? 'Several fit. Choose in the card.' : `Press “Remove” in the card, and ${nameOf(todo)} is gone.`);
  return true;
}

/** Takes from the cards of a chat what is no longer there to be removed. */
const closeCards = (account: number, chat: number, sources: Sources): void =>
  changeCards(account, chat, sources, (card) => {
    const offered = offeredIn(card);
    const there = new Set(sources.todos.some(account, offered).map(({ id_str }) => id_str));
    return there.size < offered.length ? withoutGone(card, (id) => there.has(id)) : card;
  });

/** Removes what the user has agreed to in a chat, and says so. */
export function removeChosen(account: number, chat: number, chosen: readonly string[], sources: Sources): string {
  const { todos } = sources;
  const list = todosLink(account, sources);
  const gone = todos.some(account, chosen);
  for (const { id_str } of gone) todos.delete(account, id_str);
  closeCards(account, chat, sources);
  if (gone.length === 0) return `That is no longer on your ${list}.`;
  return `${listed(gone.map(nameOf))} ${gone.length === 1 ? 'is' : 'are'} off your ${list}.`;
}

export const removeQuestion: CardQuestion = {
  action: 'remove-todo',
  answer:
    ({ account, card, form }, sources) =>
    () => {
      const chosen = [form.todo ?? String(card.todo)].flat().map((choice) => (typeof choice === 'string' ? choice : choice.id));
      return removeChosen(account, Number(card.chat), chosen, sources);
    },
};

interface RemoveCard {
  readonly cta?: { readonly buttons?: readonly { readonly action: string }[] };
  readonly form?: { readonly fields: readonly { readonly options: readonly { readonly id: string; readonly label: string }[] }[] };
  readonly shell?: { readonly subline?: string };
  readonly todo?: string;
}

/** Such a card with what is still there; without any of it, nothing can be pressed any more. */
function withoutGone(card: Card, isThere: (id: string) => boolean): Card {
  const { shell, form } = card as RemoveCard;
  const [field] = form?.fields ?? [];
  const left = field?.options.filter(({ id }) => isThere(id)) ?? [];
  if (field && left.length > 0) return { ...card, form: { fields: [{ ...field, options: left }] } };
  const headline = field ? 'These to-dos are removed.' : 'This to-do is removed.';
  const subline = field ? field.options.map(({ label }) => label).join(', ') : shell?.subline;
  return { cardId: card.cardId, type: card.type, shell: { headline, subline } };
}

/** What such a card offers to remove. */
export function offeredIn(card: Card): readonly string[] {
  const { cta, form, todo } = card as RemoveCard;
  if (!cta?.buttons?.some(({ action }) => action === removeQuestion.action)) return [];
  return form?.fields[0]?.options.map(({ id }) => id) ?? [String(todo)];
}
