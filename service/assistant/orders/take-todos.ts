import type { Todo } from '../../../common/server/api/tasks.ts';
import type { Reply } from '../../chat/reply.ts';
import { isQuestion, sentencesOf, wordsOf } from '../../language/language.ts';
import { readMoment, splitTime } from '../../language/moments.ts';
import { saidWords } from '../../language/phrases.ts';
import { describeMoment } from '../../language/wall-clock.ts';
import { capitalized, shorten } from '../../language/wording.ts';
import { inQuotes, plain } from '../../language/write-markdown.ts';
import { firstDeadline } from '../../todos/recurrence.ts';
import type { Order } from '../abilities.ts';
import { withClearName } from '../new-todos/in-own-words.ts';
import { saysNothingAlone, withLearned } from '../new-todos/read-new-todo.ts';
import { DETERMINERS } from '../own-plans.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { withStep } from '../show-step.ts';
import { isSure } from '../sure-of-orders/how-sure.ts';
import { showTodos } from '../todo-card.ts';
import { askFirst, carryOut, type Deed, findTwin } from './ask-first.ts';
import { askWhen } from './ask-when.ts';
import { whatCannot } from './beyond.ts';
import { withKnownDay } from './known-days.ts';
import { withNamedThing } from './name-things.ts';
import { isDuty, readPlan } from './read-plans.ts';
import { nameTask, POINTING, readWishes, type Wish } from './read-wishes.ts';
import { asReminder } from './refuse.ts';
import { isTold } from './wanted-again.ts';
import { findSame } from './which-todo.ts';

const LAST_MESSAGES = 10;

/** Asked where a reminder is for something whose time nobody has told. */
export const WHEN_IS_THAT = 'I don’t know when that is: at what time?';

const LONGEST_PASTED = 200;

/** What is to be done, in the user's words. "This" is what the message quotes or holds, else what the user told just before. */
function nameThing(own: string, { pasted, question: { chat, message } }: Request, { chats }: Sources): string {
  const isPointing = own !== '' && POINTING.test(own);
  const held = pasted && shorten(pasted.text.replace(/\s+/g, ' '), LONGEST_PASTED);
  // "Answer this", with a mail below it
  const isHeld = pasted?.isIntroduced || /\b(?:this|that|these|it|him|her|them)$/i.test(own);
  if (own && !isPointing) return held && isHeld ? `${own}: ${held}` : own;
  const quoted = message.refer?.quotedText || held;
  if (quoted || !isPointing) return nameTask(quoted ?? '');
  const told = chats.messages.recent(chat, LAST_MESSAGES, Number(message.id)).find(({ role }) => role === 'user')?.text ?? '';
  return isQuestion(told) || readWishes(told).wishes.length > 0 ? '' : nameTask(told);
}

const cannotRepeat = (words: string) => `It comes just once, as a to-do can’t repeat “${plain(words)}”.`;

/** What comes of a wish, or why nothing does. */
type Planned = { readonly deed: Deed } | { readonly deed?: undefined; readonly answer: string };

function planWish({ thing, time = '', repeat, isReminder, isPlan }: Wish, request: Request, sources: Sources): Planned {
  const { account, now, timeZone } = request;
  const isRepeated = repeat !== undefined;
  const read = readMoment(time, now, timeZone, isRepeated) ?? (repeat && readMoment(`${time} tomorrow`, now, timeZone, isRepeated));
  const recurrence = repeat?.recurrence ?? '';
  const when = read && { ...read, at: firstDeadline(read.at, recurrence) };
  const name = nameThing(thing, request, sources);
  if (!name) {
    const question = isReminder ? 'Of what shall I remind you, and when? ' : '';
    return {
      answer: `${question}Tell me what, such as “${isReminder ? 'Remind me to call Anna tomorrow at 10' : 'Add milk to my to-dos'}”.`,
    };
  }

  const fields = { deadline_at: when?.at ?? null, recurrence };
  // A message that is sent again after a failure must not leave a second one.
  const isThere = findTwin(name, fields, account, sources) !== undefined;
  if (!isThere && when && when.at <= Date.now() / 1000) {
    const past = describeMoment(when.at, now, timeZone);
    return { answer: `That time has passed already: ${past}. Ask me again with a later one for ${inQuotes(name)}.` };
  }
  const planned = isPlan && when && !repeat && !isThere ? findSame(name, account, sources) : undefined;
  if (planned) return { deed: { id: planned.id_str, name: planned.content, fields: { deadline_at: fields.deadline_at } } };
  const silence = isReminder && !when ? 'You named no time, so tell me in the card when to remind you.' : '';
  const once = when && repeat && !recurrence ? cannotRepeat(repeat.words) : '';
  // Who says "Phone the pharmacy every Tuesday" may think that it will be done for them.
  const cannot = isPlan && when && recurrence ? whatCannot(name) : undefined;
  const own = cannot ? `I can’t ${cannot}, so I’ll only remind you.` : '';
  return { deed: { name, fields, more: [silence, own].filter(Boolean).join(' '), ...(once && { once }) } };
}

