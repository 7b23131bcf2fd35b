import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { createAssistant } from '../../../service/assistant/assistant.ts';
import { CardForms } from '../../../service/chat/card-forms.ts';
import type { Chat } from '../../../service/chat/chats.ts';
import type { Card, Reply } from '../../../service/chat/reply.ts';
import { ServiceContext } from '../../../service/context.ts';
import { toWall } from '../../../service/language/wall-clock.ts';
import { ALL_SENTENCES } from './all-sentences.ts';
import type { Everyday } from './everyday.ts';
import { loadWorld, ZONE } from './load-world.ts';
import { NOT_YET_RIGHT } from './not-yet-right.ts';

/** What people say to an assistant in the course of a week, and whether it answers as a good colleague would. */

let directory: string;
let context: ServiceContext;
let account: number;

beforeAll(async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  directory = mkdtempSync(join(tmpdir(), 'zelu-everyday-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email'));
  await loadWorld(context, account);
}, 60_000);
afterAll(() => {
  vi.useRealTimers();
  context.close();
  rmSync(directory, { recursive: true });
});

/** What the user reads on a card. */
function readCard(card: Card): string {
  const { todo_id_strs = [] } = (card.dataSource ?? {}) as { todo_id_strs?: string[] };
  const todos = context.todos.some(account, todo_id_strs).map(({ content }) => content);
  return [...todos, JSON.stringify(card)].join('\n');
}

interface Said {
  readonly answer: string;
  readonly isNote: boolean;
}

async function say(chat: Chat, text: string): Promise<Said> {
  const { chats, store } = context;
  const message = chats.messages.add(chat, { role: 'user', text });
  const parts: string[] = [];
  const cards: Card[] = [];
  const reply: Reply = {
    signal: new AbortController().signal,
    write: async (part) => void parts.push(part),
    show: async () => {},
    add: async (card) => void cards.push(card),
    addBelow: (card) => void cards.push(card),
  };
  await createAssistant(context).answer({ chat, message, hiddenText: '', timezone: ZONE }, reply);
  const read = [parts.join(''), ...cards.map(readCard)].join('\n');
  chats.messages.add(chat, { role: 'assistant', text: parts.join(''), cardsJson: cards.map((card) => JSON.stringify(card)) });
  for (const card of cards) await confirm(chat, card);
  const isNote = store.prepare('SELECT is_note FROM chat_message WHERE id = ?').pluck().get(message.id) === 1;
  return { answer: read, isNote };
}

/** Presses the button of a card that asks before something is removed, with the first thing that it offers. */
async function confirm(chat: Chat, { cardId, cta, form }: Card): Promise<void> {
  const { buttons = [] } = (cta ?? {}) as { buttons?: { action: string }[] };
  const button = buttons.find(({ action }) => /^(?:remove|forget)/.test(action))?.action;
  if (!button) return;
  const { fields = [] } = (form ?? {}) as { fields?: { id: string; options: { id: string }[] }[] };
  const answers = Object.fromEntries(fields.map(({ id, options }) => [id, options[0]?.id ?? '']));
  await new CardForms(context).answer(account, { chat_id: chat.id, card_id: cardId, button, form: answers });
}

const REFUSAL =
  /\b(?:can['’]t|cannot|couldn['’]t|don['’]t (?:know|understand|have)|didn['’]t (?:understand|find)|found nothing|nothing about|not something I|no idea)\b/i;

const allTodos = () => JSON.stringify(context.todos.list(account, { limit: 999, offset: 0 }));

/** The to-do as a row tells it. */
function isAsWanted({ content, due, done, repeats, gone }: NonNullable<Everyday['todo']>): boolean {
  const fits = context.todos.list(account, { limit: 999, offset: 0 }).filter((todo) => {
    const wall = todo.deadline_at === null ? '' : toWall(todo.deadline_at, ZONE).toISOString().slice(0, 16).replace('T', ' ');
    return (
      todo.content.toLowerCase().replace(/[.!]$/, '') === content.toLowerCase() &&
      (due === undefined || wall.startsWith(due)) &&
      (done === undefined || todo.completed === done) &&
      (repeats === undefined || todo.recurrence === repeats)
    );
  });
  return gone ? fits.length === 0 : fits.length > 0;
}

/** What is wrong with an answer, or nothing. */
async function judge({ say: text, after, says = [], never = [], todo, cannot, isNote = false }: Everyday): Promise<string> {
  const chat = context.chats.create(account, { type: 'main_chat', title: 'New chat' });
  if (after) await say(chat, after);
  const before = allTodos();
  const said = await say(chat, text);
  const answer = said.answer.toLowerCase();
  const holds = (words: string | readonly string[]) => [words].flat().some((word) => answer.includes(word.toLowerCase()));
  const faults = [
    ...says.filter((words) => !holds(words)).map((words) => `doesn't say ${[words].flat().join(' / ')}`),
    ...never.filter(holds).map((words) => `says ${words}`),
    ...(cannot && !REFUSAL.test(said.answer) ? ["doesn't say that it can't"] : []),
    ...(said.isNote === isNote ? [] : [isNote ? 'is no note' : 'is a note']),
    ...(todo && !isAsWanted(todo) ? [`leaves ${JSON.stringify(todo)} undone`] : []),
    ...(!todo && allTodos() !== before ? ['changes to-dos'] : []),
  ];
  return faults.length === 0
    ? ''
    : `${after ? `${after} → ` : ''}${text}\n  ${faults.join(', ')}\n  ${said.answer.replaceAll('\n', '\n  ')}`;
}

/** They take so long that each part is a test file of its own, and these run side by side. */
const PARTS = 3;

export function testAnswers(part: number): void {
  const sentences = ALL_SENTENCES.filter((_, at) => at % PARTS === part - 1);
  it(`answers as a good colleague would, part ${part} of ${PARTS}`, async () => {
    const wrong: string[] = [];
    const reports: string[] = [];
    for (const row of sentences) {
      context.store.exec('SAVEPOINT sentence');
      const fault = await judge(row).catch((failure: Error) => `${row.say}\n  ${failure.stack}`);
      context.store.exec('ROLLBACK TO sentence; RELEASE sentence');
      if (!fault) continue;
      wrong.push(row.say);
      reports.push(fault);
    }
    console.log([`${sentences.length - wrong.length} of ${sentences.length} are right.`, ...reports].join('\n\n'));
    expect(wrong.filter((text) => !NOT_YET_RIGHT.includes(text))).toEqual([]);
  }, 120_000);
}
