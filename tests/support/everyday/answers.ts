import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { CardForms } from '../../../service/chat/card-forms.ts';
import type { Chat } from '../../../service/chat/chats.ts';
import type { Card } from '../../../service/chat/reply.ts';
import { ServiceContext } from '../../../service/context.ts';
import { toWall } from '../../../service/language/wall-clock.ts';
import { ALL_SENTENCES } from './all-sentences.ts';
import { ask, type Said } from './ask.ts';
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

/** Who is asked which one they mean has not agreed to anything yet. */
async function say(chat: Chat, text: string, agrees = true): Promise<Said> {
  const { cards, ...said } = await ask(context, chat, text);
  if (agrees) for (const card of cards) await confirm(chat, card);
  return said;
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

/** Whose they are, and which one, is known to whoever reads their own list. */
const bare = (content: string) =>
  content
    .toLowerCase()
    .replace(/[.!]$|\b(?:the|an?|my|our|some) /g, '')
    .replaceAll('’', "'");

/** The to-do as a row tells it. */
function isAsWanted({ content, due, done, repeats, gone }: NonNullable<Everyday['todo']>): boolean {
  const wordings = [content].flat().map(bare);
  const fits = context.todos.list(account, { limit: 999, offset: 0 }).filter((todo) => {
    const wall = todo.deadline_at === null ? '' : toWall(todo.deadline_at, ZONE).toISOString().slice(0, 16).replace('T', ' ');
    return (
      wordings.includes(bare(todo.content)) &&
      (due === undefined || wall.startsWith(due)) &&
      (done === undefined || todo.completed === done) &&
      (repeats === undefined || todo.recurrence === repeats)
    );
  });
  return gone ? fits.length === 0 : fits.length > 0;
}

/** What is wrong with an answer, or nothing. */
async function judge({ say: text, after, says = [], never = [], todo, cannot, asks, isNote = false }: Everyday): Promise<string> {
  const chat = context.chats.create(account, { type: 'main_chat', title: 'New chat' });
  if (after) await say(chat, after);
  const before = allTodos();
  const said = await say(chat, text, !asks);
  const answer = said.answer.toLowerCase();
  const holds = (words: string | readonly string[]) => [words].flat().some((word) => answer.includes(word.toLowerCase()));
  const faults = [
    ...says.filter((words) => !holds(words)).map((words) => `doesn't say ${[words].flat().join(' / ')}`),
    ...never.filter(holds).map((words) => `says ${words}`),
    ...(cannot && !REFUSAL.test(said.answer) ? ["doesn't say that it can't"] : []),
    ...(asks && !said.answer.includes('?') ? ["doesn't ask"] : []),
    ...(said.isNote === isNote ? [] : [isNote ? 'is no note' : 'is a note']),
    ...(todo && !isAsWanted(todo) ? [`leaves ${JSON.stringify(todo)} undone`] : []),
    ...(!todo && allTodos() !== before ? ['changes to-dos'] : []),
  ];
  return faults.length === 0
    ? ''
    : `${after ? `${after} → ` : ''}${text}\n  ${faults.join(', ')}\n  ${said.answer.replaceAll('\n', '\n  ')}`;
}

/** They take so long that each part is a test file of its own, and these run side by side. */
const PARTS = 4;

export const testAnswers = (part: number): void =>
  testSentences(
    `part ${part} of ${PARTS}`,
    ALL_SENTENCES.filter((_, at) => at % PARTS === part - 1),
  );

export function testSentences(name: string, sentences: readonly Everyday[]): void {
  it(`answers as a good colleague would, ${name}`, async () => {
    const wrong = await wrongOf(sentences);
    const reports = wrong.map(({ fault }) => fault);
    console.log([`${sentences.length - wrong.length} of ${sentences.length} are right.`, ...reports].join('\n\n'));
    expect(wrong.map(({ say }) => say).filter((text) => !NOT_YET_RIGHT.includes(text))).toEqual([]);
  }, 120_000);
}

/** Tells only how many are right, as nobody who writes rules is to read the sentences. */
export function countRight(name: string, sentences: readonly Everyday[], least: number): void {
  it(`answers as a good colleague would, ${name}`, async () => {
    const right = sentences.length - (await wrongOf(sentences)).length;
    console.log(`${right} of ${sentences.length} are right.`);
    expect(right).toBeGreaterThanOrEqual(least);
  }, 120_000);
}

/** Each is said as if none of the others had been. */
async function wrongOf(sentences: readonly Everyday[]): Promise<{ say: string; fault: string }[]> {
  const wrong: { say: string; fault: string }[] = [];
  for (const row of sentences) {
    context.store.exec('SAVEPOINT sentence');
    const fault = await judge(row).catch((failure: Error) => `${row.say}\n  ${failure.stack}`);
    context.store.exec('ROLLBACK TO sentence; RELEASE sentence');
    if (fault) wrong.push({ say: row.say, fault });
  }
  return wrong;
}
