import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { ServiceContext } from '../context.ts';
import { features } from '../features.ts';

const WORD = 'Quetzalcoatlus';

/** The files below a folder in which the word can still be read. */
const filesWith = (directory: string): string[] =>
  readdirSync(directory, { recursive: true, encoding: 'utf8' }).filter((name) => {
    const path = join(directory, name);
    return statSync(path).isFile() && readFileSync(path).toString('latin1').toLowerCase().includes(WORD.toLowerCase());
  });

it('leaves no readable word of a deleted account, not even of what its user had deleted before', async () => {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-deleted-'));
  const context = new ServiceContext({ directory, secret: '', origin: '' });
  for (const feature of features) feature(context);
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
  context.close();
  rmSync(directory, { recursive: true });
});
