import type { Todo } from '../../common/server/api/tasks.ts';
import { isQuestion, POLITELY, sentencesOf } from '../language/language.ts';
import { describeMoment } from '../language/wall-clock.ts';
import { readWhen } from '../language/when.ts';
import { capitalized } from '../language/wording.ts';
import { plain } from '../language/write-markdown.ts';
import type { Order, Request, Sources } from './abilities.ts';
import { askWhen } from './ask-when.ts';
import { TODOS_LINK } from './links.ts';
import { withStep } from './steps.ts';
import { showTodos } from './todo-card.ts';

const LIST =
  '(?:(?:my|the|meine[rn]?|die) )?(?:to-?dos?(?: list)?|to do list|tasks?(?: list)?|(?:shopping |einkaufs)?liste?|aufgaben(?:liste)?)';
const REMIND = [
  // "Remind me what Anna said" is a question.
  new RegExp(
    `${POLITELY}(?:remind me|don['’]t let me forget|(?:set|create|add|make)(?: me)? a reminder|erinnere? mich|mich (?:bitte )?(?=.*\\berinnern\\b))(?!\\s+(?:of |again )?(?:wh(?:at|en|ere|o|y|ich)|how)\\b)(?<task>.*)$`,
    'isu',
  ),
];
const ADD = [
  new RegExp(
    `${POLITELY}(?:add|put|setze?|schreibe?|pack)\\s+(?<task>.+?)\\s+(?:to|on|onto|in|auf|zu) ${LIST}(?![\\p{L}\\p{N}])(?<more>.*)$`,
    'isu',
  ),
  new RegExp(
    `${POLITELY}(?:(?:add|create|make|new|neue)\\s+)(?:an? )?(?:new )?(?:to-?do|task|aufgabe)(?![\\p{L}\\p{N}])(?<task>.*)$`,
    'isu',
  ),
  /^to-?do:(?<task>.+)$/isu,
];

/** One order, with the sentences that follow it: they belong to what is to be done. */
interface Wish {
  /** With what says when. */
  readonly task: string;
  readonly more: string;
  /** Whether the user counts on being told in time. */
  readonly isReminder: boolean;
}

/** Nobody gives a longer one. With a pasted text, the patterns would take minutes, in which the service answers nobody. */
export const LONGEST_ORDER = 2000;

function readWish(sentence: string): Wish | undefined {
  if (sentence.length > LONGEST_ORDER) return undefined;
  // Nor do they bear a long row of blanks.
  const line = sentence.replace(/\s+/g, ' ');
  const read = (patterns: readonly RegExp[]) => patterns.map((pattern) => pattern.exec(line)?.groups).find(Boolean);
  const reminder = read(REMIND);
  const groups = reminder ?? read(ADD);
  return groups && { task: `${groups.more ?? ''} ${groups.task}`.trim(), more: '', isReminder: reminder !== undefined };
}

/** The orders in a text, and the sentences before them. */
export function readWishes(text: string): { wishes: readonly Wish[]; before: readonly string[] } {
  const wishes: Wish[] = [];
  const before: string[] = [];
  for (const sentence of sentencesOf(text)) {
    const wish = readWish(sentence);
    const last = wishes.at(-1);
    if (wish) wishes.push(wish);
    else if (!last) before.push(sentence);
    else if (!isQuestion(sentence)) wishes[wishes.length - 1] = { ...last, more: `${last.more} ${sentence}`.trim() };
  }
  return { wishes, before };
}

const LEADING = /^(?:[\s,.:;!-]|(?:to|that|about|of|for|daran|dass|an(?: (?:den|die|das|dem))?|zu)(?![\p{L}\p{N}]))+/iu;
const TRAILING = /(?:[\s,;]|(?<!\p{L})(?:please|bitte|daran|erinnern)(?=[\s,.!?]*$)|[.!?]+$)+$/iu;
const LAST_MESSAGES = 10;
const POINTING = /^(?:this|that|it|these|those|das|dies|diese[sn]?)$/i;
/** What asks for more than one reminder, with what says when the first one is. */
const REPEATED: readonly (readonly [pattern: RegExp, first: string])[] = [
  [/\b(?:every|each|jeden?) (?=(?:mon|tues|wednes|thurs|fri|satur|sun)day|(?:mon|diens|donners|frei|sams|sonn)tag|mittwoch)/i, 'on '],
  [/\b(?:every|each) (?=morning|afternoon|evening|night)/i, 'in the '],
  [
    /\b(?:(?:every|each|jeden?) (?:day|week|month|year|tag|woche|monat|jahr)|daily|weekly|monthly|yearly|täglich|wöchentlich|monatlich)\b/i,
    '',
  ],
];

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

interface Done {
  readonly answer: string;
  /** None where nothing came of the wish. */
  readonly todo?: Todo;
}

export function carryOutWish({ task, more, isReminder }: Wish, request: Request, sources: Sources): Done {
  const { account, now, timeZone } = request;
  const repeated = REPEATED.find(([pattern]) => pattern.test(task));
  const first = repeated ? task.replace(...repeated) : task;
  const when = readWhen(first, now, timeZone);
  const named = nameTask(tidy(when?.rest ?? first), request, sources);
  if (!named) {
    return { answer: `Tell me what, such as “${isReminder ? 'Remind me to call Anna tomorrow at 10' : 'Add milk to my to-dos'}”.` };
  }

  const content = more ? `${named}. ${more}` : named;
  const deadline_at = when?.at ?? null;
  const isSame = (todo: Todo) => todo.content === content && todo.deadline_at === deadline_at;
  // A message that is sent again after a failure must not leave a second one.
  const old = sources.todos.open(account).find(isSame);
  if (!old && when && when.at <= Date.now() / 1000) {
    const past = describeMoment(when.at, now, timeZone);
    return { answer: `That time has passed already: ${past}. Ask me again with a later one for “${plain(named)}”.` };
  }
  const todo = old ?? sources.todos.create(account, { content, deadline_at });
  if (!when) {
    const silence = isReminder ? ' You named no time, so tell me in the card when to remind you.' : '';
    return { todo, answer: `“${plain(content)}” is on your ${TODOS_LINK}.${silence}` };
  }
  const once = repeated ? ' It comes just once, unless you edit it and choose “Repeat”.' : '';
  const moment = describeMoment(when.at, now, timeZone);
  return { todo, answer: `“${plain(content)}” is on your ${TODOS_LINK}, with a reminder for ${moment}.${once}` };
}

/** "Remind me to call Anna tomorrow at 10", "Add milk to my to-dos" */
export const takeTodos: Order = {
  isMeant: (text) => readWishes(text).wishes.length > 0,
  carryOut: async (request, sources, reply) => {
    const { wishes } = readWishes(request.text);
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
