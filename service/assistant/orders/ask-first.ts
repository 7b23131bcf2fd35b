import { isDeepStrictEqual } from 'node:util';
import type { Todo } from '../../../common/server/api/tasks.ts';
import type { Card, Reply } from '../../chat/reply.ts';
import { describeMoment } from '../../language/wall-clock.ts';
import { inQuotes } from '../../language/write-markdown.ts';
import { inWords } from '../../todos/recurrence.ts';
import type { TodoChange } from '../../todos/todos.ts';
import { todosLink } from '../links.ts';
import type { Request, Sources } from '../searches/searches.ts';
import { type CardAnswer, type CardQuestion, changeCards, LAST_MESSAGES } from './card-questions.ts';

/** Orders that Zelu isn't sure to have understood: a card asks first, and until the user agrees, nothing changes. */

/** What an order comes down to: a new to-do, or what becomes of one that is there. */
export interface Deed {
  /** None where it is new. */
  readonly id?: string;
  /** What it is called before. */
  readonly name: string;
  readonly fields: Pick<TodoChange, 'content' | 'deadline_at' | 'recurrence' | 'completed' | 'flagged'>;
  /** What else is to be said when it is done. */
  readonly more?: string;
  /** "It comes just once": said before the user agrees, too. */
  readonly once?: string;
}

type At = Pick<Request, 'account' | 'now' | 'timeZone'>;

/** "Tomorrow, Thursday, January 14, at 9:00 am, weekly" */
function whenOf({ deadline_at, recurrence }: Deed['fields'], { now, timeZone }: At): string {
  const repeated = recurrence ? inWords(recurrence) : '';
  return [deadline_at ? describeMoment(deadline_at, now, timeZone) : '', repeated].filter(Boolean).join(', ');
}

function questionOf({ id, name, fields }: Deed, at: At): string {
  const thing = `“${name}”`;
  const when = whenOf(fields, at);
  if (!id) return `Put ${thing} on your list, ${when ? `with a reminder for ${when}` : 'without a time'}?`;
  if (fields.completed !== undefined) return `Is ${thing} ${fields.completed ? 'done' : 'still open'}?`;
  if (fields.content) return `Rename ${thing} to “${fields.content}”?`;
  if (fields.recurrence) return `Let ${thing} repeat: ${when}?`;
  return when ? `Move ${thing} to ${when}?` : `Shall I change ${thing}?`;
}

/** A headline ends behind its third line, which is this long in a narrow window. */
const LONGEST_HEADLINE = 140;

/** The user agrees to nothing that can't be read: what is too long for a headline stands below one. */
function asked(question: string): Readonly<Record<string, unknown>> {
  if (question.length <= LONGEST_HEADLINE) return { shell: { headline: question } };
  return {
    shell: { headline: 'Shall I do this?' },
    components: [{ category: 'preview', type: 'Text', props: { text: question }, fallbackText: question }],
  };
}

/** What has become of a to-do, as a sentence goes on after its name. */
function tellChange({ content = '', deadline_at, recurrence, completed, flagged }: Deed['fields'], { now, timeZone }: At): string {
  if (completed !== undefined) return completed ? 'is done' : 'is open again';
  if (flagged !== undefined) return flagged ? 'is flagged now' : 'is no longer flagged';
  if (recurrence !== undefined) return recurrence ? `repeats ${inWords(recurrence)} now` : 'no longer repeats';
  return deadline_at ? `is due ${describeMoment(deadline_at, now, timeZone)} now` : `is now ${inQuotes(content)}`;
}

/** Does it, and says so. What is on the list already doesn't come a second time, as it would when an answer is sent again. */
export function carryOut({ id, name, fields, more, once }: Deed, at: At, sources: Sources): { todo: Todo; answer: string } {
  const { todos } = sources;
  const { account, now, timeZone } = at;
  if (id) return { todo: todos.update(account, id, fields), answer: `${inQuotes(name)} ${tellChange(fields, at)}.` };
  const { deadline_at = null, recurrence = '' } = fields;
  const todo = findTwin(name, fields, account, sources) ?? todos.create(account, { content: name, deadline_at, recurrence });
  const reminder = deadline_at ? `, with a reminder for ${describeMoment(deadline_at, now, timeZone)}` : '';
  const again = recurrence ? ` It repeats ${inWords(recurrence)}.` : '';
  const answer = `${inQuotes(name)} is on your ${todosLink(account, sources)}${reminder}.${again}`;
  return { todo, answer: [answer, once, more].filter(Boolean).join(' ') };
}

/** The very same to-do, where it is on the list already. */
export const findTwin = (name: string, { deadline_at = null, recurrence = '' }: Deed['fields'], account: number, { todos }: Sources) =>
  todos.open(account).find((todo) => todo.content === name && todo.deadline_at === deadline_at && todo.recurrence === recurrence);

/** What a card asks about, as long as nobody has answered it. */
export const deedsOf = (card: Card): readonly Deed[] => (Array.isArray(card.deeds) ? card.deeds : []);

const AGREE = 'agree';
const DISAGREE = 'disagree';

/** The cards in the last messages of a chat whose questions nobody has answered yet. */
export const openQuestions = ({ question: { chat, message } }: Request, { chats }: Sources, lastMessages: number): readonly Card[] =>
  chats.messages
    .recent(chat, lastMessages, Number(message.id))
    .flatMap(({ role, cardsJson }) => (role === 'assistant' ? cardsJson.map((json): Card => JSON.parse(json)) : []))
    .filter((card) => deedsOf(card).length > 0);

