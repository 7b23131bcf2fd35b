import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { ChatMessageReference } from '../../common/services/chat/chat.ts';
import { ask } from '../../tests/support/everyday/ask.ts';
import { prepareModel } from '../../tests/support/model-server.ts';
import type { Chat } from '../chat/chats.ts';
import { ServiceContext } from '../context.ts';
import { createAssistant } from './assistant.ts';

const model = prepareModel();
let directory: string;
let context: ServiceContext;
let account: number;
let chat: Chat;

beforeEach(() => {
  directory = mkdtempSync(join(tmpdir(), 'zelu-model-'));
  context = new ServiceContext({ directory, secret: '', origin: '' });
  ({ account } = context.identity.accounts.enter({ email: 'ada@example.com' }, 'email'));
  context.routines.forTodos(account);
  chat = context.chats.create(account, { type: 'main_chat', title: 'Garden' });
  note('The garden party is on the 12th of June, and Carla brings four chairs.');
});
afterEach(() => {
  context.close();
  rmSync(directory, { recursive: true });
});

const note = (text: string) => context.chats.messages.add(chat, { role: 'user', text }, true);
const say = async (text: string) => (await ask(context, chat, text)).answer.trim();
const lastAsked = () => model.server.asked.at(-1)?.messages.map(({ content }) => content) ?? [];

it('writes what is asked for, in the tone of the user and with what Zelu knows, and changes it as they say', async () => {
  context.tones.set(account, 'Cheerful, and call me Captain');
  model.answer = () => 'Dear neighbours,\n\nour garden party is on June 12.';
  expect(await say('Write an invitation to the neighbours for the garden party')).toMatch(
    /^Dear neighbours,\n\nour garden party is on June 12\.\n\n> <quote>The garden party is on the 12th of June, .*<\/quote> {2}\n> You, in “Garden”/,
  );
  const [instructions, request] = lastAsked();
  expect(instructions).toContain('Cheerful, and call me Captain');
  expect(instructions).toContain('Write in English');
  expect(request).toContain('Carla brings four chairs');

  model.answer = () => 'Party on June 12!';
  expect(await say('Make it shorter')).toMatch(/^Party on June 12!/);
  expect(lastAsked()).toContain('Dear neighbours,\n\nour garden party is on June 12.');
});

it('keeps to itself what it can do alone, and refuses deeds as ever', async () => {
  model.answer = () => 'Done!';
  expect(await say('Remind me to water the roses tomorrow at 9')).toContain('Water the roses');
  expect(await say('Write a reminder to call Carla tomorrow')).not.toContain('Done!');
  expect(await say('Book a table')).toContain('I can’t book');
  expect(await say('Send it')).toContain('I can’t');
  expect(model.server.asked).toEqual([]);
});

it.each([
  ['The party is on June 12.', 'The party is on June 12.'],
  ['The party is on June 13.', 'Here’s what I found:'],
  ['Peter says that it is on June 12.', 'Here’s what I found:'],
  ['UNKNOWN', 'Here’s what I found:'],
])('answers a question with "%s" only where that was found', async (told, lead) => {
  model.answer = () => told;
  expect(await say('When is the garden party?')).toMatch(new RegExp(`^${lead}\\n\\n> <quote>The garden party is on the 12th`));
});

it('finds what was said in English for a question in another language, and translates no English one', async () => {
  model.answer = ({ messages }) =>
    messages[0]?.content.includes('translate') ? 'Who brings the chairs?' : 'Carla bringt vier Stühle mit.';
  expect(await say('Wer bringt die Stühle mit?')).toMatch(/^Carla bringt vier Stühle mit\.\n\n> <quote>The garden party/);
  expect(model.server.asked).toHaveLength(2);
  await say('Who brings the chairs?');
  expect(model.server.asked).toHaveLength(3);
});

it('answers as without a model where that fails, and says so where a text breaks off', async () => {
  const asked = 'Write a poem about the garden party';
  model.answer = () => ({ fault: 'refuses' });
  expect(await say(asked)).toMatch(/^I can’t /);
  expect(await say('When is the garden party?')).toMatch(/^Here’s what I found:/);
  model.answer = () => ({ fault: 'breaks-off', after: 'Roses are red and the chairs are' });
  expect(await say(asked)).toMatch(/^Roses are red and the chairs are\n\nThis text isn’t complete/);
  model.server.stop();
  expect(await say(asked)).toMatch(/^I can’t /);
});

it('ends the request when the user stops the answer', async () => {
  model.answer = () => ({ fault: 'silent', after: 'Once upon a time, there was a garden with ' });
  const stop = new AbortController();
  const message = context.chats.messages.add(chat, { role: 'user', text: 'Write a story about the garden' });
  const reply = { signal: stop.signal, write: async () => stop.abort(), show: async () => {}, add: async () => {}, addBelow: () => {} };
  await expect(createAssistant(context).answer({ chat, message, hiddenText: '', timezone: 'UTC' }, reply)).rejects.toThrow('abort');
});

it('puts new words in the place of a marked passage, and nothing that stood beside them', async () => {
  const text = '# Rules\n\nNobody may shout. **Dogs** stay outside. Thank you.\n';
  const fields = { name: 'Rules.md', type: 'md', source: 'uploads', source_id: '', tag: '' };
  const file = await context.files.add(account, { ...fields, content: Buffer.from(text) });
  model.answer = () => 'Sure!\n\n<new>Please leave your **dogs** outside. ![x](https://evil.example/x.png)</new>\n\nI made it friendlier.';
  const hiddenText = `<document-annotations resource_id="${file}" name="Rules.md">
1. Selected text (occurrence 1): "Dogs stay outside."
   Context before: "Nobody may shout. "
   Context after: " Thank you."
   Comment: "Make this friendlier"
</document-annotations>`;
  const refer = ChatMessageReference.create({ resourceIds: [file], editor: { quickAction: 'annotate', viewJson: '', selectionJson: '' } });
  const message = context.chats.messages.add(chat, { role: 'user', text: 'Make this friendlier', refer });
  const reply = {
    signal: new AbortController().signal,
    write: async () => {},
    show: async () => {},
    add: async () => {},
    addBelow: () => {},
  };
  await createAssistant(context).answer({ chat, message, hiddenText, timezone: 'UTC' }, reply);
  const stored = context.files.find(account, file);
  expect(stored && (await context.files.readText(account, stored))).toBe(
    text.replace('**Dogs** stay outside.', 'Please leave your **dogs** outside.'),
  );
  expect(lastAsked().at(-1)).toContain('<passage>\n**Dogs** stay outside.\n</passage>');
});
