import type { Todo } from '../../../common/server/api/tasks.ts';
import { isQuestion } from '../../language/language.ts';
import { readMoment, readRepeat, readShift } from '../../language/moments.ts';
import { describeMoment } from '../../language/wall-clock.ts';
import { capitalized } from '../../language/wording.ts';
import { inQuotes, plain } from '../../language/write-markdown.ts';
import type { Order } from '../abilities.ts';
import { TODOS_LINK } from '../links.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import { showTodos } from '../todo-card.ts';
import { askWhen } from './ask-when.ts';
import { readWishes, type Wish } from './read-wishes.ts';
import { asReminder } from './refuse.ts';

const LEADING =
  /^(?:[\s,.:;!-]|(?:that )?i (?:have to|need to|must|should)(?!\p{L})|(?:(?:about|of|for) the|to|that|about|of|for|daran|dass|an (?:den|die|das|dem)|zu)(?![\p{L}\p{N}]))+/iu;
const TRAILING = /(?:[\s,;]|, due$|(?<!\p{L})(?:please|bitte|daran|erinnern)(?=[\s,.!?]*$)|[.!?]+$)+$/iu;
const LAST_MESSAGES = 10;
const POINTING = /^(?:this|that|it|these|those|das|dies|diese[sn]?)$/i;
function tidy(task: string): string {
  const text = task
    .replace(LEADING, '')
    .replace(TRAILING, '')
    .replace(/^["“„](.*)["”“]$/su, '$1')
    .trim();
  return capitalized(text);
}

/** What is to be done, in the user's words. "This" is what the message quotes, else what the user told just before. */
function nameTask(own: string, { question: { chat, message } }: Request, { chats }: Sources): string {
  const isPointing = POINTING.test(own);
  if (own && !isPointing) return own;
  const quoted = message.refer?.quotedText;
  if (quoted || !isPointing) return tidy(quoted ?? '');
  const told = chats.messages.recent(chat, LAST_MESSAGES, Number(message.id)).find(({ role }) => role === 'user')?.text ?? '';
  return isQuestion(told) || readWishes(told).wishes.length > 0 ? '' : tidy(told);
}

const cannotRepeat = (words: string) =>
  `It comes just once: to-dos can repeat daily, weekly, monthly or yearly, but not “${plain(words)}”.`;

interface Done {
  readonly answer: string;
  /** None where nothing came of the wish. */
  readonly todo?: Todo;
}

export function carryOutWish({ task, more, isReminder, ahead }: Wish, request: Request, sources: Sources): Done {
  const { account, now, timeZone } = request;
  const repeat = readRepeat(task);
  const first = repeat?.first ?? task;
  const read = readMoment(first, now, timeZone) ?? (repeat && readMoment(`${first} tomorrow`, now, timeZone));
  const when = read && { ...read, at: (ahead && readShift(ahead.replace(/before|in advance/i, 'earlier'), read.at, timeZone)) || read.at };
  const recurrence = repeat?.recurrence ?? '';
  const named = nameTask(tidy(when?.rest ?? first), request, sources);
  if (!named) {
    return { answer: `Tell me what, such as “${isReminder ? 'Remind me to call Anna tomorrow at 10' : 'Add milk to my to-dos'}”.` };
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
  const gerund = /^(?:(?:about|of|for|on|by|at|in) (?:[\p{L}\d:]+ ){0,3}?)?(?<verb>\p{L}{2,}ing) (?=\p{L})/iu.exec(wish.task)?.groups?.verb;
  if (!gerund) return wish;
  const [word] = (await reader.read([`I am ${wish.task}`]))[0]?.filter(({ text }) => text === gerund) ?? [];
  return word?.kind === 'VERB' && word.base !== gerund ? { ...wish, task: wish.task.replace(gerund, word.base) } : wish;
}

/** "Remind me to call Anna tomorrow at 10", "Add milk to my to-dos" */
export const takeTodos: Order = {
  takes: ({ want }) => want === 'add',
  carryOut: async (request, sources, reply) => {
    const wishes = await Promise.all(readWishes(request.wanted.sentence).wishes.map((wish) => withPlainVerb(wish, sources)));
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
  // "Call the bank tomorrow" could also give something another name.
  takes: ({ want, isTold, sentence }) => (want === 'do' || want === 'change') && !isTold && asReminder(sentence) !== undefined,
  carryOut: async (request, sources, reply) => {
    const { account, question, wanted } = request;
    const sentence = asReminder(wanted.sentence);
    if (!sentence || question.chat.routine_id !== sources.routines.forTodos(account).id) return false;
    return takeTodos.carryOut({ ...request, wanted: { ...wanted, sentence } }, sources, reply);
  },
};
