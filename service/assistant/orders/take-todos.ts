import type { Todo } from '../../../common/server/api/tasks.ts';
import { isQuestion } from '../../language/language.ts';
import { readMoment, splitTime } from '../../language/moments.ts';
import { describeMoment } from '../../language/wall-clock.ts';
import { capitalized } from '../../language/wording.ts';
import { inQuotes, plain } from '../../language/write-markdown.ts';
import type { Order } from '../abilities.ts';
import { TODOS_LINK } from '../links.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import { showTodos } from '../todo-card.ts';
import { askWhen } from './ask-when.ts';
import { readPlan } from './read-plans.ts';
import { nameTask, POINTING, readWishes, type Wish } from './read-wishes.ts';
import { asReminder } from './refuse.ts';
import { findSame } from './which-todo.ts';

const LAST_MESSAGES = 10;

/** What is to be done, in the user's words. "This" is what the message quotes, else what the user told just before. */
function nameThing(own: string, { question: { chat, message } }: Request, { chats }: Sources): string {
  const isPointing = own !== '' && POINTING.test(own);
  if (own && !isPointing) return own;
  const quoted = message.refer?.quotedText;
  if (quoted || !isPointing) return nameTask(quoted ?? '');
  const told = chats.messages.recent(chat, LAST_MESSAGES, Number(message.id)).find(({ role }) => role === 'user')?.text ?? '';
  return isQuestion(told) || readWishes(told).wishes.length > 0 ? '' : nameTask(told);
}

const cannotRepeat = (words: string) =>
  `It comes just once: to-dos can repeat daily, weekly, monthly or yearly, but not “${plain(words)}”.`;

interface Done {
  readonly answer: string;
  /** None where nothing came of the wish. */
  readonly todo?: Todo;
}

export function carryOutWish({ thing, time = '', repeat, more, isReminder, isPlan }: Wish, request: Request, sources: Sources): Done {
  const { account, now, timeZone } = request;
  const when = readMoment(time, now, timeZone) ?? (repeat && readMoment(`${time} tomorrow`, now, timeZone));
  const recurrence = repeat?.recurrence ?? '';
  const named = nameThing(thing, request, sources);
  if (!named) {
    const question = isReminder ? 'Of what shall I remind you, and when? ' : '';
    return {
      answer: `${question}Tell me what, such as “${isReminder ? 'Remind me to call Anna tomorrow at 10' : 'Add milk to my to-dos'}”.`,
    };
  }

  const content = more ? `${named}. ${more}` : named;
  const deadline_at = when?.at ?? null;
  const isSame = (todo: Todo) => todo.content === content && todo.deadline_at === deadline_at && todo.recurrence === recurrence;
  // A message that is sent again after a failure must not leave a second one.
  const old = sources.todos.open(account).find(isSame);
  if (!old && when && when.at <= Date.now() / 1000) {
    const past = describeMoment(when.at, now, timeZone);
    return { answer: `That time has passed already: ${past}. Ask me again with a later one for ${inQuotes(named)}.` };
  }
  const planned = isPlan && when && !repeat && !old ? findSame(named, account, sources) : undefined;
  if (planned && when) {
    const todo = sources.todos.update(account, planned.id_str, { deadline_at: when.at });
    return { todo, answer: `${inQuotes(planned.content)} is due ${describeMoment(when.at, now, timeZone)} now.` };
  }
  const todo = old ?? sources.todos.create(account, { content, deadline_at, recurrence });
  if (!when) {
    const silence = isReminder ? ' You named no time, so tell me in the card when to remind you.' : '';
    return { todo, answer: `${inQuotes(content)} is on your ${TODOS_LINK}.${silence}` };
  }
  const moment = describeMoment(when.at, now, timeZone);
  const again = recurrence ? ` It repeats ${recurrence}.` : repeat ? ` ${cannotRepeat(repeat.words)}` : '';
  return { todo, answer: `${inQuotes(content)} is on your ${TODOS_LINK}, with a reminder for ${moment}.${again}` };
}

/** "Add buying stamps" puts "Buy stamps" on the list. */
async function withPlainVerb(wish: Wish, { reader }: Sources): Promise<Wish> {
  const gerund = /^\p{L}{2,}ing(?= \p{L})/u.exec(wish.thing)?.[0];
  if (!gerund) return wish;
  const verb = (await reader.read([`I am ${wish.thing.toLowerCase()}`]))[0]?.find(({ text }) => text === gerund.toLowerCase());
  return verb?.kind === 'VERB' && verb.base !== verb.text ? { ...wish, thing: capitalized(wish.thing.replace(gerund, verb.base)) } : wish;
}

/** "Remind me to call Anna tomorrow at 10", "Add milk to my to-dos" */
export const takeTodos: Order = {
  takes: ({ want }, text) => want === 'add' || (want === 'tell' && splitTime(text) !== undefined),
  carryOut: async (request, sources, reply) => {
    const { want, wishes: ordered = [] } = request.wanted;
    const plan = want === 'tell' ? await readPlan(request.text, sources.reader) : undefined;
    const wishes = await Promise.all((plan ? [plan] : ordered).map((wish) => withPlainVerb(wish, sources)));
    if (wishes.length === 0) return false;
    const done = await withStep(reply, { name: 'create_todo', title: 'Adding to your to-dos' }, () =>
      wishes.map((wish) => carryOutWish(wish, request, sources)),
    );
    const others = await showTodos(
      done.flatMap(({ todo }) => todo ?? []),
      request,
      reply,
    );
    const timeless = done.flatMap(({ todo }) => (todo?.deadline_at === null ? todo : []));
    if (timeless.length > 0) await askWhen(timeless, request, reply);
    await reply.write([...done.map(({ answer }) => answer), others].filter(Boolean).join('\n\n'));
    return true;
  },
};

/** "Buy milk", where the user writes to their to-dos. Elsewhere, they may want Zelu to buy it. */
export const takeErrands: Order = {
  takes: ({ want, sentence }) => want === 'do' && asReminder(sentence) !== undefined,
  carryOut: async (request, sources, reply) => {
    const { account, question, wanted } = request;
    const sentence = asReminder(wanted.sentence);
    if (!sentence || question.chat.routine_id !== sources.routines.forTodos(account).id) return false;
    return takeTodos.carryOut({ ...request, wanted: { ...wanted, ...readWishes(sentence) } }, sources, reply);
  },
};
