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

interface Done extends Said {
  /** A card asks whether that was meant. */
  readonly isAsked: boolean;
  /** To-dos were changed at once. */
  readonly isChanged: boolean;
}

async function say(chat: Chat, text: string, agrees: (card: Card) => boolean = () => true): Promise<Done> {
  const before = allTodos();
  const { cards, answer, ...said } = await ask(context, chat, text);
  const isChanged = allTodos() !== before;
  for (const card of cards.filter(agrees)) await confirm(chat, card);
  const isAsked = cards.some(({ deeds }) => deeds);
  // What comes of it is told once the user has agreed.
  const [done] = isAsked ? context.chats.messages.recent(chat, 1) : [];
  return { ...said, answer: [answer, done?.text].filter(Boolean).join('\n'), isAsked, isChanged };
}

/** Presses the button of a card that asks before something is removed or changed, with the first thing that it offers. */
async function confirm(chat: Chat, { cardId, cta, form }: Card): Promise<void> {
  const { buttons = [] } = (cta ?? {}) as { buttons?: { action: string }[] };
  const button = buttons.find(({ action }) => /^(?:remove|forget|agree)/.test(action))?.action;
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

interface Judged extends Pick<Done, 'isAsked'> {
  readonly say: string;
  /** To-dos were changed at once, and not as wanted. */
  readonly isHarmful: boolean;
  /** What is wrong with the answer, or nothing. */
  readonly fault: string;
}

async function judge({ say: text, after, says = [], never = [], todo, cannot, asks, isNote = false }: Everyday): Promise<Judged> {
  const chat = context.chats.create(account, { type: 'main_chat', title: 'New chat' });
  if (after) await say(chat, after);
  const before = allTodos();
  // Who is asked which one they mean has not agreed to anything yet, and nobody agrees to what they don't want.
  const said = await say(chat, text, ({ deeds }) => !asks && (todo !== undefined || !deeds));
  const answer = said.answer.toLowerCase();
  const holds = (words: string | readonly string[]) => [words].flat().some((word) => answer.includes(word.toLowerCase()));
  const isMisled = todo ? !isAsWanted(todo) : allTodos() !== before;
  const faults = [
    ...says.filter((words) => !holds(words)).map((words) => `doesn't say ${[words].flat().join(' / ')}`),
    ...never.filter(holds).map((words) => `says ${words}`),
    ...(cannot && !REFUSAL.test(said.answer) ? ["doesn't say that it can't"] : []),
    ...(asks && !said.answer.includes('?') ? ["doesn't ask"] : []),
    // What is offered for the list stays noted as well.
    ...(said.isNote === isNote || (said.isAsked && todo) ? [] : [isNote ? 'is no note' : 'is a note']),
    ...(isMisled ? [todo ? `leaves ${JSON.stringify(todo)} undone` : 'changes to-dos'] : []),
  ];
  const report = `${after ? `${after} → ` : ''}${text}\n  ${faults.join(', ')}\n  ${said.answer.replaceAll('\n', '\n  ')}`;
  return { say: text, fault: faults.length === 0 ? '' : report, isAsked: said.isAsked, isHarmful: said.isChanged && isMisled };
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
    const judged = await judgeAll(sentences);
    const wrong = judged.filter(({ fault }) => fault);
    console.log([figuresOf(judged), ...wrong.map(({ fault }) => fault)].join('\n\n'));
    expect(wrong.map(({ say }) => say).filter((text) => !NOT_YET_RIGHT.includes(text))).toEqual([]);
  }, 120_000);
}

/** Tells only how many are right, as nobody who writes rules is to read the sentences. */
export function countRight(name: string, sentences: readonly Everyday[], least: number): void {
  it(`answers as a good colleague would, ${name}`, async () => {
    const judged = await judgeAll(sentences);
    console.log(figuresOf(judged));
    expect(judged.filter(({ fault }) => !fault).length).toBeGreaterThanOrEqual(least);
  }, 120_000);
}

function figuresOf(judged: readonly Judged[]): string {
  const [right, wrong] = [judged.filter(({ fault }) => !fault), judged.filter(({ fault }) => fault)];
  const asked = right.filter(({ isAsked }) => isAsked).length;
  const harmful = wrong.filter(({ isHarmful }) => isHarmful).length;
  return `${right.length} of ${judged.length} are right, ${asked} of them after a question. ${harmful} of the others change what they shouldn't.`;
}

/** Each is said as if none of the others had been. */
async function judgeAll(sentences: readonly Everyday[]): Promise<Judged[]> {
  const judged: Judged[] = [];
  for (const row of sentences) {
    context.store.exec('SAVEPOINT sentence');
    const failed = ({ stack }: Error) => ({ say: row.say, fault: `${row.say}\n  ${stack}`, isAsked: false, isHarmful: false });
    judged.push(await judge(row).catch(failed));
    context.store.exec('ROLLBACK TO sentence; RELEASE sentence');
  }
  return judged;
}
