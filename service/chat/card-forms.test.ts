import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ServiceContext } from '../context.ts';
import type { Files } from '../files/files.ts';
import type { Todos } from '../todos/todos.ts';
import { CardForms } from './card-forms.ts';
import type { Chat, Chats } from './chats.ts';
import type { CardForm } from './reply.ts';

const ACCOUNT = 1;
const NOW = Date.parse('2026-12-30T11:05:00Z') / 1000;
let directory: string;
let context: ServiceContext;
let chats: Chats;
let files: Files;
let todos: Todos;
let forms: CardForms;
let chat: Chat;

beforeEach(() => {
  // A Wednesday, in the morning in Lisbon.
  vi.useFakeTimers({ toFake: ['Date'], now: NOW * 1000 });
  directory = mkdtempSync(join(tmpdir(), 'zelu-card-forms-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  for (const name of ['ada', 'grace']) context.identity.accounts.enter({ email: `${name}@example.com` }, 'email');
  ({ chats, files, todos } = context);
  forms = new CardForms(context);
  chat = chats.create(ACCOUNT, { type: 'main_chat' });
});
afterEach(() => {
  vi.useRealTimers();
  context.close();
  rmSync(directory, { recursive: true });
});

const show = (card: object) => chats.messages.add(chat, { cardsJson: [JSON.stringify({ cardId: 'a', type: 'GenericCard', ...card })] });
const said = () => chats.messages.recent(chat, 9).flatMap(({ text }) => text || []);
const answer = (form: CardForm, { account = ACCOUNT, card_id = 'a', button = 'remind' } = {}) =>
  forms.answer(account, { chat_id: chat.id, card_id, button, form: { ...form } as never });

function askWhen(): string {
  const { id_str } = todos.create(ACCOUNT, { content: 'Call Anna' });
  show({ cta: { buttons: [{ label: 'Remind me', action: 'remind' }] }, todos: [id_str], timeZone: 'Europe/Lisbon' });
  return id_str;
}

it('carries an answer out, and changes what came of it when the card is answered again', async () => {
  const todo = askWhen();
  const deadline = () => todos.find(ACCOUNT, todo).deadline_at;
  const states = () => forms.states(ACCOUNT, chat.id, ['a', 'b']);
  await expect(answer({ when: { id: 'other', text: 'whenever' } })).rejects.toThrow('can’t be carried out');
  expect([said(), deadline(), states()]).toEqual([[expect.stringContaining('can’t read “whenever” as a time')], null, {}]);
  await answer({ when: { id: 'other', text: 'Friday at 3' } });
  expect(said()).toEqual(['I’ll remind you of “Call Anna” Friday, January 1, 2027, at 3:00 pm.']);
  expect(deadline()).toBe(Date.parse('2027-01-01T15:00Z') / 1000);
  await expect(answer({ when: String(NOW - 60) })).rejects.toThrow('can’t be carried out');
  expect(said()).toEqual([expect.stringContaining('has passed already')]);
  expect(states()).toEqual({ a: { form: { when: { id: 'other', text: 'Friday at 3' } } } });
  todos.delete(ACCOUNT, todo);
  await answer({ when: String(NOW + 60) });
  expect(said()).toEqual([expect.stringContaining('no longer on your')]);
  expect(states()).toEqual({ a: { form: { when: String(NOW + 60) } } });
});

it('takes answers from the chat’s owner only, for buttons that the card has, before it expires', async () => {
  askWhen();
  show({ cardId: 'old', slots: { form: { expiresAt: NOW }, cta: { buttons: [{ action: 'remind' }] } } });
  const when = { when: String(NOW + 60) };
  await expect(answer(when, { account: 2 })).rejects.toThrow('no such chat');
  await expect(answer(when, { card_id: 'b' })).rejects.toThrow('no such card');
  await expect(answer(when, { button: 'show-file' })).rejects.toThrow('no such button');
  await expect(answer(when, { card_id: 'old' })).rejects.toThrow('expired');
  expect([said(), forms.states(ACCOUNT, chat.id, ['a', 'old'])]).toEqual([[], {}]);
});

it('shows the file that was picked, and keeps answers that ask for nothing', async () => {
  const content = Buffer.from('We stay at the Aurora.');
  const id = await files.add(ACCOUNT, { name: 'Trip.md', type: 'md', source: 'uploads', source_id: '', tag: '', content });
  show({ components: [{ type: 'Text', action: 'show-file' }], cta: { buttons: [{ action: 'other' }] } });
  await answer({ selection: ['x'] }, { button: 'other' });
  expect([said(), forms.states(ACCOUNT, chat.id, ['a'])]).toEqual([[], { a: { form: { selection: ['x'] } } }]);
  await answer({ file: id }, { button: 'show-file' });
  expect(said()).toEqual(['We stay at the Aurora.']);
});

it('does all or nothing when the disk is full', async () => {
  const todo = askWhen();
  const { store } = context;
  const limit = (pages: unknown) => store.pragma(`max_page_count = ${pages}`);
  limit(store.pragma('page_count', { simple: true }));
  const form = { when: String(NOW + 60), note: 'x'.repeat(100_000) };
  await expect(answer(form)).rejects.toThrow('full');
  expect([said(), todos.find(ACCOUNT, todo).deadline_at]).toEqual([[], null]);
  limit(1_000_000);
  await answer(form);
  expect(todos.find(ACCOUNT, todo).deadline_at).toBe(NOW + 60);
});