interface Done {
  readonly answer: string;
  /** None where nothing came of the wish. */
  readonly todo?: Todo;
}

export function carryOutWish(wish: Wish, request: Request, sources: Sources): Done {
  const planned = planWish(wish, request, sources);
  return planned.deed ? carryOut(planned.deed, request, sources) : planned;
}

/** "Washing powder" is a thing, and so is most of what such a word stands before without an article. */
const GERUND =
  /^(?:(?:buy|gett|order|call|book|ask|send|bring|fetch|find)ing(?= \p{L})|\p{L}{2,}ing(?= (?:(?:up )?for )?(?:the|an?|my|our|his|her|their|some|\p{Lu}\p{L}+)(?!\p{L})))/u;

/** "Add buying stamps" puts "Buy stamps" on the list. */
async function withPlainVerb(wish: Wish, { reader }: Sources): Promise<Wish> {
  const gerund = GERUND.exec(wish.thing.replace(/^\p{Lu}/u, (letter) => letter.toLowerCase()))?.[0];
  if (!gerund) return wish;
  const verb = (await reader.read([`I am ${wish.thing.toLowerCase()}`]))[0]?.find(({ text }) => text === gerund);
  return verb?.kind === 'VERB' && verb.base !== verb.text
    ? { ...wish, thing: capitalized(verb.base + wish.thing.slice(gerund.length)) }
    : wish;
}