/** The card that the last answer in a chat has asked with. */
export const lastQuestion = (request: Request, sources: Sources): Card | undefined => openQuestions(request, sources, 1)[0];

export async function askFirst(
  deeds: readonly Deed[],
  request: Request,
  sources: Sources,
  reply: Reply,
  question = 'Did I get that right? Press “Yes”, or say it once more.',
): Promise<void> {
  const said = [question, ...deeds.flatMap(({ once }) => once ?? [])].join(' ');
  const {
    question: { chat, message },
    timeZone,
    wanted,
  } = request;
  const { chats } = sources;
  const last = lastQuestion(request, sources);
  // Who says it once more means it.
  if (last && isDeepStrictEqual(deedsOf(last), deeds)) return answerCard(last, true, request, sources, reply);
  if (wanted.isNote) chats.messages.remember(message);
  await reply.add({
    cardId: `agree-${message.id}`,
    type: 'GenericCard',
    ...asked(deeds.map((deed) => questionOf(deed, request)).join(' ')),
    cta: {
      buttons: [
        { label: 'Yes', action: AGREE },
        { label: 'No', action: DISAGREE },
      ],
    },
    deeds,
    said,
    timeZone,
    chat: chat.id,
    // What the user has told is kept until it is a to-do.
    ...(wanted.isNote && { note: message.id }),
  });
  await reply.write(said);
}

/** Puts something without these buttons in the place of a card that is answered. */
const close = (asked: Card, answered: Pick<Card, 'type'> & Readonly<Record<string, unknown>>, account: number, sources: Sources): void =>
  changeCards(account, Number(asked.chat), sources, (card) => (card.cardId === asked.cardId ? { cardId: card.cardId, ...answered } : card));

/** It keeps its size: what is below would jump under the pointer. */
const closedAs = (label: string, { shell, components }: Card) => ({
  type: 'GenericCard',
  shell,
  components,
  cta: { buttons: [{ label, action: 'answered', variant: 'secondary', disabled: true }] },
});

/**
 * What stands beside a card, such as "I can put it on your list", only holds until it is answered. Answers whether other words have
 * taken its place.
 */
function sayBeside({ cardId, chat: id, said }: Card, words: string, account: number, { chats, conversations }: Sources): boolean {
  const chat = chats.find(account, Number(id));
  const holds = (json: string) => JSON.parse(json).cardId === cardId;
  if (!chat) return false;
  const message = chats.messages.recent(chat, LAST_MESSAGES).find(({ cardsJson }) => cardsJson.some(holds));
  if (!message?.text.includes(String(said))) return false;
  conversations.change(chat, { ...message, text: message.text.replace(String(said), () => words).trim() });
  return true;
}

export const TELL_LATER = 'Tell me a later one.';

/** Changes nothing of what was ticked off since the card has asked. */
function carryOutLate(deed: Deed, at: At, sources: Sources): ReturnType<typeof carryOut> {
  const [todo] = deed.id ? sources.todos.some(at.account, [deed.id]) : [];
  const isDone = todo?.completed && deed.fields.completed === undefined;
  return isDone ? { todo, answer: `${inQuotes(deed.name)} is done already.` } : carryOut(deed, at, sources);
}

/** Does what a card has asked about, and says so; or what keeps it from that. The card then shows the to-dos. */
function agreeTo(card: Card, { account, now }: Omit<At, 'timeZone'>, sources: Sources): string {
  const timeZone = String(card.timeZone ?? '');
  const deeds = deedsOf(card);
  const past = deeds.find(({ fields }) => fields.deadline_at && fields.deadline_at <= now)?.fields.deadline_at;
  if (past) return `That time has passed already: ${describeMoment(past, now, timeZone)}. ${TELL_LATER}`;
  const there = deeds.filter(({ id }) => !id || sources.todos.some(account, [id]).length > 0);
  if (there.length === 0) {
    close(card, closedAs('No longer on your list', card), account, sources);
    return `That is no longer on your ${todosLink(account, sources)}.`;
  }
  const done = there.map((deed) => carryOutLate(deed, { account, now, timeZone }, sources));
  close(card, { type: 'TodoCard', dataSource: { todo_id_strs: done.map(({ todo }) => todo.id_str) } }, account, sources);
  if (card.note) sources.chats.messages.forget(account, String(card.note));
  return done.map(({ answer }) => answer).join(' ');
}

function disagreeWith(card: Card, account: number, sources: Sources): string {
  close(card, closedAs('You said no', card), account, sources);
  return card.note ? 'All right, it stays a note.' : 'All right, nothing has changed.';
}

/** Takes what the user has said for an answer to a card: that is as good as its buttons. */
export async function answerCard(card: Card, isAgreed: boolean, request: At, sources: Sources, reply: Reply): Promise<void> {
  const { account } = request;
  const outcome = isAgreed ? agreeTo(card, request, sources) : disagreeWith(card, account, sources);
  sayBeside(card, '', account, sources);
  await reply.write(outcome);
}

/** What comes of a button is told where it was pressed. */
const answerBeside =
  (carryOut: (answer: CardAnswer, sources: Sources) => string): CardQuestion['answer'] =>
  (answer, sources) =>
  () => {
    const outcome = carryOut(answer, sources);
    return sayBeside(answer.card, outcome, answer.account, sources) ? undefined : outcome;
  };

export const agreeQuestion: CardQuestion = {
  action: AGREE,
  answer: answerBeside(({ account, card, now }, sources) => agreeTo(card, { account, now }, sources)),
};

export const disagreeQuestion: CardQuestion = {
  action: DISAGREE,
  answer: answerBeside(({ account, card }, sources) => disagreeWith(card, account, sources)),
};
