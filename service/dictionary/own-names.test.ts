import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ServiceContext } from '../context.ts';
import { ownNames } from './own-names.ts';

let directory: string;
let context: ServiceContext;
let account: number;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-own-names-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com', name: 'Ada' }, 'email'));
  ownNames(context);
});
afterEach(() => {
  context.close();
  rmSync(directory, { recursive: true });
});

const device = { id: 'd', type: 'linux', name: 'Ada’s laptop' };
const listen = (run: string) =>
  context.listenings.begin({ account, run, device, title: '', proactiveVariant: '', meetingOccurrenceId: '' });
const terms = () => context.dictionary.terms(account).toSorted();

it('learns before a session the names that the user writes of, each once', async () => {
  const { todos, chats, dictionary, listenings } = context;
  todos.create(account, { content: 'Call Contoso about the contract on Monday' });
  todos.create(account, { content: 'Book a table for Saturday' });
  const chat = chats.create(account, { type: 'main_chat', title: 'Notes' });
  const notes = ['our contact there is Maria Stein, she is nice', 'Anna hat am Freitag Geburtstag und wünscht sich eine Gitarre'];
  for (const text of notes) chats.messages.add(chat, { role: 'user', text }, true);
  const session = listen('1');
  await vi.waitFor(() => expect(terms()).toEqual(['Contoso', 'Maria']), 10_000);
  const { items, counts } = dictionary.list(account, {});
  expect(counts).toEqual({ all: 2, manual: 0, auto: 2 });

  dictionary.delete(account, [items.find(({ term }) => term === 'Maria')!.id]);
  listenings.close(session);
  todos.create(account, { content: 'Write to Fabrikam and Novak, and to Maria' });
  listen('2');
  await vi.waitFor(() => expect(terms()).toEqual(['Contoso', 'Fabrikam', 'Novak']), 10_000);
});
