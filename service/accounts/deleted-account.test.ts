import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { SendChatMessageRequest } from '../../common/services/chat/chat.ts';
import { ModelServer } from '../../tests/support/model-server.ts';
import { ServiceContext } from '../context.ts';
import { features } from '../features.ts';

const WORD = 'Quetzalcoatlus';

/** The files below a folder in which the word can still be read. */
const filesWith = (directory: string): string[] =>
  readdirSync(directory, { recursive: true, encoding: 'utf8' }).filter((name) => {
    const path = join(directory, name);
    return statSync(path).isFile() && readFileSync(path).toString('latin1').toLowerCase().includes(WORD.toLowerCase());
  });

let directory: string;
let context: ServiceContext;

function start(): void {
  context = new ServiceContext({ directory, secret: '', origin: '' });
  for (const feature of features) feature(context);
}

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-deleted-'));
  start();
});
afterEach(() => {
  vi.unstubAllEnvs();
  context.close();
  rmSync(directory, { recursive: true });
});

it('leaves no readable word of a deleted account, not even of what its user had deleted before', async () => {
  const { identity, chats, todos, files, listenings, transcripts, dictionary, tones } = context;
  const { account } = identity.accounts.enter({ email: 'ada@example.com' }, 'email');
  const long = Array.from({ length: 300 }, (_, index) => `${WORD} ${index}`).join('\n');
  const chat = chats.create(account, { type: 'main_chat', title: WORD });
  for (const text of [WORD, long]) chats.messages.add(chat, { role: 'user', text }, true);
  todos.delete(account, todos.create(account, { content: `Feed the ${WORD}` }).id_str);
  await files.add(account, { name: `${WORD}.txt`, type: 'txt', source: 'uploads', source_id: '', tag: '', content: Buffer.from(long) });
  const session = listenings.addEnded(account, 'Zoo', 1_800_000_000, 60);
  transcripts.add(session, [{ words: long, startMs: 0, endMs: 1000, source: 'microphone' }]);
  dictionary.save(account, { term: WORD });
  tones.set(account, `Call me ${WORD}`);
  expect(filesWith(directory)).not.toEqual([]);
  await identity.accounts.delete(account);
  // An answer that was begun before may still do what it was asked for.
  expect(() => todos.create(account, { content: `Feed the ${WORD}` })).toThrow('deleted');
  expect(filesWith(directory)).toEqual([]);
});

it('ends what a language model writes for a deleted account', async () => {
  const server = await ModelServer.start(() => ({ fault: 'silent', after: 'Dear neighbours,' }));
  for (const [name, value] of Object.entries(server.env)) vi.stubEnv(name, value);
  context.close();
  start();
  const { identity, chats, conversations } = context;
  const { account } = identity.accounts.enter({ email: 'ada@example.com' }, 'email');
  const chat = chats.create(account, { type: 'main_chat' });
  conversations.open(chat, 'page', 0, () => {});
  conversations.send(chat, { id: 'page', timezone: '' }, SendChatMessageRequest.create({ text: 'Write a letter to the neighbours' }));
  await vi.waitFor(() => expect(server.asked).toHaveLength(1), 10_000);
  await identity.accounts.delete(account);
  expect(conversations.isResponding(chat)).toBe(false);
  server.stop();
});

it('removes the files of a deleted account also when the disk is too full to wipe the database', async () => {
  const { identity, files, store } = context;
  const { account } = identity.accounts.enter({ email: 'ada@example.com' }, 'email');
  await files.add(account, { name: 'a', type: 'txt', source: 'uploads', source_id: '', tag: '', content: Buffer.from(WORD) });
  vi.spyOn(store, 'pragma').mockImplementationOnce(() => {
    throw new Error('database or disk is full');
  });
  await identity.accounts.delete(account);
  expect(filesWith(join(directory, 'files'))).toEqual([]);
});