/** "Fetch the canoe, the boathouse shuts early", "…, Nora's on late shift": why is no part of it, but "the one that Ben likes" is. */
async function withoutWhy(wish: Wish, { reader }: Sources): Promise<Wish> {
  const [, thing = '', why = ''] =
    /^(.+?), ((?!the (?:one|kind|same)s?\b)(?:the|my|our|an?|his|her|their|\p{L}+['’]s) [^,]+)$/iu.exec(wish.thing) ?? [];
  return why && isTold((await reader.read([why]))[0] ?? []) ? { ...wish, thing } : wish;
}

/** "The form has to be signed", "the roses need to be cut back" */
const TO_BE_DONE =
  /^(?<what>(?!(?:i|we|he|she|they|this|that)\b).+?) (?:(?:has|have|needs?|ought) to|must|should) be (?<deed>\p{L}+)(?<more>(?<particle>(?: (?:in|out|up|off|back|down|away)(?=$| (?:to|by|on|for|before)\b))?).*)$/iu;

/** "The form has to be handed in" is "Hand in the form". */
async function withoutPassive(wish: Wish, { reader }: Sources): Promise<Wish> {
  const { what = '', deed = '', particle = '', more = '' } = TO_BE_DONE.exec(wish.thing)?.groups ?? {};
  const verb = deed ? (await reader.read([`It has to be ${deed}`]))[0]?.at(-1) : undefined;
  if (verb?.kind !== 'VERB') return wish;
  const thing = /^it$/i.test(what) || DETERMINERS.has(saidWords(what)[0] ?? '') ? what.charAt(0).toLowerCase() + what.slice(1) : what;
  return { ...wish, thing: capitalized(`${verb.base}${particle} ${thing}${more.slice(particle.length)}`) };
}

const LONGEST_TOLD = 120;

/** "Move it" says on the day what it is: "I've left the car outside the hall: move it". */
async function withWhatWasTold(wish: Wish): Promise<Wish> {
  const [told = ''] = sentencesOf(wish.told ?? '')
    .filter((sentence) => !isQuestion(sentence))
    .slice(-1);
  const said = (splitTime(told)?.rest ?? told).replace(/[\s,;:.!-]+(?:(?:so|and|but)\W*)?$/i, '');
  if (!saysNothingAlone(wish) || !said || said.length > LONGEST_TOLD || wordsOf(said).length === 0) return wish;
  return { ...wish, thing: capitalized(`${said}: ${wish.thing.charAt(0).toLowerCase()}${wish.thing.slice(1)}`) };
}

const MENDED = [withoutWhy, withPlainVerb, withoutPassive, withNamedThing, withWhatWasTold];
const asOnList = (wish: Wish, sources: Sources): Promise<Wish> =>
  MENDED.reduce(async (before, mend) => mend(await before, sources), Promise.resolve(wish));

/** As the list names them, or with all that was said where nobody can tell what they are called. */
async function namedClearly(wishes: readonly Wish[], text: string, isUnsure: boolean, sources: Sources): Promise<Wish[]> {
  const onList = await Promise.all(wishes.map((wish) => asOnList(wish, sources)));
  const [wish, ...others] = wishes;
  const [named] = onList;
  return wish && named && others.length === 0 ? [await withClearName(wish, named, text, isUnsure, sources.reader)] : onList;
}

async function take(ordered: readonly Wish[], request: Request, sources: Sources, reply: Reply, text = request.text): Promise<boolean> {
  const read = ordered.length > 0 ? await withLearned(ordered, text, sources.reader) : [];
  if (read.length === 0) return false;
  // "Add milk and remind me to water the plants" is plainly two orders.
  const isPlainlyMany = ordered.length > 1 && read === ordered;
  const isUnsure = !isPlainlyMany && !(await isSure(read, text, sources.reader));
  const wishes = await namedClearly(read, text, isUnsure, sources);
  const [unknown] = wishes.filter(({ event, thing }) => event && thing);
  if (unknown) {
    await reply.write(`${WHEN_IS_THAT} Tell me a time, and I’ll remind you of ${inQuotes(unknown.thing)}.`);
    return true;
  }
  const deeds = isUnsure ? wishes.flatMap((wish) => planWish(wish, request, sources).deed ?? []) : [];
  if (deeds.length > 0) {
    await askFirst(deeds, request, sources, reply);
    return true;
  }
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
}

/** "I have to pack tonight": what nobody orders, but is to be done. */
export async function takePlan(request: Request, sources: Sources, reply: Reply): Promise<boolean> {
  const text = withKnownDay(request.text, request, sources) ?? request.text;
  const plan = await readPlan(text, sources.reader);
  return plan !== undefined && take([plan], request, sources, reply, text);
}

/** "The day before Anna's birthday, remind me to order flowers", where the user has told when that is. */
function takeWishes(request: Request, sources: Sources, reply: Reply): Promise<boolean> {
  const known = withKnownDay(request.text, request, sources);
  const wishes = known ? readWishes(known).wishes : [];
  return wishes.length > 0 ? take(wishes, request, sources, reply, known) : take(request.wanted.wishes ?? [], request, sources, reply);
}

/** "Check out of the hotel on Sunday at eleven" sounds like an order for the list. Where nothing fits there, it is to be done itself. */
export async function takeTimed(request: Request, sources: Sources, reply: Reply): Promise<boolean> {
  const { sentence, kind, isTold } = request.wanted;
  const { hasDay, hasClock } = readMoment(sentence, 0, 'UTC') ?? {};
  return !isTold && !kind && hasDay === true && hasClock === true && takePlan(request, sources, reply);
}

/** "Remind me to call Anna tomorrow at 10", "Add milk to my to-dos" */
export const takeTodos: Order = {
  takes: ({ want, isNothingNew }, text) =>
    !isNothingNew && (want === 'add' || want === 'tell' || (want === 'chat' && sentencesOf(text).some((sentence) => isDuty(sentence)))),
  carryOut: (request, sources, reply) =>
    request.wanted.want === 'add' ? takeWishes(request, sources, reply) : takePlan(request, sources, reply),
};

/** "Buy milk", where the user writes to their to-dos. Elsewhere, they may want Zelu to buy it. */
export const takeErrands: Order = {
  takes: ({ want, sentence }) => want === 'do' && asReminder(sentence) !== undefined,
  carryOut: async (request, sources, reply) => {
    const { account, question, wanted } = request;
    const sentence = asReminder(wanted.sentence);
    if (!sentence || question.chat.routine_id !== sources.routines.forTodos(account).id) return false;
    return take(readWishes(sentence).wishes, request, sources, reply);
  },
};

/** "Get sugar and flour": the user may want it on the list, or done by somebody else. */
export const offerTodo: Order = {
  takes: ({ perhaps }) => perhaps !== undefined,
  carryOut: async (request, sources, reply) => {
    const wishes = await namedClearly(request.wanted.perhaps ?? [], request.text, true, sources);
    const deeds = wishes.flatMap((wish) => planWish(wish, request, sources).deed ?? []);
    if (deeds.length === 0) return false;
    const { want, isNote } = request.wanted;
    const said = want === 'do' ? 'I can’t do that for you, but' : isNote ? 'I’ve noted it, and' : 'If you like,';
    await askFirst(deeds, request, sources, reply, `${said} I can put it on your list.`);
    return true;
  },
};
